#include "kovra/measure/semaphorecalculator.h"

#include <gtest/gtest.h>

namespace kovra {

class SemaphoreCalculatorTest : public testing::Test {
protected:
    void ExpectBorders(std::vector<double> expected) {
        calculator.Init(&definition, &machine);
        ASSERT_EQ(calculator.GetLimits().size(), expected.size());
        for (size_t i = 0; i < expected.size(); ++i)
            EXPECT_NEAR(calculator.GetLimits()[i], expected[i], expected[i] * 1e-6);
    }

    SemaphoreCalculator calculator;
    DataCellTypeParam definition;
    IsoSettings machine{.group = 1};
};

TEST_F(SemaphoreCalculatorTest, BordersFollowTheCell) {
    ExpectBorders({2.3, 4.5, 7.1});
    definition.stat.stat_unit = Unit::m_in_sec;
    ExpectBorders({0.0023, 0.0045, 0.0071});
    definition.stat.stat_unit = Unit::inch_in_sec;
    definition.stat.stat_detect = DetectTypes::ScaledPeakPeak;
    const double k = 2.8284271247461903 / 25.4;
    ExpectBorders({2.3 * k, 4.5 * k, 7.1 * k});
}

TEST_F(SemaphoreCalculatorTest, Zones) {
    ExpectBorders({2.3, 4.5, 7.1});
    const struct {
        double value;
        SemaphoreValue zone;
        float border;
    } cases[] = {
        {0, SemaphoreValue::A, 0},       {2.3, SemaphoreValue::A, 0},   {4.5, SemaphoreValue::B, 2.3f},
        {4.51, SemaphoreValue::C, 4.5f}, {-8, SemaphoreValue::D, 7.1f},
    };
    for (const auto& c : cases) {
        SemaphoreValue zone;
        float border;
        calculator.Calculate(c.value, zone, border);
        EXPECT_EQ(zone, c.zone) << c.value;
        EXPECT_EQ(border, c.border) << c.value;
    }
}

TEST_F(SemaphoreCalculatorTest, Inactive) {
    calculator.Init(&definition, nullptr);
    EXPECT_TRUE(calculator.GetLimits().empty());
    calculator.Init(nullptr, &machine);
    EXPECT_TRUE(calculator.GetLimits().empty());

    ExpectBorders({2.3, 4.5, 7.1});
    machine.group = 0;
    ExpectBorders({});
    SemaphoreValue zone = SemaphoreValue::C;
    float border = 5;
    calculator.Calculate(100, zone, border);
    EXPECT_EQ(zone, SemaphoreValue::C);
    EXPECT_EQ(border, 0);

    machine.group = 1;
    definition.stat.stat_highpass = 2;
    ExpectBorders({});
}

}  // namespace kovra
