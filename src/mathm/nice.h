#pragma once

/// Readable ends and steps of axes: a few mantissas times powers of ten.
namespace mathm::nice {

inline constexpr double _NICE_VALUES[] = {1, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10};

/// The nearest such value that is not below `value`, or not above it. A value that no mantissa fits stays as
/// it is. A negative value goes towards zero with getupper, and away from it with getlower.
double getupper(double value);
double getlower(double value);

/// The same with mantissas of one's own, in rising order; the ones above without any.
double getupper(double value, const double* mantissas, int count);
double getlower(double value, const double* mantissas, int count);

double getupperdb(double value);     // the next multiple of 20 above
double getupperphase(double value);  // a range of phases, in degrees

}  // namespace mathm::nice
