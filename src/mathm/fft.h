#pragma once

#include <span>

#include "mathm/neon.h"

namespace mathm {

/// The spectrum of a block as the analyses read it: each line is the RMS value of a sine there, line 0 the
/// mean.
class Fft {
public:
    /// Angles against the rotation turn the sign of all phases.
    bool Set(int n, bool anglesAgainstRotation);

    int Len() const { return m_fft.Len(); }

    /// n samples in; real and imaginary parts of the lines 0 .. n/2 out. Does nothing when either has another
    /// length.
    void Process(std::span<const float> in, std::span<float> out) const;

private:
    neon::Fft m_fft;
    bool m_againstRotation = false;
};

}  // namespace mathm
