#include "screen/snake/param.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "kovra/core/json.h"

namespace param {

template <class T>
bool ValueParam<T>::IsValidValue(const Param* other) const {
    const auto* same = dynamic_cast<const ValueParam*>(other);
    return same && IsValidValue(same->m_value);
}

template <class T>
bool ValueParam<T>::IsEq(const Param* other) const {
    const auto* same = dynamic_cast<const ValueParam*>(other);
    return same && same->m_value == m_value;
}

template <class T>
void ValueParam<T>::Assign(const Param* other) {
    if (const auto* same = dynamic_cast<const ValueParam*>(other)) m_value = same->m_value;
}

template <class T>
std::string ValueParam<T>::ToString() const {
    std::ostringstream stream;
    stream << m_value;
    return stream.str();
}

template <class T>
void ValueParam<T>::FromString(const std::string& text) {
    std::istringstream(text) >> m_value;
}

template <class T>
void ValueParam<T>::FromJson(const Json::Value& json) {
    Json::FromJson(json, m_value);  // JSON that can't be read as a T changes nothing
}

template <class T>
Json::Value ValueParam<T>::ToJson() const {
    return m_value;
}

template class ValueParam<int>;

void EnumParam::FromJson(const Json::Value& json) {
    if (json.isArray() || json.isObject()) return;
    const auto& texts = GetValuesStrings();
    int index = std::find(texts.begin(), texts.end(), json.asString()) - texts.begin();
    if (index == ssize(texts)) Json::FromJson(json, index);
    if (index >= 0 && index < ssize(texts)) m_value = index;
}

bool Structure::IsEq(const Param*) const {
    throw std::runtime_error("Structure::IsEq");
}

std::string Structure::ToString() const {
    throw std::runtime_error("Structure::ToString");
}

void Structure::FromString(const std::string&) {
    throw std::runtime_error("Structure::FromString");
}

void Structure::Assign(const Param*) {
    throw std::runtime_error("Structure::Assign");
}

std::string Structure::ToCfgString() const {
    throw std::runtime_error("Structure::ToCfgString");
}

void Structure::FromJson(const Json::Value& json) {
    if (!json.isObject()) return;
    for (Param* param : AllParams())
        param->FromJson(json[param->Tag()]);
}

Json::Value Structure::ToJson() const {
    Json::Value json;
    for (const Param* param : AllParams())
        json[param->Tag()] = param->ToJson();
    return json;
}

std::vector<Param*> Structure::AllParams() {
    std::vector<Param*> params;
    for (const Param* param : std::as_const(*this).AllParams())
        params.push_back(const_cast<Param*>(param));  // they are members of *this
    return params;
}

}  // namespace param
