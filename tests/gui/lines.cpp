#include "gui/lines.h"

#include <gtest/gtest.h>
#include <random>

#include "graphic/fonts.h"
#include "gui/edittext.h"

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
        {" nnnn", {"nnnn"}},
        {"nnnn  nn   nnn", {"nnnn", "nn", "nnn"}},  // no line begins with a blank of the break
        {"nnnn     \nn ", {"nnnn", "n "}},
    };
    for (const auto& [text, lines] : cases)
        EXPECT_EQ(gui::SplitLines(text, room, font), lines) << text;
    EXPECT_EQ(gui::SplitLines("ňn", 1, font), (Lines{"ň", "n"}));
}

/// The editor finds only the lines around a change anew. They must be the same as those of the whole text.
TEST(Lines, FollowTheEditor) {
    graphic::Font* font = graphic::fonts::get(1);
    const int room = graphic::fonts::getwidth(1, "nnnn nnnn");
    std::mt19937 random(1);
    const auto below = [&random](int end) { return int(random() % end); };
    const std::string pieces[] = {"n", "nn", "nnnnnnnnnnnn", " ", "  ", "\n", "ň", " n", "nnn\n nn nn"};

    gui::EditedLines edited;
    gui::EditText text;
    for (int i = 0; i < 5000; i++) {
        const int place = text.PlaceOf(below(text.Text().size() + 1));
        text.SetCursor(place);
        if (below(2)) {
            text.Select(place, text.PlaceOf(below(text.Text().size() + 1)));
            text.EraseNext();
        } else {
            for (int j = 0; j < 10; j++)
                text.Insert(pieces[below(std::size(pieces))]);
        }
        ASSERT_EQ(edited.Find(text.Text(), room, font), gui::FindLines(text.Text(), room, font))
            << text.Text();
    }
}

}  // namespace
