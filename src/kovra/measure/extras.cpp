#include "kovra/measure/extras.h"

#include <algorithm>
#include <sstream>
#include <type_traits>

#include "kovra/core/json.h"
#include "kovra/core/unit.h"
#include "utils/number.h"

namespace kovra::Ex {

namespace {

template <class T>
Json::Value ToJson(const T& value) {
    if constexpr (std::is_same_v<T, Unit>)
        return value.ToJson();
    else
        return value;
}

}  // namespace

std::string Translator::Translate(const std::string& tag) const {
    const auto line = m_lines.find(tag);
    return line == m_lines.end() ? tag : *line->second;
}

std::string IdToKey(unsigned id) {
    return std::to_string(id);
}

const Json::Value& TakeValue(const Json::Value& json, std::string_view key) {
    const Json::Value* value = json.isObject() ? json.find(key.data(), key.data() + key.size()) : nullptr;
    return value ? *value : Json::Value::nullSingleton();
}

const Json::Value& TakeValueById(const Json::Value& json, unsigned id) {
    return TakeValue(json, IdToKey(id));
}

void PutValue(Json::Value& json, const std::string& key, const Json::Value& value) {
    if (!json.isObject()) json = Json::objectValue;
    json[key] = value;
}

void PutValueById(Json::Value& json, unsigned id, const Json::Value& value) {
    PutValue(json, IdToKey(id), value);
}

void RemoveValue(Json::Value& json, const std::string& key, bool& removed) {
    if (json.removeMember(key, nullptr)) removed = true;
}

void RemoveValue(Json::Value& json, const std::string& key, const std::string& innerKey, bool& removed) {
    if (json.isObject() && json.isMember(key)) RemoveValue(json[key], innerKey, removed);
}

unsigned ValueAsUint(const Json::Value& value, unsigned defaultValue) {
    return value.isConvertibleTo(Json::uintValue) ? value.asUInt() : defaultValue;
}

std::vector<Json::Value> SortedArray(const Json::Value& array, const std::string& key,
                                     unsigned defaultValue) {
    if (!array.isArray()) return {};
    const auto rank = [&](const Json::Value& element) {
        unsigned number = defaultValue;
        Json::FromJson(TakeValue(element, key), number);
        return number;
    };
    std::vector<Json::Value> sorted(array.begin(), array.end());
    std::ranges::stable_sort(sorted, {}, rank);
    return sorted;
}

template <class T>
std::string VarToString(const T& value) {
    if constexpr (std::is_same_v<T, std::string>) {
        return translator.Translate(value);
    } else if constexpr (std::is_same_v<T, Unit>) {
        return value.GetTextW();
    } else {
        std::ostringstream text;
        text << value;
        return text.str();
    }
}

template <class T>
T StringToVar(const std::string& text) {
    if constexpr (std::is_same_v<T, std::string>) {
        return text;
    } else if constexpr (std::is_same_v<T, Unit>) {
        Unit unit;
        unit.SetUser(text.c_str());
        return unit;
    } else {
        const std::optional<T> number = utils::ToNumber<T>(text);
        if (!number) throw Error(translator.Translate(Tags::invalid_value));
        return *number;
    }
}

template std::string VarToString(const std::string& value);
template std::string VarToString(const unsigned& value);
template std::string VarToString(const float& value);
template std::string VarToString(const Unit& value);
template std::string StringToVar(const std::string& text);
template unsigned StringToVar(const std::string& text);
template float StringToVar(const std::string& text);
template Unit StringToVar(const std::string& text);

std::string Param::Title() const {
    return translator.Translate(Name());
}

Json::Value Param::TakeValue(const Json::Value& json) const {
    return Ex::TakeValue(json, Name());
}

void Param::PutValue(Json::Value& json, const Json::Value& value) const {
    TryError(value);
    Ex::PutValue(json, Name(), value);
    TryWarning(value);
}

void Param::PutUserValue(Json::Value& json, const std::string& text) const {
    PutValue(json, StringToValue(text));
}

bool Param::CompareValues(const Json::Value& a, const Json::Value& b) const {
    return a == b;
}

template <class T>
ParamTemplate<T>::ParamTemplate(std::string name, T initial, std::vector<T> menu)
    : m_name(std::move(name)), m_initial(std::move(initial)), m_menu(std::move(menu)) {
    isNumber = std::is_arithmetic_v<T>;
}

template <class T>
std::optional<T> ParamTemplate<T>::Read(const Json::Value& value) const {
    T result = m_initial;
    if constexpr (std::is_same_v<T, Unit>)
        result.FromJson(value);
    else if (!Json::FromJson(value, result))
        return std::nullopt;
    return result;
}

template <class T>
T ParamTemplate<T>::ReadOrError(const Json::Value& value) const {
    if (std::optional<T> result = Read(value)) return *std::move(result);
    throw Error(translator.Translate(value.isNull() ? Tags::null_value : Tags::invalid_value));
}

template <class T>
T ParamTemplate<T>::TakeFromOrError(const Json::Value& json) const {
    return ReadOrError(TakeValue(json));
}

template <class T>
Json::Value ParamTemplate<T>::Intial() const {
    return ToJson(m_initial);
}

template <class T>
std::vector<Json::Value> ParamTemplate<T>::Menu() const {
    std::vector<Json::Value> menu(m_menu.size());
    std::ranges::transform(m_menu, menu.begin(), ToJson<T>);
    return menu;
}

template <class T>
std::string ParamTemplate<T>::ValueToString(const Json::Value& value) const {
    return VarToString(Read(value).value_or(m_initial));
}

template <class T>
Json::Value ParamTemplate<T>::StringToValue(const std::string& text) const {
    return ToJson(StringToVar<T>(text));
}

template <class T>
bool ParamTemplate<T>::CheckValue(const Json::Value& value) const {
    const std::optional<T> result = Read(value);
    return result && (!m_valid.test || m_valid.test(*result));
}

template <class T>
void ParamTemplate<T>::TryError(const Json::Value& value) const {
    const T result = ReadOrError(value);
    if (m_valid.test && !m_valid.test(result)) throw Error(m_valid.message);
}

template <class T>
void ParamTemplate<T>::TryWarning(const Json::Value& value) const {
    const std::optional<T> result = Read(value);
    if (result && m_warning.test && m_warning.test(*result)) throw Warning(m_warning.message);
}

template <class T>
bool ParamTemplate<T>::CompareValues(const Json::Value& a, const Json::Value& b) const {
    const std::optional<T> first = Read(a);
    return a == b || (first && first == Read(b));  // 2 and 2.0 differ as JSON
}

template class ParamTemplate<std::string>;
template class ParamTemplate<unsigned>;
template class ParamTemplate<float>;
template class ParamTemplate<Unit>;

namespace {

auto IsOneOf(std::vector<std::string> values) {
    return [values = std::move(values)](const std::string& value) {
        return std::ranges::find(values, value) != values.end();
    };
}

}  // namespace

void ParamEnum::SetValidValues(std::vector<std::string> values, std::string message) {
    SetValid(IsOneOf(std::move(values)), std::move(message));
}

void ParamEnum::SetWarnings(std::vector<std::string> values, std::string message) {
    SetWarning(IsOneOf(std::move(values)), std::move(message));
}

size_t ParamEnum::ValueIndexFrom(const Json::Value& json) const {
    const auto found = std::ranges::find(m_menu, TakeFromOrError(json));
    if (found == m_menu.end()) throw Error(translator.Translate(Tags::invalid_value));
    return found - m_menu.begin();
}

std::string ParamInArray::Name() const {
    return m_element->Name() + " " + std::to_string(m_index + 1);
}

std::string ParamInArray::Title() const {
    return m_element->Title() + " " + std::to_string(m_index + 1);
}

Json::Value ParamInArray::TakeValue(const Json::Value& json) const {
    const Json::Value& array = Ex::TakeValue(json, m_element->Name());
    return array.isArray() ? array[m_index] : Json::Value();
}

void ParamInArray::PutValue(Json::Value& json, const Json::Value& value) const {
    TryError(value);
    Json::Value array = Ex::TakeValue(json, m_element->Name());
    if (!array.isArray()) array = Json::arrayValue;
    array[m_index] = value;
    Ex::PutValue(json, m_element->Name(), array);
    TryWarning(value);
}

}  // namespace kovra::Ex
