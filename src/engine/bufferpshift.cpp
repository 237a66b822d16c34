#include "engine/bufferpshift.h"

#include <cfloat>
#include <cmath>
#include <numbers>

#include "base/exception.h"
#include "kovra/core/recalculate.h"
#include "mathm/clamp.h"
#include "mathm/phase.h"

namespace engine {

bool BufferPshift::Set(const Params& p) {
    const Revolutions& r = p.revolutions;
    if (!Check(r, true)) return false;
    m_params = p;
    SetRevolutions(r, 1, p.userSpeed > 0 ? mathm::ToInt<int>(r.fsc / p.userSpeed) : 0);
    m_orda.Set(r.L0, static_cast<float>(r.fsc), static_cast<float>(r.flp), r.anglesAgainstRotation);
    m_average.SetLen(r.series.avgs);
    return true;
}

int BufferPshift::Evaluate() {
    float amplitude1, phase1, amplitude2, phase2;
    CalculateAmplPhase(m_collectors[0], m_params.coef1, m_params.I1, amplitude1, phase1);
    CalculateAmplPhase(m_collectors[1], m_params.coef2, m_params.I2, amplitude2, phase2);
    result = m_average.Process(amplitude1, phase1, amplitude2, phase2);
    return static_cast<int>(m_average.GetCount());
}

void BufferPshift::CalculateAmplPhase(const BufferByTrigs& block, float coef, int integrations,
                                      float& amplitude, float& phase) {
    m_orda.Calculate(block.Samples(), block.Marks());
    const int line = m_params.revolutions.L0;
    if (line > m_orda.GetHighestLine()) throw base::ExceptionHighSpeed();

    const float real = m_orda.GetReal(line), imaginary = m_orda.GetImaginary(line);
    amplitude = std::hypot(real, imaginary) * coef;
    phase = mathm::Phase(real, imaginary);
    const auto omega = static_cast<float>(2 * std::numbers::pi * m_orda.GetRevFreq());
    kovra::IntegrateAps(amplitude, phase, omega, integrations, m_params.revolutions.anglesAgainstRotation);
}

void BufferPshift::SetUndefined() {
    result = {FLT_MAX, FLT_MAX, FLT_MAX};
}

}  // namespace engine
