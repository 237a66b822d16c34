#include "stdutils/stdutils.h"

#include <algorithm>
#include <cstdint>

namespace stdutils {

thread_local std::function<void(const std::string&)> report;

namespace {

bool check(const std::ofstream& stream, const char* path) {
    if (stream.good()) return true;
    if (report) report(path);
    return false;
}

/// The length of the character that a text begins with, or 0 when its first byte belongs to none.
size_t GetUtf8Length(std::string_view text) {
    const auto first = static_cast<uint8_t>(text[0]);
    if (first < 0x80) return 1;
    if (first < 0xC0 || first >= 0xF8) return 0;
    const size_t length = first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    if (length > text.size()) return 0;
    uint32_t code = first & (0x7F >> length);
    for (const char next : text.substr(1, length - 1)) {
        if ((next & 0xC0) != 0x80) return 0;
        code = code << 6 | (next & 0x3F);
    }
    constexpr uint32_t least[] = {0x80, 0x800, 0x10000};  // smaller codes have shorter forms
    const bool isHalf = code >= 0xD800 && code < 0xE000;  // one half of a UTF-16 pair
    return code >= least[length - 2] && code < 0x110000 && !isHalf ? length : 0;
}

}  // namespace

bool ofstreamOpen(std::ofstream& stream, const char* path) {
    stream.clear();
    stream.open(path, std::ios::out | std::ios::trunc);
    return check(stream, path);
}

bool ofstreamCheckWr(std::ofstream& stream, const char* path) {
    stream.flush();  // a full disk shows only when the buffer goes out
    return check(stream, path);
}

bool isForbidden(char c) {
    return static_cast<uint8_t>(c) < ' ' || forbiddenChars.find(c) != std::string_view::npos;
}

void stringToFileName(std::string& text) {
    std::replace_if(text.begin(), text.end(), isForbidden, '_');
    for (size_t i = 0, length; i < text.size(); i += std::max<size_t>(length, 1)) {
        length = GetUtf8Length(std::string_view(text).substr(i));
        if (length == 0) text[i] = '_';
    }
    // The flash disk refuses a blank at the end, drops full stops, and "." and ".." are folders.
    std::fill(text.begin() + (text.find_last_not_of(" .") + 1), text.end(), '_');
}

void stringTrimR(std::string& text) {
    text.erase(text.find_last_not_of(" \n\r\t") + 1);
}

}  // namespace stdutils
