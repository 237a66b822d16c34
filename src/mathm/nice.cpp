#include "mathm/nice.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>

namespace mathm::nice {
namespace {

using Mantissas = std::span<const double>;

// 0.3 / 0.1 is a little less than 3.
constexpr double tolerance = 1e-9;

/// The first entry that is not below the value's mantissa, for a value above 0.
double Up(double value, Mantissas list) {
    const double decade = std::pow(10, std::floor(std::log10(value)));
    for (const double mantissa : list)
        if (value / decade <= mantissa * (1 + tolerance)) return decade * mantissa;
    return value;
}

double Down(double value, Mantissas list) {
    const double decade = std::pow(10, std::floor(std::log10(value)));
    for (size_t i = list.size(); i > 0; --i)
        if (value / decade >= list[i - 1] * (1 - tolerance)) return decade * list[i - 1];
    return value;
}

Mantissas Choose(const double* mantissas, int count) {
    return mantissas && count != 0 ? Mantissas(mantissas, std::max(count, 0)) : Mantissas(_NICE_VALUES);
}

}  // namespace

double getupper(double value) {
    return getupper(value, nullptr, 0);
}

double getlower(double value) {
    return getlower(value, nullptr, 0);
}

double getupper(double value, const double* mantissas, int count) {
    const Mantissas list = Choose(mantissas, count);
    return value > 0 ? Up(value, list) : value < 0 ? -Down(-value, list) : value;
}

double getlower(double value, const double* mantissas, int count) {
    const Mantissas list = Choose(mantissas, count);
    return value > 0 ? Down(value, list) : value < 0 ? -Up(-value, list) : value;
}

double getupperdb(double value) {
    const double whole = std::trunc(value);
    return whole >= 0 ? (std::trunc(whole / 20) + 1) * 20 : std::trunc((whole + 1) / 20) * 20;
}

double getupperphase(double value) {
    constexpr double ranges[] = {1, 2, 5, 10, 15, 30, 45, 60, 90, 120, 180, 360};
    const double* range = std::ranges::lower_bound(ranges, value);
    return range == std::end(ranges) ? value : *range;
}

}  // namespace mathm::nice
