#include "kovra/measure/speclines.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <cmath>

#include "kovra/measure/limits.h"

namespace kovra {

namespace {

struct Rate {
    float band;
    int rate;
};
constexpr Rate rates[] = {
    {12.5f, 32},  {25, 64},     {50, 128},     {100, 256},     {200, 512},     {400, 1024},     {800, 2048},
    {1600, 4096}, {3200, 8192}, {6400, 16384}, {12800, 32768}, {25600, 65536}, {90000, 196608},
};

struct SpecLen {
    int lines;
    int samples;
};
constexpr SpecLen lengths[] = {
    {25, 64},     {50, 128},    {100, 256},    {200, 512},     {400, 1024},    {800, 2048},
    {1600, 4096}, {3200, 8192}, {6400, 16384}, {12800, 32768}, {25600, 65536},
};

template <class T>
void Store(T value, T* target) {
    if (target) *target = value;
}

bool GetRate(const Rate* row, float* band, int* rate) {
    if (row == std::end(rates)) return false;
    Store(row->band, band);
    Store(row->rate, rate);
    return true;
}

bool GetSpecLen(int SpecLen::*key, int value, int* lines, int* samples) {
    const auto* row = std::ranges::lower_bound(lengths, value, {}, key);
    const bool found = row != std::end(lengths);
    if (!found) --row;
    Store(row->lines, lines);
    Store(row->samples, samples);
    return found;
}

/// The whole part, as far as an int goes; 0 for a NaN. A damaged definition may hold any number.
int ToInt(double value) {
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp<double>(value, INT_MIN, INT_MAX));
}

bool IsWhole(double value) {
    return std::fabs(value - std::round(value)) <= 1.0 / Limits::def.revolutionsMax;
}

}  // namespace

bool isFastFs(int rate) {
    return rate == fastFs;
}

bool GetFscAndBandByBand(const float* band, float* outBand, int* outRate) {
    if (!band) return false;
    const auto* row = std::ranges::find_if(rates, [&](const Rate& rate) { return *band <= rate.band; });
    return GetRate(std::min(row, std::end(rates) - 1), outBand, outRate);
}

int GetFscByBand(float band) {
    int rate = 0;
    GetFscAndBandByBand(&band, nullptr, &rate);
    return rate;
}

bool GetFscAndBandByFsc(const int* rate, float* outBand, int* outRate) {
    return rate && GetRate(std::ranges::find(rates, *rate, &Rate::rate), outBand, outRate);
}

int GetBandByFsc(int rate) {
    float band = 0;
    GetFscAndBandByFsc(&rate, &band, nullptr);
    return static_cast<int>(band);
}

bool CheckBandFsc(float band, int rate) {
    return band == 90000 ? isFastFs(rate) : rate * 100.0 == std::trunc(band * 256.0);
}

bool CanDecimate(int high, int low) {
    std::vector<int> factors;
    return GetDecimation(high, low, factors);
}

bool GetDecimation(int high, int low, std::vector<int>& factors) {
    if (high < 1 || low < 1 || high % low) return false;
    int ratio = high / low;
    for (const int factor : {3, 2}) {
        for (; ratio % factor == 0; ratio /= factor)
            factors.push_back(factor);
    }
    return ratio == 1;
}

bool CheckLinesSamples(int lines, int samples) {
    return int64_t{lines} * 256 == int64_t{samples} * 100;
}

int GetSpecMaxSamples() {
    return std::end(lengths)[-1].samples;
}

int GetSpecMaxLines() {
    return std::end(lengths)[-1].lines;
}

bool GetSpecLenByLines(int lines, int* outLines, int* outSamples) {
    return GetSpecLen(&SpecLen::lines, lines, outLines, outSamples);
}

bool GetSpecLenBySamples(int samples, int* outLines, int* outSamples) {
    return GetSpecLen(&SpecLen::samples, samples, outLines, outSamples);
}

int GetSpecInputBufLen(int lines) {
    int samples = 0;
    GetSpecLenByLines(lines, nullptr, &samples);
    return samples;
}

uint8_t GetResolutionIndexByRevs(uint32_t revolutions) {
    return static_cast<uint8_t>(revolutions < 8 ? 0 : std::bit_width(revolutions) - 3);
}

int GetApsSpeedLineByOrds(int lines, float order) {
    const double perOrder = lines / double{order};
    int count = 4096;
    while (count > 4 && !(perOrder >= count))
        count /= 2;
    return count;
}

int CalcApsLine(uint32_t revolutions, double order) {
    return ToInt(std::round(revolutions * order));
}

bool CheckRevolutionsByOrder(uint32_t revolutions, float order) {
    const double periods = revolutions * double{order};
    return std::round(periods) >= 4 && IsWhole(periods);
}

uint32_t GetRevolutionsByOrder(float order) {
    uint32_t revolutions = Limits::def.revolutionsMin;
    while (revolutions < Limits::def.revolutionsMax && !CheckRevolutionsByOrder(revolutions, order))
        ++revolutions;
    return revolutions;
}

std::vector<uint32_t> GetRevolutionsMenu(float order, const Limits& limits) {
    const uint32_t fewest = GetRevolutionsByOrder(order);
    std::vector<uint32_t> menu;
    if (IsPow2(fewest)) {
        for (uint64_t count = fewest; count <= limits.revolutionsMax; count *= 2)
            menu.push_back(static_cast<uint32_t>(count));
    } else {
        for (const uint32_t factor : {1, 2, 5, 10, 100}) {
            if (fewest * factor <= limits.revolutionsMax) menu.push_back(fewest * factor);
        }
    }
    return menu;
}

uint32_t GetTachoDecimCnt(float ratio, uint32_t n) {
    for (uint32_t i = 1; i < n; ++i) {
        if (IsWhole(i * double{ratio})) return i;
    }
    return 1;
}

double SpecWindow::GetSpecWindowCoef(SpecWindows type) {
    return type == SpecWindows::Hanning ? 1.5 : type == SpecWindows::FlatTop ? 3.7693699432470793 : 1;
}

double SpecWindow::GetExpWindowCoef(int n) {
    return std::exp(-2.995732273553991 / std::max(n, 1));
}

double SpecWindow::index2miliseconds(int index, double dt, int start) {
    return (index - start) * dt * 1000;
}

int SpecWindow::miliseconds2index(double ms, double dt, int start) {
    return ToInt(start + std::trunc(ms / (dt * 1000)));
}

}  // namespace kovra
