#include "kovra/core/codepage.h"

#include <gtest/gtest.h>

#include "kovra/core/string.h"

namespace kovra {
namespace {

TEST(Codepage, IsThatOfAText) {
    const struct {
        const char* text;
        uint32_t codepage;
        const char* utf8;
    } cases[] = {
        {"Lis \xE8. 1", 1250, "Lis č. 1"},
        {"\xCD\xE0\xF1\xEE\xF1", 1251, "Насос"},
        {"\x83\x7C\x83\x93\x83\x76", 932, "ポンプ"},
        {"\x83\x7C\x83", 932, "ポ"},  // cut by a fixed buffer
        {"\xE0", 1255, "א"},          // a letter that could still get an accent
        {"\x81", 1250, "\x81"},       // no letter in this code page
        {"Lis č. 1", CODEPAGE_UTF8, "Lis č. 1"},
        {"Lis č. 1", 0, "Lis č. 1"},
        {"\xC8", 54321, "\xC8"},
        {"", 1250, ""},
    };
    for (const auto& [text, codepage, utf8] : cases)
        EXPECT_EQ(StringToUtf8(text, codepage), utf8) << codepage;
}

}  // namespace
}  // namespace kovra
