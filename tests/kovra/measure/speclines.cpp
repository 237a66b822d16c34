#include "kovra/measure/speclines.h"

#include <cmath>
#include <gtest/gtest.h>

#include "kovra/measure/limits.h"

namespace kovra {
namespace {

using Numbers = std::vector<uint32_t>;

TEST(SpecLines, RatesAndBands) {
    const struct {
        float band, expectedBand;
        int rate;
    } cases[] = {
        {-1, 12.5f, 32},       {0, 12.5f, 32},        {12.6f, 25, 64},
        {1000, 1600, 4096},    {25600, 25600, 65536}, {25600.5f, 90000, 196608},
        {1e9f, 90000, 196608},
    };
    for (const auto& c : cases) {
        float band = 0;
        int rate = 0;
        EXPECT_TRUE(GetFscAndBandByBand(&c.band, &band, &rate));
        EXPECT_EQ(band, c.expectedBand) << c.band;
        EXPECT_EQ(rate, c.rate) << c.band;
        EXPECT_EQ(GetFscByBand(c.band), c.rate);
        EXPECT_EQ(GetBandByFsc(rate), static_cast<int>(band));
        EXPECT_TRUE(CheckBandFsc(band, rate));
        EXPECT_FALSE(CheckBandFsc(band, rate / 2));
    }
    int rate = 3000;
    float band = 5;
    EXPECT_FALSE(GetFscAndBandByFsc(&rate, &band, &rate));
    EXPECT_FALSE(GetFscAndBandByFsc(nullptr, &band, &rate));
    EXPECT_FALSE(GetFscAndBandByBand(nullptr, &band, &rate));
    EXPECT_EQ(rate, 3000);
    EXPECT_EQ(band, 5);
    EXPECT_EQ(GetBandByFsc(3000), 0);
}

TEST(SpecLines, Decimation) {
    const struct {
        int high, low;
        std::vector<int> factors;
        bool possible;
    } cases[] = {
        {196608, 4096, {3, 2, 2, 2, 2}, true},
        {1, 1, {}, true},
        {30, 1, {3, 2}, false},
        {5120, 1024, {}, false},
        {65536, 3000, {}, false},
        {0, 3, {}, false},
        {12, 0, {}, false},
        {-12, -4, {}, false},
    };
    for (const auto& c : cases) {
        std::vector<int> factors;
        EXPECT_EQ(GetDecimation(c.high, c.low, factors), c.possible) << c.high << "/" << c.low;
        EXPECT_EQ(factors, c.factors) << c.high << "/" << c.low;
        EXPECT_EQ(CanDecimate(c.high, c.low), c.possible);
    }
}

TEST(SpecLines, LinesAndSamples) {
    int lines = 0, samples = 0;
    EXPECT_TRUE(GetSpecLenByLines(1601, &lines, &samples));
    EXPECT_EQ(lines, 3200);
    EXPECT_EQ(samples, 8192);
    EXPECT_TRUE(CheckLinesSamples(lines, samples));
    EXPECT_TRUE(GetSpecLenBySamples(-1, &lines, &samples));
    EXPECT_EQ(lines, 25);
    EXPECT_EQ(samples, 64);
    for (auto* get : {&GetSpecLenByLines, &GetSpecLenBySamples}) {
        EXPECT_FALSE(get(70000, &lines, &samples));
        EXPECT_EQ(lines, 25600);
        EXPECT_EQ(samples, 65536);
    }
    EXPECT_EQ(GetSpecInputBufLen(26), 128);
    EXPECT_EQ(GetSpecInputBufLen(25601), 65536);
}

TEST(SpecLines, Revolutions) {
    for (const auto& [revolutions, index] : {std::pair{0, 0}, {7, 0}, {8, 1}, {32, 3}, {1024, 8}})
        EXPECT_EQ(GetResolutionIndexByRevs(revolutions), index) << revolutions;
    EXPECT_EQ(GetApsSpeedLineByIndex(8), 1024u);
    EXPECT_EQ(GetApsSpeedLineByIndex(255), 0u);

    EXPECT_EQ(GetApsSpeedLineByOrds(400, 25), 16);
    EXPECT_EQ(GetApsSpeedLineByOrds(400, 200), 4);
    EXPECT_EQ(GetApsSpeedLineByOrds(25600, 1), 4096);

    EXPECT_EQ(GetRevolutionsByOrder(1), 4u);
    EXPECT_EQ(GetRevolutionsByOrder(0.5f), 8u);
    EXPECT_EQ(GetRevolutionsByOrder(0.3f), 20u);
    EXPECT_EQ(GetRevolutionsByOrder(0), 1024u);
    EXPECT_FALSE(CheckRevolutionsByOrder(3, 1));
    EXPECT_FALSE(CheckRevolutionsByOrder(21, 0.3f));
    EXPECT_EQ(GetRevolutionsMenu(1, Limits::def), Numbers({4, 8, 16, 32, 64, 128, 256, 512, 1024}));
    EXPECT_EQ(GetRevolutionsMenu(0.3f, Limits::def), Numbers({20, 40, 100, 200}));

    EXPECT_EQ(GetTachoDecimCnt(0.25f, 10), 4u);
    EXPECT_EQ(GetTachoDecimCnt(0.25f, 4), 1u);
    EXPECT_EQ(CalcApsLine(5, 0.5), 3);
    EXPECT_EQ(CalcApsLine(1024, 1e30), 2147483647);
}

TEST(SpecLines, Windows) {
    SpecWindow window;
    EXPECT_FALSE(window.GetShiftMsAddr() || window.GetLenMsAddr());
    EXPECT_EQ(window.GetSpecWindowCoef(), 1.5);
    window.type = SpecWindows::Exponential;
    EXPECT_EQ(window.GetLenMsAddr(), &window.length);
    EXPECT_EQ(window.GetSpecWindowCoef(), 1);
    window.reserved = 1;
    EXPECT_TRUE(window == SpecWindow{.type = SpecWindows::Exponential});

    EXPECT_DOUBLE_EQ(SpecWindow::GetExpWindowCoef(0), 0.05);
    EXPECT_DOUBLE_EQ(std::pow(SpecWindow::GetExpWindowCoef(100), 100), 0.05);
    EXPECT_EQ(SpecWindow::miliseconds2index(2.5, 0.001, 10), 12);
    EXPECT_DOUBLE_EQ(SpecWindow::index2miliseconds(12, 0.001, 10), 2);
}

}  // namespace
}  // namespace kovra
