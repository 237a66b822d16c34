#pragma once

#include <cfloat>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

// The convention for values that are not set, and the small enumerations that say what a number is.
namespace kovra {

/// The detector that an amplitude was taken with.
enum class ValueTypes : int32_t { Undefined = 0, ZeroPeak = 1, PeakPeak = 2, Rms = 3 };

/// The system of units that the user reads.
enum class ImperialMetric : int32_t { Metric = 0, Imperial = 1, Both = 2 };

/// The scaling of a graph's axis.
enum class AxeMetrics : int32_t { Linear = 0, Logarithmic = 1, Db = 2 };

/// The form in which a graph shows the result of an FFT; a number that only the PC software has names for.
enum class FftOutput : int32_t {};

/// Not set: the largest double, or the largest float where the value was kept as a float.
constexpr bool IsUndefinedValue(double value) {
    return value >= DBL_MAX || value == double{FLT_MAX};
}
/// False for a NaN, which IsUndefinedValue doesn't count as undefined either.
constexpr bool IsDefinedValue(double value) {
    return value < DBL_MAX && value != double{FLT_MAX};
}
constexpr double GetUndefinedValue() {
    return DBL_MAX;
}
template <std::floating_point T>
constexpr void SetUndefinedValue(T& value) {
    value = std::numeric_limits<T>::max();
}

/// The factor that turns a sine's amplitude taken with one detector into that of another; 1 where either is
/// not chosen.
constexpr double GetValueTypeCoef(ValueTypes from, ValueTypes to) {
    constexpr double table[3][3] = {
        {1, 2, 0.7071067811865475},
        {0.5, 1, 0.35355339059327373},
        {1.4142135623730951, 2.8284271247461903, 1},
    };
    const auto row = static_cast<uint32_t>(from) - 1;  // Undefined wraps round to the largest number
    const auto column = static_cast<uint32_t>(to) - 1;
    return row > 2 || column > 2 ? 1 : table[row][column];
}

/// Turns an angle by whole rotations to above -180 and up to 180 degrees. An angle that is not set stays so.
template <std::floating_point T>
T ValidatePhase(T degrees) {
    if (IsUndefinedValue(degrees) || (degrees > -180 && degrees <= 180)) return degrees;
    degrees = std::fmod(degrees, T{360});
    return degrees > 180 ? degrees - 360 : degrees <= -180 ? degrees + 360 : degrees;
}

}  // namespace kovra
