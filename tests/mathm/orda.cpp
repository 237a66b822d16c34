#include "mathm/orda.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <numeric>

#include "base/exception.h"
#include "mathm/specwindow.h"

namespace {

using namespace mathm;
using kovra::SpecWindows;

constexpr double pi = std::numbers::pi;

TEST(Windows, HaveTheirShape) {
    struct Case {
        kovra::SpecWindow param;
        int trig;
        std::vector<float> coefs;
    };
    // 1 ms is one sample.
    const float half = static_cast<float>(std::pow(0.05, 0.5));
    const Case cases[] = {
        {{.type = SpecWindows::Rectangular}, 0, {1, 1, 1, 1, 1}},
        {{.type = SpecWindows::Hanning}, 0, {0, 1, 2, 1, 0}},
        {{.type = static_cast<SpecWindows>(9)}, 0, {0, 1, 2, 1, 0}},
        {{.type = SpecWindows::Transient, .shift = 1, .length = 2}, 0, {0, 1, 1, 1, 0}},
        {{.type = SpecWindows::Transient, .shift = 1, .length = 2}, -2, {1, 1, 0, 0, 0}},
        {{.type = SpecWindows::Exponential, .shift = 2, .length = 2}, 0, {0, 0, 1, half, 0.05f}},
        {{.type = SpecWindows::Exponential, .shift = 0, .length = 2},
         -1,
         {half, 0.05f, 0.05f * half, 0.0025f, 0.0025f * half}},
        {{.type = SpecWindows::FlatTop}, 0, {0.0042f, -0.2578f, 4.6402f, -0.2578f, 0.0042f}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.param.type));
        SpecWindow window;
        ASSERT_TRUE(window.Set(c.param, 5, c.trig, 0.001));
        const std::vector<float> block(5, 2);
        std::vector<float> out(5);
        ASSERT_TRUE(window.Process(block.data(), out.data(), 5));
        for (int i = 0; i < 5; ++i)
            EXPECT_NEAR(out[i], 2 * c.coefs[i], 1e-6) << i;
        EXPECT_FALSE(window.Process(block.data(), out.data(), 4));
        EXPECT_TRUE(window.IsEq(c.param, 5, c.trig, 0.001));
        EXPECT_FALSE(window.IsEq(c.param, 5, c.trig + 1, 0.001));
    }

    SpecWindow window;
    EXPECT_FALSE(window.Set({}, 0, 0, 0.001));
    ASSERT_TRUE(window.Set({.type = SpecWindows::Exponential, .length = 1}, 100, 0, 0.001));
    EXPECT_GT(window.Coefs().back(), 0) << "the last weight that a float can hold goes on";
    ASSERT_TRUE(window.SetAsHanning(1000));
    EXPECT_NEAR(std::accumulate(window.Coefs().begin(), window.Coefs().end(), 0.), 999, 1e-3);
}

/// A shaft whose speed changes evenly.
struct Shaft {
    double speed;         // Hz
    double acceleration;  // Hz/s

    double Angle(double t) const { return 2 * pi * (speed + acceleration / 2 * t) * t; }
};

TEST(OrderTransform, FindsTheOrdersWhateverTheSpeedDoes) {
    constexpr int rate = 65536, revolutions = 8;
    for (const Shaft& shaft : {Shaft{25, 0}, Shaft{49.7, 0}, Shaft{20, 5}, Shaft{40, -10}}) {
        SCOPED_TRACE(testing::Message() << shaft.speed << " " << shaft.acceleration);
        std::vector<float> samples;
        containers::Signal<int> marks;
        for (int i = 0; marks.Len() < revolutions + 3; ++i) {
            const double angle = shaft.Angle(static_cast<double>(i) / rate);
            if (angle >= 2 * pi * marks.Len()) marks.push_back(i);
            samples.push_back(static_cast<float>(2 * std::cos(angle / 2 + 1) + 5 * std::cos(angle - 1) +
                                                 std::cos(3 * angle + 2)));
        }
        const double total = static_cast<double>(marks.Element(revolutions + 1) - marks.Element(1)) / rate;

        for (const bool against : {false, true}) {
            Orda orda;
            orda.Set(revolutions, rate, 3200, against);
            orda.Calculate(samples, marks);
            EXPECT_NEAR(orda.GetRevFreq(), revolutions / total, 1e-4);
            EXPECT_EQ(orda.GetHighestLine(), static_cast<int>(3200 / 1.28 * total));

            const auto expect = [&](int line, double peak, double phase, double degrees) {
                const double re = orda.GetReal(line), im = orda.GetImaginary(line);
                EXPECT_NEAR(std::hypot(re, im) * std::numbers::sqrt2 / peak, 1, 0.005) << line;
                const double turned = std::remainder(std::atan2(im, re) - (against ? -phase : phase), 2 * pi);
                EXPECT_NEAR(turned * 180 / pi, 0, degrees) << line;
            };
            expect(4, 2, 1 + pi, 0.5);  // the block begins a revolution later, half a period of this order
            expect(8, 5, -1, 0.5);
            expect(24, 1, 2, 1);
            EXPECT_NEAR(orda.GetReal(16), 0, 0.01);
        }
    }

    Orda orda;
    orda.Set(revolutions, rate, 3200, false);
    containers::Signal<int> marks;
    marks.SetLen(revolutions + 2);
    EXPECT_THROW(orda.Calculate({}, marks), base::ExceptionArgument);
}

}  // namespace
