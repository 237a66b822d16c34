#include "kovra/core/fileutils.h"
#include "kovra/core/json.h"
#include "kovra/measure/extraslimits.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/projectanalyser.h"

// The extras of a project, "scriptex". Every member may be missing:
//
//     {"limits":  {"alarms": [the project's alarms, see ParamAlarm],
//                  "<id of a data cell>": {its limits, see extraslimits.h}},
//      "borders": {"<id of a data cell>": {"names": [its files in the folder of borders]}}}
namespace kovra {

namespace Tags = Ex::Tags;

Json::Value Ex::AlarmSetup::InitValue(unsigned id, unsigned severity, const std::string& color,
                                      const std::string& name) {
    Json::Value alarm;
    alarm[Tags::id] = id;
    alarm[Tags::severity] = severity;
    alarm[Tags::color] = color;
    alarm[Tags::name] = name;
    return alarm;
}

Json::Value ProjectAnalyser::GetDefaultAlarms() {
    Json::Value alarms;
    alarms.append(Ex::AlarmSetup::InitValue(1, 1, "#009900", Tags::Ok));
    alarms.append(Ex::AlarmSetup::InitValue(2, 2, "#00F0FF", Tags::Warning));
    alarms.append(Ex::AlarmSetup::InitValue(3, 3, "#0099FF", Tags::Alert));
    alarms.append(Ex::AlarmSetup::InitValue(4, 4, "#0000FF", Tags::Danger));
    return alarms;
}

void ProjectAnalyser::PutLimits(const std::string& key, const Json::Value& value) {
    if (!m_extras.isObject()) m_extras = Json::objectValue;
    Ex::PutValue(m_extras[Tags::limits], key, value);
    m_extrasChanged = true;
}

Json::Value ProjectAnalyser::GetAlarms() const {
    const Json::Value& alarms = Ex::TakeValue(Ex::TakeValue(m_extras, Tags::limits), Tags::alarms);
    return alarms.isArray() ? alarms : Json::Value();
}

void ProjectAnalyser::SetAlarms(const Json::Value& alarms) {
    PutLimits(Tags::alarms, alarms);
}

Json::Value ProjectAnalyser::GetLimits(uint32_t id) const {
    if (!ExistsItem(id)) return {};
    return Ex::TakeValueById(Ex::TakeValue(m_extras, Tags::limits), id);
}

void ProjectAnalyser::SetLimits(uint32_t id, const Json::Value& limits, const Json::Value& alarms) {
    if (!ExistsItem(id) || limits == GetLimits(id)) return;
    if (!HasAlarms()) SetAlarms(alarms);

    const Ex::ParamAlarm given(alarms);
    for (const Json::Value& value : Ex::TakeValue(limits, Tags::alarm_ids)) {
        unsigned alarmId = 0;
        if (!Json::FromJson(value, alarmId)) continue;
        Json::Value own = GetAlarms();
        const Json::Value* const alarm = given.Find(alarmId);
        if (!alarm || Ex::ParamAlarm(own).Find(alarmId)) continue;
        own.append(*alarm);
        SetAlarms(own);
    }
    PutLimits(Ex::IdToKey(id), limits);
}

std::vector<std::string> ProjectAnalyser::GetBordersPaths(uint32_t id) const {
    std::vector<std::string> paths;
    if (!ExistsItem(id)) return paths;
    const Json::Value& border = Ex::TakeValueById(Ex::TakeValue(m_extras, Tags::borders), id);
    for (const Json::Value& value : Ex::TakeValue(border, Tags::names)) {
        std::string name;
        if (Json::FromJson(value, name)) paths.push_back(AppendPath(GetBordersDest(GetPath()), name));
    }
    return paths;
}

Ret ProjectAnalyser::SaveExtras() {
    if (!HasPath()) return Ret::FileNotSpecified;
    const Ret ret = JsonWriterEx().Write(AppendPath(GetPath(), SCRIPTEX), m_extras);
    if (ret == Ret::NoError) m_extrasChanged = false;
    return ret;
}

}  // namespace kovra
