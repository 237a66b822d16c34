#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// Texts are UTF-8 in byte strings. Positions and lengths count bytes. A character is one UTF-8 sequence; its
// first byte tells its length, and the last one of a text may be cut short. What is not found is -1.
namespace kovra {

inline constexpr uint32_t CODEPAGE_UTF8 = 65001;

struct StringCoded {
    std::string text;
    uint32_t codepage = CODEPAGE_UTF8;
};

// Walking from character to character.

const char* NextChar(const char* text, const char* p);
const char* PreviousChar(const char* text, const char* end);
int NextCharIndex(const char* data, int len, int pos);
int PreviousCharIndex(const char* data, int len, int pos);

// Comparing. Two null pointers are equal.

bool CompareChars(const char* a, const char* b);  // compares the first character of each
bool CompareStrs(const char* a, const char* b);
bool CompareSubstr(const char* text, const char* prefix);
bool strqeNoCase(const char* a, const char* b);
bool streqA(const char* a, const char* b);        // takes no null pointers
bool streqW(const wchar_t* a, const wchar_t* b);  // takes no null pointers
bool IsStrEmpty(const char* text);
bool IsCharOneOf(const char* c, const char* set);

// Searching from a start position on, forwards or backwards.

int FindChar(const char* data, int len, int start, const char* c);

/// Looks for the first character of the set, then for the next one: "ab" is found in "ba" at 1.
int FindCharOf(const char* data, int len, int start, const char* set);

int FindSubstr(const char* data, int len, int start, const char* sub);
int ReverseFindSubstr(const char* data, int len, int start, const char* sub);
int FindNotSubstr(const char* data, int len, int start, const char* sub);
int ReverseFindNotSubstr(const char* data, int len, int start, const char* sub);

// Trimming: white space, the characters of a set, or single characters as long as `sub` begins at them:
// "ababx" without "ab" is "babx".

void TrimLeft(std::string& text);
void TrimRight(std::string& text);
void Trim(std::string& text);
void TrimLeftChars(std::string& text, const char* set);
void TrimRightChars(std::string& text, const char* set);
void TrimLeft(std::string& text, const char* sub);
void TrimRight(std::string& text, const char* sub);
void Trim(std::string& text, const char* sub);

// Fixed buffers. What does not fit is cut off at a byte, and a 0 always ends the text.

void copy_string(char* destination, size_t size, const char* source);
void CopyUtf8(char* destination, size_t size, const char* source);  // cuts behind a whole character
void DropCutChar(char* text);  // takes away a last character of which only a part is there

/// Leaves the last place of the buffer unused; answers the length of the whole text.
[[gnu::format(printf, 3, 4)]] int sprintf_safeA(char* buffer, size_t size, const char* format, ...);
int sprintf_safeW(wchar_t* buffer, size_t size, const wchar_t* format, ...);

std::string StringToUtf8(const std::string& text);
bool StringToStringCoded(const std::string& text, StringCoded& coded);

// The folder of a run-up is named after its time, as in 2026_12_13_09_17_35.

bool IsTrendName(const std::string& name);
bool TrendNameToDatetime(const std::string& name, int& year, int& month, int& day, int& hour, int& minute,
                         int& second);

}  // namespace kovra
