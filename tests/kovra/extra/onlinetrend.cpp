#include "kovra/extra/onlinetrend.h"

#include <gtest/gtest.h>

namespace kovra {
namespace {

constexpr _FILETIME At(uint64_t seconds) {
    return _FILETIME::FromTicks(seconds * INTERVAL_SEC);
}

void Add(OnlineTrend& trend, uint64_t second, double value) {
    DataHead head;
    head.time = At(second);
    head.speed = 50 - static_cast<double>(second);
    trend.Add(head);
    trend.AddSample(0, value);
}

TEST(OnlineTrend, TheOldestMakeRoom) {
    OnlineTrend trend;
    trend.Add({});  // there is no room yet
    EXPECT_EQ(trend.GetCount(), 0u);
    trend.Init(10, 5, 2);
    EXPECT_EQ(trend.GetCapacity(), 11u);

    trend.Init(2, 4, 2, At(1));
    trend.InitOnlineFlags();
    double min = -1;
    double max = -1;
    trend.GetRepairedMinMax(0, min, max);
    EXPECT_EQ(min, 0);
    EXPECT_EQ(max, 0.7);

    for (const double value : {9., 3., DBL_MAX, 4.})
        Add(trend, trend.GetCount() + 1, value);
    trend.GetRepairedMinMax(0, min, max);
    EXPECT_EQ(min, 3);
    EXPECT_EQ(max, 9);
    EXPECT_EQ(trend.GetFirstDefinedValue(1), DBL_MAX);
    EXPECT_EQ(trend.GetFirstDefinedValueOrZero(1), 0);

    Add(trend, 5, 6);  // the results of seconds 3, 4 and 5 stay
    ASSERT_EQ(trend.GetCount(), 3u);
    EXPECT_EQ(trend.Samples()[0].x, 2);
    EXPECT_EQ(trend.GetFirstDefinedValue(0), 4);
    EXPECT_EQ(trend.GetSpeedRange().max, 47);
    trend.GetRepairedMinMax(0, min, max);
    EXPECT_EQ(max, 6);
    trend.SetOnlineFlag(At(4));
    EXPECT_TRUE(trend.Samples()[1].online);
    trend.Reset();
    EXPECT_EQ(trend.GetCount(), 0u);
}

TEST(OnlineTrend, TheWindowFollowsTheNewestSample) {
    OnlineTrend trend;
    trend.Init(90, 100, 1, At(10));
    _FILETIME start, end;
    double xStart = 0;
    double xEnd = 0;
    const auto synchronize = [&](int64_t span) {
        trend.Synchro(start, end, xStart, xEnd, span);
        return std::pair(xStart, xEnd);
    };
    Add(trend, 12, 1);
    EXPECT_EQ(synchronize(0), std::pair(2., 2.001));
    start = end = {};
    xEnd = 0;
    EXPECT_EQ(synchronize(9 * INTERVAL_SEC), std::pair(0., 9.));
    Add(trend, 17, 1);
    EXPECT_EQ(synchronize(9 * INTERVAL_SEC), std::pair(0., 9.));
    Add(trend, 24, 1);
    EXPECT_EQ(synchronize(9 * INTERVAL_SEC), std::pair(6., 15.));
    EXPECT_EQ(trend.GetCount(), 2u);
    Add(trend, 1000000, 1);
    EXPECT_EQ(synchronize(1), std::pair((999990. * INTERVAL_SEC - 1) / INTERVAL_SEC, 999990.));
    EXPECT_EQ(trend.GetCount(), 1u);
}

TEST(OnlineTrend, TrendsShareTheirReferenceTime) {
    _reftime.Reset();
    _reftime.Set(At(3));
    _reftime.Set(At(4));
    OnlineTrend trend;
    trend.Init(1, 2, 1);
    Add(trend, 5, 1);
    EXPECT_EQ(trend.Samples()[0].x, 2);
}

}  // namespace
}  // namespace kovra
