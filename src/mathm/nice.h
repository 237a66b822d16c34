#pragma once

/// Readable ends and steps of axes: a few mantissas times powers of ten.
namespace mathm::nice {

inline constexpr double _NICE_VALUES[] = {1, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10};

/// The nearest readable value: getupper's is not below `value`, getlower's not above it. A negative value
/// goes towards zero with getupper, and away from it with getlower.
double getupper(double value);
double getlower(double value);

/// With the caller's own mantissas, in rising order; without any, with those of _NICE_VALUES. When none of
/// them lies on the wanted side of the value's own mantissa, the value stays as it is.
double getupper(double value, const double* mantissas, int count);
double getlower(double value, const double* mantissas, int count);

double getupperdb(double value);     // the next multiple of 20 above the whole part of `value`
double getupperphase(double value);  // the next readable range of phases, in degrees

}  // namespace mathm::nice
