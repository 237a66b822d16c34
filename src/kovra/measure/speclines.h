#pragma once

#include <vector>

#include "kovra/core/fields.h"
#include "kovra/measure/enums.h"

// The sampling rates, frequency bands and line counts that belong together, and the revolutions that order
// analysis works on. Bands and rates are in Hz. Pointers for results may be null.
namespace kovra {

struct Limits;

// The higher two of the inputs' three rates, Hz.
inline constexpr int usualFs = 65536;
inline constexpr int fastFs = 196608;

bool isFastFs(int rate);

/// The smallest band that holds the given one, or the largest of all, and its rate.
bool GetFscAndBandByBand(const float* band, float* outBand, int* outRate);
int GetFscByBand(float band);

/// The band of a rate; false for a rate that is not in the table.
bool GetFscAndBandByFsc(const int* rate, float* outBand, int* outRate);
int GetBandByFsc(int rate);  // 0 for a rate that is not in the table

bool CheckBandFsc(float band, int rate);

/// Whether one rate comes from another by steps of 3 and 2, and by which.
bool CanDecimate(int high, int low);
bool GetDecimation(int high, int low, std::vector<int>& factors);

bool CheckLinesSamples(int lines, int samples);
int GetSpecMaxSamples();
int GetSpecMaxLines();

/// The smallest spectrum that holds the given lines or samples; the largest and false when none does.
bool GetSpecLenByLines(int lines, int* outLines, int* outSamples);
bool GetSpecLenBySamples(int samples, int* outLines, int* outSamples);
int GetSpecInputBufLen(int lines);

constexpr bool IsPow2(uint32_t value) {
    return (value & (value - 1)) == 0;
}

/// The revolutions that older programs kept as an index.
constexpr uint32_t GetApsSpeedLineByIndex(uint8_t index) {
    return index < 32 ? 4u << index : 0;
}
uint8_t GetResolutionIndexByRevs(uint32_t revolutions);

/// How many lines one order takes in a spectrum of `lines` up to `order`: a power of two, 4 to 4096.
int GetApsSpeedLineByOrds(int lines, float order);

/// The line of an order in the spectrum of so many revolutions.
int CalcApsLine(uint32_t revolutions, double order);

// An order can only be analysed over revolutions in which it completes whole periods, at least four.
bool CheckRevolutionsByOrder(uint32_t revolutions, float order);
uint32_t GetRevolutionsByOrder(float order);  // the fewest revolutions
std::vector<uint32_t> GetRevolutionsMenu(float order, const Limits& limits);

/// The fewest tacho pulses, below n, that make a whole number when multiplied by `ratio`; 1 when none do.
uint32_t GetTachoDecimCnt(float ratio, uint32_t n);

/// Which orders a result lists.
struct OrdersParam : Record<OrdersParam> {
    static const OrdersParam def;

    bool half = false;  // the order 1/2 too
    uint8_t highest = 10;

    auto Fields() { return std::tie(half, highest); }
};
inline constexpr OrdersParam OrdersParam::def{};

/// What the samples of a spectrum are weighted with.
struct SpecWindow : Record<SpecWindow> {
    static const SpecWindow def;

    SpecWindows type = SpecWindows::Hanning;
    uint32_t reserved = 0;
    float shift = 0;     // ms; of transient and exponential windows
    float length = 100;  // ms; of transient and exponential windows

    auto Fields() { return std::tie(type, reserved, shift, length); }
    bool operator==(const SpecWindow& other) const {
        return type == other.type && shift == other.shift && length == other.length;
    }

    const float* GetShiftMsAddr() const { return HasLength() ? &shift : nullptr; }
    const float* GetLenMsAddr() const { return HasLength() ? &length : nullptr; }
    float* GetShiftMsAddr() { return HasLength() ? &shift : nullptr; }
    float* GetLenMsAddr() { return HasLength() ? &length : nullptr; }

    double GetSpecWindowCoef() const { return GetSpecWindowCoef(type); }
    static double GetSpecWindowCoef(SpecWindows type);

    /// The factor from sample to sample by which an exponential window decays to 0.05 after n.
    static double GetExpWindowCoef(int n);

    static double index2miliseconds(int index, double dt, int start);  // dt in s
    static int miliseconds2index(double ms, double dt, int start);

private:
    bool HasLength() const { return type == SpecWindows::Transient || type == SpecWindows::Exponential; }
};
inline constexpr SpecWindow SpecWindow::def{};

}  // namespace kovra
