#include "engine/codec.h"

#include <cmath>
#include <gtest/gtest.h>

#include "base/exception.h"
#include "engine/framedata.h"
#include "engine/sample.h"
#include "files.h"
#include "kovra/project/record.h"

namespace {

using namespace engine;
using kovra::TrigEnum;

constexpr int packets = 1024;
constexpr int samples = 8 * packets;

/// Frames of the board, made by hand.
class CodecTest : public testing::Test {
protected:
    CodecTest() {
        setup.acs.resize(4);
        param = {.fsc = 32768, .trigDelay = 12, .chon = {true}, .order = {0, 1, 2, 3}, .calAc = {1, 1, 1, 1}};
        frame.Set(samples);
    }

    bool Set(bool live = false) {
        param.frameLen = device::GetFrameLen(packets, device::GetAcUsedCnt(param.chon));
        counter = 0;
        return codec.Set(&raw, &frame, param, setup, live);
    }

    uint8_t* Head() { return raw.Data() + raw.Len() - 16; }

    void PutSample(int sample, int slot, int value) {
        const int count = device::GetAcUsedCnt(param.chon);
        uint8_t* bytes = raw.Data() + sample / 8 * (24 * count + 1) + 3 * (sample % 8 * count + slot);
        for (int i = 0; i < 3; ++i)
            bytes[i] = value >> 8 * i;
    }
    void PutMark(int sample) {
        const int count = device::GetAcUsedCnt(param.chon);
        raw.Data()[sample / 8 * (24 * count + 1) + 24 * count] |= 1 << sample % 8;
    }
    void PutHead() {
        std::copy_n("RXC", 3, Head());
        Head()[3] = counter++;
        Head()[15] = device::ChSum(Head(), 15);
    }

    /// Decodes a silent frame with marks at these samples.
    void Decode(const std::vector<int>& marks, bool manual = false) {
        std::ranges::fill(raw, 0);
        for (const int mark : marks)
            PutMark(mark);
        PutHead();
        ASSERT_TRUE(codec.Decode(manual, 0));
    }

    static std::vector<int> Find(const containers::Signal<uint8_t>& marks) {
        std::vector<int> found;
        for (uint32_t i = 0; i < marks.Len(); ++i) {
            if (marks.Element(i)) found.push_back(i);
        }
        return found;
    }

    device::StreamParam param;
    engine::Setup setup;
    containers::Signal<uint8_t> raw;
    Frame frame;
    Codec codec;
    uint8_t counter = 0;
};

TEST_F(CodecTest, TakesSamplesOutOfThePackets) {
    param.chon = {true, false, true, true};
    param.icp = {true, true, false, true};
    param.order = {3, 1, 0, 2};
    param.calAc = {1, 1, 2, 0.5};
    ASSERT_TRUE(Set());
    PutSample(0, 0, 1 << 20);  // channel 3
    PutSample(0, 1, -1000);    // channel 0
    PutSample(8191, 2, 8257536);
    PutSample(8190, 2, -8257536);
    PutSample(17, 1, -8257537);
    PutMark(9);
    Head()[6] = 0xF0;
    const uint8_t dc[] = {0x7F, 0xFF, 0x80, 0x00, 0, 100, 0xFF, 0xFF};
    std::ranges::copy(dc, Head() + 7);
    PutHead();
    ASSERT_TRUE(codec.Decode(false, 12.5));

    EXPECT_EQ(frame.ac[3].Element(0), 862.5);
    EXPECT_FLOAT_EQ(frame.ac[0].Element(0), -1.6450882);
    EXPECT_FLOAT_EQ(frame.ac[2].Element(8191), 2 * 8257536 * acStep);
    EXPECT_EQ(frame.overloads, (std::array{true, false, false, false})) << "one beyond the limit";
    EXPECT_EQ(frame.icpErrors, (std::array{true, false, false, true})) << "of channels with a supply";
    EXPECT_TRUE(frame.icpError);
    EXPECT_NEAR(frame.dc[0], 24099.26, 0.01);
    EXPECT_NEAR(frame.dc[1], -24100, 0.01);
    EXPECT_EQ(frame.dcOverloads, (std::array{true, false, false, false}));
    EXPECT_EQ(Find(frame.rawTacho), std::vector{9});
    EXPECT_EQ(frame.speed, 12.5) << "the tacho gives none";

    // Every second head has battery and temperatures in place of the DC values. Decoding puts the latest DC
    // values back into the raw frame.
    std::ranges::copy(std::to_array<uint8_t>({0xE0, 1, 0x3A, 0x98, 0x3B, 0x98, 9, 9}), Head() + 7);
    PutHead();
    ASSERT_TRUE(codec.Decode(false, 0));
    EXPECT_EQ(frame.battery, 0xE001);
    EXPECT_EQ(frame.tempExt, 0x3A98);
    EXPECT_EQ(frame.tempInt, 0x3B98);
    EXPECT_NEAR(frame.dc[2], 73.547, 0.001);
    EXPECT_TRUE(std::equal(std::begin(dc), std::end(dc), Head() + 7));
    EXPECT_EQ(Head()[15], device::ChSum(Head(), 15));
}

TEST_F(CodecTest, RefusesFramesThatAreNotNext) {
    ASSERT_TRUE(Set());
    counter = 255;
    Decode({});
    Decode({});
    counter = 2;
    PutHead();
    EXPECT_FALSE(codec.Decode(false, 0)) << "one is missing";
    counter = 1;
    PutHead();
    ++Head()[15];
    EXPECT_FALSE(codec.Decode(false, 0)) << "check byte";
    Head()[0] = 'r';
    Head()[15] = device::ChSum(Head(), 15);
    EXPECT_FALSE(codec.Decode(false, 0)) << "sign";
    counter = 1;
    Decode({});

    param.frameLen = 100;  // no whole number of packets
    ASSERT_TRUE(codec.Set(&raw, &frame, param, setup, false));
    PutHead();
    EXPECT_FALSE(codec.Decode(false, 0));

    EXPECT_FALSE(codec.Set(nullptr, &frame, param, setup, false));
    EXPECT_FALSE(codec.Set(&raw, nullptr, param, setup, false));
    setup.trig.amplChannel = 4;
    EXPECT_FALSE(Set()) << "there is no such sensor";
}

TEST_F(CodecTest, MeasuresTheSpeed) {
    setup.tacho.pulsesPerRotation = 2;
    setup.tacho.minSpeed = 8;  // 2048 samples without a pulse are a standstill
    ASSERT_TRUE(Set());
    std::vector<int> marks;
    for (int i = 0; i < samples; i += 100)
        marks.push_back(i);
    Decode(marks);
    EXPECT_FALSE(frame.speedKnown) << "it goes with the speed at the frame's beginning";
    EXPECT_EQ(frame.speed, 0);
    EXPECT_FLOAT_EQ(frame.speeds.Element(8191), 163.84);
    const std::vector<int> first = Find(frame.tacho);
    EXPECT_EQ(first[0], 111) << "the second one, 11 samples later";
    EXPECT_EQ(first.size(), 81);

    // Stray pulses are ignored, until there are too many of them.
    Decode({8, 18, 108});
    EXPECT_EQ(Find(frame.tacho), (std::vector{19, 119}));
    EXPECT_EQ(frame.speed, 163.84);
    EXPECT_TRUE(frame.speedKnown);
    EXPECT_FLOAT_EQ(frame.speeds.Element(119 + 2048), 163.84);
    EXPECT_EQ(frame.speeds.Element(119 + 2049), 0) << "no pulse for too long";

    marks.clear();
    for (int i = 0; i < 3; ++i)
        marks.push_back(100 * i);
    for (int i = 1; i <= 10; ++i)
        marks.push_back(200 + i);
    Decode(marks);
    EXPECT_GT(frame.speeds.Element(220), 0);
    EXPECT_EQ(frame.speeds.Element(221), 0);
}

/// Where a turn has several marks they are not evenly spaced, as on a real shaft.
TEST_F(CodecTest, MeasuresTheSpeedOverAWholeTurn) {
    setup.tacho.minSpeed = 0.25;
    /// Plays frames and returns the speed at their end. `time` says at which second a turn is reached.
    const auto play = [this](int frames, double pulses, const auto& time) {
        std::vector<int> marks;
        for (int frame = 0, pulse = 0; frame < frames; ++frame) {
            marks.clear();
            for (;; ++pulse) {
                const bool isWhole = pulses > 1 && pulses == std::floor(pulses);
                const double shift = isWhole ? 0.2 * std::cos(2 * M_PI * pulse / pulses) : 0;
                const int at = static_cast<int>(time((pulse + shift) / pulses) * param.fsc) - frame * samples;
                if (at >= samples) break;
                marks.push_back(at);
            }
            Decode(marks);
        }
        return frame.speeds.Element(samples - 1);
    };
    for (const double pulses : {0.5, 1., 2., 2.5, 7., 60., 100.})
        for (const double speed : {0.5, 5., 24.7, 50., 100., 333., 1500., 6000.}) {
            if (pulses * speed > param.fsc / 4) continue;  // pulses need room
            setup.tacho.pulsesPerRotation = pulses;
            ASSERT_TRUE(Set());
            // A speed is measured over a turn, or over two pulses where that is longer.
            const double turns = std::max(1., 2 / pulses);
            const int frames = static_cast<int>((2 * turns + 1) / speed * param.fsc / samples) + 2;
            const double sample = speed / turns / param.fsc;  // one sample, as a part of the time measured
            EXPECT_NEAR(play(frames, pulses, [&](double turn) { return turn / speed; }), speed,
                        1.1 * sample * speed)
                << pulses << " pulses";
        }

    // From 10 Hz on the shaft gains 10 Hz each second. After 2 s the last turn took 1/29.8 s.
    setup.tacho.pulsesPerRotation = 60;
    ASSERT_TRUE(Set());
    const auto faster = [](double turn) { return std::sqrt(1 + turn / 5) - 1; };
    EXPECT_NEAR(play(8, 60, faster), 1 / (faster(40) - faster(39)), 0.2);

    // What was before a standstill doesn't count behind it.
    ASSERT_TRUE(Set());
    const auto restarted = [](double turn) { return turn < 5 ? turn / 50 : 0.2 + (turn - 5) / 5; };
    EXPECT_NEAR(play(1, 60, restarted), 5, 0.1);
}

TEST_F(CodecTest, MarksTriggersBySource) {
    setup.trig.amplLevel = 2;  // 200 mV, as the default sensor gives 100 mV for each unit
    const struct {
        TrigEnum source;
        std::vector<int> triggers;
        std::vector<int> tacho;
    } cases[] = {
        {TrigEnum::Freerun, {}, {1011, 2011}},         {TrigEnum::External, {0, 1000, 2000}, {0, 1000, 2000}},
        {TrigEnum::Manual, {0}, {1011, 2011}},         {TrigEnum::Amplitude, {500, 700}, {1011, 2011}},
        {TrigEnum::Tacho, {1011, 2011}, {1011, 2011}}, {TrigEnum::ManualSequential, {0}, {1011, 2011}},
    };
    const auto decode = [this] {
        std::ranges::fill(raw, 0);
        for (const int mark : {0, 1000, 2000})
            PutMark(mark);
        for (const int sample : {500, 501, 700})  // 200 mV and more
            PutSample(sample, 0, 121600);
        PutHead();
        return codec.Decode(true, 0);
    };
    for (const auto& [source, triggers, tacho] : cases) {
        SCOPED_TRACE(static_cast<int>(source));
        setup.trig.source = source;
        ASSERT_TRUE(Set() && decode());
        EXPECT_EQ(Find(frame.trigger), triggers);
        EXPECT_EQ(Find(frame.tacho), tacho);
    }

    // The signal itself can be the tacho. It has to fall back before it counts again.
    setup.trig.source = TrigEnum::Amplitude;
    setup.trig.useAmplTacho = true;
    setup.trig.amplTachoHysteresis = 1;
    ASSERT_TRUE(Set() && decode());
    EXPECT_EQ(Find(frame.rawTacho), (std::vector{500, 700}));
    EXPECT_EQ(Find(frame.trigger), std::vector{700});
    EXPECT_FLOAT_EQ(frame.speeds.Element(700), 163.84);
    setup.trig.amplTachoHysteresis = 3;
    ASSERT_TRUE(Set() && decode());
    EXPECT_EQ(Find(frame.rawTacho), std::vector{500});
}

TEST_F(CodecTest, JoinsThreeFramesAtTheFastRate) {
    param.fsc = 196608;
    setup.trig.source = TrigEnum::Manual;
    frame.Set(3 * samples);
    ASSERT_TRUE(Set());
    PutSample(0, 0, -8257537);
    PutHead();
    ASSERT_TRUE(codec.Decode(true, 0));
    EXPECT_FALSE(codec.IsFrameFull());
    Decode({5});
    Decode({});
    EXPECT_TRUE(codec.IsFrameFull());
    EXPECT_TRUE(frame.overloads[0]);
    EXPECT_EQ(Find(frame.trigger), std::vector{0});
    EXPECT_EQ(Find(frame.rawTacho), std::vector{samples + 5});

    frame.Set(samples + 8);
    ASSERT_TRUE(Set());
    Decode({});
    PutHead();
    EXPECT_FALSE(codec.Decode(false, 0)) << "there is no room";
}

TEST_F(CodecTest, CorrectsLiveSignalsOnly) {
    param.highPassOff = true;
    const TempFolder folder;
    const struct {
        bool live, supply;
        double left;  // mV that are left of the DC
    } cases[] = {{false, false, 1725}, {true, true, 1725 * std::exp(-M_PI)}, {true, false, 0}};
    for (const auto& [live, supply, left] : cases) {
        param.icp = {supply};
        ASSERT_TRUE(Set(live));
        for (int i = 0; i < 20; ++i) {  // 5 s of DC
            for (int sample = 0; sample < samples; ++sample)
                PutSample(sample, 0, 1 << 20);
            PutHead();
            ASSERT_TRUE(codec.Decode(false, 0));
        }
        EXPECT_NEAR(frame.ac[0].Element(8191), left, 0.1);
    }

    setup.linFiles = {folder.Path("missing.lin"), folder.Path("unused.lin")};
    EXPECT_TRUE(Set(false));
    EXPECT_EQ(codec.GetInitSeconds(), 0);
    try {
        Set(true);
        FAIL() << "no exception";
    } catch (const base::Exception& exception) {
        EXPECT_STREQ(exception.what(), "Error while initializing filter");
    }
    std::string design = "32768\n";
    for (int i = 0; i < 5; ++i)
        design += "1 0 0 1 0 0\n";
    folder.Write("missing.lin", design + "-\n1\n1\n");
    ASSERT_TRUE(Set(true));
    EXPECT_EQ(codec.GetInitSeconds(), 3);
    EXPECT_EQ(frame.initSeconds, (std::array{3., 0., 0., 0.}));
}

TEST_F(CodecTest, CodesWhatItDecodes) {
    param.chon = {true, true, false, true};
    ASSERT_TRUE(Set());
    Frame source;
    source.Set(samples);
    for (const int channel : {0, 1, 3}) {
        for (int i = 0; i < samples; ++i)
            source.ac[channel].Element(i) = (channel + 1) * 100 * std::sin(i * 0.01f);
    }
    source.rawTacho.Element(77) = 1;
    containers::Signal<uint8_t> coded;
    Codec coder;
    ASSERT_TRUE(coder.Set(&coded, &source, param, setup, false));
    source.dc = {1000, -1000, 3, 0};
    ASSERT_TRUE(coder.Code());
    raw = coded;
    ASSERT_TRUE(codec.Decode(false, 0));
    EXPECT_TRUE(frame.CompareData(source));
    frame.ac[3].Element(5) += 0.01;
    EXPECT_FALSE(frame.CompareData(source));

    // A recording has only the channels that it wants, in order.
    PinTrig tacho;
    tacho.data = source.rawTacho.Data();
    PinSignal ac[2];
    for (int i = 0; i < 2; ++i)
        ac[i].data = source.ac[i ? 3 : 0].Data();
    tacho.datalen = tacho.readylen = ac[0].datalen = ac[0].readylen = ac[1].datalen = ac[1].readylen =
        samples;
    FrameData data = {.head = frame.head.data(), .tachos = &tacho, .datalen = samples};
    data.acs[0] = &ac[0];
    kovra::SignalSourceParam stream;
    stream.settings.acUsed[3] = 1;
    EXPECT_FALSE(verify(data, stream)) << "channel 3 is missing";
    data.acs[3] = &ac[1];
    ASSERT_TRUE(verify(data, stream));
    ac[1].readylen = 0;
    EXPECT_FALSE(verify(data, stream));
    ASSERT_TRUE(code(data, stream, 7, raw));
    EXPECT_EQ(Head()[3], 7);
    param.chon = {true, false, false, true};
    Frame recorded;
    recorded.Set(samples);
    param.frameLen = raw.Len();
    ASSERT_TRUE(codec.Set(&raw, &recorded, param, setup, false) && codec.Decode(false, 0));
    EXPECT_NEAR(recorded.ac[3].Element(500), source.ac[3].Element(500), acStep);
    EXPECT_EQ(Find(recorded.rawTacho), std::vector{77});
}

TEST(Samples, AreBoundedInFrames) {
    const struct {
        float value;
        int raw;
    } cases[] = {{0, 0}, {1e9, 8388607}, {-1e9, -8388608}, {1725, 1 << 20}, {NAN, 0}};
    for (const auto& [value, expected] : cases) {
        uint8_t bytes[3];
        ac2frame(value, bytes);
        EXPECT_EQ(bytes[0] | bytes[1] << 8 | static_cast<int8_t>(bytes[2]) * 0x10000, expected) << value;
    }
    for (const float value : {1e6f, -1e6f, INFINITY}) {
        uint8_t bytes[2];
        dc2frame(value, bytes);
        EXPECT_EQ(device::Endian16(bytes), 0x7FFF) << "an overload";
    }
}

}  // namespace
