#include "kovra/core/unit.h"

#include <cstring>
#include <json/value.h>
#include <optional>

#include "kovra/core/codepage.h"
#include "kovra/core/json.h"

namespace kovra {
namespace {

struct Prefix {
    char letter;  // ASCII, but for the micro sign of Latin-1
    const char* symbol;
    const char* name;
    double factor;
};

constexpr Prefix prefixes[PrefixCount] = {
    {'T', "T", "tera", 1e12},     {'G', "G", "giga", 1e9},   {'M', "M", "mega", 1e6},
    {'k', "k", "kilo", 1e3},      {' ', "", "", 1},          {'m', "m", "mili", 1e-3},
    {'\xB5', "µ", "micro", 1e-6}, {'n', "n", "nano", 1e-9},  {'p', "p", "pico", 1e-12},
    {'d', "d", "deci", 0.1},      {'c', "c", "centi", 0.01}, {'D', "da", "deka", 10},
    {'h', "h", "hecto", 100},
};
constexpr Prefix unknownPrefix = {'?', "?", "?", 1};

const Prefix& GetPrefix(uint32_t index) {
    return index < PrefixCount ? prefixes[index] : unknownPrefix;
}

// The units in the order in which GetUnitsByType lists them.
constexpr uint8_t listingOrder[defKovraUnitTableCnt] = {
    0,  1,  2,  3,  4,  5,  6,  7,   8,   9,   10,  11, 12,  13,  14,  15,  16,  17,  45,  46,  18,  49, 26,
    47, 48, 51, 50, 19, 20, 21, 106, 107, 108, 109, 22, 23,  24,  25,  27,  28,  29,  30,  31,  32,  33, 34,
    35, 36, 37, 38, 39, 40, 41, 42,  43,  44,  52,  53, 54,  55,  56,  57,  74,  72,  68,  75,  60,  70, 61,
    66, 58, 63, 64, 73, 71, 67, 59,  69,  62,  65,  76, 77,  78,  79,  80,  82,  83,  85,  86,  87,  81, 84,
    88, 89, 90, 91, 92, 93, 94, 95,  96,  97,  98,  99, 101, 100, 102, 103, 104, 105, 110, 111, 112,
};

std::string UserText(const Unit& unit) {
    return StringToUtf8({unit.user, strnlen(unit.user, sizeof unit.user)}, unit.codepage);
}

/// How often the one quantity must be integrated over time to give the other; nothing for units that are not
/// related.
std::optional<int> CountIntegrations(const Unit* from, const Unit* to) {
    if (!from || !to) return {};
    const UnitTypeIdEnum type = to->GetUnitType();
    if (type == UnitTypeIdEnum::None) return {};
    if (from->IsUser() && to->IsUser() && UserText(*from) != UserText(*to)) return {};

    const UnitDefinition& unit = from->GetDefinition();
    const UnitDefinition& integral = Unit::GetDefinitionById(unit.integral);
    const UnitDefinition& derivative = Unit::GetDefinitionById(unit.derivative);
    if (unit.type == type) return 0;
    if (integral.type == type) return 1;
    if (derivative.type == type) return -1;
    if (Unit::GetDefinitionById(integral.integral).type == type) return 2;
    if (Unit::GetDefinitionById(derivative.derivative).type == type) return -2;
    return {};
}

/// The relation of a channel's raw millivolts to a voltage.
bool GetVoltageRelation(const Unit& to, double& k, double& q) {
    if (to.GetUnitType() != UnitTypeIdEnum::Voltage) return false;
    k = to.GetDefinition().coefficient * 0.001 / to.GetPrefixCoef();
    q = to.GetDefinition().offset / to.GetPrefixCoef();
    return true;
}

}  // namespace

bool Unit::operator==(const Unit& other) const {
    if (IsUser()) return other.IsUser() && UserText(*this) == UserText(other) && codepage == other.codepage;
    return id == other.id && prefix == other.prefix;
}

void Unit::FromJson(const Json::Value& json) {
    if (!json.isObject()) return;
    Json::FromJson(json["id"], id);
    Json::FromJson(json["prefix"], prefix);
    Json::CharArrayDst{user, sizeof user, &codepage}.FromJson(json["user"]);
}

Json::Value Unit::ToJson() const {
    Json::Value json;
    json["id"] = id;
    json["prefix"] = prefix;
    json["user"] = UserText(*this);
    return json;
}

bool Unit::IsGapUnit() const {
    const UnitTypeIdEnum type = GetUnitType();
    return type == UnitTypeIdEnum::Length || type == UnitTypeIdEnum::Voltage;
}

bool Unit::CheckImperialMetric(ImperialMetric system) const {
    return IsUnitInSystem(GetDefinition().system, system);
}

std::string Unit::GetTextW() const {
    return IsUser() ? UserText(*this) : std::string(GetPrefixStr(prefix)) + GetDefinition().display;
}

std::string Unit::GetTextA() const {
    if (IsUser()) return UserText(*this);
    std::string text;
    if (prefix != PrefixNone) text += GetPrefixCharA(prefix);
    return text + GetDefinition().ascii;
}

double Unit::GetReference() const {
    const auto find = [](const std::string& text) {
        const auto found = dBRefsMap.find(text);
        return found == dBRefsMap.end() ? 0 : found->second;
    };
    if (const double reference = find(GetTextW()); reference > 0) return reference;
    if (const double reference = find(GetDefinition().display); reference > 0)
        return reference / GetPrefixCoef();
    return GetReferenceOld();
}

double Unit::GetReferenceOld() const {
    return GetDefinition().dbReference / GetPrefixCoef();
}

void Unit::SetUser(const char* text, uint32_t codepage) {
    if (!text) return;
    // A text that was only confirmed stays in its code page.
    if (IsUser() && codepage == CODEPAGE_UTF8 && UserText(*this) == text) return;
    id = user_unit.id;
    prefix = PrefixNone;
    this->codepage = codepage;
    (codepage == CODEPAGE_UTF8 ? CopyUtf8 : copy_string)(user, sizeof user, text);
}

const UnitDefinition& Unit::GetDefinitionById(UnitIdEnum id) {
    return defKovraUnitTable[id < defKovraUnitTableCnt ? id : 0];
}

double Unit::GetPrefixCoef(uint32_t prefix) {
    return GetPrefix(prefix).factor;
}

const char* Unit::GetPrefixStr(uint32_t prefix) {
    return GetPrefix(prefix).symbol;
}

const char* Unit::GetPrefixFullStr(uint32_t prefix) {
    return GetPrefix(prefix).name;
}

char Unit::GetPrefixCharA(uint32_t prefix) {
    return GetPrefix(prefix).letter;
}

uint32_t Unit::GetPQSUnitId(const Unit& unit) {
    return unit.GetDefinition().pqsId;
}

Unit Unit::GetPQSEquivalent(uint32_t pqsId, uint32_t prefix) {
    for (UnitIdEnum id = 0; id < defKovraUnitTableCnt; ++id) {
        if (defKovraUnitTable[id].pqsId == pqsId) return {.id = id, .prefix = prefix};
    }
    return no_unit;
}

const Unit& Unit::GetSpeedUnitById(UnitIdEnum id) {
    return id == herz.id ? herz : id == RPM.id ? RPM : no_unit;
}

void Unit::GetUnitsByType(std::vector<Unit>& list, UnitTypeIdEnum type, ImperialMetric system) {
    for (const UnitIdEnum id : listingOrder) {
        const UnitDefinition& unit = defKovraUnitTable[id];
        if (unit.type != type || !IsUnitInSystem(unit.system, system)) continue;
        if (!*unit.prefixes) list.push_back(Create(id, PrefixNone));
        for (const char* letter = unit.prefixes; *letter; ++letter)
            list.push_back(Create(id, CharToPrefix(*letter)));
    }
}

bool Unit::AreRelated(const Unit* from, const Unit* to, bool integrations, bool derivations) {
    const std::optional<int> n = CountIntegrations(from, to);
    return n && (*n == 0 || (*n > 0 ? integrations : derivations));
}

int Unit::GetIntegrations(const Unit* from, const Unit* to) {
    return CountIntegrations(from, to).value_or(0);
}

bool Unit::GetRelation(const Unit* from, const Unit* to, double& k) {
    double q;
    return GetRelation(from, to, k, q);
}

bool Unit::GetRelation(const Unit* from, const Unit* to, double& k, double& q) {
    int n;
    if (GetRelation(from, to, k, q, n) && n == 0) return true;
    k = 1;
    q = 0;
    return false;
}

bool Unit::GetRelation(const Unit* from, const Unit* to, double& k, double& q, int& n) {
    k = 1;
    q = 0;
    n = 0;
    const std::optional<int> integrations = CountIntegrations(from, to);
    if (!integrations) return false;
    if (from->IsUser()) return true;
    const UnitDefinition& source = from->GetDefinition();
    const UnitDefinition& target = to->GetDefinition();
    n = *integrations;
    k = from->GetPrefixCoef() / to->GetPrefixCoef() * target.coefficient / source.coefficient;
    q = target.offset / to->GetPrefixCoef() - k * source.offset / from->GetPrefixCoef();
    return true;
}

bool Unit::GetSpeedRelation(const Unit* from, const Unit* to, double& k) {
    return GetRelation(from, to, k);
}

double Unit::GetCoef(const Unit* from, const Unit* to) {
    double k, q;
    int n;
    GetRelation(from, to, k, q, n);
    return k;
}

bool Unit::GetAcRelation(const Unit* sensor, const Unit* to, double sensitivity, double& k, int& n) {
    double q;
    if (!GetRelation(sensor, to, k, q, n)) return GetVoltageRelation(*to, k, q);
    k /= sensitivity;
    return true;
}

bool Unit::GetDcRelation(const Unit* sensor, const Unit* to, double sensitivity, double offset, double& k,
                         double& q) {
    if (!GetRelation(sensor, to, k, q)) return GetVoltageRelation(*to, k, q);
    k /= sensitivity;
    q -= k * offset;
    return true;
}

const std::map<char, UnitPrefixes>& PrefixMap::Get() {
    static const std::map<char, UnitPrefixes> letters = [] {
        std::map<char, UnitPrefixes> map;
        for (uint32_t i = 0; i < PrefixCount; ++i)
            map.emplace(prefixes[i].letter, static_cast<UnitPrefixes>(i));
        return map;
    }();
    return letters;
}

UnitPrefixes CharToPrefix(char letter) {
    return PrefixMap::Get().at(letter);
}

}  // namespace kovra
