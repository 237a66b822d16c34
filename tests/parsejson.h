#pragma once

#include "kovra/core/json.h"

inline Json::Value ParseJson(const std::string& text) {
    Json::Value value;
    Json::StringAsValue(text, value);
    return value;
}
