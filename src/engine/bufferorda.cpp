#include "engine/bufferorda.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <numbers>

#include "base/exception.h"
#include "kovra/core/recalculate.h"

namespace engine {

bool BufferOrda::Set(const Params& p) {
    const Revolutions& r = p.revolutions;
    if (!Check(r, false)) return false;
    m_params = p;
    SetRevolutions(r, 2, 0);  // a half order takes two turns: every block begins with the same one of the two
    m_orda.Set(r.L0, static_cast<float>(r.fsc), static_cast<float>(r.flp), r.anglesAgainstRotation);

    // Phases may lie about 3 degrees off their mean.
    const auto threshold = static_cast<float>(std::cos(3 * std::numbers::pi / 180));
    m_average.Set(r.series.avgs, amplitudes.size(), p.averaging != kovra::SpecAveragingTypes::Linear,
                  threshold);
    return true;
}

int BufferOrda::Evaluate() {
    m_orda.Calculate(m_collectors[0].Samples(), m_collectors[0].Marks());
    const int L0 = m_params.revolutions.L0;
    for (int k = 0; k < static_cast<int>(real.size()); ++k) {
        const int line = k == 0 ? L0 / 2 : k * L0;
        real[k] = imaginary[k] = FLT_MAX;
        if (line > m_orda.GetHighestLine()) continue;
        // It is chance which of the two turns of a half order the blocks begin with. Of the two phases that
        // this allows, the one from 0 to 180 degrees is taken.
        const bool turn = k == 0 && m_orda.GetImaginary(line) < 0;
        const float coef = turn ? -m_params.coef : m_params.coef;
        real[k] = m_orda.GetReal(line) * coef;
        imaginary[k] = m_orda.GetImaginary(line) * coef;
    }
    if (real[1] == FLT_MAX) throw base::ExceptionHighSpeed();

    slowest = m_average.IsAtStart() ? m_orda.GetRevFreq() : std::min(slowest, m_orda.GetRevFreq());
    m_average.Process(real.data(), imaginary.data(), amplitudes.data(), phases.data());
    if (m_params.I != 0) Integrate();
    return static_cast<int>(m_average.GetCount());
}

void BufferOrda::Integrate() {
    for (size_t k = 0; k < real.size(); ++k) {
        const double order = k == 0 ? 0.5 : static_cast<double>(k);
        const auto omega = static_cast<float>(2 * std::numbers::pi * order * m_orda.GetRevFreq());
        kovra::IntegrateAps(amplitudes[k], phases[k], omega, m_params.I,
                            m_params.revolutions.anglesAgainstRotation);
        real[k] = imaginary[k] = FLT_MAX;
        if (amplitudes[k] == FLT_MAX || phases[k] == FLT_MAX) continue;
        const std::complex<float> vector = kovra::ap_2_complex(amplitudes[k], phases[k]);
        real[k] = vector.real();
        imaginary[k] = vector.imag();
    }
}

void BufferOrda::SetUndefined() {
    for (Orders* result : {&amplitudes, &phases, &real, &imaginary})
        result->fill(FLT_MAX);
}

}  // namespace engine
