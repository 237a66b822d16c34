#include "device/machine.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace device {
namespace {

using std::numbers::pi;
using std::numbers::sqrt2;
using Complex = std::complex<double>;

constexpr double sensitivity = 100;  // mV/g
constexpr double wanderPeriod = 7;   // s

constexpr double ballsPerTurn = 3.57;   // balls that pass a point of the outer ring in one turn
constexpr double ringFrequency = 3000;  // Hz, at which the housing rings
constexpr double ringDecay = 0.002;     // s

/// How strongly a bearing shakes for an unbalance in each plane.
const Complex influence[2][2] = {{1, std::polar(0.35, -0.4)}, {std::polar(0.3, -0.5), 1}};
constexpr float ringAt[2] = {1, 0.15};  // how strongly each bearing rings for a hit

/// Rotates by an angle in turns.
Complex Turn(double angle) {
    return std::polar(1.0, 2 * pi * angle);
}

}  // namespace

Machine::Machine(const Settings& settings) : m_settings(settings), m_ramp(settings.running ? 1 : 0) {
    Set(settings, 0);
}

void Machine::Set(const Settings& settings, double now) {
    if (settings.running != m_settings.running) {
        m_ramp = Ramp(now);
        m_switched = now;
    }
    m_settings = settings;

    for (int i = 0; i < 4; ++i) {
        const int bearing = i % 2;
        const Complex place = i < 2 ? 1 : Turn(-0.25);  // channels 2 and 3 see the rotor a quarter turn later
        const Complex shake =
            influence[bearing][0] * settings.unbalance[0] + influence[bearing][1] * settings.unbalance[1];
        std::array<Complex, 7> orders = {shake, settings.misalignment};
        std::fill(orders.begin() + 2, orders.end(), settings.looseness / std::sqrt(5));
        Complex turned = sqrt2 * sensitivity;
        for (size_t order = 0; order < orders.size(); ++order)
            m_gains[i].orders[order] = std::complex<float>(orders[order] * (turned *= place));
        m_gains[i].ring = static_cast<float>(ringAt[bearing] * settings.bearingFault * sensitivity);
    }
    m_noise = settings.noise * sensitivity * std::sqrt(3.0) / 32768;
}

double Machine::Ramp(double time) const {
    const double part = (time - m_switched) / m_settings.rampTime;
    return std::clamp(m_ramp + (m_settings.running ? part : -part), 0.0, 1.0);
}

double Machine::Speed(double time) const {
    return m_settings.speed * Ramp(time) * (1 + m_settings.wander * std::sin(2 * pi * time / wanderPeriod));
}

void Machine::Begin(double now, int fs, int lead) {
    m_time = now;
    m_fs = fs;
    m_lead = lead;
}

std::array<Machine::Sample, 8> Machine::Next() {
    // Over eight samples the speed stays the same.
    const double speed = Speed(m_time);
    const double step = speed / m_fs;
    const float force = std::pow(speed / m_settings.speed, 2);
    const double damping = std::exp(-1 / (ringDecay * m_fs));
    const double ringStep = 2 * pi * ringFrequency / m_fs;
    const float ring1 = 2 * damping * std::cos(ringStep);
    const float ring2 = damping * damping;
    const float hit = std::sin(ringStep) * force;

    const std::complex<float> turn(Turn(step));
    std::complex<float> rotor(Turn(m_angle - m_lead * step));

    std::array<Sample, 8> samples;
    for (Sample& sample : samples) {
        sample.mark = m_angle >= 1;
        if (sample.mark) m_angle -= 1;
        m_angle += step;

        m_random ^= m_random << 13;
        m_random ^= m_random >> 7;
        m_random ^= m_random << 17;

        m_balls += step * ballsPerTurn;
        const bool isHit = m_balls >= 1;
        if (isHit) m_balls -= 1 + (m_random & 0xFF) / 25600.0;  // balls slip a little
        const float ring = ring1 * m_ring - ring2 * m_ringBefore + (isHit ? hit : 0);
        m_ringBefore = m_ring;
        m_ring = ring;

        std::array<std::complex<float>, 7> powers = {rotor};
        for (size_t order = 1; order < powers.size(); ++order)
            powers[order] = powers[order - 1] * rotor;
        for (int i = 0; i < 4; ++i) {
            const Gain& gain = m_gains[i];
            const auto noise = static_cast<int16_t>(m_random >> 16 * i);
            float shake = 0;
            for (size_t order = 0; order < powers.size(); ++order)
                shake += gain.orders[order].real() * powers[order].real() -
                         gain.orders[order].imag() * powers[order].imag();
            sample.channels[i] = force * shake + gain.ring * ring + m_noise * noise;
        }
        rotor *= turn;
    }
    m_time += 8.0 / m_fs;
    return samples;
}

}  // namespace device
