#include "mathm/avg.h"

#include <cfloat>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

#include "mathm/phase.h"

namespace {

using namespace mathm;
using kovra::DetectTypes;
using kovra::SpecAveragingTypes;
using kovra::StatAveragingTypes;
using Values = std::vector<float>;

TEST(Averages, OfSingleValuesRunAlongTheSeries) {
    struct Case {
        StatAveragingTypes type;
        DetectTypes detection;
        Values in, out;
    };
    const Case cases[] = {
        {StatAveragingTypes::Linear, DetectTypes::Avg, {1, 2, 6, 5}, {1, 1.5, 3, 5}},
        {StatAveragingTypes::Linear, DetectTypes::Crest, {1, 2, 6, 5}, {1, 1.5, 3, 5}},
        {StatAveragingTypes::Linear, DetectTypes::Rms, {3, 4, 0, 2}, {3, 3.5355339f, 2.8867514f, 2}},
        {StatAveragingTypes::Linear,
         DetectTypes::ScaledPeakPeak,
         {3, 4, 0, 2},
         {3, 3.5355339f, 2.8867514f, 2}},
        {StatAveragingTypes::Maximum, DetectTypes::Rms, {5, 2, 7, 1}, {5, 5, 7, 1}},
        {StatAveragingTypes::Minimum, DetectTypes::Rms, {5, 2, 7, 9}, {5, 2, 2, 9}},
        {StatAveragingTypes::Median, DetectTypes::Rms, {1, 9, 3, 5}, {1, 5, 3, 5}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(c.type) << " " << static_cast<int>(c.detection));
        const auto avg = AvgStat::create(3, c.type, c.detection);
        for (size_t i = 0; i < c.in.size(); ++i) {
            float value = c.in[i];
            EXPECT_EQ(avg->IsAtStart(), i % 3 == 0);
            avg->Process(value);
            EXPECT_FLOAT_EQ(value, c.out[i]) << i;
            EXPECT_EQ(avg->GetCount(), i % 3 + 1);
            EXPECT_EQ(avg->IsComplete(), i == 2);
        }
        avg->Restart();
        float value = 4;
        avg->Process(value);
        EXPECT_FLOAT_EQ(value, 4) << "begins again";
    }
    EXPECT_EQ(median({}), 0);
    EXPECT_EQ(median({1, 9, 3, 5}), 4);

    const auto single = AvgStat::create(1, StatAveragingTypes::Linear, DetectTypes::Rms);
    float value = -3;
    single->Process(value);
    EXPECT_EQ(value, -3);
    EXPECT_TRUE(single->IsComplete());
    EXPECT_EQ(single->GetCount(), 1);
}

TEST(Averages, OfAMovingWindow) {
    AvgStatFloatLin mean(3);
    AvgStatFloatSqr rms(3);
    AvgStatFloatMax greatest(3);
    AvgStatFloatMin least(3);
    AvgStatFloatMed middle(3);
    const struct {
        AvgStat& avg;
        Values in, out;
    } cases[] = {
        {mean, {1, 2, 6, 4, 2}, {1, 1.5, 3, 4, 4}},
        {rms, {3, 4, 0, 2, 4}, {3, 3.5355339f, 2.8867514f, 2.5819889f, 2.5819889f}},
        {greatest, {7, 2, 5, 1, 1}, {7, 7, 7, 5, 5}},
        {least, {1, 4, 2, 5, 6}, {1, 1, 1, 2, 2}},
        {middle, {1, 9, 3, 5, 4}, {1, 5, 3, 5, 4}},
    };
    for (const auto& [avg, in, out] : cases) {
        SCOPED_TRACE(testing::Message() << out[4]);
        for (size_t i = 0; i < in.size(); ++i) {
            if (i == 4) avg.Restart();  // a moving window goes on
            float value = in[i];
            avg.Process(value);
            EXPECT_FLOAT_EQ(value, out[i]) << i;
            EXPECT_EQ(avg.GetCount(), std::min<size_t>(i + 1, 3));
        }
    }

    mean.SetLen(2);
    float value = 8;
    mean.Process(value);
    EXPECT_FLOAT_EQ(value, 5);
    AvgStatFloatMax none(0);
    none.Process(value = 8);
    none.Process(value = 3);
    EXPECT_EQ(value, 3);
}

TEST(Averages, OfVectors) {
    for (const auto type :
         {SpecAveragingTypes::Linear, SpecAveragingTypes::PeakHold, SpecAveragingTypes::Exponential}) {
        const bool peak = type == SpecAveragingTypes::PeakHold;
        const auto avg = Avg::create(type, 2, 2);
        const Values in[] = {{1, 5}, {3, 1}, {0, 0}};
        const Values out[] = {{1, 5}, peak ? Values{3, 5} : Values{2, 3}, {0, 0}};
        for (int i = 0; i < 3; ++i) {
            Values values = in[i];
            avg->Process_I(values);
            EXPECT_EQ(values, out[i]) << i;
        }
        Values single = in[0];
        Avg::create(type, 2, 1)->Process_I(single);
        EXPECT_EQ(single, in[0]);
    }
}

TEST(Averages, OfLinesArePowerOrPeak) {
    // One line that keeps its direction, one that turns round, one that is missing once.
    const Values real[] = {{3, 1, 1}, {4, -1, FLT_MAX}, {0, 1, 1}, {3, 1, 2}};
    const Values imaginary[] = {{0, 0, 0}, {0, 0, 0}, {0, 0, 0}, {0, -1, 0}};
    for (const bool peak : {false, true}) {
        AvgOrda avg;
        avg.Set(3, 3, peak, 0.9986295f);
        Values amplitudes(3), phases(3);
        for (int i = 0; i < 3; ++i)
            avg.Process(real[i].data(), imaginary[i].data(), amplitudes.data(), phases.data());
        EXPECT_TRUE(avg.IsComplete());
        EXPECT_FLOAT_EQ(amplitudes[0], peak ? 4 : std::sqrt(25 / 3.f));
        EXPECT_EQ(phases[0], 0);
        EXPECT_FLOAT_EQ(amplitudes[1], 1);
        EXPECT_EQ(phases[1], FLT_MAX);
        EXPECT_EQ(amplitudes[2], FLT_MAX) << "missing until the series ends";
        EXPECT_EQ(phases[2], FLT_MAX);

        avg.Process(real[3].data(), imaginary[3].data(), amplitudes.data(), phases.data());
        EXPECT_EQ(avg.GetCount(), 1);
        EXPECT_EQ(amplitudes, (Values{3, std::sqrt(2.f), 2}));
        EXPECT_EQ(phases[0], 0);
        EXPECT_NEAR(phases[1], -45, 1e-5);
    }
}

TEST(Phase, IsTheAngleOfAVector) {
    for (float degrees = -179.5; degrees < 180; degrees += 0.25f) {
        const double radians = degrees * std::numbers::pi / 180;
        for (const double length : {1e-18, 1., 1e18})
            ASSERT_NEAR(Phase(static_cast<float>(length * std::cos(radians)),
                              static_cast<float>(length * std::sin(radians))),
                        degrees, 3e-5);
    }
    EXPECT_EQ(Phase(0, 0), 0);
    EXPECT_EQ(Phase(-1, 0), 180);
    EXPECT_EQ(Phase(-1, -0.f), 180);
    EXPECT_EQ(Phase(-1, -1e-30f), 180);
    EXPECT_EQ(Phase(0, -1), -90);
}

TEST(Averages, OfAPhaseShift) {
    AvgPshift avg;
    avg.SetLen(2);
    AvgPshift::Result result = avg.Process(2, 170, 3, -170);
    EXPECT_FLOAT_EQ(result.ratio, 1.5);
    EXPECT_FLOAT_EQ(result.shift, 20);
    EXPECT_EQ(result.coherence, 1);
    result = avg.Process(2, 10, 3, 30);
    EXPECT_FLOAT_EQ(result.ratio, 1.5);
    EXPECT_NEAR(result.shift, 20, 1e-4);
    EXPECT_NEAR(result.coherence, 1, 1e-6);

    // Shifts of 0 and 90 degrees.
    avg.Process(1, 0, 1, 0);
    result = avg.Process(1, 0, 1, 90);
    EXPECT_NEAR(result.shift, 45, 1e-4);
    EXPECT_NEAR(result.coherence, 0.5, 1e-6);

    // Without a first signal there is no value, but the next average can have one.
    EXPECT_EQ(avg.Process(0, 0, 1, 0).ratio, FLT_MAX);
    EXPECT_FLOAT_EQ(avg.Process(1, 0, 1, 0).ratio, 1);
    // An undefined signal spoils its series, but not the next one.
    EXPECT_EQ(avg.Process(FLT_MAX, FLT_MAX, 1, 0).ratio, FLT_MAX);
    EXPECT_EQ(avg.Process(1, 0, 1, 0).coherence, FLT_MAX);
    EXPECT_FLOAT_EQ(avg.Process(1, 0, 1, 0).ratio, 1);
}

}  // namespace
