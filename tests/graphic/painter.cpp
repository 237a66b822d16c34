#include "graphic/painter.h"

#include <gtest/gtest.h>
#include <numbers>

#include "graphic/fonts.h"
#include "graphic/sheet.h"

namespace graphic {

constexpr double turn = 2 * std::numbers::pi;

TEST(Painter, TextLiesAtItsAnchor) {
    constexpr struct {
        bool (Painter::*draw)(int, int, const char*, int);
        int column, row;  // how many halves of the text are left of the point, and above it
    } anchors[] = {
        {&Painter::TextLT, 0, 0}, {&Painter::TextCT, 1, 0}, {&Painter::TextRT, 2, 0},
        {&Painter::TextLC, 0, 1}, {&Painter::TextCC, 1, 1}, {&Painter::TextRC, 2, 1},
        {&Painter::TextLB, 0, 2}, {&Painter::TextCB, 1, 2}, {&Painter::TextRB, 2, 2},
    };
    for (int slot = 0; slot <= fonts::maxfont(); slot++) {
        const int width = fonts::getwidth(slot, "Ág|");
        const int height = fonts::getheight(slot);
        for (const auto& [draw, column, row] : anchors) {
            SCOPED_TRACE(testing::Message() << "slot " << slot << " anchor " << column << row);
            Sheet sheet(120, 80);
            sheet.painter.SetFont(fonts::get(slot));
            ASSERT_TRUE((sheet.painter.*draw)(60, 40, "Ág|", -1));

            const int x = 60 - width * column / 2;
            const Region letters = sheet.Drawn(x + fonts::getwidth(slot, "Á"));  // an accent may stand out
            EXPECT_GE(sheet.Drawn().x1, x);
            EXPECT_LT(letters.x2, x + width);
            if (row != 1) {
                const int y = 40 - height * row / 2;
                EXPECT_GE(letters.y1, y);
                EXPECT_LT(letters.y2, y + height);
            } else {
                Sheet capital(120, 80);
                capital.painter.SetFont(fonts::get(slot));
                ASSERT_TRUE((capital.painter.*draw)(60, 40, "H", -1));
                const int above = 40 - capital.Drawn().y1;
                const int below = capital.Drawn().y2 + 1 - 40;
                EXPECT_LE(std::abs(above - below), 1);
            }
        }
    }
}

TEST(Painter, TextOfForeignFilesIsDrawnAsFarAsItReads) {
    for (const char* text : {"M\xC3", "M\xE8\xB5", "M\xFF\xFE", "M\x01"}) {
        Sheet sheet(60, 20);
        sheet.painter.SetFont(fonts::get(1));
        EXPECT_TRUE(sheet.painter.TextLT(2, 2, text));
        EXPECT_GE(sheet.Drawn().Width(), fonts::getwidth(1, "M") - 2);
    }
    Sheet sheet(60, 20);
    sheet.painter.SetFont(fonts::get(1));
    EXPECT_FALSE(sheet.painter.TextLT(2, 2, ""));
    EXPECT_FALSE(sheet.painter.TextLT(2, 2, "M", 0));
}

TEST(Fonts, EmptyTextHasNoWidth) {
    EXPECT_EQ(fonts::getwidth(1, ""), 0);
    EXPECT_GT(fonts::getwidth(1, " "), 0);
}

TEST(Fonts, FailureKeepsTheOldLetters) {
    Font* const font = fonts::get(1);
    EXPECT_FALSE(fonts::createfont(1, "missing.ttf", 12, -1));
    EXPECT_EQ(fonts::get(1), font);
    EXPECT_FALSE(fonts::createfont(fonts::maxfont() + 1, "missing.ttf", 12, -1));
}

TEST(Painter, ClipHidesWhatLiesOutside) {
    const struct {
        Region clip, left;
    } cases[] = {
        {{5, 6, 8, 9}, {5, 6, 8, 9}},
        {{-5, -5, 3, 3}, {0, 0, 3, 3}},
        {{30, 30, 40, 40}, {}},  // beside the surface
        {{8, 8, 7, 12}, {}},     // no column at all
    };
    for (const auto& [clip, left] : cases) {
        Sheet sheet(20, 20);
        sheet.painter.Clip(clip);
        sheet.painter.FillRegion(0, 0, 19, 19);
        sheet.painter.Line(0, 0, 19, 19);
        sheet.painter.drawCircle(10, 10, 9);
        if (left.Width()) {
            EXPECT_EQ(sheet.Drawn(), left);
        } else {
            EXPECT_EQ(sheet.Drawn().x2, -1);
        }
        sheet.painter.Unclip();
        sheet.painter.FillRegion(0, 0, 19, 19);
        EXPECT_EQ(sheet.Drawn(), (Region{0, 0, 19, 19}));
    }
}

TEST(Painter, FrameLiesInsideItsRegion) {
    Sheet sheet(20, 20);
    sheet.painter.FrameRegion(3, 4, 12, 11, 2);
    EXPECT_EQ(sheet.Drawn(), (Region{3, 4, 12, 11}));
    EXPECT_NE(sheet.At(4, 7), 0u);
    EXPECT_EQ(sheet.At(5, 7), 0u);
    EXPECT_EQ(sheet.At(10, 9), 0u);
    EXPECT_NE(sheet.At(11, 10), 0u);
}

TEST(Painter, ArcsMeetInAWholeCircleAtTheEdgeOfTheDisc) {
    Sheet whole(60, 60);
    whole.painter.drawCircle(30, 30, 20);
    EXPECT_EQ(whole.Drawn(), (Region{10, 10, 50, 50}));

    // The first arc runs backwards, from 0 to -1, and the second one covers the rest of the circle.
    for (const bool clockwise : {true, false}) {
        Sheet arcs(60, 60);
        const mathm::CircleTransform circle = {30, 30, clockwise};
        arcs.painter.drawCircle(circle, 20, 0, -1);
        arcs.painter.drawCircle(circle, 20, 0, turn - 1);
        EXPECT_EQ(arcs.Pixels(), whole.Pixels());
    }

    // A quarter lies where its angles say: from the top to the right.
    Sheet quarter(60, 60);
    quarter.painter.drawCircle({30, 30, true}, 20, 0, turn / 4);
    EXPECT_EQ(quarter.Drawn(), (Region{30, 10, 50, 30}));

    // The disc fills the circle without holes and without leaving it.
    Sheet disc(60, 60);
    disc.painter.fillCircle(30, 30, 20);
    const auto filled = disc.Pixels();
    disc.painter.drawCircle(30, 30, 20);
    EXPECT_EQ(disc.Pixels(), filled);
}

TEST(Painter, DrawsWeightsOfAnyHeight) {
    for (int height = 4; height <= 24; height++) {
        Sheet sheet(40, 40);
        sheet.painter.drawWeight(20, 20, 12, height);
        const Region drawn = sheet.Drawn();
        EXPECT_LE(drawn.Width(), 12) << height;
        EXPECT_EQ(drawn.Height(), height);
    }
}

}  // namespace graphic
