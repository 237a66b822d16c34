#include "gui/lines.h"

#include <gtest/gtest.h>

#include "graphic/fonts.h"

namespace {

using Lines = std::vector<std::string>;

TEST(Lines, BreakWhereTheyMust) {
    graphic::Font* font = graphic::fonts::get(1);
    const int room = graphic::fonts::getwidth(1, "nnnn");
    const struct {
        std::string text;
        Lines lines;
    } cases[] = {
        {"", {""}},
        {"\n", {"", ""}},
        {"nnnn", {"nnnn"}},
        {"nn nn", {"nn", "nn"}},
        {"nnnn nn", {"nnnn", "nn"}},  // the blank lies behind the edge
        {"nnnnnn nn", {"nnnn", "nn", "nn"}},
        {"n\n\nn n n nn", {"n", "", "n n n", "nn"}},
        {"ňňňňň", {"ňňňň", "ň"}},
        {"  n", {"  n"}},
        {"n\n   nnnn", {"n", "nnnn"}},
    };
    for (const auto& [text, lines] : cases)
        EXPECT_EQ(gui::SplitLines(text, room, font), lines) << text;
    EXPECT_EQ(gui::SplitLines("ňn", 1, font), (Lines{"ň", "n"}));
}

}  // namespace
