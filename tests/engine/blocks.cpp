#include <cfloat>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

#include "engine/buffersmax.h"
#include "engine/buffertime.h"
#include "engine/buffervalue.h"
#include "engine/bufferwideband.h"
#include "failedchecks.h"
#include "feed.h"

namespace {

using namespace engine;
using kovra::DetectTypes;
using kovra::StatAveragingTypes;

constexpr double pi = std::numbers::pi;

TEST(Trigger, BeginsTheBlockWhereItIsAsked) {
    struct Case {
        bool freeRun;
        int pretrig;
        unsigned ns;
        int begin;  // samples that pass until the trigger and its delay are over, with a mark at 50
        int triggeredSample;
    };
    for (const Case& c : {Case{false, 0, 1000, 50, 0},
                          {false, 10, 1000, 50, -100},
                          {false, 100, 1000, 50, -999},
                          {false, -10, 1000, 151, 100},
                          {false, -150, 1000, 1050, 999},
                          {true, 50, 1000, 0, 0},
                          {true, -50, 1000, 0, 0},
                          {false, -10, 0, 50, 0}}) {
        std::vector<uint8_t> marks(2000);
        marks[20] = 2;  // 2 is no mark
        marks[50] = marks[60] = 1;
        Trigger trigger;
        trigger.Init(c.freeRun, c.pretrig, c.ns);
        EXPECT_EQ(trigger.GetTriggeredSample(), c.triggeredSample) << c.pretrig;
        for (const int run : {1, 7, 2000}) {
            trigger.Reset();
            int begin = 0;
            while (!trigger.IsTriggered())
                begin += trigger.Skip(&marks[begin], std::min(run, 2000 - begin));
            EXPECT_EQ(begin, c.begin) << c.pretrig << " in runs of " << run;
        }
    }
}

/// The signal counts samples, so that a wave tells where it comes from.
TEST(BufferTime, CutsBlocksAtTheTrigger) {
    struct Case {
        int ns;
        int pretrig;
        std::set<int> trigs;
        int first;  // the sample that the result begins with
        int triggeredSample;
    };
    for (const Case& c : {Case{64, 0, {130}, 130, 0},
                          {64, 25, {130}, 114, -16},
                          {64, 25, {7, 130}, 114, -16},  // the first trigger comes too early
                          {1000, -10, {130}, 231, 100},
                          {250, 50, {124, 333}, 333 - 125, -125},
                          {1024, 25, {700}, 700 - 256, -256}}) {
        Feed feed;
        feed.signal = [](int i) { return i; };
        feed.pulse = [](int i) { return i % 50 == 0; };
        feed.trigs = c.trigs;
        BufferTime buffer;
        ASSERT_TRUE(buffer.Set(
            {.blocks = {.in = feed.One(), .ns = c.ns, .series = {.trigger = true}, .pretrig = c.pretrig},
             .coef = 2}));
        feed.Connect(buffer);
        EXPECT_TRUE(buffer.IsWaitingTrig());
        ASSERT_TRUE(feed.Next(buffer, 100)) << c.first;
        EXPECT_TRUE(buffer.complete);
        EXPECT_EQ(buffer.params.triggeredSample, c.triggeredSample);
        ASSERT_EQ(buffer.wave.size(), static_cast<size_t>(c.ns));
        for (int i = 0; i < c.ns; ++i) {
            ASSERT_EQ(buffer.wave[i], 2 * (c.first + i)) << i;
            ASSERT_EQ(buffer.marks[i], (c.first + i) % 50 == 0) << i;
        }
    }
}

TEST(BufferTime, AveragesASeriesAndThenRests) {
    Feed feed;
    feed.signal = [](int i) { return i; };
    feed.trigs = {250, 301, 555, 1000, 1200};
    BufferTime buffer;
    ASSERT_TRUE(buffer.Set(
        {.blocks = {
             .in = feed.One(), .ns = 10, .series = {.avgs = 2, .trigger = true, .triggerEach = true}}}));
    feed.Connect(buffer);
    feed.frame.speed = 25;
    feed.frame.icpErrors[0] = true;

    ASSERT_TRUE(feed.Next(buffer));
    EXPECT_EQ(buffer.wave[0], 250);
    EXPECT_EQ(buffer.params.averages, 1);
    EXPECT_FALSE(buffer.complete);
    EXPECT_TRUE(buffer.IsWaitingTrig());
    const auto time = buffer.params.time;
    EXPECT_EQ(time, feed.frame.time) << "that of the trigger";
    EXPECT_EQ(buffer.params.speed, 25);

    buffer.Retrig();  // the series goes on
    EXPECT_TRUE(buffer.params.icpError);
    ASSERT_TRUE(feed.Next(buffer));
    EXPECT_EQ(buffer.wave[0], (250 + 301) / 2.f);
    EXPECT_TRUE(buffer.complete);
    EXPECT_EQ(buffer.params.time, time);

    EXPECT_FALSE(feed.Next(buffer, 4)) << "it rests until it is asked again";
    EXPECT_EQ(buffer.wave[0], (250 + 301) / 2.f);
    feed.frame.icpErrors[0] = false;
    buffer.Retrig();
    EXPECT_FALSE(buffer.params.icpError);
    ASSERT_TRUE(feed.Next(buffer));
    EXPECT_EQ(buffer.wave[0], 1000) << "a new series";
    EXPECT_EQ(buffer.params.time, feed.frame.time);
}

/// A result is marked for an error in its own samples, those of its pretrigger too, but not for one before
/// them or between the samples of two triggers.
TEST(BufferTime, HasTheErrorsOfItsOwnSamples) {
    struct Case {
        int pretrig;
        int badFrame;
        bool isBad;
    };
    // With a pretrigger of 50 % the result has the samples from 450 to 649 and from 1050 to 1249.
    for (const Case& c : {Case{50, 3, false},
                          {50, 4, true},
                          {50, 6, true},
                          {50, 7, false},
                          {50, 9, false},
                          {50, 10, true},
                          {50, 12, true},
                          {50, 13, false},
                          {0, 4, false},
                          {0, 5, true},
                          {0, 7, true},
                          {0, 8, false},
                          {0, 10, false},
                          {0, 11, true},
                          {-50, 5, false},
                          {-50, 6, true},
                          {-50, 11, false},
                          {-50, 12, true}}) {
        Feed feed;
        feed.trigs = {550, 1150};
        BufferTime buffer;
        ASSERT_TRUE(buffer.Set({.blocks = {.in = feed.One(),
                                           .ns = 200,
                                           .series = {.avgs = 2, .trigger = true, .triggerEach = true},
                                           .pretrig = c.pretrig}}));
        feed.Connect(buffer);
        buffer.Reset();  // the pretrigger is filled while it rests
        while (feed.now < 1500) {
            if (feed.now == 500) buffer.Retrig();
            feed.frame.icpErrors[0] = feed.now / Feed::FRAME == c.badFrame;
            feed.frame.overloads[1] = true;  // an overload of another channel
            feed.Step(buffer);
        }
        EXPECT_TRUE(buffer.complete);
        EXPECT_EQ(buffer.params.icpError, c.isBad) << c.pretrig << " %, frame " << c.badFrame;
        EXPECT_FALSE(buffer.params.overload);
    }
}

TEST(BufferTime, AveragesEveryBlockInFreeRun) {
    Feed feed;
    feed.signal = [](int i) { return i; };
    BufferTime buffer;
    ASSERT_TRUE(buffer.Set({.blocks = {.in = feed.One(), .ns = 30, .series = {.avgs = 5}}}));
    feed.Connect(buffer);
    EXPECT_FALSE(buffer.IsWaitingTrig());
    ASSERT_TRUE(feed.Complete(buffer));
    EXPECT_EQ(buffer.wave[3], 63) << "blocks from 0, 30, 60, 90 and 120";
    EXPECT_EQ(buffer.params.averages, 5);
}

TEST(BufferWideband, KnownSignals) {
    struct Case {
        const char* name;
        std::function<double(int)> signal;
        float rms, peak, peakPeak, crest, kurtosis, average;
    };
    const auto sqrt2 = static_cast<float>(std::numbers::sqrt2);
    const Case cases[] = {
        {"sine", [](int i) { return 3 * std::sin(2 * pi * i / 64); }, 3 / sqrt2, 3, 6, sqrt2, 1.5f,
         static_cast<float>(6 / pi)},
        {"constant", [](int) { return -2; }, 2, 2, 0, 1, 1, 2},
        {"pulses", [](int i) { return i % 64 ? 0 : 8; }, 1, 8, 8, 8, 64, 0.125f},
        {"silence", [](int) { return 0; }, 0, 0, 0, INFINITY, INFINITY, 0},
    };
    for (const Case& c : cases)
        for (const int ns : {640, 8192}) {
            Feed feed;
            feed.signal = [&](int i) { return c.signal(i) / 10; };
            BufferWideband buffer;
            ASSERT_TRUE(buffer.Set({.blocks = {.in = feed.One(), .ns = ns}, .coef = 10}));
            feed.Connect(buffer);
            ASSERT_TRUE(feed.Complete(buffer));
            const float expected[] = {c.rms, c.peak, c.peakPeak, c.crest, c.kurtosis, c.average};
            for (int i = 0; i < BufferWideband::DETECTIONS; ++i) {
                if (std::isinf(expected[i]))
                    EXPECT_EQ(buffer.values[i], expected[i]) << c.name << i;
                else
                    EXPECT_NEAR(buffer.values[i], expected[i], 3e-3 * expected[i] + 1e-6) << c.name << i;
            }
        }
}

TEST(BufferWideband, AveragesRmsValuesQuadratically) {
    Feed feed;
    feed.signal = [](int i) { return 1 + i / 150; };  // blocks of 1, 2, 3
    BufferWideband buffer;
    ASSERT_TRUE(buffer.Set({.blocks = {.in = feed.One(), .ns = 150, .series = {.avgs = 3}}}));
    feed.Connect(buffer);
    ASSERT_TRUE(feed.Complete(buffer));
    EXPECT_FLOAT_EQ(buffer.Get(DetectTypes::Rms), std::sqrt(14 / 3.f));
    EXPECT_FLOAT_EQ(buffer.Get(DetectTypes::TrueZeroPeak), 2);
}

TEST(BufferValue, AveragesWhatFramesBringAlong) {
    Feed feed;
    BufferSpeed speed;
    ASSERT_TRUE(speed.Set({.trig = feed.One().trig,
                           .series = {.avgs = 4},
                           .averaging = StatAveragingTypes::Maximum,
                           .coef = 60}));
    feed.Connect(speed);
    for (const auto& [hertz, result] : {std::pair{10, 600}, {12, 720}, {11, 720}, {9, 720}}) {
        feed.frame.speed = 0;  // not yet known
        feed.Step(speed);
        EXPECT_FALSE(speed.ready);
        feed.frame.speed = hertz;
        feed.Step(speed);
        EXPECT_TRUE(speed.ready);
        EXPECT_EQ(speed.value, result);
    }
    EXPECT_TRUE(speed.complete);

    speed.Retrig();
    feed.frame.speed = 0;
    feed.frame.speedKnown = true;
    feed.Step(speed);
    EXPECT_TRUE(speed.ready && speed.complete && speed.params.lowSpeed);
    EXPECT_EQ(speed.value, FLT_MAX);

    BufferDc dc;
    ASSERT_TRUE(dc.Set({.trig = feed.One().trig, .ch = 2, .series = {.avgs = 2}, .coef = 2, .offset = -1}));
    feed.Connect(dc);
    feed.frame.dc[2] = 5;
    feed.frame.dcOverloads[2] = true;
    feed.Step(dc);
    EXPECT_EQ(dc.value, 9);
    feed.frame.dc[2] = 6;
    feed.Step(dc);
    EXPECT_EQ(dc.value, 10);
    EXPECT_TRUE(dc.complete && dc.params.overload);

    BufferDc triggered;
    ASSERT_TRUE(triggered.Set({.trig = feed.One().trig, .ch = 2, .series = {.trigger = true}}));
    feed.Connect(triggered);
    feed.Step(triggered);
    feed.trigs = {feed.now};
    feed.frame.dcOverloads[2] = false;
    feed.Step(triggered);
    EXPECT_TRUE(triggered.complete && !triggered.params.overload) << "it was over before the trigger";

    BufferTemperature temperature;
    ASSERT_TRUE(temperature.Set({.trig = feed.One().trig}));
    for (const auto& [word, valid, error] :
         {std::tuple{14908u, true, false}, {0u, false, false}, {0x8001u, true, true}}) {
        feed.Connect(temperature);
        feed.frame.tempExt = word;
        feed.Step(temperature);
        EXPECT_EQ(temperature.valid, valid);
        EXPECT_EQ(temperature.sensorError, error);
        if (valid && !error) {
            EXPECT_NEAR(temperature.value, 25.01, 1e-3);
        }
    }
}

TEST(BufferSmax, FindsTheLargestDisplacementInAnyDirection) {
    struct Case {
        float angle1, angle2;
        float smax;
    };
    // An ellipse of 5 by 2 that lies aslant, seen by two probes.
    const auto seen = [](int i, double angle) {
        const double x = 5 * std::cos(2 * pi * i / 1000), y = 2 * std::sin(2 * pi * i / 1000);
        return x * std::cos(angle * pi / 180 - 0.4) + y * std::sin(angle * pi / 180 - 0.4);
    };
    for (const Case& c :
         {Case{0, 90, 5}, {45, 135, 5}, {-30, 40, 5}, {10, 40, 5}, {30, 0, 5}, {0, 0, INFINITY}}) {
        Feed feed;
        feed.signal = [&](int i) { return seen(i, c.angle1); };
        feed.signal2 = [&](int i) { return seen(i, c.angle2) / 2; };
        BufferSmax buffer;
        ASSERT_TRUE(buffer.Set(
            {.blocks = {.in = feed.Two(), .ns = 1000}, .coef2 = 2, .angle1 = c.angle1, .angle2 = c.angle2}));
        feed.Connect(buffer);
        ASSERT_TRUE(feed.Complete(buffer));
        if (std::isinf(c.smax))
            EXPECT_EQ(buffer.value, c.smax);
        else
            EXPECT_NEAR(buffer.value, c.smax, 1e-4) << c.angle1;
    }
    for (const auto& [angle1, angle2] : {std::pair{0.f, 20.f}, {0.f, FLT_MAX}, {10.f, 190.f}}) {
        Feed feed;
        BufferSmax buffer;
        ASSERT_TRUE(
            buffer.Set({.blocks = {.in = feed.Two(), .ns = 100}, .angle1 = angle1, .angle2 = angle2}));
        feed.Connect(buffer);
        EXPECT_THROW(feed.Step(buffer), base::ExceptionUnexpected);
    }
}

class BufferErrors : public Instrument {};

TEST_F(BufferErrors, AreLoggedWithTheirPlace) {
    Feed feed;
    const auto wideband = [&](auto change) {
        BufferWideband::Params params = {.blocks = {.in = feed.One(), .ns = 10}};
        change(params.blocks);
        BufferWideband buffer;
        EXPECT_FALSE(buffer.Set(params));
    };
    wideband([](Blocks& b) { b.ns = 0; });
    wideband([](Blocks& b) { b.series.avgs = 0; });
    wideband([](Blocks& b) { b.pretrig = 101; });
    wideband([](Blocks& b) { b.in.signal = nullptr; });
    PinSignal empty;
    wideband([&](Blocks& b) { b.in.signal = &empty; });
    PinTrig shorter;
    const uint8_t mark = 0;
    shorter.data = &mark;
    shorter.datalen = 1;
    wideband([&](Blocks& b) { b.in.trig = &shorter; });
    BufferSmax smax;
    EXPECT_FALSE(smax.Set({.blocks = {.in = feed.One(), .ns = 10}}));

    const uint8_t marks[Feed::FRAME] = {};
    PinTrig late;
    late.data = marks;
    late.datalen = Feed::FRAME;
    BufferWideband wide;
    BufferWideband::Params params = {.blocks = {.in = feed.One(), .ns = 10}};
    params.blocks.in.trig = &late;
    ASSERT_TRUE(wide.Set(params));
    wide.frame = &feed.frame;
    EXPECT_FALSE(wide.Process());

    EXPECT_EQ(FailedChecks(Logged()),
              (Lines{"ns > 0 in Set, engine/bufferwideband", "avgs >= 1 in Set, engine/bufferwideband",
                     "pretrig_percent >= -100 && pretrig_percent <= 100 in Set, engine/bufferwideband",
                     "pinSignal in Set, engine/bufferwideband",
                     "pinSignal->IsInitialized() in Set, engine/bufferwideband",
                     "pinSignal->datalen == pinTrig->datalen in Set, engine/bufferwideband",
                     "pinSignal2 in Set, engine/buffersmax",
                     "m_pinSignalIn->readylen == m_pinTrigIn->readylen in Process, engine/bufferblock"}));
}

}  // namespace
