#include "wrapper/report/balvector.h"

#include <gtest/gtest.h>

#include "graphic/fonts.h"
#include "graphic/picture.h"
#include "kovra/project/balancing.h"

namespace wrapper {
namespace {

constexpr uint32_t black = 0, white = 0xFFFFFF, red = 0xCC0000;

TEST(BalVector, LeadsFromRunToRun) {
    const kovra::Job job(1);
    kovra::BalancingVector vector;
    vector.Init(1, kovra::Unit::mm_in_sec, kovra::ValueTypes::Rms);
    for (const kovra::Complex value : {kovra::Complex(4, 0), {0, 4}, {-2, 0}, {-2, -2}})
        vector.Push(0, value);  // the range is 6

    const int font = graphic::fonts::getheight(0);
    const int radius = (384 - font - 2) / 2;
    const int x = 192, y = font + radius - 1;
    const auto at = [&](double value) { return static_cast<int>(0.5 + radius / 6.0 * value); };

    graphic::Picture picture;
    ASSERT_TRUE(picture.Create(400, 384));
    for (const int plane : {0, 1, -1}) {
        graphic::Painter painter(picture.GetSurface());
        painter.SetColor({255, 255, 255});
        painter.FillRectangle(0, 0, 400, 384);
        balvector(painter, {0, 0, 384, 384}, {0, 0, 0}, {204, 0, 0}, vector, plane, job);

        const graphic::Filter pixels(picture.GetSurface());
        const auto drawn = [&](double re, double im) { return pixels.GetColor(x + at(re), y - at(im)); };
        const bool known = plane == 0;
        EXPECT_EQ(drawn(4, 0), known ? red : black);    // on the axis
        EXPECT_EQ(drawn(2, 2), known ? red : white);    // to the trial run
        EXPECT_EQ(drawn(1, 0), known ? red : black);    // to the first correction
        EXPECT_EQ(drawn(-2, -1), known ? red : white);  // to the second correction
        EXPECT_EQ(drawn(1, -1), white);  // the initial run has no line to the second correction
        EXPECT_EQ(pixels.GetColor(x - radius + 1, y - 60), known ? black : white);  // the frame
        EXPECT_EQ(pixels.GetColor(x, y - radius + 1 + 40), black);
        EXPECT_TRUE(pixels.IsSingleColor({384, 0, 16, 384}));
    }
}

TEST(BalVector, PutsARotorAtRestIntoTheCentre) {
    const kovra::Job job(2);
    kovra::BalancingVector vector;
    vector.Init(2, kovra::Unit::mm_in_sec, kovra::ValueTypes::Rms);
    vector.Push(1, 0);
    graphic::Picture picture;
    ASSERT_TRUE(picture.Create(100, 100));
    {
        graphic::Painter painter(picture.GetSurface());
        balvector(painter, {0, 0, 100, 100}, {1, 1, 1}, {204, 0, 0}, vector, 1, job);
    }
    const int font = graphic::fonts::getheight(0);
    EXPECT_EQ(graphic::Filter(picture.GetSurface()).GetColor(50, font + (98 - font) / 2 - 1), red);
}

}  // namespace
}  // namespace wrapper
