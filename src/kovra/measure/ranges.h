#pragma once

#include <algorithm>
#include <cfloat>
#include <utility>
#include <variant>
#include <vector>

#include "kovra/measure/choices.h"

// What a setting must be like, and the errors when it is not.
namespace pelta {

enum class Errors : int32_t {
    InvalidValue = 1,
    MustBeLess = 2,
    MustBeLessOrEq = 3,
    MustBeGreater = 4,
    MustBeGreaterOrEq = 5,
    MustBeNotEq = 6,
};

// The violated bound, by the way that it is shown.

struct ErrorDetailLimitInt {
    int32_t value;
};
struct ErrorDetailLimitDouble {
    double value;
};
struct ErrorDetailLimitFreq {
    double value;  // Hz
};
struct ErrorDetailLimitSpeed {
    double value;  // Hz
};
struct ErrorDetailLimitChannel {
    int32_t value;  // counts from 0
};

/// The number of another setting, which the comparison was made with.
struct ErrorDetailOtherParam {
    int32_t value;
};

using ErrorDetail =
    std::variant<std::monostate, ErrorDetailLimitInt, ErrorDetailLimitDouble, ErrorDetailLimitFreq,
                 ErrorDetailLimitSpeed, ErrorDetailLimitChannel, ErrorDetailOtherParam>;

struct Error {
    int32_t id;  // the setting's number in ids.h
    Errors code;
    ErrorDetail detail;
};

/// Errors in the order of the checks.
class ErrorList {
public:
    void add(Error error) { m_errors.push_back(error); }

    /// Adds an error unless `passed`, and answers `passed`.
    bool require(bool passed, int32_t id, Errors code, ErrorDetail detail = {}) {
        if (!passed) add({id, code, detail});
        return passed;
    }

    void clear() { m_errors.clear(); }
    bool empty() const { return m_errors.empty(); }
    size_t size() const { return m_errors.size(); }
    const Error& operator[](size_t index) const { return m_errors[index]; }
    auto begin() const { return m_errors.begin(); }
    auto end() const { return m_errors.end(); }

private:
    std::vector<Error> m_errors;
};

// The checkers. Check answers whether the value passes, and adds an error for the setting `id` when not.
// Ranges refuse a NaN.

/// Accepts the values of a table.
template <class T>
struct LimitsValues {
    menu::Table<T> values;

    bool Check(int32_t id, const T& value, ErrorList& list) const {
        return list.require(std::ranges::find(values, value) != values.end(), id, Errors::InvalidValue);
    }
};

template <class T, class Detail>
struct LimitsLowEqHighEq {
    T low;
    T high;

    bool Check(int32_t id, T value, ErrorList& list) const {
        return list.require(value >= low, id, Errors::MustBeGreaterOrEq, Detail{low}) &&
               list.require(value <= high, id, Errors::MustBeLessOrEq, Detail{high});
    }
};

template <class T, class Detail>
struct LimitsLowHigh {
    T low;
    T high;

    bool Check(int32_t id, T value, ErrorList& list) const {
        return list.require(value > low, id, Errors::MustBeGreater, Detail{low}) &&
               list.require(value < high, id, Errors::MustBeLess, Detail{high});
    }
};

template <class T, class Detail>
struct LimitsLowHighEq {
    T low;
    T high;

    bool Check(int32_t id, T value, ErrorList& list) const {
        return list.require(value > low, id, Errors::MustBeGreater, Detail{low}) &&
               list.require(value <= high, id, Errors::MustBeLessOrEq, Detail{high});
    }
};

template <class T, class Detail>
struct LimitsNoEq {
    T forbidden;

    bool Check(int32_t id, T value, ErrorList& list) const {
        return list.require(value != forbidden, id, Errors::MustBeNotEq, Detail{forbidden});
    }
};

/// A range, and one value besides with a meaning of its own, such as "not set".
template <class T, class Detail>
struct LimitsLowEqHighEqWithValue {
    LimitsLowEqHighEq<T, Detail> range;
    T accepted;

    bool Check(int32_t id, T value, ErrorList& list) const {
        return value == accepted || range.Check(id, value, list);
    }
};

/// What the instrument accepts for each setting. Frequencies and speeds are in Hz.
namespace limits {

// Sensors.

inline constexpr LimitsNoEq<float, ErrorDetailLimitDouble> sensitivity{0};
inline constexpr LimitsLowEqHighEqWithValue<float, ErrorDetailLimitDouble> angle{{-180, 360}, FLT_MAX};
inline constexpr LimitsLowHighEq<float, ErrorDetailLimitDouble> thlevel{0, 10};  // V
inline constexpr LimitsLowHigh<double, ErrorDetailLimitDouble> pulses{0, 1000000};
inline constexpr LimitsLowEqHighEq<double, ErrorDetailLimitSpeed> minSpeed{0.01, 100};

// Inputs, which count from 0.

inline constexpr LimitsLowEqHighEq<uint8_t, ErrorDetailLimitChannel> channelAc{0, 2};
inline constexpr LimitsLowEqHighEq<uint8_t, ErrorDetailLimitChannel> channelDc{0, 2};
inline constexpr LimitsLowEqHighEq<uint8_t, ErrorDetailLimitChannel> channelTacho{0, 0};

// Measurement definitions.

inline constexpr LimitsValues<kovra::DataType> type{menu::types};
inline constexpr LimitsValues<kovra::DetectTypes> detects{menu::detects};

// See WiderFrequencies for why these two are no constants.
inline constinit LimitsLowEqHighEq<float, ErrorDetailLimitFreq> fmin{0, 12800};
inline constinit LimitsLowEqHighEq<float, ErrorDetailLimitFreq> fmax{25, 90000};

inline constexpr LimitsLowEqHighEq<float, ErrorDetailLimitFreq> fminVel{1, 10};
inline constexpr LimitsLowEqHighEq<float, ErrorDetailLimitFreq> fminPreenv{5, 12800};
inline constexpr LimitsLowEqHighEq<float, ErrorDetailLimitFreq> fminDorn{0, 12800};
inline constexpr LimitsValues<float> fmaxSpec{menu::ranges};
inline constexpr LimitsValues<float> fmaxPostenv{menu::post_env_ranges};
inline constexpr LimitsValues<float> fdorn{menu::dorn_freqs};
inline constexpr LimitsLowEqHighEqWithValue<double, ErrorDetailLimitFreq> fpshift{{0.5, 2000}, 0};
inline constexpr LimitsValues<int32_t> ns{menu::ns};
inline constexpr LimitsValues<int32_t> lines{menu::lines};
inline constexpr LimitsLowEqHighEq<uint8_t, ErrorDetailLimitInt> overlap{0, 75};  // percent
inline constexpr LimitsValues<kovra::SpecWindows> specWindows{menu::specWindows};
inline constexpr LimitsValues<kovra::SpecAveragingTypes> specAvgTypes{menu::specAvgTypes};
inline constexpr LimitsValues<kovra::SpecAveragingTypesEx> specAvgTypesEx{menu::specAvgTypesEx};
inline constexpr LimitsValues<kovra::StatAveragingTypes> statAvgTypes{menu::statAvgTypes};
inline constexpr LimitsValues<uint32_t> statAvgTypesMask{menu::statAvgTypesMask};
inline constexpr LimitsValues<kovra::OrdersParam> ords{menu::orders};
inline constexpr LimitsValues<uint32_t> aps_revolutions{menu::aps_revolutions};
inline constexpr LimitsValues<kovra::UnitTypeIdEnum> unitEnv{
    {kovra::UnitTypeIdEnum::Acceleration, kovra::UnitTypeIdEnum::Voltage}};
inline constexpr LimitsValues<kovra::UnitTypeIdEnum> unitSpeed{{kovra::UnitTypeIdEnum::Frequency}};
inline constexpr LimitsLowHigh<float, ErrorDetailLimitDouble> greaterThanZero{0, FLT_MAX};

// Recordings; times in minutes.

inline constexpr LimitsValues<int32_t> fsc{menu::fsc};
inline constexpr LimitsLowEqHighEq<float, ErrorDetailLimitDouble> reclength{0, 1000000};
inline constexpr LimitsLowEqHighEq<float, ErrorDetailLimitDouble> recpretrig{0, 10};

// Triggers and run-up.

inline constexpr LimitsLowEqHighEq<int32_t, ErrorDetailLimitInt> pretrig{-100, 100};  // percent
inline constexpr LimitsLowHigh<float, ErrorDetailLimitSpeed> speedChange{0, 1000000};
inline constexpr LimitsLowHigh<float, ErrorDetailLimitDouble> timeChange{0, 1000000000};  // s

// The instrument.

inline constexpr LimitsValues<kovra::UnitIdEnum> speedIds{menu::speedIds};

}  // namespace limits

/// As long as it lives, definitions may have other frequency limits than a user may set. The ultrasound
/// measurement needs them.
class WiderFrequencies {
public:
    using Range = LimitsLowEqHighEq<float, ErrorDetailLimitFreq>;

    WiderFrequencies(Range fmin, Range fmax)
        : m_fmin(std::exchange(limits::fmin, fmin)), m_fmax(std::exchange(limits::fmax, fmax)) {}
    ~WiderFrequencies() {
        limits::fmin = m_fmin;
        limits::fmax = m_fmax;
    }
    WiderFrequencies(const WiderFrequencies&) = delete;
    WiderFrequencies& operator=(const WiderFrequencies&) = delete;

private:
    Range m_fmin;
    Range m_fmax;
};

}  // namespace pelta
