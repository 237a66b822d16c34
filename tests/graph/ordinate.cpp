#include "graph/ordinate.h"

#include <cfloat>
#include <cmath>
#include <gtest/gtest.h>
#include <set>

#include "instrument/global.h"

namespace graph {
namespace {

using Fit = OrdinateCommon::Fit;
using kovra::AxeMetrics;
using kovra::GraphScale;
using kovra::Unit;

Extremes Of(std::initializer_list<double> values) {
    Extremes extremes;
    for (const double value : values)
        extremes.Add(value);
    return extremes;
}

TEST(Ordinate, FitsToSignal) {
    const struct {
        Fit fit;
        std::initializer_list<double> signal;
        double factor;
        double min, max;
    } table[] = {
        {Fit::MinMax, {0}, 0, 0, 1},
        {Fit::MinMax, {0}, 3, 0, 1},
        {Fit::MinMax, {-1, 3}, 0, -1, 3},
        {Fit::MinMax, {-1, 3}, 3, -5, 8},
        {Fit::MinMax, {5, 5}, 0, 5, 6},
        {Fit::MinMax, {5, 5}, 3, 5, 6},
        {Fit::MinMax, {-1, FLT_MAX, 3}, 0, -1, 3},
        {Fit::Symmetric, {-1, 3.2}, 0, -4, 4},
        {Fit::Symmetric, {-1, 3}, 3, -5, 8},
        {Fit::Symmetric, {0}, 0, -1, 1},
        {Fit::FromZero, {0.2, 0.7}, 0, 0, 0.8},
        {Fit::FromZero, {0}, 0, 0, 1},
        {Fit::Phase, {-20, 50}, 0, -60, 60},
    };
    for (const auto& [fit, signal, factor, min, max] : table) {
        OrdinateCommon ordinate;
        ordinate.m_fit = fit;
        ordinate.m_fitFactor = factor;
        ordinate.SetSignal(Of(signal));
        ordinate.FitMaxScale();
        EXPECT_DOUBLE_EQ(ordinate.m_min, min) << testing::PrintToString(signal) << " " << factor;
        EXPECT_DOUBLE_EQ(ordinate.m_max, max) << testing::PrintToString(signal) << " " << factor;
    }
}

TEST(Ordinate, ScaleModes) {
    const auto maxima = [](GraphScale mode) {
        OrdinateCommon ordinate;
        ordinate.m_fit = Fit::FromZero;
        ordinate.SetScale(mode, 7);
        std::vector<double> all;
        for (const double value : {3.0, 5.0, 1.0}) {
            ordinate.SetSignal(Of({value}));
            all.push_back(ordinate.m_max);
        }
        ordinate.ResetScale();
        ordinate.SetSignal(Of({2}));
        all.push_back(ordinate.m_max);
        ordinate.ResetScale();
        ordinate.SetSignal({});  // a run that gives nothing
        all.push_back(ordinate.m_max);
        return all;
    };
    EXPECT_EQ(maxima(GraphScale::Max), (std::vector<double>{3, 5, 5, 2, 1}));
    EXPECT_EQ(maxima(GraphScale::Auto), (std::vector<double>{3, 5, 1, 2, 1}));
    EXPECT_EQ(maxima(GraphScale::User), (std::vector<double>{7, 7, 7, 7, 7}));
}

TEST(Ordinate, LogarithmicAndDecibels) {
    Ordinate ordinate;
    ordinate.m_fit = Fit::FromZero;
    ASSERT_TRUE(ordinate.SetUnits(Unit::mm_in_sec, Unit::mm_in_sec));
    ordinate.SetMetric(AxeMetrics::Logarithmic, 60);
    ordinate.SetSignal(Of({3}));
    EXPECT_DOUBLE_EQ(ordinate.m_max, 3);
    EXPECT_NEAR(ordinate.m_min, 0.003, 1e-12);
    EXPECT_EQ(ordinate.GetRows(100, 0)(0.003), 100);
    EXPECT_EQ(ordinate.GetRows(100, 0)(0.3), 33);

    ordinate.SetMetric(AxeMetrics::Db, 0);  // 0 stands for 100 dB
    const double reference = Unit::mm_in_sec.GetReference();
    ordinate.SetSignal(Of({reference * 1000}));  // 60 dB
    EXPECT_NEAR(ordinate.m_max / reference, 10'000, 1e-6);
    EXPECT_NEAR(ordinate.m_min / reference, 0.1, 1e-9);
    const auto labels = [&ordinate](int height) {
        std::string texts;
        for (const AxeItem& item : ordinate.GetLabels(height, 0))
            texts += item.text + " ";
        return texts;
    };
    EXPECT_EQ(labels(200), "-20 0 20 40 60 80 ");

    // A typed scale counts in decibels, as the labels do.
    ordinate.SetScale(GraphScale::User, 140);
    ordinate.SetSignal(Of({reference * 1000}));
    EXPECT_NEAR(ordinate.m_max / reference, 1e7, 1);
    EXPECT_NEAR(ordinate.m_min / reference, 100, 1e-4);
    for (const int height : {70, 72, 74})
        EXPECT_EQ(labels(height), "40 80 120 ") << height;
    ordinate.SetScale(GraphScale::User, 1e6);
    ordinate.SetSignal(Of({reference * 1000}));
    EXPECT_TRUE(std::isfinite(ordinate.m_max));

    // A project of the PC may leave the range and the scale unset.
    ordinate.SetMetric(AxeMetrics::Logarithmic, DBL_MAX);
    ordinate.SetScale(kovra::GraphScale::User, DBL_MAX);
    ordinate.SetSignal(Of({3}));
    EXPECT_DOUBLE_EQ(ordinate.m_max, 3);
    EXPECT_NEAR(ordinate.m_min, 3e-5, 1e-12);
    EXPECT_LT(ordinate.GetLabels(200, 0).size(), 20);
}

/// In a measurement set a curve may have only 34 rows of pixels. Even 25 are enough for two labels.
TEST(Ordinate, TellsItsScaleInLittleRoom) {
    for (const Fit fit : {Fit::Phase, Fit::Symmetric, Fit::MinMax, Fit::FromZero}) {
        for (const double largest : {0.013, 1.0, 4.0, 7.0, 25.0, 40.0, 60.0, 90.0, 135.0, 180.0}) {
            OrdinateCommon ordinate;
            ordinate.m_fit = fit;
            ordinate.SetSignal(Of({-largest / 3, largest}));
            for (const int height : {25, 34, 40, 60}) {
                const std::vector<AxeItem> labels = ordinate.GetLabels(height - 1, 0);
                EXPECT_GE(std::ranges::count_if(labels, [](const auto& item) { return !item.text.empty(); }),
                          2)
                    << static_cast<int>(fit) << " " << largest << " " << height;
            }
        }
    }
}

TEST(Ordinate, TellsItsScaleWhenZoomedIn) {
    for (const AxeMetrics metric : {AxeMetrics::Logarithmic, AxeMetrics::Db}) {
        for (const double range : {20.0, 80.0, 160.0}) {
            Ordinate ordinate;
            ordinate.m_fit = Fit::FromZero;
            ASSERT_TRUE(ordinate.SetUnits(Unit::mm_in_sec, Unit::mm_in_sec));
            ordinate.SetMetric(metric, range);
            ordinate.SetSignal(Of({7}));
            for (int zoom = 0; ordinate.IsZoomIn(); ++zoom, ordinate.ZoomIn()) {
                for (const int height : {25, 34, 60, 200}) {
                    const std::vector<AxeItem> labels = ordinate.GetLabels(height - 1, 0);
                    std::set<std::string> texts;
                    for (const AxeItem& label : labels) {
                        EXPECT_TRUE(label.pixel >= 0 && label.pixel < height) << label.pixel;
                        if (!label.text.empty()) texts.insert(label.text);
                    }
                    EXPECT_GE(texts.size(), 2)
                        << static_cast<int>(metric) << " " << range << " " << zoom << " " << height;
                }
            }
        }
    }
}

TEST(Ordinate, Units) {
    Ordinate ordinate;
    ASSERT_TRUE(ordinate.SetUnits(Unit::celsius, Unit::fahrenheit));
    double value = 0;
    ordinate.Recalc(100.0, value);
    EXPECT_NEAR(value, 212, 1e-9);
    EXPECT_FALSE(ordinate.SetUnits(Unit::celsius, Unit::mm));
    EXPECT_EQ(ordinate.GetViewUnit(), Unit::fahrenheit);

    containers::Signal<float> in;
    containers::Signal<float> out;
    in.push_back(0);
    in.push_back(FLT_MAX);
    ordinate.Recalc(&in, &out);
    ASSERT_EQ(out.Len(), 2u);
    EXPECT_NEAR(out.Element(0), 32, 1e-5);
    EXPECT_EQ(out.Element(1), FLT_MAX);

    // RMS values can be shown as peaks.
    ASSERT_TRUE(ordinate.SetUnits(Unit::m_in_sec, Unit::mm_in_sec));
    ordinate.SetValueTypes(kovra::ValueTypes::Rms, kovra::ValueTypes::ZeroPeak);
    ordinate.Recalc(1.0, value);
    EXPECT_NEAR(value, 1414.2, 0.1);
}

TEST(Ordinate, ZoomStaysInRange) {
    OrdinateCommon ordinate;
    ordinate.m_fit = Fit::Symmetric;
    ordinate.SetSignal(Of({8}));
    EXPECT_FALSE(ordinate.IsZoomOut());
    EXPECT_FALSE(ordinate.IsMoveUp());
    ordinate.ZoomIn();
    EXPECT_EQ(std::pair(ordinate.m_min, ordinate.m_max), std::pair(-4.0, 4.0));
    ordinate.MoveUp();
    EXPECT_EQ(std::pair(ordinate.m_min, ordinate.m_max), std::pair(-2.0, 6.0));
    while (ordinate.IsMoveUp())
        ordinate.MoveUp();
    EXPECT_EQ(std::pair(ordinate.m_min, ordinate.m_max), std::pair(0.0, 8.0));
    int steps = 1;
    for (; ordinate.IsZoomIn(); ++steps)
        ordinate.ZoomIn();
    EXPECT_EQ(steps, 9);
    while (ordinate.IsZoomOut())
        ordinate.ZoomOut();
    EXPECT_EQ(std::pair(ordinate.m_min, ordinate.m_max), std::pair(-8.0, 8.0));

    ordinate.m_fit = Fit::FromZero;
    ordinate.FitMaxScale();
    ordinate.ZoomIn();
    EXPECT_EQ(std::pair(ordinate.m_min, ordinate.m_max), std::pair(0.0, 4.0));
    EXPECT_FALSE(ordinate.IsMoveUp());
}

}  // namespace
}  // namespace graph
