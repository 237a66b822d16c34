#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "kovra/core/unit.h"
#include "kovra/measure/enums.h"
#include "kovra/measure/ranges.h"
#include "text/datetimeformater.h"

// The settings that hold for the whole instrument, and what follows from them: the units in which values are
// shown, and the module that is open. Everybody reads them; they change on the GUI thread only.
namespace instrument {

enum class PhaseRanges : uint32_t {
    PlusMinus180 = 0,
    From0To360 = 1,
};

enum class Backgrounds : uint32_t { Black = 0, White = 1 };

// Bits of GlobalSettings::advanced. The others are kept and have no effect.
inline constexpr uint32_t advancedNoSaveQuestion = 1;  // measuring screens don't offer to save
/// After some values were typed in, asks whether to measure the others.
inline constexpr uint32_t advancedContinueQuestion = 2;

struct GlobalSettings {
    static const GlobalSettings def;

    bool routeAutosave = true;          // a route saves measured data by itself
    bool routeAutoforward = false;      // a route leaves a place by itself once it is measured and saved
    bool checkRouteSensors = true;      // compares sensors with those of a place that a PC prepared
    bool checkOffRouteSensors = false;  // compares sensors with those of a place that was made here
    std::string language = "eng";
    kovra::ImperialMetric units = kovra::ImperialMetric::Metric;
    kovra::ValueTypes valType = kovra::ValueTypes::Rms;
    kovra::UnitIdEnum speedUnit = kovra::Unit::herz.id;
    kovra::UnitIdEnum freqUnit = kovra::Unit::herz.id;
    PhaseRanges phaseRange = PhaseRanges::PlusMinus180;
    text::DateFormats dateFormat = text::DateFormats::DayMonthYear;
    bool screenshots = false;
    int32_t poweroff = 30;  // minutes without a key until the instrument switches itself off; 0 for never
    Backgrounds background = Backgrounds::Black;
    uint32_t advanced = 0;
    bool anglesAgainstRotation = false;  // angles are counted against the rotation

    bool operator==(const GlobalSettings&) const = default;
};
inline const GlobalSettings GlobalSettings::def;

/// The numbers of the settings in validation errors and as rows of their dialog.
enum class GlobalParams : int32_t {
    RouteAutosave = 0,
    RouteAutoforward = 1,
    CheckRouteSensors = 2,
    Screenshots = 3,
    Language = 4,
    Units = 5,
    ValueType = 6,
    SpeedUnit = 7,
    FreqUnit = 8,
    PhaseRange = 9,
    DateFormat = 10,
    PowerOff = 11,
    Background = 12,
    Advanced = 13,
    AnglesCounting = 14,
};

const GlobalSettings& GetGlobal();

/// Applies settings and keeps them in the configuration file. The language is loaded when it changed, or when
/// `reloadLanguage` asks for it.
void SetGlobal(const GlobalSettings& settings, bool reloadLanguage);

/// Lets the program follow the settings: both units, the power-off timer and the background.
void OnGlobal();
void SetSpeedUnit();  // also sets the unit of new speed measurements
void SetFreqUnit();

/// Adds an error for every setting that is out of its limits, and answers whether the list is empty then.
bool CheckGlobal(const GlobalSettings& settings, pelta::ErrorList& list);
/// Puts the default into every setting that is out of its limits, and answers the errors.
pelta::ErrorList RepairGlobal(GlobalSettings& settings);

/// Colours the screen. Does nothing until the interface sets it.
inline std::function<void(Backgrounds)> setBackground = [](Backgrounds) {};

// How values are shown. A value in hertz times the coefficient is the value in the chosen unit.

const kovra::Unit& GetSpeedUnit();
const char* GetSpeedUnitText();
double GetSpeedUnitCoef();
const kovra::Unit& GetFreqUnit();
const char* GetFreqUnitText();
double GetFreqUnitCoef();
bool IsSpeedUnitCP();  // cycles per minute or second

const kovra::Unit& GetAccUnit();
const kovra::Unit& GetVelUnit();
const kovra::Unit& GetDisplUnit();
const kovra::ValueTypes& GetValType();

PhaseRanges GetPhaseRange();
double recalcPhaseByRange(double degrees);  // brings -180 to 180 degrees into the chosen range

/// Whether the user may choose measurements of this kind.
constexpr bool isEnabledType(kovra::DataType) {
    return true;
}

// The module that is open.

enum class Modules : uint32_t {
    None = 0,  // the main menu
    Analyzer = 1,
    Route = 2,
    Runup = 3,
    Vesko = 4,
    Strobo = 5,
    Balancer = 6,
    Meter = 7,
    Recorder = 8,
    Ultrasound = 9,
};

Modules GetModul();
bool SetModul(Modules module);  // false for what is no module
inline bool IsRoute() {
    return GetModul() == Modules::Route;
}

}  // namespace instrument
