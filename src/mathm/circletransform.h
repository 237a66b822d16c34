#pragma once

#include <cmath>

namespace mathm {

/// From polar to screen coordinates. Angles are in radians and start at the top.
struct CircleTransform {
    double cx = 0;
    double cy = 0;
    bool clockwise = true;

    double X(double r, double a) const { return clockwise ? cx + r * std::sin(a) : cx - r * std::sin(a); }
    double Y(double r, double a) const { return cy - r * std::cos(a); }
};

}  // namespace mathm
