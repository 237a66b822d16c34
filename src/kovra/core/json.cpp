#include "kovra/core/json.h"

#include <cerrno>
#include <fstream>
#include <json/reader.h>
#include <json/writer.h>
#include <memory>
#include <sstream>

#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/string.h"

namespace Json {

const Value& ValueById(const Value& object, unsigned id) {
    return object.isObject() ? object[std::to_string(id)] : Value::nullSingleton();
}

Value& ValueById(Value& object, unsigned id) {
    return object[std::to_string(id)];
}

unsigned AsColor(const Value& value, unsigned defaultColor) {
    std::string text;
    if (!FromJson(value, text) || text.size() < 2 || text[0] != '#') return defaultColor;
    unsigned color = 0;
    std::istringstream(text.substr(1)) >> std::hex >> color;
    return color;
}

bool FromJson(const Value& value, std::string& text) {
    if (value.isString()) text = value.asString();
    return value.isString();
}

bool FromJson(const Value& value, int& number) {
    if (value.isInt()) number = value.asInt();
    return value.isInt();
}

bool FromJson(const Value& value, unsigned& number) {
    if (value.isUInt()) number = value.asUInt();
    return value.isUInt();
}

bool FromJson(const Value& value, float& number) {
    if (value.isDouble()) number = static_cast<float>(value.asDouble());
    return value.isDouble();
}

bool FromJson(const Value& value, double& number) {
    if (value.isDouble()) number = value.asDouble();
    return value.isDouble();
}

bool FromJson(const Value& value, bool& flag) {
    if (value.isBool()) flag = value.asBool();
    return value.isBool();
}

bool CharArrayDst::FromJson(const Value& value) {
    if (!value.isString()) return false;
    if (codepage) *codepage = kovra::CODEPAGE_UTF8;
    kovra::CopyUtf8(text, capacity, value.asCString());
    return true;
}

void CharArraySrc::ToJson(Value& value) const {
    value = text;
}

void ValueAsString(const Value& value, std::string& text) {
    StreamWriterBuilder builder;
    builder["indentation"] = "";
    text = writeString(builder, value);
}

void StringAsValue(const std::string& text, Value& value) {
    Value parsed;
    if (kovra::JsonReaderEx().Parse(text.data(), text.data() + text.size(), parsed)) value.swap(parsed);
}

}  // namespace Json

namespace kovra {

bool JsonReaderEx::Parse(const char* begin, const char* end, Json::Value& value) {
    const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    try {
        return reader->parse(begin, end, &value, &m_message);
    } catch (const std::exception& error) {  // the library gives up on values nested too deeply
        m_message = error.what();
        return false;
    }
}

Ret JsonReaderEx::Read(const std::string& path, Json::Value& value, bool mustExist) {
    errno = 0;  // messages tell the reason, and an older failure's would mislead
    if (!mustExist && !ExistsPath(path)) return Ret::NoError;

    std::ifstream file(path);
    if (!file) return Ret::FileDescriptor;
    std::string text;
    // This reads the whole file, since no UTF-8 text holds the byte FF. When the disk can't be read, getline
    // sets badbit, where an istreambuf_iterator would throw.
    std::getline(file, text, '\xFF');
    if (file.bad()) return Ret::Read;
    return Parse(text.data(), text.data() + text.size(), value) ? Ret::NoError : Ret::CompatibilityError;
}

Ret JsonWriterEx::Write(const std::string& path, const Json::Value& value) {
    errno = 0;  // messages tell the reason, and an older failure's would mislead
    return ReplaceFile(path, value.toStyledString());
}

}  // namespace kovra
