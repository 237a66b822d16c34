#include "base/config.h"

#include <algorithm>
#include <cfloat>
#include <cstdarg>
#include <cstring>
#include <memory>

#include "kovra/core/replacefile.h"

namespace base {

namespace {
constexpr int lineLength = 1024;  // with the final zero; a longer line counts as several
}

bool Config::Read(const std::string& path) {
    Clear();
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "re"), std::fclose);
    return file && Read(file.get());
}

bool Config::Read(std::FILE* file) {
    Clear();
    Section* section = nullptr;
    char buffer[lineLength];
    while (std::fgets(buffer, sizeof buffer, file)) {
        std::string line = buffer;
        // Some editors put a mark in front of UTF-8.
        if (m_sections.empty() && line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3);
        if (line[0] == '#' || line.size() <= 1) continue;
        // The first character of a name or key always belongs to it, even a "]" or "=": the end is searched
        // for behind it.
        if (line[0] == '[') {
            const size_t end = line.find(']', 2);
            if (end != std::string::npos) section = &GetSection(line.substr(1, end - 1));
            continue;
        }
        if (line.back() == '\n') line.pop_back();
        const size_t equals = line.find('=', 1);
        if (equals != std::string::npos && section)
            section->values[line.substr(0, equals)] = line.substr(equals + 1);
    }
    if (!std::ferror(file)) return true;
    Clear();
    return false;
}

bool Config::Write(const std::string& path) const {
    return kovra::ReplaceFile(path, Text()) == kovra::Ret::NoError;
}

bool Config::Write(std::FILE* file) const {
    const std::string text = Text();
    return std::fwrite(text.data(), 1, text.size(), file) == text.size() && std::fflush(file) == 0;
}

std::string Config::Text() const {
    std::string text;
    for (const Section& section : m_sections) {
        text += "[" + section.name + "]\n";
        for (const auto& [key, value] : section.values)
            text += key + "=" + value + "\n";
    }
    return text;
}

bool Config::SharesSection(const Config& other) const {
    return std::ranges::any_of(m_sections, [&](const Section& own) {
        const auto same = std::ranges::find(other.m_sections, own.name, &Section::name);
        return !own.values.empty() && same != other.m_sections.end();
    });
}

Config::Section& Config::GetSection(const std::string& name) {
    const auto found = std::ranges::find(m_sections, name, &Section::name);
    return found != m_sections.end() ? *found : m_sections.emplace_back(Section{name, {}});
}

void Config::AddSection(const std::string& name) {
    m_sections.push_back({name, {}});
}

const char* Config::GetValue(const std::string& section, const std::string& key) {
    const auto& values = GetSection(section).values;
    const auto found = values.find(key);
    return found != values.end() ? found->second.c_str() : nullptr;
}

int Config::GetFmt(const std::string& section, const std::string& key, const char* format, ...) {
    m_numberKeys.emplace(section, key);
    const char* value = GetValue(section, key);
    if (!value) return -2;
    if (!*value) return -1;
    std::va_list targets;
    va_start(targets, format);
    const int count = std::vsscanf(value, format, targets);
    va_end(targets);
    return count;
}

int Config::GetBool(const std::string& section, const std::string& key, bool& target) {
    int number;
    const int count = GetFmt(section, key, "%d", &number);
    if (count == 1) target = number == 1;
    return count;
}

int Config::GetInt(const std::string& section, const std::string& key, int32_t& target) {
    return GetFmt(section, key, "%d", &target);
}

int Config::GetUint(const std::string& section, const std::string& key, uint32_t& target) {
    return GetFmt(section, key, "%u", &target);
}

int Config::GetUchar(const std::string& section, const std::string& key, uint8_t& target) {
    unsigned number;
    const int count = GetFmt(section, key, "%u", &number);
    if (count == 1) target = static_cast<uint8_t>(number);
    return count;
}

int Config::GetFloat(const std::string& section, const std::string& key, float& target) {
    const int count = GetFmt(section, key, "%f", &target);
    if (count != 1 && count != -2) target = FLT_MAX;
    return count;
}

int Config::GetDouble(const std::string& section, const std::string& key, double& target) {
    const int count = GetFmt(section, key, "%lf", &target);
    if (count != 1 && count != -2) target = DBL_MAX;
    return count;
}

void Config::GetStr(const std::string& section, const std::string& key, std::string& target) {
    if (const char* value = GetValue(section, key)) target = value;
}

void Config::GetStr(const std::string& section, const std::string& key, char* target, int capacity) {
    if (capacity < 1) return;
    target[capacity - 1] = 0;
    const char* value = GetValue(section, key);
    if (value && std::strlen(value) + 1 < static_cast<size_t>(capacity))
        std::strncpy(target, value, capacity);
}

void Config::SetValue(const std::string& section, const std::string& key, const std::string& value) {
    GetSection(section).values[key] = value;
}

bool Config::SetFmt(const std::string& section, const std::string& key, const char* format, ...) {
    char text[lineLength];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    SetValue(section, key, text);
    return true;
}

void Config::SetBool(const std::string& section, const std::string& key, bool value) {
    SetFmt(section, key, "%d", value);
}

void Config::SetInt(const std::string& section, const std::string& key, int32_t value) {
    SetFmt(section, key, "%d", value);
}

void Config::SetUint(const std::string& section, const std::string& key, uint32_t value) {
    SetFmt(section, key, "%u", value);
}

void Config::SetUchar(const std::string& section, const std::string& key, uint8_t value) {
    SetFmt(section, key, "%u", value);
}

void Config::SetFloat(const std::string& section, const std::string& key, float value) {
    if (value == FLT_MAX) return SetValue(section, key, "");
    SetFmt(section, key, "%g", value);
}

void Config::SetDouble(const std::string& section, const std::string& key, double value) {
    if (value == DBL_MAX) return SetValue(section, key, "");
    SetFmt(section, key, "%g", value);
}

void Config::SetStr(const std::string& section, const std::string& key, const std::string& value) {
    SetValue(section, key, value);
}

void Config::EraseElement(const std::string& section, const std::string& key) {
    for (Section& candidate : m_sections) {
        if (candidate.name == section) candidate.values.erase(key);
    }
}

void Config::ClearSection(const std::string& name) {
    for (Section& section : m_sections) {
        if (section.name == name) section.values.clear();
    }
}

void Config::RemoveSection(const std::string& name) {
    m_sections.remove_if([&](const Section& section) { return section.name == name; });
}

void Config::Clear() {
    m_sections.clear();
}

}  // namespace base
