#pragma once

#include <vector>

#include "kovra/measure/speclines.h"

namespace mathm {

/// The weights that a block is multiplied by before its spectrum is taken. Rectangular, Hanning and flat-top
/// windows have the mean 1, so that amplitudes need no correction.
class SpecWindow {
public:
    /// Transient and exponential windows begin at `param.shift` from the sample `trig`; `deltaT` is the time
    /// from sample to sample in seconds. False for a length below 1.
    bool Set(const kovra::SpecWindow& param, int length, int trig, double deltaT);
    bool IsEq(const kovra::SpecWindow& param, int length, int trig, double deltaT) const;

    bool SetAsHanning(int length);

    int Len() const { return static_cast<int>(m_coefs.size()); }
    const std::vector<float>& Coefs() const { return m_coefs; }

    /// False, and nothing done, when the block has another length than the window.
    bool Process(const float* in, float* out, size_t length) const;

private:
    kovra::SpecWindow m_param;
    int m_trig = 0;
    double m_deltaT = 0;
    std::vector<float> m_coefs;
};

}  // namespace mathm
