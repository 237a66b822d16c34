#include "graphic/polar.h"

#include <gtest/gtest.h>

#include "graphic/fonts.h"
#include "graphic/sheet.h"
#include "texts.h"

namespace graphic {

TEST(Polar, LabelsKeepClearOfTheCircleAndOfEachOther) {
    constexpr int radius = 60;
    for (const double step : {30.0, 360.0 / 7, 4.0}) {
        Sheet sheet(200, 200);
        sheet.painter.SetFont(fonts::get(0));
        Polar polar(sheet.painter, {100, 100, true});
        polar.DrawArrow(radius + 15, 150, 210, 4);
        polar.DrawBladeLabels(radius, step, 1);
        const auto labelled = sheet.Pixels();

        polar.DrawBladeLabels(radius, step, 2);  // every place is taken
        EXPECT_EQ(sheet.Pixels(), labelled) << step;

        sheet.painter.SetColor({0, 0, 0});
        sheet.painter.fillCircle(100, 100, radius);
        EXPECT_EQ(sheet.Pixels(), labelled) << step;
    }
}

TEST(Polar, AMarkHidesNoLabel) {
    for (int marked = 0; marked < 360; marked += 30) {
        Sheet sheet(234, 181);
        sheet.painter.SetFont(fonts::get(0));
        Polar polar(sheet.painter, {117, 90, true});
        polar.FillTriangle(71, marked, 78, marked - 5, 78, marked + 5);
        polar.DrawArrow(85, 150, 210, 4);
        const auto draw = [&] { polar.DrawBladeLabels(70, 30, 1); };
        EXPECT_EQ(GetTexts(sheet.GetSurface(), draw).size(), 12) << marked;
    }
}

TEST(Polar, AnglesAreShownInTheUsersRange) {
    Polar::phaseByRange = [](double angle) { return angle + 1000; };
    Sheet sheet(200, 200);
    sheet.painter.SetFont(fonts::get(0));
    Polar polar(sheet.painter, {100, 100, true});
    const auto texts = GetTexts(sheet.GetSurface(), [&] { polar.DrawAngleLabels(60, 90); });
    Polar::phaseByRange = [](double angle) { return angle; };
    EXPECT_EQ(texts, (std::vector<std::string>{"1000°", "1090°", "1180°", "910°"}));
}

TEST(Polar, InnerLabelLiesInsideTheCircle) {
    Sheet sheet(200, 200);
    sheet.painter.SetFont(fonts::get(0));
    const Polar polar(sheet.painter, {100, 100, false});
    for (int angle = 0; angle < 360; angle += 15) {
        const Region label = polar.CalculateInnerLabelRegion(60, angle, "Arc");
        for (const int x : {label.x1, label.x2}) {
            for (const int y : {label.y1, label.y2})
                EXPECT_LT(std::hypot(x - 100, y - 100), 60) << angle;
        }
    }
}

/// A damaged scale must not keep the instrument busy.
TEST(Polar, LeavesOutLabelsWithoutASensibleStep) {
    Sheet sheet(200, 200);
    sheet.painter.SetFont(fonts::get(0));
    Polar polar(sheet.painter, {100, 100, true});
    for (const double step : {0.0, -30.0, 1e-9, std::nan("")})
        polar.DrawBladeLabels(60, step, 1);
    for (const int step : {0, -30})
        polar.DrawAngleLabels(60, step);
    EXPECT_TRUE(std::ranges::all_of(sheet.Pixels(), [](uint32_t pixel) { return pixel == 0; }));
}

}  // namespace graphic
