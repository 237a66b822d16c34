#include "device/source.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

#include "base/exception.h"
#include "device/machine.h"
#include "files.h"

namespace {

using namespace device;

std::vector<Source::Sample> Take(Source& source, int count) {
    std::vector<Source::Sample> samples;
    while (static_cast<int>(samples.size()) < count) {
        for (const Source::Sample& sample : source.Next())
            samples.push_back(sample);
    }
    return samples;
}

/// The RMS value of a sine in a channel, over whole periods.
double Line(const std::vector<Source::Sample>& samples, int channel, double f, int fs) {
    std::complex<double> sum;
    for (size_t i = 0; i < samples.size(); ++i)
        sum += double(samples[i].channels[channel]) * std::polar(1., -2 * M_PI * f * i / fs);
    return std::abs(sum) * std::sqrt(2) / samples.size();
}

TEST(Sources, PlayAFormula) {
    Formula formula(
        [](double time) {
            return std::array{time, 0., 0., -time};
        },
        [](double time) { return 2 * time; });
    formula.Begin(1000, 1000, 11);
    const auto samples = Take(formula, 2000);
    EXPECT_FLOAT_EQ(samples[1500].channels[0], 1.5);
    EXPECT_FLOAT_EQ(samples[1500].channels[3], -1.5);
    std::vector<int> marks;
    for (int i = 0; i < 2000; ++i) {
        if (samples[i].mark) marks.push_back(i);
    }
    EXPECT_EQ(marks, (std::vector{489, 989, 1489, 1989})) << "11 samples early";
    EXPECT_NEAR(formula.Speed(1001), 2, 1e-6);
}

TEST(Sources, PlayARecordingAtEachRate) {
    const TempFolder folder;
    EXPECT_THROW(Recording(folder.Path("missing")), base::Exception);
    std::string bytes;
    for (int i = 0; i < 65536 + 6400; ++i) {  // 6400 are spent on closing the loop
        const float g[] = {static_cast<float>(std::sin(2 * M_PI * 1024 * i / 65536)), 0.5f};
        bytes.append(reinterpret_cast<const char*>(g), sizeof g);
    }
    folder.Write("machine", bytes);
    Recording recording(folder.Path("machine"), 30);
    for (const int fs : {32768, 65536, 196608}) {
        SCOPED_TRACE(fs);
        recording.Begin(0, fs, 0);
        Take(recording, fs / 2);
        const auto samples = Take(recording, fs);  // the recording ends in between and begins again
        EXPECT_NEAR(Line(samples, 0, 1024, fs), 70.7, 2.5);
        EXPECT_NEAR(samples[fs / 4].channels[1], 50, 0.1);
        EXPECT_EQ(std::ranges::count(samples, true, &Source::Sample::mark), 30);
    }
}

TEST(Sources, PlayALooseMachine) {
    Machine machine({.speed = 32,
                     .wander = 0,
                     .unbalance = {0.2, 0},
                     .misalignment = 0.1,
                     .looseness = 0.05,
                     .bearingFault = 0,
                     .noise = 0});
    machine.Begin(0, 32768, 0);
    const auto samples = Take(machine, 32768);
    const double expected[] = {20, 10, 2.236, 2.236, 2.236, 2.236, 2.236, 0};
    for (int order = 1; order <= 8; ++order)
        EXPECT_NEAR(Line(samples, 0, 32 * order, 32768), expected[order - 1], 0.01) << order;
}

}  // namespace
