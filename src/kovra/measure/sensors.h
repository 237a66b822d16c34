#pragma once

#include <cfloat>
#include <map>
#include <string>

#include "kovra/core/unit.h"
#include "kovra/measure/enums.h"

// The sensors on the instrument's inputs, and the library of named ones that the user keeps.
namespace kovra {

inline constexpr uint32_t SENSOR_NAME_LEN = 128;

/// Whether a sensor's mounting angle is set. Any value outside of these bounds says that it isn't.
constexpr bool IsSensorAngleDefined(float degrees) {
    return degrees >= -360 && degrees <= 360;
}

struct CommonSensorParam;

/// The vibration sensor on an AC input.
struct ACSensorParam : Record<ACSensorParam> {
    static const ACSensorParam def, def_acc, def_none;
    static constexpr uint8_t GAP_CHANNEL_NONE = 255;

    uint32_t reserved = 0;
    bool icp = true;          // the input feeds the sensor
    float sensitivity = 100;  // mV per unit
    float angle = FLT_MAX;    // see IsSensorAngleDefined
    Unit unit = Unit::g;
    uint8_t gapChannel = GAP_CHANNEL_NONE;  // the DC input that measures this sensor's gap
    char name[SENSOR_NAME_LEN + 1] = {};
    SensorFlags flags = SensorFlags::None;

    auto Fields() {
        return ListFields(reserved, icp, sensitivity, angle, unit, gapChannel, EndedText{name}, flags);
    }

    bool operator==(const ACSensorParam& other) const;
    bool Eq(const ACSensorParam& other) const;  // the sensitivities may differ by 10 %
    bool EqName(const ACSensorParam& other) const { return streqA(name, other.name); }
    bool EqNameAndFlag(const ACSensorParam& other) const { return EqName(other) && flags == other.flags; }

    void FromCommon(const CommonSensorParam& common);  // keeps what the library doesn't know
    void FromJson(const Json::Value& json);
    Json::Value ToJson() const;

    std::string Title() const;              // as "100 mV / g"
    std::string NameAndTitle_Utf8() const;  // as "name (100 mV / g)"
    static std::string NameAndTitle_Utf8(const std::string& name, const std::string& title);
};
inline constexpr ACSensorParam ACSensorParam::def{};
inline constexpr ACSensorParam ACSensorParam::def_acc{};
inline constexpr ACSensorParam ACSensorParam::def_none{.sensitivity = 1, .unit = Unit::no_unit};

/// The sensor on a DC input.
struct DCSensorParam : Record<DCSensorParam> {
    static const DCSensorParam def, def_none;

    float sensitivity = 1;  // mV per unit
    float offset = 0;       // mV
    float angle = FLT_MAX;  // see IsSensorAngleDefined
    Unit unit = Unit::mV;
    char name[SENSOR_NAME_LEN + 1] = {};
    SensorFlags flags = SensorFlags::None;

    auto Fields() { return ListFields(sensitivity, offset, angle, unit, EndedText{name}, flags); }

    bool Eq(const DCSensorParam& other) const;  // sensitivities and offsets may differ by 10 %
    bool EqName(const DCSensorParam& other) const { return streqA(name, other.name); }
    bool EqNameAndFlag(const DCSensorParam& other) const { return EqName(other) && flags == other.flags; }

    void FromCommon(const CommonSensorParam& common);  // keeps what the library doesn't know

    std::string Title() const;  // as "1 mV / mV, 2.5 mV"
    std::string NameAndTitle_Utf8() const;
};
inline constexpr DCSensorParam DCSensorParam::def{};
inline constexpr DCSensorParam DCSensorParam::def_none{.unit = Unit::no_unit};

/// The sensor that gives the pulses of the speed.
struct TachoSensorParam : Record<TachoSensorParam> {
    static const TachoSensorParam def;

    float threshold = 6;  // V
    uint32_t reserved = 1;
    double pulsesPerRotation = 1;
    double minSpeed = 0.5;  // Hz

    auto Fields() { return std::tie(threshold, reserved, pulsesPerRotation, minSpeed); }
    void BeforeWrite() { reserved = 1; }

    bool operator==(const TachoSensorParam& other) const;
};
inline constexpr TachoSensorParam TachoSensorParam::def{};

/// The sensors of one result: in `ac` for an AC kind, in `dc` for a DC kind.
struct Sensors {
    ACSensorParam ac[2];
    DCSensorParam dc[2];
};

/// A sensor in the library, for AC and DC inputs alike.
struct CommonSensorParam {
    bool icp = false;
    float sensitivity = 1;  // mV per unit
    float offset = 0;       // mV
    Unit unit;
    char name[SENSOR_NAME_LEN] = {};  // a byte less than on an input: the longest names are cut

    CommonSensorParam() = default;
    explicit CommonSensorParam(const ACSensorParam& sensor);
    explicit CommonSensorParam(const DCSensorParam& sensor);

    bool operator==(const CommonSensorParam& other) const;

    void FromJson(const Json::Value& json);  // what is missing or of another type stays as it is
    Json::Value ToJson() const;
};

struct SensorsList {
    std::map<std::string, CommonSensorParam> sensors;  // by their names, which are never empty

    void FromJson(const Json::Value& json);  // adds to the list; the last one of a name stays
    Json::Value ToJson() const;

    /// Whether a text stands in the place of a number, where FromJson would silently leave the default.
    static bool HasTextForNumber(const Json::Value& json);
};

}  // namespace kovra
