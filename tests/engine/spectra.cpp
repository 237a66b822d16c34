#include <cfloat>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

#include "engine/bufferdorn.h"
#include "engine/bufferspec.h"
#include "feed.h"

namespace {

using namespace engine;
using kovra::SpecAveragingTypes;
using kovra::SpecWindows;

constexpr double pi = std::numbers::pi;

struct Spectrum : testing::Test {
    mathm::SpecWindow window;
    Feed feed;
    BufferSpec buffer;

    BufferSpec::Params Params(int ns, SpecWindows type = SpecWindows::Hanning) {
        window.Set({.type = type}, ns, 0, 0.001);
        return {.blocks = {.in = feed.One(), .ns = ns}, .lines = ns / 2 + 1, .window = &window};
    }
    void Set(const BufferSpec::Params& params) {
        ASSERT_TRUE(buffer.Set(params));
        EXPECT_TRUE(buffer.IsEq(params));
        feed.Connect(buffer);
    }
};

TEST_F(Spectrum, ReadsSinesAndTheMean) {
    // RMS 3 on line 10 at 30 degrees, RMS 0.5 on line 100, and a mean of -2.
    feed.signal = [](int i) {
        return std::numbers::sqrt2 * (3 * std::cos(2 * pi * (10 * i / 1024. + 30 / 360.)) +
                                      0.5 * std::cos(2 * pi * 100 * i / 1024)) -
               2;
    };
    for (const SpecWindows type : {SpecWindows::Rectangular, SpecWindows::Hanning, SpecWindows::FlatTop})
        for (const bool against : {false, true}) {
            feed.now = 0;
            BufferSpec::Params params = Params(1024, type);
            params.anglesAgainstRotation = against;
            Set(params);
            ASSERT_TRUE(feed.Next(buffer));
            EXPECT_NEAR(buffer.amplitudes[0], 2, 0.01);
            EXPECT_NEAR(buffer.amplitudes[10], 3, 0.01);
            EXPECT_NEAR(buffer.amplitudes[100], 0.5, 0.002);
            EXPECT_NEAR(buffer.amplitudes[50], 0, 0.002);
            EXPECT_NEAR(buffer.phases[10], against ? -30 : 30, 0.2);
            EXPECT_EQ(buffer.wave[1], static_cast<float>(feed.signal(1)));
        }
}

TEST_F(Spectrum, BlocksOverlap) {
    feed.signal = [](int i) { return i; };
    BufferSpec::Params params = Params(256);
    params.overlap = 75;
    params.blocks.series.avgs = 4;
    Set(params);
    ASSERT_TRUE(feed.Next(buffer));
    EXPECT_EQ(feed.now, 300);
    EXPECT_EQ(buffer.wave[0], 0);
    ASSERT_TRUE(feed.Next(buffer));
    EXPECT_EQ(buffer.wave[0], 64 * 2) << "blocks end at 256, 320, 384, 448";
    ASSERT_TRUE(feed.Next(buffer));
    EXPECT_EQ(buffer.wave[0], 64 * 3);
    EXPECT_TRUE(buffer.complete);
    EXPECT_EQ(buffer.params.averages, 4);
    ASSERT_TRUE(feed.Complete(buffer));
    EXPECT_EQ(buffer.params.averages, 4) << "a new series";
    EXPECT_EQ(buffer.wave[0], 500 + 64 * 3);
}

TEST_F(Spectrum, AveragesSpectraOrBlocks) {
    // The sine is turned by 180 degrees and grows to three times from one block to the next.
    feed.signal = [](int i) {
        return (i < 500 ? 1 : -3) * std::numbers::sqrt2 * std::sin(2 * pi * 25 * i / 500);
    };
    struct Case {
        SpecAveragingTypes averaging;
        bool timeSynchro;
        double amplitude;
    };
    for (const Case& c : {Case{SpecAveragingTypes::Linear, false, std::sqrt(5)},
                          {SpecAveragingTypes::PeakHold, false, 3},
                          {SpecAveragingTypes::Exponential, false, std::sqrt(5)},
                          {SpecAveragingTypes::Linear, true, 1}}) {
        feed.now = 0;
        BufferSpec::Params params = Params(500, SpecWindows::Rectangular);
        params.blocks.series.avgs = 2;
        params.averaging = c.averaging;
        params.timeSynchro = c.timeSynchro;
        Set(params);
        ASSERT_TRUE(feed.Next(buffer));
        EXPECT_NEAR(buffer.amplitudes[25], 1, 1e-4);
        EXPECT_NEAR(buffer.phases[25], -90, 1e-2);
        ASSERT_TRUE(feed.Next(buffer));
        EXPECT_TRUE(buffer.complete);
        EXPECT_NEAR(buffer.amplitudes[25], c.amplitude, 1e-4);
        if (c.timeSynchro)
            EXPECT_NEAR(buffer.phases[25], 90, 1e-2);
        else
            EXPECT_EQ(buffer.phases[25], FLT_MAX);
    }
}

TEST_F(Spectrum, RefusesWhatItCannotDo) {
    const BufferSpec::Params good = Params(1024);
    ASSERT_TRUE(buffer.Set(good));
    const auto refused = [&](auto change) {
        BufferSpec::Params params = good;
        change(params);
        return !BufferSpec().Set(params) && !buffer.IsEq(params);
    };
    EXPECT_TRUE(refused([](auto& p) { p.lines = 514; })) << "more than the transform gives";
    EXPECT_TRUE(refused([](auto& p) { p.overlap = 100; }));
    EXPECT_TRUE(refused([](auto& p) { p.overlap = -1; }));
    EXPECT_TRUE(refused([](auto& p) { p.window = nullptr; }));
    EXPECT_TRUE(refused([](auto& p) { p.blocks.ns = 2048; })) << "the window has another length";
    EXPECT_TRUE(refused([](auto& p) { p.blocks.in.tacho = nullptr; }));
}

TEST(BufferDorn, CompressesAStretchToItsTwoHalves) {
    Feed feed;
    feed.signal = [](int i) { return 2 * std::sin(2 * pi * (i + 0.5) / 16); };
    feed.pulse = [](int i) { return i == 37; };
    BufferDorn buffer;
    const BufferDorn::Params params = {
        .blocks = {.in = feed.One(), .ns = 64}, .fsin = 8192, .dornfs = 1024, .coef = 3};
    ASSERT_TRUE(buffer.Set(params));
    feed.Connect(buffer);
    ASSERT_TRUE(feed.Complete(buffer));
    const float rms = 6 / std::sqrt(2.f);
    for (int i = 0; i < 64; ++i) {
        EXPECT_NEAR(buffer.wave[i], i % 2 ? -rms : rms, 1e-4);
        EXPECT_EQ(buffer.marks[i], i == 4);
    }
    EXPECT_NEAR(buffer.inputRms, rms, 1e-4);
    EXPECT_NEAR(buffer.outputRms, rms, 1e-4);
    EXPECT_NEAR(buffer.inputPeak, 6 * std::sin(pi * 7 / 16), 1e-4);
    EXPECT_NEAR(buffer.outputPeak, rms, 1e-4);

    for (const double level : {-2., 0., 2.}) {
        feed.signal = [=](int) { return level; };
        ASSERT_TRUE(buffer.Set(params));
        feed.Connect(buffer);
        ASSERT_TRUE(feed.Complete(buffer));
        EXPECT_FLOAT_EQ(buffer.wave[7], static_cast<float>(3 * level / std::sqrt(2)));
        EXPECT_FLOAT_EQ(buffer.inputRms, static_cast<float>(std::abs(3 * level)));
    }

    BufferDorn::Params slower = params;
    slower.fsin = 1000;
    EXPECT_FALSE(buffer.Set(slower));
}

/// Each stretch of 8 samples holds its own number, so that a wave tells where it comes from.
TEST(BufferDorn, BlocksBeginWhereTheTriggerSays) {
    struct Case {
        int pretrig;
        int first;  // the stretch that the result begins with
        int triggeredSample;
    };
    // The mark lies in stretch 50. A delay of 32 compressed samples takes 128 of the signal.
    for (const Case& c : {Case{0, 50, 0}, {25, 50 - 8, -16}, {-50, 50 + 16, 32}}) {
        Feed feed;
        feed.signal = [](int i) { return i / 8 + 1; };
        feed.trigs = {400};
        BufferDorn buffer;
        ASSERT_TRUE(buffer.Set(
            {.blocks = {.in = feed.One(), .ns = 64, .series = {.trigger = true}, .pretrig = c.pretrig},
             .fsin = 4000,
             .dornfs = 1000}));
        feed.Connect(buffer);
        ASSERT_TRUE(feed.Next(buffer)) << c.pretrig;
        EXPECT_TRUE(buffer.complete);
        const auto at = [&](int i) { return std::lround(buffer.wave[i] * std::sqrt(2)) - 1; };
        EXPECT_EQ(at(0), c.first) << c.pretrig;
        EXPECT_EQ(at(63), c.first + 31) << c.pretrig;
        EXPECT_EQ(buffer.params.triggeredSample, c.triggeredSample);
    }
}

}  // namespace
