#include "dialog/sensorlibrary.h"

#include <cstdio>
#include <type_traits>

#include "base/exception.h"
#include "gui/messagebox.h"
#include "kovra/core/json.h"
#include "text/strings.h"
#include "utils/string.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/texts/exceptions.h"

namespace dialog {

namespace {

bool Ask(const char* name, const std::string& question) {
    std::string known = text::SensorDlg.SensorAlreadyDefined;
    utils::string::replaceAll(known, "%s", name);
    return gui::Ask(known, question);
}

}  // namespace

std::string SensorLibrary::Read(const std::string& file) try {
    m_list = {};
    m_unreadable = true;
    Json::Value json;
    kovra::JsonReaderEx reader;
    const kovra::Ret result = reader.Read(file, json, false);
    if (result == kovra::Ret::CompatibilityError) return reader.GetMessage();
    wrapper::CheckRet(result);
    m_list.FromJson(json);
    m_unreadable = false;
    return "";
} catch (const std::exception& exception) {
    return exception.what();
}

template <class Sensor>
bool SensorLibrary::Holds(const Sensor& sensor) const {
    const kovra::CommonSensorParam named(sensor);
    const auto entry = Get().find(named.name);
    if (entry == Get().end()) return false;
    Sensor known = sensor;
    known.FromCommon(entry->second);
    return kovra::CommonSensorParam(known) == named;
}
template bool SensorLibrary::Holds(const kovra::ACSensorParam& sensor) const;
template bool SensorLibrary::Holds(const kovra::DCSensorParam& sensor) const;

template <class Sensor>
bool SensorLibrary::LoadSensor(Sensor& sensor, bool ask) const {
    const auto entry = Get().find(sensor.name);
    if (entry == Get().end()) return false;
    Sensor loaded = sensor;
    loaded.FromCommon(entry->second);
    if (ask && !(loaded == sensor) && !Ask(sensor.name, text::SensorDlg.LoadParametersQuestion)) return false;
    sensor = loaded;
    return true;
}
template bool SensorLibrary::LoadSensor(kovra::ACSensorParam& sensor, bool ask) const;
template bool SensorLibrary::LoadSensor(kovra::DCSensorParam& sensor, bool ask) const;

template <class Sensor>
void SensorLibrary::SaveSensor(const Sensor& sensor) {
    kovra::CommonSensorParam named(sensor);
    if (!*named.name) return;
    const auto entry = Get().find(named.name);
    if (entry != Get().end()) {
        if (!Ask(named.name, text::SensorDlg.RewriteParametersQuestion)) return;
        // A proximity probe is on an AC input and on a DC input at once.
        if constexpr (std::is_same_v<Sensor, kovra::ACSensorParam>)
            named.offset = entry->second.offset;
        else
            named.icp = entry->second.icp;
    }
    m_list.sensors[named.name] = named;
    Write();
}
template void SensorLibrary::SaveSensor(const kovra::ACSensorParam& sensor);
template void SensorLibrary::SaveSensor(const kovra::DCSensorParam& sensor);

void SensorLibrary::DeleteSensor(const std::string& name) {
    if (name.empty()) return;
    m_list.sensors.erase(name);
    Write();
}

void SensorLibrary::Write() try {
    const std::string file = base::paths::getSensorsJson();
    if (m_unreadable && std::rename(file.c_str(), (file + ".bad").c_str()) != 0)
        wrapper::CheckRet(kovra::Ret::Write);
    m_unreadable = false;
    wrapper::create_dir_inoexist(base::paths::getSensors());  // without the folder the writing fails
    wrapper::CheckRet(kovra::JsonWriterEx().Write(file, m_list.ToJson()));
} catch (const std::exception& exception) {
    gui::ShowError(text::SensorDlg.ErrWritingSensorsList, {exception.what()});
}

}  // namespace dialog
