#pragma once

#include <span>

namespace mathm {

/// The low-pass filter that goes with a change of the sampling rate by 2 or 3, at the higher rate: passes up
/// to 0.4 of the lower rate, stops from its half on. Nothing for another factor. Its delay is 43 samples for
/// 2, and 64.5 for 3.
std::span<const float> GetFirTaps(int factor);

}  // namespace mathm
