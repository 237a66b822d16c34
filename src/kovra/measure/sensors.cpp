#include "kovra/measure/sensors.h"

#include <algorithm>
#include <cmath>

#include "kovra/core/json.h"
#include "kovra/measure/extras.h"

namespace kovra {

using Ex::TakeValue;
using Ex::VarToString;

namespace {

constexpr char tagSensors[] = "sensors";
constexpr char tagName[] = "name";
constexpr char tagIcp[] = "icp";
constexpr char tagSensitivity[] = "sensitivity";
constexpr char tagOffset[] = "offset";
constexpr char tagUnit[] = "unit";

bool IsClose(float value, float to) {
    const float tolerance = std::abs(to) * 10 / 100;
    return value >= to - tolerance && value <= to + tolerance;
}

// What the JSON of AC sensors and of library entries has in common.

template <class Sensor>
void ReadSensor(Sensor& sensor, const Json::Value& json) {
    Json::CharArrayDst{sensor.name, SENSOR_NAME_LEN}.FromJson(TakeValue(json, tagName));
    Json::FromJson(TakeValue(json, tagIcp), sensor.icp);
    Json::FromJson(TakeValue(json, tagSensitivity), sensor.sensitivity);
    sensor.unit.FromJson(TakeValue(json, tagUnit));
}

template <class Sensor>
Json::Value WriteSensor(const Sensor& sensor) {
    Json::Value json;
    json[tagName] = sensor.name;
    json[tagIcp] = sensor.icp;
    json[tagSensitivity] = sensor.sensitivity;
    json[tagUnit] = sensor.unit.ToJson();
    return json;
}

}  // namespace

bool ACSensorParam::operator==(const ACSensorParam& other) const {
    ACSensorParam same = other;
    same.reserved = reserved;
    return EqualFields(same);
}

bool ACSensorParam::Eq(const ACSensorParam& other) const {
    ACSensorParam same = other;
    same.sensitivity = sensitivity;
    return *this == same && IsClose(other.sensitivity, sensitivity);
}

void ACSensorParam::FromCommon(const CommonSensorParam& common) {
    icp = common.icp;
    sensitivity = common.sensitivity;
    unit = common.unit;
    copy_string(name, sizeof name, common.name);
}

void ACSensorParam::FromJson(const Json::Value& json) {
    ReadSensor(*this, json);
}

Json::Value ACSensorParam::ToJson() const {
    return WriteSensor(*this);
}

std::string ACSensorParam::Title() const {
    return VarToString(sensitivity) + " mV / " + unit.GetTextW();
}

std::string ACSensorParam::NameAndTitle_Utf8() const {
    return NameAndTitle_Utf8(name, Title());
}

std::string ACSensorParam::NameAndTitle_Utf8(const std::string& name, const std::string& title) {
    return name.empty() ? title : name + " (" + title + ")";
}

bool DCSensorParam::Eq(const DCSensorParam& other) const {
    DCSensorParam same = other;
    same.sensitivity = sensitivity;
    same.offset = offset;
    return *this == same && IsClose(other.sensitivity, sensitivity) && IsClose(other.offset, offset);
}

void DCSensorParam::FromCommon(const CommonSensorParam& common) {
    sensitivity = common.sensitivity;
    offset = common.offset;
    unit = common.unit;
    copy_string(name, sizeof name, common.name);
}

std::string DCSensorParam::Title() const {
    const std::string title = VarToString(sensitivity) + " mV / " + unit.GetTextW();
    return offset == 0 ? title : title + ", " + VarToString(offset) + " mV";
}

std::string DCSensorParam::NameAndTitle_Utf8() const {
    return ACSensorParam::NameAndTitle_Utf8(name, Title());
}

bool TachoSensorParam::operator==(const TachoSensorParam& other) const {
    TachoSensorParam same = other;
    same.reserved = reserved;
    return EqualFields(same);
}

CommonSensorParam::CommonSensorParam(const ACSensorParam& sensor)
    : icp(sensor.icp), sensitivity(sensor.sensitivity), unit(sensor.unit) {
    copy_string(name, sizeof name, sensor.name);
}

CommonSensorParam::CommonSensorParam(const DCSensorParam& sensor)
    : sensitivity(sensor.sensitivity), offset(sensor.offset), unit(sensor.unit) {
    copy_string(name, sizeof name, sensor.name);
}

bool CommonSensorParam::operator==(const CommonSensorParam& other) const {
    return icp == other.icp && sensitivity == other.sensitivity && offset == other.offset &&
           unit == other.unit && streqA(name, other.name);
}

void CommonSensorParam::FromJson(const Json::Value& json) {
    ReadSensor(*this, json);
    Json::FromJson(TakeValue(json, tagOffset), offset);
}

Json::Value CommonSensorParam::ToJson() const {
    Json::Value json = WriteSensor(*this);
    json[tagOffset] = offset;
    return json;
}

void SensorsList::FromJson(const Json::Value& json) {
    const Json::Value& entries = TakeValue(json, tagSensors);
    if (!entries.isArray()) return;
    for (const Json::Value& entry : entries) {
        CommonSensorParam sensor;
        sensor.FromJson(entry);
        if (!IsStrEmpty(sensor.name)) sensors[sensor.name] = sensor;
    }
}

Json::Value SensorsList::ToJson() const {
    Json::Value json;
    Json::Value& entries = json[tagSensors];
    for (const auto& [name, sensor] : sensors)
        entries.append(sensor.ToJson());
    return json;
}

bool SensorsList::HasTextForNumber(const Json::Value& json) {
    const Json::Value& entries = TakeValue(json, tagSensors);
    return std::any_of(entries.begin(), entries.end(), [](const Json::Value& entry) {
        return TakeValue(entry, tagSensitivity).isString() || TakeValue(entry, tagOffset).isString();
    });
}

}  // namespace kovra
