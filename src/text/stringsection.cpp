#include "text/stringsection.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <string_view>

#include "base/lg.h"
#include "kovra/core/string.h"
#include "utils/string.h"

namespace text {

namespace {

// The conversions of a printf format, each from its "%" to its first letter.
std::string Conversions(std::string_view format) {
    std::string conversions;
    bool inside = false;
    for (char c : format) {
        if (!inside && c != '%') continue;
        conversions += c;
        inside = !inside || std::strchr("0123456789 .-+*'$", c);
    }
    return conversions;
}

// Whether the text has a printf conversion. A "%" with a blank behind it is none: "50 % of it" is plain text.
bool IsFormat(std::string_view text) {
    for (size_t sign = text.find('%'); sign != text.npos; sign = text.find('%', sign + 1)) {
        const size_t letter = text.find_first_not_of("0123456789.-+*'$", sign + 1);
        if (letter != text.npos && std::isalpha(static_cast<unsigned char>(text[letter]))) return true;
    }
    return false;
}

}  // namespace

std::string StringSection::AddStr(std::string& target, const char* key, const char* text,
                                  const char* comment) {
    m_lines.push_back({&target, key, text, comment, true});
    return text;
}

void StringSection::StringLine::SetDefault() {
    *target = text;
    untranslated = true;
}

void StringSection::SetDefaults() {
    for (StringLine& line : m_lines)
        line.SetDefault();
}

bool StringSection::IsTranslationNeeded() const {
    return std::ranges::any_of(m_lines, &StringLine::untranslated);
}

void StringSection::CheckFormats() {
    for (StringLine& line : m_lines) {
        if (!IsFormat(line.text) || Conversions(*line.target) == Conversions(line.text)) continue;
        base::lg::text(base::lg::error, "bad format: %s=%s", line.key, line.target->c_str());
        line.SetDefault();
    }
}

bool StringSection::ReadLine(std::FILE* file, std::string& line) {
    char buffer[1024];
    if (!std::fgets(buffer, sizeof buffer, file)) return false;
    line = buffer;
    kovra::Trim(line);
    return true;
}

bool StringSection::LoadSection(std::FILE* file, bool primary) {
    m_changed = false;
    size_t expected = 0;
    std::string line;
    while (ReadLine(file, line) && !line.empty()) {
        const size_t separator = line.find(cTagSeparator);
        if (separator == line.npos) {
            base::lg::text(base::lg::error, "bad line: %s", line.c_str());
            m_changed = true;
            return false;
        }
        std::string key = line.substr(0, separator);
        std::string value = line.substr(separator + 1);
        kovra::Trim(key);

        if (expected == m_lines.size() || key != m_lines[expected].key) {
            m_changed = true;
            if (primary && expected < m_lines.size()) {
                base::lg::text(base::lg::error, "bad line order: %s  (%s instead of %s)", line.c_str(),
                               key.c_str(), m_lines[expected].key);
            } else if (primary) {
                base::lg::text(base::lg::error, "bad line order: %s  (actual line = %zu, lines = %zu)",
                               line.c_str(), expected, m_lines.size());
            }
            const auto found = std::ranges::find(m_lines, key, &StringLine::key);
            expected = found - m_lines.begin();
        }
        if (expected < m_lines.size()) SetLine(m_lines[expected++], value);
    }
    if (expected < m_lines.size()) m_changed = true;
    return !std::ferror(file);
}

void StringSection::SetLine(StringLine& line, std::string& value) {
    utils::string::replaceAll(value, "\\n", "\n");
    value.resize(std::min(value.find(cComment), value.size()));
    kovra::Trim(value);
    line.untranslated = value.starts_with(cDefault);
    value.erase(0, value.find_first_not_of(cDefault));
    kovra::Trim(value);
    *line.target = value;
}

void StringSection::SaveSection(std::string& file) const {
    for (const StringLine& line : m_lines) {
        std::string text = *line.target;
        utils::string::replaceAll(text, "\n", "\\n");
        file += line.key;
        file += cTagSeparator;
        if (line.untranslated) file += cDefault;
        file += text;
        if (line.comment) file = file + ' ' + cComment + line.comment;
        file += "\r\n";
    }
}

int StringSection::GetSubstringCnt(const char* text, const char* part) {
    const int length = static_cast<int>(std::strlen(text));
    int count = 0;
    for (int at = 0; (at = kovra::FindSubstr(text, length, at, part)) >= 0; ++count) {
        at = kovra::NextCharIndex(text, length, at);
        at = kovra::NextCharIndex(text, length, at);
    }
    return count;
}

}  // namespace text
