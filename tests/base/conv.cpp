#include "base/conv.h"

#include <gtest/gtest.h>

namespace {

TEST(Conv, OneWideCharacterForEachCodePoint) {
    const struct {
        const char* text;
        const wchar_t* wide;
        bool ok;
    } cases[] = {
        {"", L"", true},
        {"a\xC3\xA9\xE4\xB8\xAD\xF0\x9F\x98\x80", L"a\u00E9\u4E2D\U0001F600", true},
        {"ab\xC3", L"ab", false},
        {"ab\xFFyz", L"ab", false},
        {"after a failure", L"after a failure", true},
    };
    base::Conv conv;
    ASSERT_TRUE(conv.IsOpen());
    for (const auto& [text, expected, ok] : cases) {
        std::wstring wide = L"old";
        EXPECT_EQ(conv.convert(text, wide), ok) << text;
        EXPECT_EQ(wide, expected) << text;
    }
}

}  // namespace
