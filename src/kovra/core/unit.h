#pragma once

#include <cstdint>
#include <json/forwards.h>
#include <map>
#include <string>
#include <vector>

#include "kovra/core/fields.h"
#include "kovra/core/string.h"
#include "kovra/core/values.h"

// Physical units: their texts, and how they are related. The table of all units is in unittable.cpp; whole
// values are converted by recalculate.h. Which units the dialogs offer stands in kovra/measure/choices.h.
namespace kovra {

/// What a unit measures.
enum class UnitTypeIdEnum : uint32_t {
    None = 0,
    User = 1,
    Length = 2,
    Velocity = 3,
    Acceleration = 4,
    Temperature = 5,
    Voltage = 6,
    Frequency = 7,
    Mass = 8,
    Time = 9,
    Pressure = 10,
    Force = 11,
    Power = 12,
    Current = 13,
    Angle = 14,
    Percent = 15,
    Area = 16,
    Volume = 17,
    Torque = 19,
    Energy = 20,
    Orders = 21,
    Unbalance = 22,
};

/// The index of an SI prefix, as files hold it.
enum UnitPrefixes : uint32_t {
    PrefixTera = 0,
    PrefixGiga = 1,
    PrefixMega = 2,
    PrefixKilo = 3,
    PrefixNone = 4,
    PrefixMilli = 5,
    PrefixMicro = 6,
    PrefixNano = 7,
    PrefixPico = 8,
    PrefixDeci = 9,
    PrefixCenti = 10,
    PrefixDeka = 11,
    PrefixHecto = 12,
    PrefixCount = 13,
};

/// The row of a unit in the unit table. Code takes it from the constants of Unit, such as Unit::herz.id.
using UnitIdEnum = uint32_t;

inline constexpr int USER_UNIT_LEN = 20;

/// A row of the unit table. A value in this unit is the value in the base unit times coefficient plus offset.
struct UnitDefinition {
    UnitIdEnum id;
    const char* ascii;    // symbol for plain text
    const char* display;  // symbol for the display
    const char* name;
    UnitTypeIdEnum type;
    ImperialMetric system;
    UnitIdEnum base;
    double coefficient;
    double offset = 0;
    UnitIdEnum derivative = 0;  // the unit after differentiating over time, 0 for none
    UnitIdEnum integral = 0;
    UnitPrefixes defaultPrefix = PrefixNone;
    uint32_t pqsId = 0;  // the id that the PC software uses, 0 for none
    double dbReference = 1;
    const char* prefixes = "";  // the letters of the prefixes that GetUnitsByType lists, see PrefixMap
};

inline constexpr uint32_t defKovraUnitTableCnt = 113;
extern const UnitDefinition defKovraUnitTable[defKovraUnitTableCnt];

/// A physical unit: a row of the unit table with an SI prefix, or a short text of the user's.
struct Unit : Record<Unit> {
    static const Unit def;

    UnitIdEnum id = 0;
    uint32_t prefix = PrefixNone;
    char user[USER_UNIT_LEN] = {};
    uint32_t codepage = 0;  // the code page of `user`

    auto Fields() { return std::tie(id, prefix, user, codepage); }

    static const Unit no_unit, user_unit, mm, micron, inch, mil, m_in_sec, mm_in_sec, inch_in_sec, m_in_sec2,
        g, inch_in_sec2, celsius, kelvin, V, mV, herz, RPM, gram, kilo_gram, sec, msec, Pascal, kiloPascal,
        megaPascal, newton, watt, kiloWatt, megaWatt, A, mA, CPM, CPS, ounce, fahrenheit, bar, atm, PSI, deg,
        percent, minute, hour, day, meter, foot, pound, grammeter, grammilimeter, ouncemeter;

    bool operator==(const Unit& other) const;  // user units by text and code page, others by id and prefix

    void FromJson(const Json::Value& json);
    Json::Value ToJson() const;

    bool IsUser() const { return id == 1; }
    bool IsNone() const { return id == 0; }
    bool IsGapUnit() const;  // true for a length or a voltage
    UnitTypeIdEnum GetUnitType() const { return GetDefinition().type; }
    bool CheckImperialMetric(ImperialMetric system) const;
    const UnitDefinition& GetDefinition() const { return GetDefinitionById(id); }
    std::string GetTextW() const;  // the symbol for the display, UTF-8
    std::string GetTextA() const;
    double GetPrefixCoef() const { return GetPrefixCoef(prefix); }
    double GetReference() const;     // what 0 dB are, in this unit
    double GetReferenceOld() const;  // GetReference without regard to dBRefsMap
    void SetUser(const char* text, uint32_t codepage = CODEPAGE_UTF8);
    void SetUser(const StringCoded& text) { SetUser(text.text.c_str(), text.codepage); }
    bool Compare(UnitIdEnum id, uint32_t prefix) const { return this->id == id && this->prefix == prefix; }

    /// Decibel references that take precedence over those of the unit table, by the unit's display text.
    static inline std::map<std::string, double> dBRefsMap;

    static constexpr Unit Create(UnitIdEnum id, UnitPrefixes prefix) { return {.id = id, .prefix = prefix}; }
    static constexpr Unit Create(UnitPrefixes prefix, UnitIdEnum id) { return Create(id, prefix); }
    static const UnitDefinition& GetDefinitionById(UnitIdEnum id);  // the row of "no unit" for an unknown id
    static double GetPrefixCoef(uint32_t prefix);
    static const char* GetPrefixStr(uint32_t prefix);
    static const char* GetPrefixFullStr(uint32_t prefix);
    static char GetPrefixCharA(uint32_t prefix);

    static uint32_t GetPQSUnitId(const Unit& unit);
    static Unit GetPQSEquivalent(uint32_t pqsId, uint32_t prefix);
    static const Unit& GetSpeedUnitById(UnitIdEnum id);
    static void GetUnitsByType(std::vector<Unit>& list, UnitTypeIdEnum type, ImperialMetric system);

    // Relations. A value x in `from` is k * x + q in `to`; n counts the integrations over time between them
    // (negative: differentiations), which the caller applies himself. GetRelation without n takes only units
    // of one type. False: the units are not related, and k = 1, q = 0, n = 0.
    static bool AreRelated(const Unit* from, const Unit* to, bool integrations, bool derivations);
    static int GetIntegrations(const Unit* from, const Unit* to);
    static bool GetRelation(const Unit* from, const Unit* to, double& k);
    static bool GetRelation(const Unit* from, const Unit* to, double& k, double& q);
    static bool GetRelation(const Unit* from, const Unit* to, double& k, double& q, int& n);
    static bool GetSpeedRelation(const Unit* from, const Unit* to, double& k);
    static double GetCoef(const Unit* from, const Unit* to);

    /// From a channel's raw millivolts to `to`, through the sensor's unit. A voltage that is not related to
    /// the sensor's unit is reached directly.
    static bool GetAcRelation(const Unit* sensor, const Unit* to, double sensitivity, double& k, int& n);
    static bool GetDcRelation(const Unit* sensor, const Unit* to, double sensitivity, double offset,
                              double& k, double& q);
};

inline constexpr Unit Unit::def{};
inline constexpr Unit Unit::no_unit = Unit::Create(0, PrefixNone);
inline constexpr Unit Unit::user_unit = Unit::Create(1, PrefixNone);
inline constexpr Unit Unit::mm = Unit::Create(2, PrefixMilli);
inline constexpr Unit Unit::micron = Unit::Create(2, PrefixMicro);
inline constexpr Unit Unit::inch = Unit::Create(3, PrefixNone);
inline constexpr Unit Unit::mil = Unit::Create(4, PrefixNone);
inline constexpr Unit Unit::m_in_sec = Unit::Create(5, PrefixNone);
inline constexpr Unit Unit::mm_in_sec = Unit::Create(5, PrefixMilli);
inline constexpr Unit Unit::inch_in_sec = Unit::Create(6, PrefixNone);
inline constexpr Unit Unit::m_in_sec2 = Unit::Create(7, PrefixNone);
inline constexpr Unit Unit::g = Unit::Create(8, PrefixNone);
inline constexpr Unit Unit::inch_in_sec2 = Unit::Create(9, PrefixNone);
inline constexpr Unit Unit::celsius = Unit::Create(10, PrefixNone);
inline constexpr Unit Unit::kelvin = Unit::Create(11, PrefixNone);
inline constexpr Unit Unit::V = Unit::Create(12, PrefixNone);
inline constexpr Unit Unit::mV = Unit::Create(12, PrefixMilli);
inline constexpr Unit Unit::herz = Unit::Create(13, PrefixNone);
inline constexpr Unit Unit::RPM = Unit::Create(14, PrefixNone);
inline constexpr Unit Unit::gram = Unit::Create(18, PrefixNone);
inline constexpr Unit Unit::kilo_gram = Unit::Create(18, PrefixKilo);
inline constexpr Unit Unit::sec = Unit::Create(19, PrefixNone);
inline constexpr Unit Unit::msec = Unit::Create(19, PrefixMilli);
inline constexpr Unit Unit::Pascal = Unit::Create(20, PrefixNone);
inline constexpr Unit Unit::kiloPascal = Unit::Create(20, PrefixKilo);
inline constexpr Unit Unit::megaPascal = Unit::Create(20, PrefixMega);
inline constexpr Unit Unit::newton = Unit::Create(21, PrefixNone);
inline constexpr Unit Unit::watt = Unit::Create(22, PrefixNone);
inline constexpr Unit Unit::kiloWatt = Unit::Create(22, PrefixKilo);
inline constexpr Unit Unit::megaWatt = Unit::Create(22, PrefixMega);
inline constexpr Unit Unit::A = Unit::Create(23, PrefixNone);
inline constexpr Unit Unit::mA = Unit::Create(23, PrefixMilli);
inline constexpr Unit Unit::CPM = Unit::Create(24, PrefixNone);
inline constexpr Unit Unit::CPS = Unit::Create(25, PrefixNone);
inline constexpr Unit Unit::ounce = Unit::Create(26, PrefixNone);
inline constexpr Unit Unit::fahrenheit = Unit::Create(27, PrefixNone);
inline constexpr Unit Unit::bar = Unit::Create(28, PrefixNone);
inline constexpr Unit Unit::atm = Unit::Create(29, PrefixNone);
inline constexpr Unit Unit::PSI = Unit::Create(30, PrefixNone);
inline constexpr Unit Unit::deg = Unit::Create(31, PrefixNone);
inline constexpr Unit Unit::percent = Unit::Create(32, PrefixNone);
inline constexpr Unit Unit::minute = Unit::Create(33, PrefixNone);
inline constexpr Unit Unit::hour = Unit::Create(34, PrefixNone);
inline constexpr Unit Unit::day = Unit::Create(35, PrefixNone);
inline constexpr Unit Unit::meter = Unit::Create(2, PrefixNone);
inline constexpr Unit Unit::foot = Unit::Create(36, PrefixNone);
inline constexpr Unit Unit::pound = Unit::Create(47, PrefixNone);
inline constexpr Unit Unit::grammeter = Unit::Create(110, PrefixNone);
inline constexpr Unit Unit::grammilimeter = Unit::Create(111, PrefixNone);
inline constexpr Unit Unit::ouncemeter = Unit::Create(112, PrefixNone);

constexpr bool IsUnitInSystem(ImperialMetric unit, ImperialMetric wanted) {
    return wanted == ImperialMetric::Both || unit == ImperialMetric::Both || unit == wanted;
}

/// The prefixes by their letters, a space for none. The micro sign is that of Latin-1.
struct PrefixMap {
    static const std::map<char, UnitPrefixes>& Get();
};

UnitPrefixes CharToPrefix(char letter);  // throws std::out_of_range for what is no prefix

}  // namespace kovra
