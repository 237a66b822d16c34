#include "engine/inputmath.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <thread>

#include "base/lg.h"

namespace engine {

namespace {

constexpr double fullTurn = 2 * std::numbers::pi;
constexpr std::chrono::milliseconds nap{10};  // between two looks at whether the generator was stopped

}  // namespace

InputMath::InputMath(const Setup& setup, double frequency, double amplitude, double phase)
    : Input(setup.stream),
      m_engineSetup(setup),
      m_step(fullTurn * frequency / setup.stream.fsc),
      m_amplitude(amplitude),
      m_phase(phase) {}

bool InputMath::OnSetup() {
    const int packets = device::GetPacketCnt();
    m_param = {
        .fsc = m_setup.fsc,
        .chon = m_setup.chon,
        .icp = m_setup.icp,
        .order = {0, 1, 2, 3},
        .calAc = {1, 1, 1, 1},
        .calInt1 = 1,
        .calInt2 = 1,
        .frameLen = device::GetFrameLen(packets, device::GetAcUsedCnt(m_setup.chon)),
        .packets_in_frame = packets,
    };
    m_frame.Set(8 * packets);
    if (!m_codec.Set(&m_raw, &m_frame, m_param, m_engineSetup, false))
        return base::lg::FailedCall("codec.Set(&raw, &frame, m_param, setup, false)");
    m_next = std::chrono::steady_clock::now();
    return true;
}

bool InputMath::ReadStream(uint8_t* bytes, int count) {
    Generate();
    if (!m_codec.Code()) return base::lg::FailedCall("codec.Code()");
    std::copy_n(m_raw.Data(), count, bytes);
    if (m_setup.unpaced) return true;

    const std::chrono::duration<double> span(static_cast<double>(m_frame.ns) / m_setup.fsc);
    m_next += std::chrono::duration_cast<std::chrono::nanoseconds>(device::Scaled(span));
    while (m_run && std::chrono::steady_clock::now() < m_next)
        std::this_thread::sleep_until(std::min(m_next, std::chrono::steady_clock::now() + nap));
    return true;
}

void InputMath::Generate() {
    float* const signal = m_frame.ac[0].Data();
    uint8_t* const tacho = m_frame.rawTacho.Data();
    for (int i = 0; i < m_frame.ns; ++i) {
        const double value = m_amplitude * std::sin(m_phase);
        m_phase = std::fmod(m_phase + m_step, fullTurn);
        signal[i] = static_cast<float>(value);
        tacho[i] = m_last < 0 && value >= 0;
        m_last = value;
    }
}

}  // namespace engine
