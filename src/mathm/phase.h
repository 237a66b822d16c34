#pragma once

#include <cmath>

namespace mathm {

/// The angle of a vector in degrees, above -180 up to 180; 0 for a vector without length. It is good to the
/// last places of a float and has no branches, so a loop over all lines of a spectrum is vectorised.
inline float Phase(float real, float imaginary) {
    const float x = std::fabs(real), y = std::fabs(imaginary);
    const float longer = x > y ? x : y;
    const float slope = (x > y ? y : x) / (longer > 0 ? longer : 1);
    const float s = slope * slope;
    // The arc tangent for slopes up to 1.
    float angle = -0.261256836f;
    angle = angle * s + 1.36252335f;
    angle = angle * s - 3.37069656f;
    angle = angle * s + 5.65444339f;
    angle = angle * s - 8.02329427f;
    angle = angle * s + 11.4402264f;
    angle = angle * s - 19.0977219f;
    angle = angle * s + 57.2957728f;
    angle *= slope;
    angle = y > x ? 90 - angle : angle;
    angle = real < 0 ? 180 - angle : angle;
    return imaginary < 0 && angle < 180 ? -angle : angle;
}

}  // namespace mathm
