#include "mathm/fft.h"

#include <cfloat>
#include <numbers>

namespace mathm {

bool Fft::Set(int n, bool anglesAgainstRotation) {
    m_againstRotation = anglesAgainstRotation;
    return m_fft.Set(n);
}

void Fft::Process(std::span<const float> in, std::span<float> out) const {
    const auto n = static_cast<size_t>(Len());
    if (n == 0 || in.size() != n || out.size() != n + 2) return;
    m_fft.Process(in.data(), out.data());

    const auto scale = static_cast<float>(2 / (n * std::numbers::sqrt2));
    const float imaginary = m_againstRotation ? -scale : scale;
    const auto scaled = [](float value, float by) { return value < FLT_MAX ? value * by : value; };
    const float mean = out[0] * static_cast<float>(1. / n);
    for (size_t i = 0; i < n + 2; i += 2) {
        out[i] = scaled(out[i], scale);
        out[i + 1] = scaled(out[i + 1], imaginary);
    }
    out[0] = mean;
}

}  // namespace mathm
