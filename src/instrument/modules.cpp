#include "instrument/modules.h"

#include "base/exception.h"
#include "base/lg.h"
#include "base/paths.h"
#include "instrument/configfile.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/stream.h"
#include "wrapper/texts/exceptions.h"

namespace instrument {

namespace {

constexpr const char* balancerSection = "Balancer";
constexpr const char* stroboSection = "Strobo";
constexpr const char* veskoSection = "Vesko";
constexpr const char* ultrasoundSection = "Ultrasound";
constexpr const char* ultrasoundSensorSection = "Ultrasound Sensor";

constexpr pelta::LimitsValues<StroboSources> stroboSources{{StroboSources::User, StroboSources::Tacho}};

kovra::MeasTemplates measTemplates;
bool measTemplatesInitialized = false;

kovra::MeasTemplates ReadTemplates(const std::string& path) {
    base::lg::text(base::lg::trace, "Loading: %s...", path.c_str());
    kovra::MeasTemplates templates;
    kovra::StreamFileBuffered file;
    file.OpenForReading(path.c_str());
    wrapper::CheckRet(file.Error());
    templates.Deserialize(file);
    wrapper::CheckRet(file.Error());
    base::lg::text(base::lg::trace, "%s loaded", path.c_str());
    return templates;
}

}  // namespace

void InitModules() {
    cfg.GetSection(balancerSection);  // makes the section, which stays empty until the first balancing job

    StroboSettings strobo;
    LoadStrobo(strobo);
    SaveStrobo(strobo);
    kovra::VeskoParam vesko;
    LoadVesko(vesko);
    SaveVesko(vesko);
    UltrasoundSettings ultrasound;
    kovra::ACSensorParam sensor;
    LoadUltrasound(ultrasound, sensor);
    SaveUltrasound(ultrasound, sensor);
}

kovra::BalancerHead GetBalancerHead() {
    kovra::BalancerHead head;
    head.ResetUnits();
    Load(balancerSection, head);
    const GlobalSettings& global = GetGlobal();
    if (head.amplitudeUnit.IsNone()) head.SetDefaultUnits(global.units == kovra::ImperialMetric::Imperial);
    head.againstRotation = global.anglesAgainstRotation;
    return head;
}

void SetBalancerHead(const kovra::BalancerHead& head) {
    Save(balancerSection, head);
    WriteConfig();
}

void LoadStrobo(StroboSettings& settings) {
    settings = StroboSettings::def;
    Load(stroboSection, settings);
}

void SaveStrobo(const StroboSettings& settings) {
    Save(stroboSection, settings);
}

void SetStrobo(const StroboSettings& settings) {
    SaveStrobo(settings);
    WriteConfig();
}

bool CheckStrobo(const StroboSettings& settings, pelta::ErrorList& list) {
    stroboSources.Check(static_cast<int32_t>(StroboParams::Source), settings.source, list);
    return list.empty();
}

pelta::ErrorList RepairStrobo(StroboSettings& settings) {
    pelta::ErrorList errors;
    if (!CheckStrobo(settings, errors)) settings.source = StroboSettings::def.source;
    return errors;
}

void LoadVesko(kovra::VeskoParam& settings) {
    settings = kovra::VeskoParam::def;
    Load(veskoSection, settings);
}

void SaveVesko(const kovra::VeskoParam& settings) {
    Save(veskoSection, settings);
}

void SetVesko(const kovra::VeskoParam& settings) {
    SaveVesko(settings);
    WriteConfig();
}

void LoadUltrasound(UltrasoundSettings& settings, kovra::ACSensorParam& sensor) {
    settings = {};
    sensor = {.icp = false, .sensitivity = 200, .unit = kovra::Unit::Pascal};
    Load(ultrasoundSection, settings);
    Load(ultrasoundSensorSection, sensor);
}

void SaveUltrasound(const UltrasoundSettings& settings, const kovra::ACSensorParam& sensor) {
    Save(ultrasoundSection, settings);
    Save(ultrasoundSensorSection, sensor);
}

void SetUltrasound(const UltrasoundSettings& settings, const kovra::ACSensorParam& sensor) {
    SaveUltrasound(settings, sensor);
    WriteConfig();
}

std::string GetAccessCode() {
    std::string code = "302";
    Section("Info", false).Key("access code", code);
    return code;
}

const kovra::MeasTemplates& GetMeasTemplates() {
    if (!measTemplatesInitialized) InitMeasTemplates();
    return measTemplates;
}

void InitMeasTemplates() {
    const std::string path = base::paths::getMeasTempl();
    try {
        if (kovra::ExistsPath(path)) measTemplates = ReadTemplates(path);
    } catch (const base::Exception& exception) {
        measTemplates.Clear();
        wrapper::ShowException(std::string("Error while loading ") + base::paths::measTemplName, exception);
    }
    if (measTemplates.Count() == 0) measTemplates.InitWithFactoryItems();
    measTemplatesInitialized = true;
}

}  // namespace instrument
