#include "mathm/speeddetection.h"

#include <gtest/gtest.h>

namespace {

std::vector<float> Find(const std::vector<float>& spectrum, float delta = 1) {
    std::vector<float> speeds;
    mathm::SpeedDetection<float>{spectrum.data(), static_cast<int>(spectrum.size()), delta}.get(speeds);
    return speeds;
}

TEST(SpeedDetection, FindsThePeaksWithTheMostEnergy) {
    std::vector<float> spectrum(100, 0);
    spectrum[25] = 1;
    spectrum[50] = 3;
    spectrum[51] = 1;  // moves the peak a little up
    spectrum[75] = 0.5;
    spectrum[1] = spectrum[98] = 99;  // no speed is looked for at the ends
    EXPECT_EQ(Find(spectrum), std::vector<float>());
    spectrum[1] = spectrum[98] = 0;
    EXPECT_EQ(Find(spectrum, 0.5), (std::vector<float>{25 + 1.f / 12, 12.5}));
}

TEST(SpeedDetection, KnowsBorderlineSpectra) {
    EXPECT_EQ(Find({}), std::vector<float>());
    EXPECT_EQ(Find(std::vector<float>(100, 0)), std::vector<float>()) << "silence has no peak";
    std::vector<float> flat = Find(std::vector<float>(100, 1));
    std::ranges::sort(flat);
    ASSERT_EQ(flat.size(), 96);
    for (int i = 0; i < 96; ++i)
        EXPECT_EQ(flat[i], i + 2);
}

}  // namespace
