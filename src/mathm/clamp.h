#pragma once

#include <cmath>
#include <limits>

namespace mathm {

/// A number as an integer: towards zero, bounded by the type, and 0 for what is no number. A plain conversion
/// promises nothing when the type can't hold the number.
template <class Int>
Int ToInt(double value) {
    constexpr Int least = std::numeric_limits<Int>::min();
    constexpr Int greatest = std::numeric_limits<Int>::max();
    if (std::isnan(value)) return 0;
    if (value <= static_cast<double>(least)) return least;
    if (value >= static_cast<double>(greatest)) return greatest;
    return static_cast<Int>(value);
}

}  // namespace mathm
