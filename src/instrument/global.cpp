#include "instrument/global.h"

#include <algorithm>

#include "events/events.h"
#include "instrument/configfile.h"
#include "kovra/measure/kindparams.h"
#include "text/text.h"

namespace instrument {

using kovra::Unit;

namespace {

constexpr const char* sectionName = "Global";
constexpr int secondsPerMinute = 60;

namespace limits {

using kovra::ImperialMetric;
using pelta::LimitsValues;
using text::DateFormats;

constexpr LimitsValues<PhaseRanges> phaseRange{{PhaseRanges::PlusMinus180, PhaseRanges::From0To360}};
constexpr LimitsValues<DateFormats> dateFormat{
    {DateFormats::DayMonthYear, DateFormats::YearMonthDay, DateFormats::MonthDayYear}};
constexpr LimitsValues<ImperialMetric> units{{ImperialMetric::Metric, ImperialMetric::Imperial}};
constexpr LimitsValues<Backgrounds> background{{Backgrounds::Black, Backgrounds::White}};
constexpr pelta::LimitsLowEqHighEq<int32_t, pelta::ErrorDetailLimitInt> poweroff{
    0, INT32_MAX / secondsPerMinute};

}  // namespace limits

GlobalSettings global;
Unit speedUnit = Unit::herz;
Unit freqUnit = Unit::herz;
Modules actual_modul = Modules::None;

/// Adds an error for each setting that is out of its limits. `repaired` gets the defaults of these settings,
/// and may be null.
void Test(const GlobalSettings& settings, pelta::ErrorList& list, GlobalSettings* repaired) {
    const auto test = [&](GlobalParams id, const auto& limit, auto GlobalSettings::*setting) {
        if (!limit.Check(static_cast<int32_t>(id), settings.*setting, list) && repaired)
            repaired->*setting = GlobalSettings::def.*setting;
    };
    test(GlobalParams::PhaseRange, limits::phaseRange, &GlobalSettings::phaseRange);
    test(GlobalParams::DateFormat, limits::dateFormat, &GlobalSettings::dateFormat);
    test(GlobalParams::Units, limits::units, &GlobalSettings::units);
    test(GlobalParams::FreqUnit, pelta::limits::speedIds, &GlobalSettings::freqUnit);
    test(GlobalParams::SpeedUnit, pelta::limits::speedIds, &GlobalSettings::speedUnit);
    test(GlobalParams::PowerOff, limits::poweroff, &GlobalSettings::poweroff);
    test(GlobalParams::Background, limits::background, &GlobalSettings::background);
}

/// What is no unit of speeds and frequencies becomes hertz.
Unit Resolve(kovra::UnitIdEnum& id) {
    if (Unit::GetDefinitionById(id).type != kovra::UnitTypeIdEnum::Frequency) id = Unit::herz.id;
    return Unit::Create(id, kovra::PrefixNone);
}

/// In older files a setting of its own says what advancedNoSaveQuestion says now.
void TakeOldSaveQuestion() {
    constexpr const char* key = "save data dialog";
    bool ask = true;
    cfg.GetBool(sectionName, key, ask);
    if (ask) return;
    global.advanced |= advancedNoSaveQuestion;
    cfg.EraseElement(sectionName, key);
}

}  // namespace

void InitGlobal() {
    global = {};
    Load(sectionName, global);
    // Older files have the name of a file here: "eng.txt" and "eng_1.txt" mean "eng".
    for (const char end : {'_', '.'})
        global.language.resize(std::min(global.language.rfind(end), global.language.size()));
    TakeOldSaveQuestion();
    pelta::ErrorList dropped;
    if (!limits::poweroff.Check(0, global.poweroff, dropped)) global.poweroff = GlobalSettings::def.poweroff;

    text::loadlang(global.language);  // without any language file the texts are English
    OnGlobal();
    Save(sectionName, global);
}

const GlobalSettings& GetGlobal() {
    return global;
}

void SetGlobal(const GlobalSettings& settings, bool reloadLanguage) {
    if (reloadLanguage || settings.language != global.language) text::loadlang(settings.language);
    global = settings;
    Save(sectionName, global);
    WriteConfig();
    OnGlobal();
}

void OnGlobal() {
    SetSpeedUnit();
    SetFreqUnit();
    events::setPoweroffTimeout(global.poweroff * secondsPerMinute);
    setBackground(global.background);
}

void SetSpeedUnit() {
    speedUnit = Resolve(global.speedUnit);
    kovra::SpeedParam::unitOfNew = speedUnit;
}

void SetFreqUnit() {
    freqUnit = Resolve(global.freqUnit);
}

bool CheckGlobal(const GlobalSettings& settings, pelta::ErrorList& list) {
    Test(settings, list, nullptr);
    return list.empty();
}

pelta::ErrorList RepairGlobal(GlobalSettings& settings) {
    pelta::ErrorList list;
    Test(settings, list, &settings);
    return list;
}

const Unit& GetSpeedUnit() {
    return speedUnit;
}

const char* GetSpeedUnitText() {
    return speedUnit.GetDefinition().ascii;
}

double GetSpeedUnitCoef() {
    return speedUnit.GetDefinition().coefficient;
}

const Unit& GetFreqUnit() {
    return freqUnit;
}

const char* GetFreqUnitText() {
    return freqUnit.GetDefinition().ascii;
}

double GetFreqUnitCoef() {
    return freqUnit.GetDefinition().coefficient;
}

bool IsSpeedUnitCP() {
    return speedUnit == Unit::CPM || speedUnit == Unit::CPS;
}

const Unit& GetAccUnit() {
    return Unit::g;
}

const Unit& GetVelUnit() {
    return global.units == kovra::ImperialMetric::Imperial ? Unit::inch_in_sec : Unit::mm_in_sec;
}

const Unit& GetDisplUnit() {
    return global.units == kovra::ImperialMetric::Imperial ? Unit::mil : Unit::micron;
}

const kovra::ValueTypes& GetValType() {
    return global.valType;
}

PhaseRanges GetPhaseRange() {
    return global.phaseRange;
}

double recalcPhaseByRange(double degrees) {
    return global.phaseRange == PhaseRanges::From0To360 && degrees < 0 ? degrees + 360 : degrees;
}

Modules GetModul() {
    return actual_modul;
}

bool SetModul(Modules module) {
    if (module > Modules::Ultrasound) return false;
    actual_modul = module;
    return true;
}

}  // namespace instrument
