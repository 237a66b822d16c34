#include "kovra/measure/kindparams.h"

#include <algorithm>
#include <cmath>

namespace kovra {

namespace {

constexpr double zoomEnd = 25600;  // Hz; a zoom that reaches above it is moved down

struct Zoom {
    double start;
    double center;
};

/// The band of a zoom, whose centre lies on a line.
Zoom GetZoom(double fmax, double center, int lines) {
    const double step = fmax / lines;
    if (!(step > 0) || std::isinf(step)) return {0, 0};
    const double half = step * (lines / 2 + lines % 2);
    double start = step * std::trunc(center / step + 0.5) - half;
    if (start + lines * step > zoomEnd) start = zoomEnd - 2 * half;
    if (!(start > 0)) start = 0;
    return {start, start + half};
}

}  // namespace

double SpecParam::GetRepairedCenterFreq() const {
    return GetRepairedCenterFreq(spec_trueZoom && !spec_fullSpec, spec_lowpass, spec_freqCenter, spec_lines);
}

double SpecParam::GetF1() const {
    return GetF1(spec_fullSpec, spec_trueZoom, spec_lowpass, spec_freqCenter, spec_lines);
}

double SpecParam::GetF2() const {
    return GetF2(spec_fullSpec, spec_trueZoom, spec_lowpass, spec_freqCenter, spec_lines);
}

double SpecParam::GetRepairedCenterFreq(bool zoom, double fmax, double center, int lines) {
    return zoom ? GetZoom(fmax, center, lines).center : 0;
}

double SpecParam::GetF1(bool fullSpec, bool zoom, double fmax, double center, int lines) {
    if (fullSpec) return -fmax;
    return zoom ? GetZoom(fmax, center, lines).start : 0;
}

double SpecParam::GetF2(bool fullSpec, bool zoom, double fmax, double center, int lines) {
    return fullSpec ? fmax : fmax + GetF1(fullSpec, zoom, fmax, center, lines);
}

}  // namespace kovra
