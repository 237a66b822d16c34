#include "device/simboard.h"

#include <algorithm>
#include <cmath>

#include "link.h"

namespace {

using namespace device;
using Settings = SimBoard::Settings;

const Machine::Settings pureSine = {
    .wander = 0, .unbalance = {1, 0}, .misalignment = 0, .bearingFault = 0, .noise = 0};

/// Decodes the simulated board's stream without the program's own decoder, which may have the same mistake.
class Stream : public Link {
protected:
    void Begin(const Settings& settings, const StreamSetup& setup) {
        sim.Set(settings);
        ASSERT_TRUE(board.Open());
        ASSERT_TRUE(board.Setup(setup, param));
        ASSERT_TRUE(board.StartTransfer());
        head.resize(16);
        ASSERT_TRUE(board.Read(head.data(), 16));
    }

    /// Reads frames and appends their samples, with a row for each channel in the order of the packets.
    void Take(int frames) {
        const size_t slots = GetAcUsedCnt(param.chon);
        samples.resize(slots);
        std::vector<uint8_t> frame(param.frameLen);
        for (; frames > 0; --frames) {
            ASSERT_TRUE(board.Read(frame.data(), frame.size()));
            for (size_t packet = 0; packet < 1024; ++packet) {
                const uint8_t* bytes = &frame[packet * (slots * 24 + 1)];
                for (int i = 0; i < 8; ++i) {
                    for (size_t slot = 0; slot < slots; ++slot, bytes += 3)
                        samples[slot].push_back(bytes[0] | bytes[1] << 8 |
                                                static_cast<int8_t>(bytes[2]) * 65536);
                }
                for (int i = 0; i < 8; ++i)
                    tacho.push_back(*bytes >> i & 1);
            }
            head.assign(frame.end() - 16, frame.end());
        }
    }

    StreamParam param;
    std::vector<std::vector<int>> samples;
    std::vector<int> tacho;
    std::vector<uint8_t> head;
};

TEST_F(Stream, IsAPureSineBehindTheTacho) {
    for (const int fs : FS_POSSIBLE) {
        SCOPED_TRACE(fs);
        const int frames = fs / 8192 / 2;
        samples.clear();
        tacho.clear();
        const double took = Seconds([&] {
            Begin({.machine = pureSine}, {.fsc = fs, .chon = {true}});
            Take(frames);
        });
        EXPECT_GE(took, 0.49 * timeScale) << "not faster than the real one";

        const std::vector<int>& signal = samples[0];
        EXPECT_NEAR(std::ranges::max(signal), 85966, 10) << "1 g RMS";
        EXPECT_NEAR(std::ranges::min(signal), -85966, 10);

        // At 25 Hz, each mark is followed by the highest point of the unbalance.
        const int lead = param.trigDelay - 1;
        std::vector<int> marks;
        for (int i = 0; i < static_cast<int>(tacho.size()) - lead; ++i) {
            if (tacho[i]) marks.push_back(i);
        }
        ASSERT_GE(marks.size(), 11);
        const double steepest = 85966 * 2 * M_PI * 25 / fs;  // the most that two neighbours can differ by
        for (size_t i = 0; i < marks.size(); ++i) {
            EXPECT_NEAR(marks[i], marks[0] + i * fs / 25.0, 1.01);
            const int top = marks[i] + lead;
            const int away = fs / 25 / 4;
            if (top - away < 0 || top + away >= static_cast<int>(signal.size())) continue;
            EXPECT_GT(signal[top], 85000);
            EXPECT_NEAR(signal[top - away], 0, 2 * steepest);
            EXPECT_NEAR(signal[top + away], 0, 2 * steepest);
        }
        board.StopTransfer();
        board.Close();
    }
}

TEST_F(Stream, KeepsTheOrderOfItsChannels) {
    // Channels 1 and 3 feel little of the unbalance in the first plane, and 3 a quarter of a turn after 1.
    Begin({.machine = pureSine, .order = 0xE4}, {.chon = {true, true, false, true}});
    EXPECT_EQ(param.order, (std::array{3, 2, 1, 0}));
    Take(1);
    ASSERT_EQ(samples.size(), 3);
    EXPECT_NEAR(std::ranges::max(samples[0]), 85966 * 0.3, 10);
    EXPECT_NEAR(std::ranges::max(samples[1]), 85966 * 0.3, 10);
    EXPECT_NEAR(std::ranges::max(samples[2]), 85966, 10);
    const int quarter = 32768 / 25 / 4;
    EXPECT_NEAR(samples[0][2000 + quarter], samples[1][2000], 200);
}

TEST_F(Stream, EndsFramesWithHeads) {
    Begin({.dc = {1000, -1000, 0, 0}, .openIcp = {false, true}}, {.chon = {true, true}, .icp = {true, true}});
    EXPECT_TRUE(param.waitIcp);
    for (int i = 0; i < 4; ++i) {
        const uint8_t counter = head[3];
        EXPECT_EQ(std::string(head.begin(), head.begin() + 3), "RXC");
        EXPECT_EQ(head[6], 0x40);
        EXPECT_EQ(head[15], ChSum(head.data(), 15));
        if (counter % 2 == 0) {
            EXPECT_NEAR(static_cast<int16_t>(Endian16(&head[7])) * 0.7354736328125, 1000, 0.4);
            EXPECT_NEAR(static_cast<int16_t>(Endian16(&head[9])) * 0.7354736328125, -1000, 0.4);
        } else {
            EXPECT_EQ(Endian16(&head[7]), 59021) << "7.7 V";
            EXPECT_NEAR(Endian16(&head[9]), 14908, 1) << "25 degrees Celsius";
            EXPECT_NEAR(Endian16(&head[11]), 15208, 1) << "31 degrees Celsius";
        }
        Take(1);
        EXPECT_EQ(head[3], static_cast<uint8_t>(counter + 1));
    }
}

TEST(Machine, RunsUpAndDown) {
    Machine::Settings settings = {.running = false, .rampTime = 20, .speed = 50, .wander = 0};
    Machine machine(settings);
    EXPECT_EQ(machine.Speed(100), 0);
    settings.running = true;
    machine.Set(settings, 100);
    EXPECT_NEAR(machine.Speed(105), 12.5, 1e-9);
    settings.running = false;
    machine.Set(settings, 110);  // half way up
    EXPECT_NEAR(machine.Speed(115), 12.5, 1e-9);
    EXPECT_EQ(machine.Speed(130), 0);
    settings.running = true;
    machine.Set(settings, 200);
    EXPECT_EQ(machine.Speed(300), 50);
}

/// What each channel feels of the rotation: mV peak, and the angle from the mark.
std::array<std::complex<double>, 4> Vibration(std::complex<double> plane1, std::complex<double> plane2) {
    constexpr int fs = 32768;
    Machine machine({.wander = 0, .unbalance = {plane1, plane2}});
    machine.Begin(0, fs, 0);
    std::array<std::complex<double>, 4> sums;
    for (int i = 0; i < fs;) {
        for (const Machine::Sample& sample : machine.Next()) {
            const auto turned = std::polar(2.0 / fs, -2 * M_PI * 25 * i++ / fs);
            for (size_t channel = 0; channel < 4; ++channel)
                sums[channel] += turned * static_cast<double>(sample.channels[channel]);
        }
    }
    return sums;
}

TEST(Machine, CanBeBalanced) {
    const auto none = Vibration(0, 0);
    const auto first = Vibration(1, 0);
    const auto second = Vibration(0, {0, 1});
    const auto both = Vibration(1, {0, 1});
    for (size_t channel = 0; channel < 4; ++channel) {
        SCOPED_TRACE(channel);
        EXPECT_LT(std::abs(none[channel]), 1);
        EXPECT_GT(std::abs(first[channel]), 20);
        EXPECT_GT(std::abs(second[channel]), 20);
        EXPECT_LT(std::abs(both[channel] - first[channel] - second[channel]), 1);
    }
    EXPECT_LT(std::abs(first[0] - 141.4), 1);
    EXPECT_LT(std::abs(second[1] - std::complex(0.0, 141.4)), 1);
}

}  // namespace
