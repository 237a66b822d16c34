#include "base/eqflags.h"
#include "base/paths.h"
#include "dialog/balancerdf.h"
#include "dialog/balancerrotor.h"
#include "dialog/balancersettings.h"
#include "dialog/balancertrial.h"
#include "dialog/balancerunits.h"
#include "dialog/balancervalues.h"
#include "dialog/graph.h"
#include "dialog/meas.h"
#include "dialog/sensors.h"
#include "dialog/sensortacho.h"
#include "dialog/trigger.h"
#include "dialog/user.h"
#include "files.h"
#include "gui/gallery.h"
#include "instrument/sensors.h"
#include "kovra/measure/ids.h"
#include "kovra/project/balancing.h"
#include "wrapper/texts/values.h"

namespace {

using namespace gui::key;
using kovra::DataCellTypeParam;
using kovra::DataType;

void Show(gui::Dialog& dialog, const Keys& keys) {
    Press(keys);
    dialog.DoModal();
}

// --- Measurement definitions ---

void ShowMeas(const DataCellTypeParam& definition, const Keys& keys = {}) {
    dialog::Meas dialog(definition);
    Show(dialog, keys);
}

struct Kind {
    const char* name;
    DataType kind;
} constexpr kinds[] = {
    {"stat", DataType::Stat},       {"time", DataType::Time},   {"orbit", DataType::Orbit},
    {"speed", DataType::Speed},     {"dorn", DataType::Dorn},   {"orders", DataType::Orda},
    {"aps", DataType::Aps},         {"env", DataType::EnvStat}, {"envspec", DataType::EnvSpec},
    {"envtime", DataType::EnvTime}, {"dc", DataType::Dc},       {"gaps", DataType::Gaps},
    {"smax", DataType::Smax},       {"vesko", DataType::Vesko}, {"shift", DataType::PhaseShift},
    {"ir", DataType::IrTemperature}};
const std::vector<Exhibit> all = [] {
    std::vector<Exhibit> exhibits;
    for (const auto& [name, kind] : kinds)
        exhibits.emplace_back("meas_" + std::string(name), [kind] { ShowMeas(Define(kind)); });
    return exhibits;
}();

const Exhibit spec("meas_spec", [] {
    DataCellTypeParam definition = Define(DataType::Spec);
    definition.spec.spec_window.type = kovra::SpecWindows::Transient;
    definition.spec.spec_avg = 8;
    ShowMeas(definition, {Down, Down});
});
const Exhibit types("meas_types", [] { ShowMeas(Define(DataType::Stat), {Enter, Down}); });
const Exhibit units("meas_units", [] { ShowMeas(Define(DataType::Stat), {Down, Down, Enter}); });
const Exhibit refused("meas_refused", [] {
    ShowMeas(Define(DataType::Stat),
             {Down, Down, Down, Down, Enter, Down, Enter, KEY_3, KEY_0, KEY_0, KEY_0, F3});
});

DataCellTypeParam Recording(float minutes) {
    DataCellTypeParam definition = Define(DataType::Record);
    definition.record.recordSettings = {.length = minutes,
                                        .trigger = kovra::RXC_RecorderTrigger::Amplitude,
                                        .pretrigger = 0.5,
                                        .showPretriggerInSeconds = 1};
    return definition;
}
const Exhibit record("meas_record", [] {
    const Disk disk;
    ShowMeas(Recording(30));
});
const Exhibit shortened("meas_record_shortened", [] {
    const Disk disk;
    ShowMeas(Recording(300));
});

// --- Graphs, triggers and sensors ---

const Exhibit graph("graph", [] {
    dialog::Graph dialog(
        {.scale = kovra::GraphScale::User, .scaleMax = 2.5, .yMetric = kovra::AxeMetrics::Db},
        DataType::Spec);
    Show(dialog, {});
});
const Exhibit trigger("trigger", [] {
    dialog::Trigger dialog({.source = kovra::TrigEnum::Amplitude, .pretrig = -25});
    Show(dialog, {});
});
const Exhibit sources("trigger_sources", [] {
    dialog::Trigger dialog(kovra::TriggerParam{});
    Show(dialog, {Down, Down, Down, Enter});
});

constexpr const char* library = R"({"sensors": [
    {"name": "ACC 102-1A 48210", "icp": true, "sensitivity": 101.3, "offset": 0, "unit": {"id": 8, "prefix": 4}},
    {"name": "Gap probe 8 mm", "icp": false, "sensitivity": 7.87, "offset": -10, "unit": {"id": 2, "prefix": 6}}]})";

void ShowAc(const Keys& keys, base::EqFlags* flags = nullptr) {
    const TempFolder folder;
    folder.Write("sensors/sensors.json", library);
    folder.Write("sensors/ACC 102-1A 48210.lin", "");
    base::paths::datadir = folder.Path();
    dialog::SensorAc dialog({.sensitivity = 100, .angle = 45, .name = "ACC 102-1A 48210"});
    dialog.m_eqFlags = flags;
    Show(dialog, keys);
}
const Exhibit sensorAc("sensor_ac", [] { ShowAc({}); });
const Exhibit names("sensor_names", [] { ShowAc({Down, Down, Down, Enter}); });
const Exhibit unitsAc("sensor_units", [] { ShowAc({Down, Down, Enter}); });
const Exhibit known("sensor_known", [] { ShowAc({Down, Down, Down, Enter, Up, Up, Up, Enter}); });
const Exhibit allAc("sensor_all", [] {
    base::EqFlags flags;
    instrument::GetAcEq(flags);
    flags.SetEq(static_cast<int>(pelta::ParamsAc::Name), false);
    ShowAc({}, &flags);
});
const Exhibit sensorDc("sensor_dc", [] {
    dialog::SensorDc dialog({.sensitivity = 7.87, .offset = -10, .unit = kovra::Unit::micron});
    Show(dialog, {});
});
const Exhibit tacho("tacho", [] {
    dialog::SensorTacho dialog(kovra::TachoSensorParam{});
    Show(dialog, {Enter});
});

// --- The balancer ---

kovra::Job MakeJob(kovra::BalancerMachine machine) {
    kovra::BalancerHead head;
    head.machine = machine;
    head.rotorMass = 85;
    head.radius1 = 310;
    head.qualityGrade = 6.3;
    head.operatingSpeed = 24.75;
    head.blades1 = 12;
    return kovra::Job(head);
}
void ShowBalancer(kovra::BalancerMachine machine, const Keys& keys) {
    dialog::BalancerSettings dialog{dialog::BalancerSetup(MakeJob(machine))};
    Show(dialog, keys);
}
const Exhibit balancer1("balancer1", [] { ShowBalancer(kovra::BalancerMachine::OverhungRotor1, {}); });
const Exhibit balancer2("balancer2", [] { ShowBalancer(kovra::BalancerMachine::Undefined2, {}); });
const Exhibit components("balancer_components", [] {
    ShowBalancer(kovra::BalancerMachine::Undefined2, {Up, Up, Up, Up, Enter});
});
const Exhibit rotor("balancer_rotor", [] {
    const kovra::Job job = MakeJob(kovra::BalancerMachine::Undefined2);
    dialog::BalancerRotor dialog(job);
    Show(dialog, {});
});
const Exhibit balancerUnits("balancer_units", [] {
    dialog::BalancerUnits dialog{kovra::BalancerHead()};
    Show(dialog, {Enter});
});
const Exhibit trial("balancer_trial", [] {
    const kovra::BalancerHead head;
    dialog::BalancerTrial dialog({.amplitude = 20, .phase = 45}, 18.2, head,
                                 {.caption = [](auto& out) { out.AddStr("Angle [°]"); },
                                  .value = [](double angle, auto& out) { wrapper::phase2str(angle, out); },
                                  .parse = [](const char* text) { return std::atof(text); }});
    Show(dialog, {});
});
const Exhibit values("balancer_values", [] {
    const kovra::BalancerHead head;
    dialog::BalancerValues dialog({{0, {9.44, 23.5, 1480}}, {1, {}}}, head);
    Show(dialog, {});
});
const Exhibit influences("balancer_df", [] {
    const kovra::BalancerHead head;
    dialog::BalancerDf dialog({{0, {326, 37.3}}, {1, {112, 125.9}}}, 0, head);
    dialog.m_readonly = true;
    Show(dialog, {});
});

}  // namespace
