#include "wrapper/run/checks.h"

#include <algorithm>

#include "instrument/sensors.h"
#include "kovra/measure/checks.h"
#include "kovra/measure/choices.h"
#include "mathm/shaftsensors.h"
#include "text/strings.h"
#include "wrapper/texts/texts.h"

namespace wrapper {

using kovra::ACSensorParam;
using kovra::DataCellTypeParam;
using kovra::DCSensorParam;
using kovra::Unit;
using text::formater;
using text::MeasError;

namespace {

template <class Record>
using Checker = bool (*)(const Record& record, pelta::ErrorList& list);
template <class Id>
using Caption = bool (*)(Id id, formater& out);

/// Writes the limit that an error names.
template <class Id>
struct Limit {
    Caption<Id> caption;
    formater& out;

    void operator()(std::monostate) const {}
    void operator()(pelta::ErrorDetailLimitInt limit) const { int2str(limit.value, out); }
    void operator()(pelta::ErrorDetailLimitDouble limit) const { double2str(limit.value, out); }
    void operator()(pelta::ErrorDetailLimitFreq limit) const { freq2str(limit.value, out); }
    void operator()(pelta::ErrorDetailLimitSpeed limit) const {
        double2str(limit.value * instrument::GetSpeedUnitCoef(), out);
    }
    void operator()(pelta::ErrorDetailLimitChannel limit) const { channel2str(limit.value, out); }
    void operator()(pelta::ErrorDetailOtherParam other) const { caption(Id{other.value}, out); }
};

/// Adds a line for each error: "caption: what is wrong limit".
template <class Record, class Id>
bool AddErrors(const Record& record, Checker<Record> check, Caption<Id> caption, Lines& lines) {
    pelta::ErrorList errors;
    const bool passed = check(record, errors);
    for (const pelta::Error& error : errors) {
        text::formaterex line(512);
        caption(Id{error.id}, line);
        line.AddStr(": ");
        errortype2str(error.code, line);
        if (!std::holds_alternative<std::monostate>(error.detail)) line.AddC(' ');
        std::visit(Limit<Id>{caption, line}, error.detail);
        lines.push_back(line.Finish());
    }
    return passed;
}

template <class Record, class Id>
bool Check(const Record& record, Checker<Record> check, Caption<Id> caption, Lines& lines) {
    lines.clear();
    return AddErrors(record, check, caption, lines);
}

/// Checks the records of several sensors.
template <class Record, class Id>
bool Check(const std::vector<Record>& records, Checker<Record> check, Caption<Id> caption, Lines& lines) {
    lines.clear();
    bool passed = true;
    for (const Record& record : records)
        passed &= AddErrors(record, check, caption, lines);
    return passed;
}

bool Require(bool passed, const std::string& message, Lines& lines) {
    if (!passed) lines.push_back(message);
    return passed;
}

/// The instrument's sensors on the channels that a measurement uses, but for channels that don't exist.
std::vector<ACSensorParam> GetAcSensors(const DataCellTypeParam& definition) {
    std::set<uint8_t> channels;
    definition.GetAcChannels(channels);
    std::vector<ACSensorParam> sensors;
    for (const uint8_t channel : channels)
        if (const ACSensorParam* sensor = instrument::GetAc(channel)) sensors.push_back(*sensor);
    return sensors;
}

std::vector<DCSensorParam> GetDcSensors(const DataCellTypeParam& definition) {
    std::set<uint8_t> channels;
    definition.GetDcChannels(channels);
    std::vector<DCSensorParam> sensors;
    for (const uint8_t channel : channels)
        if (const DCSensorParam* sensor = instrument::GetDc(channel)) sensors.push_back(*sensor);
    return sensors;
}

/// Whether two sensors see where the shaft is. Two at 0 degrees pass, too.
template <class Sensor>
bool ArePlacedWell(const std::vector<Sensor>& sensors) {
    if (sensors.size() != 2) return true;
    const mathm::ShaftSensors shaft(sensors[0].angle, sensors[1].angle);
    return shaft.AreAtZero() || shaft.SeePlace();
}

/// Whether a measurement can have a unit: its kind takes it, and the sensors give it.
bool IsOffered(DataCellTypeParam definition, const Unit& unit) {
    Lines dropped;
    if (!CheckUnitMeasurability(definition, &unit, dropped)) return false;
    if (Unit* const own = definition.GetUnitAddr()) *own = unit;
    pelta::ErrorList errors;
    pelta::CheckDatacell(definition, errors);
    return std::ranges::none_of(errors, [](const pelta::Error& error) {
        return error.id == static_cast<int32_t>(pelta::ParamsMeas::Unit);
    });
}

template <class Sensor>
void AddUserUnit(const std::vector<Sensor>& sensors, const DataCellTypeParam& definition,
                 std::vector<Unit>& units) {
    const auto found = std::ranges::find_if(sensors, [&](const Sensor& sensor) {
        return sensor.unit.IsUser() && IsOffered(definition, sensor.unit);
    });
    if (found != sensors.end()) units.push_back(found->unit);
}

template <class Sensor>
void Store(const std::vector<Sensor>& sensors, const std::set<uint32_t>& channels, Sensor* place) {
    for (uint32_t channel = 0; channel < sensors.size(); ++channel) {
        if (!channels.contains(channel))
            place[channel].unit = Unit::no_unit;
        else if (place[channel] != sensors[channel])
            place[channel] = sensors[channel];
    }
}

}  // namespace

bool CheckDatacell(const DataCellTypeParam& definition, Lines& lines) {
    return Check(definition, pelta::CheckDatacell, measparam2str, lines);
}

bool CheckRecord(const kovra::RecordParam& record, Lines& lines) {
    return Check(record, pelta::CheckRecord, measparam2str, lines);
}

bool CheckVesko(const kovra::VeskoParam& vesko, Lines& lines) {
    return Check(vesko, pelta::CheckVesko, veskoparam2str, lines);
}

bool CheckAcSensor(const ACSensorParam& sensor, Lines& lines) {
    return Check(sensor, pelta::CheckAcSensor, acparam2str, lines);
}

bool CheckDcSensor(const DCSensorParam& sensor, Lines& lines) {
    return Check(sensor, pelta::CheckDcSensor, dcparam2str, lines);
}

bool CheckTachoSensor(const kovra::TachoSensorParam& sensor, Lines& lines) {
    return Check(sensor, pelta::CheckTachoSensor, tachoparam2str, lines);
}

bool CheckTrigger(const kovra::TriggerParam& trigger, Lines& lines) {
    return Check(trigger, pelta::CheckTrigger, triggerparam2str, lines);
}

bool CheckGlobal(const instrument::GlobalSettings& settings, Lines& lines) {
    return Check(settings, instrument::CheckGlobal, globalparam2str, lines);
}

bool CheckStrobo(const instrument::StroboSettings& settings, Lines& lines) {
    return Check(settings, instrument::CheckStrobo, stroboparam2str, lines);
}

bool CheckSensors(const DataCellTypeParam& definition, Lines& lines) {
    if (definition.IsAc()) return CheckAcSensors(GetAcSensors(definition), lines);
    if (definition.IsDc()) return CheckDcSensors(GetDcSensors(definition), lines);
    lines.clear();
    return true;
}

bool CheckAcSensors(const std::vector<ACSensorParam>& sensors, Lines& lines) {
    return Check(sensors, pelta::CheckAcSensor, acparam2str, lines);
}

bool CheckDcSensors(const std::vector<DCSensorParam>& sensors, Lines& lines) {
    return Check(sensors, pelta::CheckDcSensor, dcparam2str, lines);
}

bool CheckPpr(const DataCellTypeParam& definition, double pulsesPerRotation, Lines& lines) {
    return Require(!definition.NeedsOnePulsePerRotation() || pulsesPerRotation == 1,
                   MeasError.PulsesPerRotationError, lines);
}

bool CheckTrig(const DataCellTypeParam& definition, kovra::TrigEnum source, Lines& lines) {
    using kovra::TrigEnum;
    if (definition.NeedsTachoIfAveraged() && definition.IsAveragged())
        return Require(source == TrigEnum::Tacho, MeasError.AvgTachoError, lines);
    return Require(!definition.IsSpeedControled() || source != TrigEnum::Freerun,
                   MeasError.TriggerControledError, lines) &&
           Require(source != TrigEnum::External || !(definition.NeedsTacho() || definition.IsSpeed()),
                   MeasError.ExternalTrigError, lines);
}

bool CheckAngles(const DataCellTypeParam& definition, Lines& lines) {
    const bool placedWell =
        !definition.NeedsSensorAngles() || (definition.IsAc() ? ArePlacedWell(GetAcSensors(definition))
                                                              : ArePlacedWell(GetDcSensors(definition)));
    return Require(placedWell, MeasError.InvalidSensorPosition, lines);
}

bool CheckTrigAndTacho(const kovra::TriggerParam& trigger, const kovra::TachoSensorParam& tacho,
                       Lines& lines) {
    return Require(trigger.source != kovra::TrigEnum::Tacho || tacho.pulsesPerRotation == 1,
                   MeasError.TachoPulsesPerRotationTachoNotAvailable, lines);
}

bool CheckUnitMeasurability(const DataCellTypeParam& definition, const Unit* unit, Lines& lines) {
    if (!unit || definition.IsManualEntry()) return true;
    const auto gives = [&](const Unit& source) {
        return pelta::CheckUnitMeasurability(&source, unit, definition.GetActiveType());
    };
    const auto sensorGives = [&](const auto& sensor) { return gives(sensor.unit); };

    const bool measurable = definition.IsSpeed()
                                ? gives(Unit::herz)
                                : ((definition.IsAc() || definition.IsDc()) && gives(Unit::mV)) ||
                                      (std::ranges::all_of(GetAcSensors(definition), sensorGives) &&
                                       std::ranges::all_of(GetDcSensors(definition), sensorGives));
    return Require(measurable, MeasError.InvalidSensorSettings, lines);
}

std::vector<Unit> Units(const DataCellTypeParam& definition) {
    std::vector<Unit> units;
    if (definition.IsAc()) AddUserUnit(instrument::GetAcs(), definition, units);
    if (definition.IsDc()) AddUserUnit(instrument::GetDcs(), definition, units);
    std::ranges::copy_if(pelta::menu::units_meas, std::back_inserter(units),
                         [&](const Unit& unit) { return IsOffered(definition, unit); });
    return units;
}

void RepairUnit(DataCellTypeParam& definition) {
    Unit* unit = definition.GetUnitAddr();
    if (!unit || IsOffered(definition, *unit)) return;
    const std::vector<Unit> units = Units(definition);
    if (!units.empty()) *unit = units.front();
}

int GetIntegrations(const DataCellTypeParam& definition) {
    const Unit* unit = definition.GetUnitAddr();
    int most = 0;
    if (!unit) return most;
    for (const ACSensorParam& sensor : GetAcSensors(definition)) {
        double k;
        int n;
        if (Unit::GetAcRelation(&sensor.unit, unit, 1, k, n)) most = std::max(most, n);
    }
    return most;
}

void Fit(DataCellTypeParam& definition) {
    float* highpass = definition.GetHighpassAddr();
    if (highpass && GetIntegrations(definition) > 0) *highpass = std::max(*highpass, 1.0f);
}

void StoreSensors(kovra::MeasPlaceParam& place, const std::set<uint32_t>& acChannels,
                  const std::set<uint32_t>& dcChannels) {
    Store(instrument::GetAcs(), acChannels, place.ac);
    Store(instrument::GetDcs(), dcChannels, place.dc);
}

void StoreSensorsAc(kovra::MeasPlaceParam& place, uint32_t channel) {
    StoreSensors(place, {channel}, {});
}

}  // namespace wrapper
