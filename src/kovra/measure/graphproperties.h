#pragma once

#include <utility>

#include "kovra/core/unit.h"
#include "kovra/measure/enums.h"

// How the user wants to see a data cell, whose definition is in datacelltypeparam.h. The choices are in
// enums.h.
namespace kovra {

/// Whether orders can be shown in this form: only in the first two.
constexpr bool isOrdFftOutput(FftOutput output) {
    return static_cast<int32_t>(output) < 2;
}

/// The form in which a frequency response is shown: 1 to 6, see GraphProperties::GetFrfUnits.
enum class FrfFormats : int32_t {};

/// The units that the parts of a frequency response are shown in.
class GraphPropertiesGlobals {
public:
    virtual ~GraphPropertiesGlobals() = default;
    virtual Unit U1() const = 0;
    virtual Unit U2() const = 0;
    virtual Unit U3() const = 0;
    virtual Unit U4() const = 0;
};

/// How the graph of a data cell is drawn. What is called view... or show..., the two cursors, the FFT output,
/// and the second and third scale belong to views of the PC software, and are kept for them.
struct GraphProperties : Record<GraphProperties> {
    static const GraphProperties def;

    uint8_t view1 = 1;
    uint32_t view2 = 3;
    GraphViewOrbit orbitView = GraphViewOrbit::Orbit;
    uint32_t view3[2] = {};
    GraphScale scale = GraphScale::Max;  // how the value axis gets its end
    double scaleMax = 1;                 // the end with GraphScale::User; a signed graph reaches as far down
    double view4 = 1;
    AxeMetrics xMetric = AxeMetrics::Linear;
    AxeMetrics yMetric = AxeMetrics::Linear;
    uint8_t view5 = 0;
    uint32_t view6 = 0;
    double dbRange = 100;
    uint8_t view7[2] = {};
    GraphSpecCursor specCursor = GraphSpecCursor::Single;
    GraphTimeCursor timeCursor = GraphTimeCursor::Single;
    uint8_t view8 = 0;
    uint32_t view9 = 0;
    ValueTypes valueType = ValueTypes::Undefined;  // see GetValType
    bool peaksList = false;
    uint8_t view10 = 0;
    double view11 = 120;
    uint8_t showPeriods[5] = {};
    uint8_t view12 = 0;
    uint32_t view13[2] = {};
    GraphLines lines = GraphLines::Continuous;  // how spectra are drawn
    uint32_t view14[3] = {};
    FftOutput fftOutput{};
    uint8_t show[11] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    Unit unit;
    GraphScale scale2 = GraphScale::Max;
    GraphScale scale3 = GraphScale::Max;
    double scaleMax2 = 1;
    double scaleMax3 = 1;
    uint32_t view15 = 0;
    uint32_t view16 = 2;
    uint32_t view17 = 0;

    auto Fields() {
        return std::tie(view1, view2, orbitView, view3, scale, scaleMax, view4, xMetric, yMetric, view5,
                        view6, dbRange, view7, specCursor, timeCursor, view8, view9, valueType, peaksList,
                        view10, view11, showPeriods, view12, view13, lines, view14, fftOutput, show, unit,
                        scale2, scale3, scaleMax2, scaleMax3, view15, view16, view17);
    }

    // Whether the cursor has a distance to set besides its position.
    bool HasSpecCursorDelta() const {
        return specCursor == GraphSpecCursor::Sideband || specCursor == GraphSpecCursor::Delta;
    }
    bool HasTimeCursorDelta() const {
        return timeCursor == GraphTimeCursor::Periodic || timeCursor == GraphTimeCursor::Delta;
    }

    void ResetShowPeriods() { std::fill(std::begin(showPeriods), std::end(showPeriods), uint8_t{0}); }

    bool IsOrdFttOutput() const { return isOrdFftOutput(fftOutput); }
    void SetOrdFftOutput() {
        if (!IsOrdFttOutput()) fftOutput = FftOutput{};
    }

    /// Whether a typed scale counts in decibels. Only spectra can be shown so, that of a diagnosis
    /// included.
    bool IsInDecibels(DataType kind) const {
        return yMetric == AxeMetrics::Db && IsOneOf(kind, DataType::Spec, DataType::EnvSpec, DataType::Vesko);
    }
    /// Drops a typed scale that now counts in something else: 40 dB are not 40 mm/s.
    void CheckScale(bool wasInDecibels, DataType kind) {
        if (scale == GraphScale::User && IsInDecibels(kind) != wasInDecibels) scale = GraphScale::Max;
    }

    /// The value type to show, where the instrument's one is `global`.
    ValueTypes GetValType(ValueTypes global) const {
        return valueType != ValueTypes::Undefined ? valueType
               : global != ValueTypes::Undefined  ? global
                                                  : ValueTypes::Rms;
    }

    /// The units of the two graphs of a frequency response; `a` and `b` for an unknown format.
    static std::pair<Unit, Unit> GetFrfUnits(FrfFormats format, const Unit& a, const Unit& b,
                                             const GraphPropertiesGlobals& globals);
};
inline constexpr GraphProperties GraphProperties::def{};

}  // namespace kovra
