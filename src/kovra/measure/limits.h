#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "kovra/core/unit.h"
#include "kovra/measure/enums.h"

// What kinds of measurement have in common, what balancing runs are judged by, and the values and bounds that
// kovra/extra/ checks definitions against. What the instrument offers and accepts is in choices.h and
// ranges.h, the alarm limits of data cells in extraslimits.h.
namespace kovra {

// For the checks in kovra/extra/; the instrument offers other values.
inline constexpr float def_fsc[] = {196608, 65536, 32768, 16384, 8192, 4096, 2048, 1024, 512, 256, 128, 64};
inline constexpr float def_bands[] = {25600, 12800, 6400, 3200, 1600, 800, 400, 200, 100, 50, 25};
inline constexpr float def_ord_bands[] = {90000, 25600, 12800, 6400, 3200, 1600, 800, 400, 200, 100, 50, 25};
inline constexpr float def_bands_fast[] = {90000, 25600, 12800, 6400, 3200, 1600, 800, 400, 200, 100, 50, 25};
inline constexpr float def_ranges_zoom[] = {12800, 6400, 3200, 1600, 800, 400, 200, 100, 50, 25};
inline constexpr int32_t _POS_TIME_SAMPLES[] = {
    64, 128, 256, 512, 1024, 2048, 4096, 8192, 16384, 32768, 65536, 131072, 262144, 524288, 1048576, 2097152};
inline constexpr int32_t _POS_SPEC_LINES[] = {25, 50, 100, 200, 400, 800, 1600, 3200, 6400, 12800, 25600};
inline constexpr int32_t _POS_ORD_SPEC_LINES[] = {25, 50, 100, 200, 400, 800, 1600, 3200, 6400, 12800, 25600};
inline constexpr float _POS_ORDS[] = {6.25f, 12.5f, 25, 50, 100, 200, 400, 800, 1600, 3200, 6400};
inline constexpr float def_dorns[] = {8192, 4096, 2048, 1024, 512, 256, 128, 64};
inline constexpr float def_postenv_bands[] = {6400, 3200, 1600, 800, 400, 200, 100, 50, 25};
inline constexpr float def_integrating_hipasses[] = {10, 1, 0};
inline constexpr UnitTypeIdEnum def_env_unit_types[] = {UnitTypeIdEnum::Acceleration,
                                                        UnitTypeIdEnum::Voltage};
inline constexpr UnitTypeIdEnum def_sound_unit_types[] = {UnitTypeIdEnum::Pressure};

// Not used in this program.
inline constexpr int32_t _POS_SPEC_LINES_MAX = 25600;
inline constexpr double PPR_MIN = 0;                  // pulses per rotation
inline constexpr double ENTERED_SPEED_HZ_MAX = 1000;  // the highest speed that may be typed in
inline constexpr int32_t EQ_LEVEL_TIME_MIN = 1;       // s
inline constexpr int32_t EQ_LEVEL_TIME_MAX = 100000;

/// What each kind of measurement allows, and the values and bounds of its settings. Of these numbers the
/// instrument itself goes by lopassMax and the counts of inputs only. Frequencies are in Hz.
struct Limits {
    using Floats = std::span<const float>;
    using Ints = std::span<const int32_t>;
    using UnitTypes = std::span<const UnitTypeIdEnum>;
    using Units = std::vector<const Unit*>;  // the units of the sensors on the inputs used

    static const Limits def;

    uint8_t acCount = 4;
    uint8_t dcCount = 4;
    uint8_t tachoCount = 1;
    uint8_t binaryCount = 8;
    uint8_t overlapMax = 100;  // percent

    uint32_t speedControledNsMin = 1;
    uint32_t speedControledNsMax = 16;
    uint32_t speedControledNsDef = 4;

    float hipassMin = 1;
    float hipassMax = 12800;  // also holds for DORN
    float velHipassMin = 1;
    float velHipassMax = 10;
    float lopassMin = 25;
    float lopassMax = 90000;
    float dornHipassMin = 0;
    float preEnvHipassMin = 5;
    float preEnvHipassMax = 12800;
    float preEnvLopassMin = 25;
    float preEnvLopassMax = 90000;
    float postEnvHipassMin = 0;
    float postEnvHipassMax = 0;

    double phaseShiftFreqMin = 0.1;
    double phaseShiftFreqMax = 2000;

    float integrationHipassMin = 1;  // when integrating once
    float integration2HipassMin = 1;
    float integrationHipassMax = 12800;

    float freqCenterMin = 0;
    float freqCenterMax = 25600;
    float windowLenMin = 0;  // ms, exclusive

    uint16_t polePairsMin = 1;
    uint16_t polePairsMax = 100;
    uint16_t rotorBarsMin = 0;
    uint16_t rotorBarsMax = 500;
    float lineFreqMax = 1000;
    float speedFreqMax = 1000;

    float orderMin = 0;  // exclusive
    float orderMax = 6400;
    uint32_t revolutionsMin = 4;
    uint32_t revolutionsMax = 1024;

    uint32_t bandsPerIntervalMin = 1;
    uint32_t bandsPerIntervalMax = 10000;
    uint32_t durationMin = 1;  // s
    uint32_t durationMax = 3600000;

    Floats fsc = def_fsc;
    Floats bands = def_bands;
    Floats ordBands = def_ord_bands;
    Floats bandsFast = def_bands_fast;
    Floats rangesZoom = def_ranges_zoom;
    Ints timeSamples = _POS_TIME_SAMPLES;
    Ints specLines = _POS_SPEC_LINES;
    Ints ordSpecLines = _POS_ORD_SPEC_LINES;
    Floats ords = _POS_ORDS;
    Floats dorns = def_dorns;
    Floats postEnvBands = def_postenv_bands;
    Floats integratingHipasses = def_integrating_hipasses;
    UnitTypes envUnitTypes = def_env_unit_types;
    UnitTypes soundUnitTypes = def_sound_unit_types;

    static bool IsIntegrableType(DataType type);
    static bool IsDeriveableType(DataType type);
    static bool IsViewIntegrableType(DataType type);
    static bool IsSpeedType(DataType type) { return type == DataType::Speed; }
    static bool IsDcType(DataType type) { return IsOneOf(type, DataType::Dc, DataType::Gaps); }
    static bool IsBinaryType(DataType type) { return type == DataType::Binary; }
    static bool IsIrType(DataType type) { return type == DataType::IrTemperature; }
    static bool IsAcType(DataType type) {
        return !IsSpeedType(type) && !IsDcType(type) && !IsBinaryType(type) && !IsIrType(type);
    }
    static bool IsDensityAble(DataType type);  // whether a density may wrap the kind
    static bool IsMinMaxAble(DataType type);   // whether a min/max may wrap the kind

    // The bound or the list of a setting, null where there is none.
    const uint8_t* GetChannelCnt(DataType type) const;
    const uint8_t* GetMaxOverlap(DataType type) const;
    const float* GetMinHipass(DataType type) const { return If(HasHipass(type), hipassMin); }
    const float* GetMaxHipass(DataType type) const { return If(HasHipass(type), hipassMax); }
    const Floats* GetHipassVals(DataType type) const { return If(HasHipass(type), integratingHipasses); }
    const float* GetMinDornHipass(DataType type) const { return If(IsDorn(type), dornHipassMin); }
    const float* GetMaxDornHipass(DataType type) const { return If(IsDorn(type), hipassMax); }
    const Floats* GetDornHipassVals(DataType) const { return nullptr; }
    const float* GetMinPreEnvHipass(DataType type) const { return If(IsEnvelope(type), preEnvHipassMin); }
    const float* GetMaxPreEnvHipass(DataType type) const { return If(IsEnvelope(type), preEnvHipassMax); }
    const Floats* GetPreEnvHipassVals(DataType) const { return nullptr; }
    const float* GetMinPostEnvHipass(DataType type) const { return If(IsEnvelope(type), postEnvHipassMin); }
    const float* GetMaxPostEnvHipass(DataType type) const { return If(IsEnvelope(type), postEnvHipassMax); }
    const Floats* GetPostEnvHipassVals(DataType) const { return nullptr; }
    const float* GetMinLopass(DataType type) const { return If(HasLopass(type), lopassMin); }
    const float* GetMaxLopass(DataType type) const { return If(HasLopass(type), lopassMax); }
    const Floats* GetLopassVals(DataType type) const;
    const float* GetMinPreEnvLopass(DataType type) const { return If(IsEnvelope(type), preEnvLopassMin); }
    const float* GetMaxPreEnvLopass(DataType type) const { return If(IsEnvelope(type), preEnvLopassMax); }
    const Floats* GetPreEnvLopassVals(DataType) const { return nullptr; }
    const float* GetMinPostEnvLopass(DataType) const { return nullptr; }
    const float* GetMaxPostEnvLopass(DataType) const { return nullptr; }
    const Floats* GetPostEnvLopassVals(DataType type) const {
        return If(type == DataType::EnvSpec, postEnvBands);
    }
    const Floats* GetDornFsVals(DataType type) const { return If(IsDorn(type), dorns); }
    const Ints* GetNsVals(DataType type) const;
    const Ints* GetLinesVals(DataType type) const;
    const UnitTypes* GetUnitTypes(DataType type) const;

    static bool IsIntegrableHipass(float hipass) { return hipass >= 0; }
    static bool CheckAvg(uint32_t) { return true; }

    /// The unit that suits a kind on these sensors.
    static Unit GetDefaultUnit(DataType type, const Units& sensors, ImperialMetric system);

    /// Whether a sensor's signal can be measured in a unit; with `mV` or `mA` set, as a plain voltage or
    /// current too.
    static bool AreUnitsRelatedForMeas(bool mV, bool mA, const Unit* sensor, const Unit* unit,
                                       bool integrable, bool deriveable);
    static bool AreAllUnitsRelatedForMeas(bool mV, bool mA, const Units& sensors, const Unit* unit,
                                          bool integrable, bool deriveable);
    bool IsMeasUnitValid(DataType type, bool mA, const Units& sensors, const Unit* unit) const;

    /// Brings the high-pass within the bounds for integrating, which raises slow noise.
    void FitIntegrationHipass(DataType type, float* hipass, const Unit* unit, const Units& sensors) const;

private:
    template <class T>
    static const T* If(bool has, const T& value) {
        return has ? &value : nullptr;
    }
    static bool HasHipass(DataType type);
    static bool HasLopass(DataType type);
    static bool IsDorn(DataType type) { return IsOneOf(type, DataType::Dorn, DataType::Dorn2); }
    static bool IsEnvelope(DataType type) {
        return IsOneOf(type, DataType::EnvStat, DataType::EnvSpec, DataType::EnvTime);
    }
};
inline constexpr Limits Limits::def{};

/// A bound of a number that is entered.
template <class T>
struct Extreme {
    virtual ~Extreme() = default;
    virtual int Check(T value) const = 0;  // 0 when the value passes
};

template <class T, class Compare, int code>
struct Bound : Extreme<T> {
    explicit Bound(T bound) : bound(bound) {}
    int Check(T value) const override { return Compare()(value, bound) ? 0 : code; }

    const T bound;
};

// A strong bound excludes itself, a weak one does not.
template <class T>
using StrongMin = Bound<T, std::greater<T>, 1>;
template <class T>
using WeakMin = Bound<T, std::greater_equal<T>, 2>;
template <class T>
using StrongMax = Bound<T, std::less<T>, 3>;
template <class T>
using WeakMax = Bound<T, std::less_equal<T>, 4>;

/// What a balancer run is judged by.
struct LimitsBalancer {
    using Extremes = std::vector<std::shared_ptr<Extreme<double>>>;

    static const LimitsBalancer def;

    double speedTolerance = 5;     // percent of the balancing speed
    double trialEffectWeak = 0.2;  // a trial run that changes the vibration by less than 20 % gets a warning
    double trialEffectMin = 0.01;  // a change below 1 % is an error
    double speedMin = 0.01;        // Hz; below there is no speed

    // Bounds of typed values. The instrument has its own: see wrapper/report/balancer.h.
    double phaseMin = -360;
    double phaseMax = 360;
    double speedMax = 5000;         // Hz
    double trialMassMax = 1000000;  // g

    Extremes GetAmplitudeExtremes() const;
    Extremes GetPhaseExtremes() const;
    Extremes GetSpeedExtremes(const Unit& unit) const;
    Extremes GetTrialExtremes(const Unit& unit) const;
};
inline constexpr LimitsBalancer LimitsBalancer::def{};

struct LimitsRecorder {
    static const LimitsRecorder def;

    float pretriggerMax = 10;  // minutes
};
inline constexpr LimitsRecorder LimitsRecorder::def{};

}  // namespace kovra
