#include "instrument/configfile.h"

#include <algorithm>
#include <cerrno>
#include <cfloat>
#include <cmath>

#include "base/lg.h"
#include "base/paths.h"
#include "instrument/instrument.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/json.h"

namespace instrument {

base::Config cfg;

namespace {
bool writable = true;
int writeError = 0;  // errno of the last write, 0 when it succeeded
}  // namespace

void ReadConfig() {
    const std::string& path = base::paths::cfgfile;
    // A file that is there but cannot be read is left alone: the next start may read the settings in it.
    writable = cfg.Read(path) || !kovra::ExistsPath(path);
    if (!writable) base::lg::FailedCall("cfg.Read(path)");
}

void WriteConfig() {
    const std::string& path = base::paths::cfgfile;
    if (!writable) {
        writeError = EPERM;
        base::lg::text(base::lg::error, "%s was not readable and is left alone", path.c_str());
    } else if (cfg.Write(path)) {
        writeError = 0;
    } else {
        writeError = errno;
        base::lg::FailedCall("cfg.Write(path)");
    }
}

bool IsStored() {
    errno = writeError;
    return writeError == 0;
}

// The getters make "not set" of a real number that is nonsense. A sensor with that sensitivity would show 0
// for everything, so the field keeps its value.
template <class T>
void Section::Exchange(const char* key, T& value, Get<T> get, Set<T> set) const {
    if (m_save) return (cfg.*set)(m_name, key, value);
    T number;
    const int count = (cfg.*get)(m_name, key, number);
    if (count == 1 && std::isfinite(number)) {
        value = number;
    } else if (count >= 0) {
        base::lg::text(base::lg::error, "[%s] %s is no number: %s", m_name.c_str(), key,
                       cfg.GetValue(m_name, key));
    }
}

void Section::Key(const char* key, bool& value) const {
    Exchange(key, value, &base::Config::GetBool, &base::Config::SetBool);
}

void Section::Key(const char* key, int32_t& value) const {
    Exchange(key, value, &base::Config::GetInt, &base::Config::SetInt);
}

void Section::Key(const char* key, uint32_t& value) const {
    Exchange(key, value, &base::Config::GetUint, &base::Config::SetUint);
}

void Section::Key(const char* key, uint8_t& value) const {
    Exchange(key, value, &base::Config::GetUchar, &base::Config::SetUchar);
}

void Section::Key(const char* key, float& value) const {
    Exchange(key, value, &base::Config::GetFloat, &base::Config::SetFloat);
}

void Section::Key(const char* key, double& value) const {
    Exchange(key, value, &base::Config::GetDouble, &base::Config::SetDouble);
}

void Section::Key(const char* key, std::string& value) const {
    if (!m_save) {
        cfg.GetStr(m_name, key, value);
        if (value.ends_with('\r')) value.pop_back();  // the end of a line that was edited on a PC
        return;
    }
    std::string line = value;  // a sensor's name that a PC has written can have several lines
    std::ranges::replace(line, '\n', ' ');
    cfg.SetStr(m_name, key, line);
}

void Section::Key(const char* key, kovra::Unit& value) const {
    std::string text;
    if (m_save) Json::ValueAsString(value.ToJson(), text);
    Key(key, text);
    if (m_save) return;
    Json::Value json;
    Json::StringAsValue(text, json);
    value.FromJson(json);
}

namespace {

void UnitKeys(const Section& section, kovra::Unit& unit) {
    section.Key("unit id", unit.id);
    section.Key("unit prefix", unit.prefix);
    section.Key("unit user", unit.user);
    section.Key("unit code page", unit.codepage);
}

void AngleKey(const Section& section, float& degrees) {
    if (!kovra::IsSensorAngleDefined(degrees)) degrees = FLT_MAX;
    section.Key("angle", degrees);
}

}  // namespace

void Keys(const Section& section, GlobalSettings& settings) {
    section.Key("route autosave", settings.routeAutosave);
    section.Key("route autoforward", settings.routeAutoforward);
    section.Key("check route sensors", settings.checkRouteSensors);
    section.Key("check off route sensors", settings.checkOffRouteSensors);
    section.Key("screenshots", settings.screenshots);
    section.Key("language", settings.language);
    section.Key("units", settings.units, kovra::ImperialMetric::Imperial);
    section.Key("val type", settings.valType, kovra::ValueTypes::Rms);
    section.Key("speed unit", settings.speedUnit);
    section.Key("freq unit", settings.freqUnit);
    section.Key("phase range", settings.phaseRange, PhaseRanges::From0To360);
    section.Key("date format", settings.dateFormat, text::DateFormats::MonthDayYear);
    section.Key("poweroff", settings.poweroff);
    section.Key("background", settings.background, Backgrounds::White);
    section.Key("adavanced", settings.advanced);  // spelt like this in every file there is
    section.Key("angles counting", settings.anglesAgainstRotation);
}

void Keys(const Section& section, kovra::ACSensorParam& sensor) {
    UnitKeys(section, sensor.unit);
    section.Key("sensitivity", sensor.sensitivity);
    section.Key("icp", sensor.icp);
    AngleKey(section, sensor.angle);
    section.Key("dc gap channel", sensor.gapChannel);
    section.Key("name", sensor.name);
}

void Keys(const Section& section, kovra::DCSensorParam& sensor) {
    UnitKeys(section, sensor.unit);
    section.Key("sensitivity", sensor.sensitivity);
    section.Key("offset", sensor.offset);
    AngleKey(section, sensor.angle);
    section.Key("name", sensor.name);
}

void Keys(const Section& section, kovra::TachoSensorParam& sensor) {
    section.Key("trig th", sensor.threshold);
    section.Key("pulses per rotation", sensor.pulsesPerRotation);
    section.Key("min speed", sensor.minSpeed);
}

void Keys(const Section& section, kovra::TriggerParam& trigger) {
    section.Key("mode", trigger.mode, kovra::TrigModeEnum::Retrig);
    section.Key("runup mode", trigger.runupMode, kovra::RunupModeEnum::AsapAll);
    section.Key("time change [Hz]", trigger.timeChange);  // the units in these two names are exchanged
    section.Key("speed change [s]", trigger.speedChange);
    section.Key("source", trigger.source, kovra::TrigEnum::ManualSequential);
    section.Key("pretrig", trigger.pretrig);
    section.Key("ampl trig channel", trigger.amplChannel);
    section.Key("ampl trig level", trigger.amplLevel);
    section.Key("external trig edge", trigger.externalEdge, kovra::Edges::Falling);
    section.Key("external trig level", trigger.externalLevel);
    section.Key("use ampl tacho", trigger.useAmplTacho);
    section.Key("ampl tacho hysteresis", trigger.amplTachoHysteresis);
}

void Keys(const Section& section, kovra::BalancerHead& head) {
    section.Key("amplitude", head.amplitudeUnit);
    section.Key("speed", head.speedUnit);
    section.Key("mass", head.massUnit);
    section.Key("rotor mass", head.rotorMassUnit);
    section.Key("radius", head.radiusUnit);
    section.Key("unbalance", head.unbalanceUnit);
}

void Keys(const Section& section, kovra::VeskoParam& settings) {
    section.Key("channel", settings.vesko_channel);
    section.Key("alarms", settings.vesko_alarms, kovra::Alarms::None);
    section.Key("fmin", settings.vesko_velHighpass);
    section.Key("vel multiplier", settings.vesko_velLimitCoef);
    section.Key("acc fmin", settings.vesko_accHighpass);
    section.Key("acc multiplier", settings.vesko_accLimitCoef);
}

void Keys(const Section& section, StroboSettings& settings) {
    section.Key("source", settings.source, StroboSources::Tacho);
    section.Key("rpm", settings.rpm);
}

void Keys(const Section& section, UltrasoundSettings& settings) {
    section.Key("scale-min", settings.scaleMin);
    section.Key("scale-max", settings.scaleMax);
}

namespace configuration {

std::string profilepath;

void load() {
    setdef();
    Section("Profile", false).Key("path", profilepath);
}

void save() {
    Section("Profile", true).Key("path", profilepath);
    WriteConfig();
}

void setdef() {
    profilepath = base::paths::profilefile;
}

}  // namespace configuration

}  // namespace instrument
