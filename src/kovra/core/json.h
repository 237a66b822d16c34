#pragma once

#include <cstdint>
#include <json/value.h>
#include <string>

#include "kovra/core/ret.h"

// JSON without exceptions: a value of another type than expected answers false and leaves the target as it
// is, so that a reader keeps its defaults for what is missing or mistyped.
namespace Json {

/// Members whose key is a number. A missing one is created in a value that may be changed, which must be an
/// object or null.
const Value& ValueById(const Value& object, unsigned id);
Value& ValueById(Value& object, unsigned id);

/// A colour written as "#bbggrr".
unsigned AsColor(const Value& value, unsigned defaultColor);

bool FromJson(const Value& value, std::string& text);
bool FromJson(const Value& value, int& number);
bool FromJson(const Value& value, unsigned& number);
bool FromJson(const Value& value, float& number);
bool FromJson(const Value& value, double& number);
bool FromJson(const Value& value, bool& flag);

/// Takes every type that FromJson reads, and a const char*.
template <class T>
void ToJson(Value& value, const T& content) {
    value = content;
}

/// A text in a fixed buffer of a record, with the field for its code page where the record has one.
struct CharArrayDst {
    char* text;
    uint32_t capacity;
    uint32_t* codepage = nullptr;

    bool FromJson(const Value& value);
};

struct CharArraySrc {
    const char* text;
    uint32_t capacity;
    const uint32_t* codepage = nullptr;

    void ToJson(Value& value) const;
};

void ValueAsString(const Value& value, std::string& text);  // writes the value on one line
void StringAsValue(const std::string& text, Value& value);  // what is no JSON leaves the value as it is

}  // namespace Json

namespace kovra {

class JsonReaderEx {
public:
    bool Parse(const char* begin, const char* end, Json::Value& value);

    /// A missing file that need not exist is no failure and leaves the value as it is.
    Ret Read(const std::string& path, Json::Value& value, bool mustExist);

    /// What was wrong with the text parsed last; empty when nothing was.
    std::string GetMessage() const { return m_message; }

private:
    std::string m_message;
};

class JsonWriterEx {
public:
    /// Replaces the file. When that fails, the file has either its old content or the new one.
    Ret Write(const std::string& path, const Json::Value& value);
};

}  // namespace kovra
