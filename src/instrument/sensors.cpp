#include "instrument/sensors.h"

#include <algorithm>

#include "base/lg.h"
#include "device/device.h"
#include "instrument/configfile.h"
#include "kovra/core/string.h"
#include "kovra/measure/checks.h"
#include "kovra/measure/ids.h"
#include "kovra/measure/ranges.h"

namespace instrument {

using kovra::ACSensorParam;
using kovra::DCSensorParam;
using kovra::MeasPlaceParam;
using kovra::TachoSensorParam;
using kovra::TriggerParam;

namespace {

constexpr int slots = 4;  // a measuring place has so many AC sensors, and as many DC sensors
constexpr int acCnt = std::min(pelta::limits::channelAc.high + 1, slots);
constexpr int dcCnt = std::min(pelta::limits::channelDc.high + 1, slots);
constexpr int tachoCnt = 1;

constexpr const char* triggerSection = "Trigger";
constexpr const char* tachoSection = "Tacho1";
constexpr const char* sensorsSection = "Sensors";
constexpr const char* prolongationKey = "settling prolongation";

MeasPlaceParam mp;
SensorChecks acChecks{};
SensorChecks dcChecks{};
int lentAc = -1;  // the channel that a LentAc holds, -1 for none

std::string AcSection(int channel) {
    return "AC" + std::to_string(channel + 1);
}

std::string DcSection(int channel) {
    return "DC" + std::to_string(channel + 1);
}

void SaveAc(int channel) {
    if (channel != lentAc) Save(AcSection(channel), mp.ac[channel]);
}

/// Loads a section and saves it, with defaults for values out of their limits: the board refuses those.
template <class Record>
void InitRepaired(const char* section, Record& record, void (*repair)(Record&)) {
    Load(section, record);
    const Record loaded = record;
    repair(record);
    if (record != loaded) base::lg::text(base::lg::error, "[%s] had values out of their limits", section);
    Save(section, record);
}

template <class Id>
constexpr uint32_t Row(Id id) {
    return static_cast<uint32_t>(id);
}

}  // namespace

void InitSensors() {
    mp = MeasPlaceParam::def;
    acChecks = dcChecks = {};

    LoadSensors();
    SaveSensors();
    for (int channel = 0; channel < acCnt; ++channel)
        LoadAndSave(AcSection(channel), mp.ac[channel]);
    for (int channel = 0; channel < dcCnt; ++channel)
        LoadAndSave(DcSection(channel), mp.dc[channel]);
    InitRepaired(tachoSection, mp.tacho, pelta::RepairTachoSensor);
    InitRepaired(triggerSection, mp.trigger, pelta::RepairTrigger);
}

void LoadSensors() {
    cfg.GetUint(sensorsSection, prolongationKey, mp.prolongation);
}

void SaveSensors() {
    cfg.SetUint(sensorsSection, prolongationKey, mp.prolongation);
}

MeasPlaceParam& GetMp() {
    return mp;
}

int GetAcCnt() {
    return acCnt;
}

int GetDcCnt() {
    return dcCnt;
}

int GetTachoCnt() {
    return tachoCnt;
}

ACSensorParam* GetAc(int channel) {
    return channel >= 0 && channel < acCnt ? &mp.ac[channel] : nullptr;
}

DCSensorParam* GetDc(int channel) {
    return channel >= 0 && channel < dcCnt ? &mp.dc[channel] : nullptr;
}

TachoSensorParam* GetTacho() {
    return &mp.tacho;
}

TriggerParam* GetTrig() {
    return &mp.trigger;
}

std::vector<ACSensorParam> GetAcs() {
    return {mp.ac, mp.ac + acCnt};
}

std::vector<DCSensorParam> GetDcs() {
    return {mp.dc, mp.dc + dcCnt};
}

std::vector<TachoSensorParam> GetTachos() {
    return {mp.tacho};
}

void SetAc(int channel, const ACSensorParam& sensor) {
    ACSensorParam* slot = GetAc(channel);
    if (!slot) return;
    *slot = sensor;
    SaveAc(channel);
    WriteConfig();
}

void SetDc(int channel, const DCSensorParam& sensor) {
    DCSensorParam* slot = GetDc(channel);
    if (!slot) return;
    *slot = sensor;
    Save(DcSection(channel), sensor);
    WriteConfig();
}

void SetTacho(const TachoSensorParam& sensor) {
    mp.tacho = sensor;
    Save(tachoSection, sensor);
    WriteConfig();
}

void SetTrig(const TriggerParam& trigger) {
    mp.trigger = trigger;
    Save(triggerSection, trigger);
    WriteConfig();
}

void GetAcEq(base::EqFlags& flags) {
    using Id = pelta::ParamsAc;
    flags.Init(Row(Id::GapChannel) + 1);
    const ACSensorParam& first = mp.ac[0];
    for (const ACSensorParam& sensor : GetAcs()) {
        flags.SetEq(Row(Id::Name), sensor.EqName(first));
        flags.SetEq(Row(Id::Unit), sensor.unit == first.unit);
        flags.SetEq(Row(Id::Sensitivity), sensor.sensitivity == first.sensitivity);
        flags.SetEq(Row(Id::Icp), sensor.icp == first.icp);
    }
}

void GetDcEq(base::EqFlags& flags) {
    using Id = pelta::ParamsDc;
    flags.Init(Row(Id::Position) + 1);
    const DCSensorParam& first = mp.dc[0];
    for (const DCSensorParam& sensor : GetDcs()) {
        flags.SetEq(Row(Id::Name), sensor.EqName(first));
        flags.SetEq(Row(Id::Unit), sensor.unit == first.unit);
        flags.SetEq(Row(Id::Sensitivity), sensor.sensitivity == first.sensitivity);
        flags.SetEq(Row(Id::Offset), sensor.offset == first.offset);
    }
}

void SetAllAc(const ACSensorParam& sensor, const base::EqFlags& flags) {
    using Id = pelta::ParamsAc;
    for (int channel = 0; channel < acCnt; ++channel) {
        ACSensorParam& slot = mp.ac[channel];
        if (flags.IsEntered(Row(Id::Name))) kovra::copy_string(slot.name, sizeof slot.name, sensor.name);
        if (flags.IsEntered(Row(Id::Unit))) slot.unit = sensor.unit;
        if (flags.IsEntered(Row(Id::Sensitivity))) slot.sensitivity = sensor.sensitivity;
        if (flags.IsEntered(Row(Id::Icp))) slot.icp = sensor.icp;
        SaveAc(channel);
    }
    WriteConfig();
}

void SetAllDc(const DCSensorParam& sensor, const base::EqFlags& flags) {
    using Id = pelta::ParamsDc;
    for (int channel = 0; channel < dcCnt; ++channel) {
        DCSensorParam& slot = mp.dc[channel];
        if (flags.IsEntered(Row(Id::Name))) kovra::copy_string(slot.name, sizeof slot.name, sensor.name);
        if (flags.IsEntered(Row(Id::Unit))) slot.unit = sensor.unit;
        if (flags.IsEntered(Row(Id::Sensitivity))) slot.sensitivity = sensor.sensitivity;
        if (flags.IsEntered(Row(Id::Offset))) slot.offset = sensor.offset;
        Save(DcSection(channel), slot);
    }
    WriteConfig();
}

LentAc::LentAc(int channel) : m_channel(channel), m_sensor(mp.ac[channel]) {
    lentAc = channel;
}

LentAc::~LentAc() {
    mp.ac[m_channel] = m_sensor;
    lentAc = -1;
}

SensorChecks& GetAcChecks() {
    return acChecks;
}

SensorChecks& GetDcChecks() {
    return dcChecks;
}

void resetSensorsNames() {
    for (ACSensorParam& sensor : mp.ac)
        sensor.flags = kovra::SensorFlags::None;
    for (DCSensorParam& sensor : mp.dc)
        sensor.flags = kovra::SensorFlags::None;
    acChecks = dcChecks = {};
}

uint32_t GetSettlingProlongation() {
    return mp.prolongation;
}

void SetSettlingProlongation(uint32_t seconds) {
    if (seconds == mp.prolongation) return;
    base::lg::text(base::lg::trace, "set settling prolongation %u sec", seconds);
    mp.prolongation = seconds;
    SaveSensors();
    WriteConfig();
}

void setupHw() {
    device::StreamSetup setup;
    for (int channel = 0; channel < acCnt; ++channel)
        setup.chon[channel] = setup.icp[channel] = mp.ac[channel].icp;
    setup.th1 = mp.tacho.threshold;
    device::Setup(setup, mp.tacho.pulsesPerRotation);
}

}  // namespace instrument
