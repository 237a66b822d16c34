#include "kovra/core/string.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <string_view>
#include <strings.h>

namespace kovra {

namespace {

constexpr const char* whiteSpace = " \n\r\t";

/// The bytes of a character, by the first one alone; a stray later byte of a sequence counts as a character.
int CharLength(char first) {
    const auto byte = static_cast<uint8_t>(first);
    return byte < 0xC0 ? 1 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
}

/// The character that a text begins with, shorter where the text ends in it: fixed buffers cut texts at a
/// byte.
std::string_view FirstChar(std::string_view text) {
    return text.empty() ? text : text.substr(0, CharLength(text[0]));
}

/// The first character from `start` on where `accepts` says yes to the rest of the text; -1 for none.
template <class Accepts>
int Find(const char* data, int len, int start, Accepts accepts) {
    if (!data || len <= 0 || start < 0) return -1;
    for (int pos = start; pos < len; pos = NextCharIndex(data, len, pos)) {
        if (accepts(std::string_view(data + pos, len - pos))) return pos;
    }
    return -1;
}

template <class Accepts>
int ReverseFind(const char* data, int len, int start, Accepts accepts) {
    if (!data || len <= 0) return -1;
    for (int pos = start < len ? start : PreviousCharIndex(data, len, len); pos >= 0;
         pos = PreviousCharIndex(data, len, pos)) {
        if (accepts(std::string_view(data + pos, len - pos))) return pos;
    }
    return -1;
}

}  // namespace

const char* NextChar(const char* text, const char* p) {
    if (!text || !p || !*p) return nullptr;
    const size_t length = CharLength(*p);
    return strnlen(p, length) == length ? p + length : nullptr;
}

const char* PreviousChar(const char* text, const char* end) {
    if (!text || !end || end <= text) return nullptr;
    const auto len = static_cast<int>(end - text);
    return text + PreviousCharIndex(text, len, len);
}

int NextCharIndex(const char* data, int len, int pos) {
    if (!data || len < 0) return 0;
    if (pos < 0) return -1;
    if (pos >= len) return len;
    return pos + std::min(CharLength(data[pos]), len - pos);
}

int PreviousCharIndex(const char* data, int len, int pos) {
    if (!data || len < 0 || pos <= 0) return -1;
    if (pos > len) return len;
    int previous = 0;
    for (int next = 0; next < pos; next = NextCharIndex(data, len, next))
        previous = next;
    return previous;
}

bool CompareChars(const char* a, const char* b) {
    return a && b ? std::strncmp(a, b, CharLength(*a)) == 0 : a == b;
}

bool CompareStrs(const char* a, const char* b) {
    return a && b ? std::strcmp(a, b) == 0 : a == b;
}

bool CompareSubstr(const char* text, const char* prefix) {
    return text && prefix ? std::strncmp(text, prefix, std::strlen(prefix)) == 0 : text == prefix;
}

bool strqeNoCase(const char* a, const char* b) {
    return a && b ? strcasecmp(a, b) == 0 : a == b;
}

bool streqA(const char* a, const char* b) {
    return std::strcmp(a, b) == 0;
}

bool streqW(const wchar_t* a, const wchar_t* b) {
    return std::wcscmp(a, b) == 0;
}

bool IsStrEmpty(const char* text) {
    return !text || !*text;
}

bool IsCharOneOf(const char* c, const char* set) {
    if (!c || !set) return false;
    while (*set) {
        const char* next = NextChar(set, set);
        if (!next) return false;
        if (CompareChars(c, set)) return true;
        set = next;
    }
    return !*c;  // the end of a text matches that of the set
}

int FindChar(const char* data, int len, int start, const char* c) {
    if (!c) return -1;
    // `c` may point to a single character without a 0 behind it.
    const std::string_view wanted(c, strnlen(c, CharLength(*c)));
    return Find(data, len, start, [&](std::string_view rest) { return FirstChar(rest) == wanted; });
}

int FindCharOf(const char* data, int len, int start, const char* set) {
    while (!IsStrEmpty(set)) {
        const char* next = NextChar(set, set);
        if (!next) return -1;
        const int found = FindChar(data, len, start, set);
        if (found >= 0) return found;
        set = next;
    }
    return -1;
}

int FindSubstr(const char* data, int len, int start, const char* sub) {
    if (!sub) return -1;
    return Find(data, len, start, [=](std::string_view rest) { return rest.starts_with(sub); });
}

int ReverseFindSubstr(const char* data, int len, int start, const char* sub) {
    if (!sub) return -1;
    return ReverseFind(data, len, start, [=](std::string_view rest) { return rest.starts_with(sub); });
}

int FindNotSubstr(const char* data, int len, int start, const char* sub) {
    if (!sub) return -1;
    return Find(data, len, start, [=](std::string_view rest) { return !rest.starts_with(sub); });
}

int ReverseFindNotSubstr(const char* data, int len, int start, const char* sub) {
    if (!sub) return -1;
    return ReverseFind(data, len, start, [=](std::string_view rest) { return !rest.starts_with(sub); });
}

void TrimLeft(std::string& text) {
    TrimLeftChars(text, whiteSpace);
}

void TrimRight(std::string& text) {
    TrimRightChars(text, whiteSpace);
}

void Trim(std::string& text) {
    TrimLeft(text);
    TrimRight(text);
}

void TrimLeftChars(std::string& text, const char* set) {
    const auto len = static_cast<int>(text.size());
    int start = 0;
    while (start < len && IsCharOneOf(&text[start], set))
        start = NextCharIndex(text.data(), len, start);
    text.erase(0, start);
}

void TrimRightChars(std::string& text, const char* set) {
    const auto len = static_cast<int>(text.size());
    int end = 0;
    for (int pos = 0; pos < len;) {
        const int next = NextCharIndex(text.data(), len, pos);
        if (!IsCharOneOf(&text[pos], set)) end = next;
        pos = next;
    }
    text.resize(end);
}

void TrimLeft(std::string& text, const char* sub) {
    const int start = FindNotSubstr(text.data(), static_cast<int>(text.size()), 0, sub);
    text.erase(0, start < 0 ? text.size() : start);
}

void TrimRight(std::string& text, const char* sub) {
    const auto len = static_cast<int>(text.size());
    const int last = ReverseFindNotSubstr(text.data(), len, len, sub);
    text.resize(last < 0 ? 0 : NextCharIndex(text.data(), len, last));
}

void Trim(std::string& text, const char* sub) {
    TrimLeft(text, sub);
    TrimRight(text, sub);
}

void copy_string(char* destination, size_t size, const char* source) {
    if (size == 0) return;
    const size_t length = strnlen(source, size - 1);
    std::memcpy(destination, source, length);
    destination[length] = 0;
}

void CopyUtf8(char* destination, size_t size, const char* source) {
    copy_string(destination, size, source);
    if (size > 0) DropCutChar(destination);
}

void DropCutChar(char* text) {
    const char* const last = PreviousChar(text, text + std::strlen(text));
    if (last && !NextChar(text, last)) text[last - text] = 0;
}

int sprintf_safeA(char* buffer, size_t size, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(buffer, size > 1 ? size - 1 : size, format, arguments);
    va_end(arguments);
    return length;
}

int sprintf_safeW(wchar_t* buffer, size_t size, const wchar_t* format, ...) {
    // Printed into memory of its own first: the C library does not tell the length of what was cut.
    wchar_t* text = nullptr;
    size_t unused = 0;
    std::FILE* stream = open_wmemstream(&text, &unused);
    if (!stream) return -1;
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vfwprintf(stream, format, arguments);
    va_end(arguments);
    std::fclose(stream);
    if (size > 0) {
        const size_t kept = wcsnlen(text, size > 1 ? size - 2 : 0);
        std::wmemcpy(buffer, text, kept);
        buffer[kept] = 0;
    }
    std::free(text);
    return length;
}

std::string StringToUtf8(const std::string& text) {
    return text;
}

bool StringToStringCoded(const std::string& text, StringCoded& coded) {
    coded = {text, CODEPAGE_UTF8};
    return true;
}

bool IsTrendName(const std::string& name) {
    int year, month, day, hour, minute, second;
    return TrendNameToDatetime(name, year, month, day, hour, minute, second);
}

bool TrendNameToDatetime(const std::string& name, int& year, int& month, int& day, int& hour, int& minute,
                         int& second) {
    return std::sscanf(name.c_str(), "%d_%d_%d_%d_%d_%d", &year, &month, &day, &hour, &minute, &second) == 6;
}

}  // namespace kovra
