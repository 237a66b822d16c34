#pragma once

#include <algorithm>
#include <cmath>

namespace mathm {

/// A coordinate as a pixel. A wild one stays far outside any screen.
template <class T>
int ToPixel(T y) {
    constexpr T far = 100'000;
    if (!(y > -far)) return static_cast<int>(-far);
    return static_cast<int>(std::min(y, far) + T(0.5));
}

/// From values to coordinates on a linear axis: y = b + a * x.
template <class T>
struct TransformationLin {
    T a = 0;
    T b = 0;

    /// Maps x1 to y1 and x2 to y2. Two equal values give the slope 0.
    static TransformationLin Through(T x1, T y1, T x2, T y2) {
        const T a = x1 == x2 ? T(0) : (y2 - y1) / (x2 - x1);
        return {a, y1 - a * x1};
    }

    T GetY(T x) const { return b + a * x; }
    int GetYi(T x) const { return ToPixel(GetY(x)); }
    T GetX(T y) const { return a == 0 ? T(0) : (y - b) / a; }
};

/// From values to coordinates on a logarithmic axis: y = b + a * 20 log10(x / ref). What has no logarithm
/// lies at the far low end.
template <class T>
struct TransformationLogLin {
    T a = 0;
    T b = 0;
    T ref = 1;

    static TransformationLogLin Through(T x1, T y1, T x2, T y2) {
        TransformationLogLin result{0, y1, x1};
        if (x1 > 0 && x2 > 0 && x1 != x2) result.a = (y2 - y1) / (20 * std::log10(x2 / x1));
        return result;
    }

    T GetY(T x) const {
        if (!(x > 0 && ref > 0)) return a == 0 ? b : std::copysign(T(100'000), -a);
        return b + a * 20 * std::log10(x / ref);
    }
    int GetYi(T x) const { return ToPixel(GetY(x)); }
    T GetX(T y) const { return a == 0 ? ref : ref * std::pow(T(10), (y - b) / (20 * a)); }
};

}  // namespace mathm
