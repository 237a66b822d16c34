#include <cfloat>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

#include "engine/bufferorda.h"
#include "engine/bufferpshift.h"
#include "feed.h"

namespace {

using namespace engine;

constexpr double pi = std::numbers::pi;
constexpr double FS = 8192;

/// A shaft with a tacho mark at the beginning of every turn.
struct Shaft : Feed {
    double speed;  // Hz
    explicit Shaft(double hertz) : speed(hertz) {
        pulse = [this](int i) { return std::floor(Turns(i)) != std::floor(Turns(i - 1)); };
    }
    double Turns(int i) const { return speed * i / FS + 1e-9; }

    /// A sine at an order; phase in degrees.
    double Sine(int i, double order, double rms, double phase) const {
        return std::numbers::sqrt2 * rms * std::cos(2 * pi * order * Turns(i) + phase * pi / 180);
    }

    Revolutions Params(const Inputs& in) const {
        return {.in = in, .fsc = FS, .flp = 3200, .L0 = 4, .minSpeedHz = 2};
    }
};

TEST(BufferOrda, AmplitudesAndPhasesOfOrders) {
    for (const double speed : {8., 25.6, 50.}) {
        Shaft shaft(speed);
        shaft.signal = [&](int i) {
            return shaft.Sine(i, 1, 3, 40) + shaft.Sine(i, 2, 1, -100) + shaft.Sine(i, 10, 0.5, 170) +
                   shaft.Sine(i, 0.5, 0.2, 30);
        };
        BufferOrda buffer;
        Revolutions revolutions = shaft.Params(shaft.One());
        revolutions.series.avgs = 3;
        ASSERT_TRUE(buffer.Set({.revolutions = revolutions, .coef = 10}));
        shaft.Connect(buffer);
        ASSERT_TRUE(shaft.Complete(buffer));
        EXPECT_EQ(buffer.params.averages, 3);
        EXPECT_FALSE(buffer.params.lowSpeed || buffer.params.highSpeed);
        EXPECT_NEAR(buffer.amplitudes[1], 30, 0.1) << speed;
        EXPECT_NEAR(buffer.amplitudes[2], 10, 0.05);
        EXPECT_NEAR(buffer.amplitudes[10], 5, 0.1);
        EXPECT_NEAR(buffer.amplitudes[0], 2, 0.05);
        EXPECT_NEAR(buffer.amplitudes[5], 0, 0.05);
        const double sample = 360 * speed / FS;  // a mark is good to one sample
        EXPECT_NEAR(buffer.phases[1], 40, sample) << speed;
        EXPECT_NEAR(buffer.phases[2], -100, 2 * sample) << speed;
        EXPECT_NEAR(buffer.phases[0], 30, sample) << speed;
    }
}

TEST(BufferOrda, HalfOrderHasOnePhaseWhicheverTurnBeginsIt) {
    // The half order has a phase of 210 degrees, or of 30 when the block begins a turn later. Both give 30.
    Shaft shaft(32);
    shaft.signal = [&](int i) { return shaft.Sine(i, 1, 1, 0) + shaft.Sine(i, 0.5, 1, 210); };
    BufferOrda buffer;
    ASSERT_TRUE(buffer.Set({.revolutions = shaft.Params(shaft.One())}));
    shaft.Connect(buffer);
    for (int i = 0; i < 4; ++i) {
        ASSERT_TRUE(shaft.Complete(buffer));
        EXPECT_NEAR(buffer.phases[0], 30, 1);
    }
}

TEST(BufferOrda, Integrates) {
    for (const bool against : {false, true}) {
        Shaft shaft(32);
        shaft.signal = [&](int i) { return shaft.Sine(i, 1, 3, 40) + shaft.Sine(i, 3, 3, 0); };
        BufferOrda buffer;
        Revolutions revolutions = shaft.Params(shaft.One());
        revolutions.anglesAgainstRotation = against;
        ASSERT_TRUE(buffer.Set({.revolutions = revolutions, .I = 1}));
        shaft.Connect(buffer);
        ASSERT_TRUE(shaft.Complete(buffer));
        EXPECT_NEAR(buffer.amplitudes[1], 3 / (2 * pi * 32), 1e-4);
        EXPECT_NEAR(buffer.amplitudes[3], 1 / (2 * pi * 32), 1e-4);
        EXPECT_NEAR(buffer.phases[1], against ? 50 : -50, 1.5);
        EXPECT_NEAR(buffer.real[1], buffer.amplitudes[1] * std::cos(50 * pi / 180), 1e-3);
    }
}

TEST(BufferOrda, SpeedsThatItCannotWorkWith) {
    struct Case {
        double speed;
        bool low;
    };
    // A revolution must take at least 1.28 * fsc / flp = 3.3 samples, or its first order lies above the band.
    for (const Case& c : {Case{0, true}, {1, true}, {2600, false}, {4096, false}}) {
        Shaft shaft(c.speed);
        shaft.signal = [&](int i) { return shaft.Sine(i, 1, 1, 0); };
        BufferOrda buffer;
        Revolutions revolutions = shaft.Params(shaft.One());
        revolutions.series.avgs = 2;
        ASSERT_TRUE(buffer.Set({.revolutions = revolutions}));
        shaft.Connect(buffer);
        ASSERT_TRUE(shaft.Next(buffer, 100)) << c.speed;
        EXPECT_TRUE(buffer.complete);
        EXPECT_EQ(buffer.params.lowSpeed, c.low) << c.speed;
        EXPECT_EQ(buffer.params.highSpeed, !c.low) << c.speed;
        EXPECT_EQ(buffer.params.averages, 0);
        for (const float value : {buffer.amplitudes[1], buffer.phases[0], buffer.real[10]})
            EXPECT_EQ(value, FLT_MAX);

        // The machine gets to a speed that suits.
        shaft.speed = 32;
        ASSERT_TRUE(shaft.Complete(buffer));
        EXPECT_FALSE(buffer.params.lowSpeed || buffer.params.highSpeed);
        EXPECT_NEAR(buffer.amplitudes[1], 1, 0.01);
    }
}

/// The speed tells the user whether the machine was slow or its tacho broke.
TEST(BufferOrda, NamesTheLastSpeedOfAMachineThatStops) {
    Shaft shaft(50);
    BufferOrda buffer;
    Revolutions revolutions = shaft.Params(shaft.One());
    revolutions.series.avgs = 20;
    ASSERT_TRUE(buffer.Set({.revolutions = revolutions}));
    shaft.Connect(buffer);
    for (const double speed : {50., 3., 0.}) {
        shaft.frame.speed = speed;
        shaft.Step(buffer);
    }
    shaft.pulse = [](int) { return false; };
    for (const auto& [typed, speed] : {std::pair{0., 3.}, {0, 0}, {50, 50}}) {
        shaft.frame.speed = typed;
        ASSERT_TRUE(shaft.Complete(buffer));
        EXPECT_TRUE(buffer.params.lowSpeed);
        EXPECT_EQ(buffer.params.speed, speed);
    }
}

TEST(BufferOrda, WaitsForTheTrigger) {
    Shaft shaft(32);
    shaft.signal = [&](int i) { return shaft.Sine(i, 1, i < 5000 ? 1 : 2, 0); };
    shaft.trigs = {5010, 20000};
    BufferOrda buffer;
    Revolutions revolutions = shaft.Params(shaft.One());
    revolutions.series = {.avgs = 2, .trigger = true, .triggerEach = true};
    ASSERT_TRUE(buffer.Set({.revolutions = revolutions}));
    shaft.Connect(buffer);
    EXPECT_TRUE(buffer.IsWaitingTrig());
    ASSERT_TRUE(shaft.Next(buffer));
    EXPECT_GT(shaft.now, 5010 + 6 * 256);
    EXPECT_LT(shaft.now, 5010 + 8 * 256 + Feed::FRAME);
    EXPECT_NEAR(buffer.amplitudes[1], 2, 0.01);
    EXPECT_TRUE(buffer.IsWaitingTrig());
    EXPECT_FALSE(buffer.complete);
    ASSERT_TRUE(shaft.Next(buffer));
    EXPECT_GT(shaft.now, 20000);
    EXPECT_TRUE(buffer.complete);
}

TEST(BufferOrda, HasTheErrorsOfItsOwnTurns) {
    Shaft shaft(32);  // 256 samples a turn
    shaft.trigs = {5010, 20000};
    BufferOrda buffer;
    Revolutions revolutions = shaft.Params(shaft.One());
    revolutions.series = {.avgs = 2, .trigger = true, .triggerEach = true};
    ASSERT_TRUE(buffer.Set({.revolutions = revolutions}));
    // Each average takes six turns, from the first or second mark behind its trigger on.
    for (const auto& [bad, isBad] :
         {std::pair{5000, false}, {5200, false}, {5600, true}, {8000, false}, {21000, true}}) {
        shaft.now = 0;
        shaft.Connect(buffer);
        while (!buffer.complete) {
            shaft.frame.overloads[0] = shaft.now == bad;
            shaft.Step(buffer);
        }
        EXPECT_EQ(buffer.params.averages, 2);
        EXPECT_EQ(buffer.params.overload, isBad) << bad;
    }

    // A shaft that seems to stand still may be one that a bad signal hides.
    for (const bool isBad : {true, false}) {
        shaft.now = 19990;
        shaft.speed = 0;
        shaft.Connect(buffer);
        shaft.frame.icpErrors[0] = isBad;
        ASSERT_TRUE(shaft.Next(buffer, 100));
        EXPECT_TRUE(buffer.params.lowSpeed);
        EXPECT_EQ(buffer.params.icpError, isBad);
    }
}

TEST(BufferPshift, RelatesTheSecondSignalToTheFirst) {
    struct Case {
        double userSpeed;
        int integrations;
        double rms2, phase2;
        double ratio, shift;
    };
    for (const bool against : {false, true})
        for (const Case& c : {Case{0, 0, 1, 40, 1, 0},
                              {0, 0, 2, -50, 2, -90},
                              {32, 0, 2, -50, 2, -90},
                              {0, 1, 1, 40, 2 * pi * 32, 90}}) {
            Shaft shaft(32);
            shaft.signal = [&](int i) { return shaft.Sine(i, 1, 1, 40) + shaft.Sine(i, 2, 5, 0); };
            shaft.signal2 = [&](int i) { return shaft.Sine(i, 1, c.rms2, c.phase2); };
            if (c.userSpeed > 0) shaft.pulse = [](int) { return false; };
            BufferPshift buffer;
            Revolutions revolutions = shaft.Params(shaft.Two());
            revolutions.series.avgs = 3;
            revolutions.anglesAgainstRotation = against;
            ASSERT_TRUE(
                buffer.Set({.revolutions = revolutions, .userSpeed = c.userSpeed, .I1 = c.integrations}));
            shaft.Connect(buffer);
            shaft.frame.overloads[1] = true;
            ASSERT_TRUE(shaft.Complete(buffer));
            EXPECT_TRUE(buffer.params2.overload);
            EXPECT_FALSE(buffer.params.overload);
            EXPECT_NEAR(buffer.result.ratio, c.ratio, 0.01 * c.ratio);
            EXPECT_NEAR(buffer.result.shift, against ? -c.shift : c.shift, 0.1);
            EXPECT_NEAR(buffer.result.coherence, 1, 1e-3);
        }
}

TEST(BufferPshift, NothingToRelateTo) {
    Shaft shaft(32);
    shaft.signal2 = [&](int i) { return shaft.Sine(i, 1, 1, 0); };
    BufferPshift buffer;
    ASSERT_TRUE(buffer.Set({.revolutions = shaft.Params(shaft.Two())}));
    shaft.Connect(buffer);
    ASSERT_TRUE(shaft.Complete(buffer));
    EXPECT_EQ(buffer.result.ratio, FLT_MAX);

    shaft.speed = 0;
    ASSERT_TRUE(shaft.Complete(buffer));
    EXPECT_TRUE(buffer.params.lowSpeed);
    EXPECT_EQ(buffer.result.coherence, FLT_MAX);

    shaft.speed = 2600;
    ASSERT_TRUE(shaft.Complete(buffer));
    EXPECT_TRUE(buffer.params.highSpeed);
}

}  // namespace
