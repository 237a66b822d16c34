#include "graph/axis.h"

#include <gtest/gtest.h>

#include "graphic/fonts.h"
#include "kovra/core/time.h"

namespace graph {
namespace {

std::string Texts(const std::vector<AxeItem>& items) {
    std::string all;
    for (const AxeItem& item : items)
        all += (all.empty() ? "" : " ") + (item.text.empty() ? "'" : item.text);
    return all;
}

/// No label touches another one or leaves the columns that labels have.
void ExpectNeat(const std::vector<AxeItem>& items, int first, int last) {
    int free = first;
    for (const AxeItem& item : items) {
        if (item.text.empty()) continue;
        const int width = graphic::fonts::getwidth(0, item.text.c_str());
        EXPECT_GE(item.center - width / 2, free) << Texts(items);
        free = item.center - width / 2 + width + 1;
    }
    EXPECT_LE(free, last + 2) << Texts(items);
}

TEST(Transformation, ShockFactors) {
    // 60 dB from one end of a bar to the other.
    const mathm::TransformationLogLin<double> bar{.a = 180 / 60.0, .b = 20, .ref = 1};
    const std::pair<double, int> table[] = {{1, 20}, {10, 80}, {1000, 200}, {0, -100'000}, {-1, -100'000}};
    for (const auto& [factor, pixel] : table)
        EXPECT_EQ(bar.GetYi(factor), pixel) << factor;
    EXPECT_NEAR(bar.GetX(80), 10, 1e-9);
}

TEST(Transformation, Linear) {
    using Linear = mathm::TransformationLin<double>;
    const Linear axis = Linear::Through(-10, 100, 10, 0);
    EXPECT_EQ(axis.GetYi(-10), 100);
    EXPECT_EQ(axis.GetYi(0.04), 50);
    EXPECT_NEAR(axis.GetX(25), 5, 1e-9);
    EXPECT_EQ(axis.GetYi(1e300), -100'000);

    const Linear flat = Linear::Through(5, 7, 5, 90);
    EXPECT_EQ(flat.GetYi(1234), 7);
}

TEST(Axis, RoundLabelsThatFit) {
    static constexpr double steps[] = {1, 2, 5, 10};
    const struct {
        double min, max;
        std::string labels;
    } table[] = {
        {0, 120, "0 20 40 60 80 100 120"},
        {20, 100, "20 30 40 50 60 70 80 90 100"},
        {0, 0.3, "0 0.05 0.1 0.15 0.2 0.25 0.3"},
        {-2500, 2500, "-2000 -1000 0 1000 2000"},
        {1012, 1013, "1012 1012.2 1012.4 1012.6 1012.8 1013"},
        {5, 5, ""},
    };
    for (const auto& [min, max, labels] : table) {
        AxeValuesCommon<double> axis;
        axis.Create(30, 210, 5, 230, min, max, min, max, steps, 4);
        EXPECT_EQ(Texts(axis.GetItems()), labels);
        ExpectNeat(axis.GetItems(), 5, 230);
    }

    // Labels in another unit than the values.
    AxeValuesCommon<double> axis;
    axis.Create(0, 200, 0, 220, 0, 50, 0, 3000, steps, 4);
    EXPECT_EQ(axis.GetPixel(25), 100);
    EXPECT_EQ(axis.GetItems().back().text, "3000");
    EXPECT_EQ(axis.GetItems().back().pixel, 200);
}

TEST(Axis, PushedLabelsStayInside) {
    AxeValuesPush axis;
    axis.m_min = 10;
    axis.m_max = 100;
    axis.pushx("1000", 12);
    axis.pushx("", 50);
    axis.pushx("1000", 99);
    const int width = graphic::fonts::getwidth(0, "1000");
    EXPECT_EQ(axis.m_items[0].pixel, 12);
    EXPECT_EQ(axis.m_items[0].center - width / 2, 10);
    EXPECT_EQ(axis.m_items[1].text, "");
    EXPECT_EQ(axis.m_items[2].center - width / 2 + width - 1, 100);
}

TEST(Axis, LogarithmicLabels) {
    const auto labels = [](double min, double max) {
        const auto axis = mathm::TransformationLogLin<double>::Through(min, 30, max, 210);
        const std::vector<AxeItem> items = GetLogLabels(axis, min, max, AxeDirection::Horizontal, 5, 230);
        ExpectNeat(items, 5, 230);
        return Texts(items);
    };
    EXPECT_EQ(labels(0.5, 1000), "1 3 10 30 100 300 1000");
    EXPECT_EQ(labels(1, 10), "1 2 5 10");
    EXPECT_EQ(labels(0, 10), "");
    // Zoomed in where no label like 100, 200 or 500 lies.
    EXPECT_EQ(labels(1420, 1580), "1450 1500 1550");
    EXPECT_EQ(labels(210, 290), "220 240 260 280");
    EXPECT_EQ(labels(1475.1, 1475.7), "1475.2 1475.4 1475.6");
}

TEST(Axis, Times) {
    kovra::_FILETIME noon;
    kovra::t2ft(1'788'091'200, noon);  // 2026-08-30 12:00 UTC
    const struct {
        double from, to;
        std::string labels;
    } table[] = {
        {0, 0.004, "30.08.2026 ' 00:00.002 00:00.004"},
        {0, 600, "30.08.2026 ' ' 12:04 12:06 12:08 12:10"},
        {0, 3 * 86400, "31.08. 01.09. 02.09."},
        {0, 365 * 86400.0, "30.08.2026 ' ' 01.01. 01.03. 01.05. 01.07."},
        {0, 3 * 365 * 86400.0, "2027 2028 2029"},
        {5, 5, ""},
    };
    for (const auto& [from, to, labels] : table) {
        AxeTimes axis;
        axis.Create(10, 220, 0, 230, from, to, noon);
        EXPECT_EQ(Texts(axis.GetItems()), labels);
        ExpectNeat(axis.GetItems(), 0, 230);
    }
}

}  // namespace
}  // namespace graph
