#include "kovra/core/string.h"

#include <gtest/gtest.h>

namespace kovra {
namespace {

TEST(String, IsWalkedByCharacters) {
    const char* text = "añb";
    EXPECT_EQ(NextCharIndex(text, 4, 0), 1);
    EXPECT_EQ(NextCharIndex(text, 4, 1), 3);
    EXPECT_EQ(NextCharIndex(text, 4, 9), 4);
    EXPECT_EQ(NextCharIndex(text, 4, -1), -1);
    EXPECT_EQ(NextCharIndex(text, -1, 0), 0);
    EXPECT_EQ(NextCharIndex(text, 2, 1), 2) << "cut inside a character";

    EXPECT_EQ(PreviousCharIndex(text, 4, 4), 3);
    EXPECT_EQ(PreviousCharIndex(text, 4, 3), 1);
    EXPECT_EQ(PreviousCharIndex(text, 4, 0), -1);
    EXPECT_EQ(PreviousCharIndex(text, 4, 9), 4);

    EXPECT_EQ(NextChar(text, text + 1), text + 3);
    EXPECT_EQ(NextChar(text, text + 4), nullptr);
    EXPECT_EQ(NextChar("\xC3", "\xC3"), nullptr);
    EXPECT_EQ(PreviousChar(text, text + 3), text + 1);
    EXPECT_EQ(PreviousChar(text, text), nullptr);
}

TEST(String, IsComparedWithinItsBounds) {
    EXPECT_TRUE(CompareChars("ña", "ñb"));
    EXPECT_FALSE(CompareChars("ñ", "ò"));
    // Names are cut at a byte: what follows the end is no part of the character.
    const char cut[] = {'\xF0', '\x9F', 0};
    const std::string full = "\xF0\x9F\x98\x80";
    EXPECT_FALSE(CompareChars(cut, full.c_str()));
    EXPECT_TRUE(CompareChars(cut, std::string(cut).c_str()));
    EXPECT_EQ(FindChar(cut, 2, 0, full.c_str()), -1);
    EXPECT_EQ(FindChar(full.data(), 4, 0, cut), -1);
    const char letter = 'b';
    EXPECT_EQ(FindChar("abc", 3, 0, &letter), 1);

    EXPECT_TRUE(CompareStrs(nullptr, nullptr));
    EXPECT_FALSE(CompareStrs(nullptr, ""));
    EXPECT_TRUE(CompareSubstr("data cell", "data"));
    EXPECT_FALSE(CompareSubstr("dat", "data"));
    EXPECT_TRUE(strqeNoCase("Data", "dATA"));
    EXPECT_FALSE(strqeNoCase("Data", "Dat"));

    EXPECT_TRUE(IsCharOneOf("ñ", "xñ"));
    EXPECT_FALSE(IsCharOneOf("n", "xñ"));
    EXPECT_TRUE(IsCharOneOf("", "xñ"));
    EXPECT_FALSE(IsCharOneOf("\xC3", "x\xC3"));
}

TEST(String, IsSearchedAtCharactersOnly) {
    using Search = int (*)(const char*, int, int, const char*);
    const struct {
        Search search;
        const char* text;
        int start;
        const char* wanted;
        int found;
    } cases[] = {
        {FindChar, "abcb", 0, "b", 1},
        {FindChar, "abcb", 2, "b", 3},
        {FindChar, "abcb", 4, "b", -1},
        {FindChar, "abcb", -1, "b", -1},
        {FindChar, "ña", 0, "\xB1", -1},
        {FindCharOf, "abc", 0, "cb", 2},  // the set's first character that the text has
        {FindCharOf, "abc", 0, "xb", 1},
        {FindCharOf, "abc", 0, "x\xC3", -1},
        {FindSubstr, "añb", 0, "b", 3},
        {FindSubstr, "añb", 1, "", 1},
        {FindSubstr, "ña", 0,
         "\xB1"
         "a",
         -1},
        {ReverseFindSubstr, "abab", 9, "ab", 2},
        {ReverseFindSubstr, "abab", 1, "ab", 0},
        {ReverseFindSubstr, "añb", 9, "ñ", 1},
        {FindNotSubstr, "aab", 0, "a", 2},
        {FindNotSubstr, "aab", 0, "", -1},
        {ReverseFindNotSubstr, "baa", 9, "a", 0},
        {ReverseFindNotSubstr, "aaa", 9, "a", -1},
        {FindSubstr, nullptr, 0, "a", -1},
        {FindSubstr, "a", 0, nullptr, -1},
    };
    for (const auto& [search, text, start, wanted, found] : cases) {
        const int len = text ? static_cast<int>(strlen(text)) : 1;
        EXPECT_EQ(search(text, len, start, wanted), found) << text << ", " << wanted;
    }
}

TEST(String, IsTrimmed) {
    const auto trimmed = [](std::string text, auto trim, auto... what) {
        trim(text, what...);
        return text;
    };
    const auto both = [](std::string& text, auto... what) { Trim(text, what...); };
    const auto left = [](std::string& text, auto... what) { TrimLeft(text, what...); };
    EXPECT_EQ(trimmed(" \tx \r\n", both), "x");
    EXPECT_EQ(trimmed("a b", both), "a b");
    EXPECT_EQ(trimmed(" \t ", both), "");
    EXPECT_EQ(trimmed("ññañ", TrimLeftChars, "ñ"), "añ");
    EXPECT_EQ(trimmed("ñañò", TrimRightChars, "òñ"), "ña");
    EXPECT_EQ(trimmed("ababX", left, "ab"), "babX");
    EXPECT_EQ(trimmed("  X", left, " "), "X");
    EXPECT_EQ(trimmed("  ñ  ", both, " "), "ñ");
    EXPECT_EQ(trimmed("aaa", both, "a"), "");
    EXPECT_EQ(trimmed("aaa", both, static_cast<const char*>(nullptr)), "");
}

TEST(String, FitsItsBuffer) {
    char buffer[] = "********";
    copy_string(buffer, 4, "abcdef");
    EXPECT_EQ(std::string(buffer, 5), std::string("abc\0*", 5));
    copy_string(buffer, 1, "abcdef");
    EXPECT_STREQ(buffer, "");

    const struct {
        size_t size;
        std::string content;  // what the whole buffer holds then
    } cases[] = {{0, {"********", 8}}, {1, {"\0*******", 8}}, {2, {"\0*******", 8}}, {8, {"123456\0*", 8}}};
    for (const auto& [size, content] : cases) {
        std::string narrow(8, '*');
        EXPECT_EQ(sprintf_safeA(narrow.data(), size, "%d", 1234567), 7);
        EXPECT_EQ(narrow, content) << size;
        std::wstring wide(8, L'*');
        EXPECT_EQ(sprintf_safeW(wide.data(), size, L"%d", 1234567), 7);
        EXPECT_EQ(wide, std::wstring(content.begin(), content.end())) << size;
    }
}

TEST(String, TrendNamesAreSixNumbers) {
    EXPECT_TRUE(IsTrendName("26_12_13_09_17_35"));
    EXPECT_TRUE(IsTrendName("2026_12_13_09_17_35_copy"));
    EXPECT_FALSE(IsTrendName("26_12_13"));
    EXPECT_FALSE(IsTrendName("data"));
    int year, month, day, hour, minute, second;
    EXPECT_TRUE(TrendNameToDatetime("26_12_13_09_17_35", year, month, day, hour, minute, second));
    EXPECT_EQ(std::tie(year, month, day, hour, minute, second), std::make_tuple(26, 12, 13, 9, 17, 35));
}

}  // namespace
}  // namespace kovra
