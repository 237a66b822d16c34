#include "engine/endpointvesko.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <numeric>
#include <span>

namespace engine {
namespace {

using Head = kovra::DataHead;

/// The energy of some lines of a spectrum. The Hanning window spreads each line over its neighbours,
/// so their sum is 1.5 times as great.
double Energy(std::span<const float> amplitudes) {
    constexpr float windowFactor = 1.5f;
    return std::inner_product(amplitudes.begin(), amplitudes.end(), amplitudes.begin(), 0.f) / windowFactor;
}

/// The energy of the peak at a frequency in Hz: of five lines, which are 1 Hz apart.
double EnergyAt(std::span<const float> amplitudes, double frequency) {
    if (frequency <= 0 || frequency > static_cast<double>(amplitudes.size()) + 2) return 0;
    const int centre = static_cast<int>(frequency + 0.5);
    const int first = std::max(centre - 2, 0);
    const int last = std::min(centre + 2, static_cast<int>(amplitudes.size()) - 1);
    return last < first ? 0 : Energy(amplitudes.subspan(first, last - first + 1));
}

}  // namespace

bool EndpointVesko::Set(const BufferWideband* velocity, const BufferWideband* acceleration,
                        const BufferSpec* spectrum, const BufferOrda* orders,
                        const BufferTemperature* temperature, Meas* data) {
    if (velocity && !spectrum) return NullPointer("bufSpec");
    if (!Bind(data, 1, 0)) return false;
    if (data->GetVeskoSize() != 1) return Failed("data->GetVeskoSize() == 1");
    m_velocity = velocity;
    m_acceleration = acceleration;
    m_spectrum = spectrum;
    m_orders = orders;
    m_temperature = temperature;
    Reset();
    return true;
}

void EndpointVesko::Reset() {
    Endpoint::Reset();
    m_data->GetHead().speed = 0;
    m_value = {};
    m_hasVelocity = m_hasAcceleration = m_hasTacho = false;
    m_data->m_veskos.at(0).signal = m_value;
    m_data->m_sampleSignals.at(0).signal.SetLen(0);
    m_rotationCount = 0;
    m_unstable = m_accelerationErrors = 0;
}

bool EndpointVesko::Process() {
    kovra::VeskoVal& out = m_data->m_veskos.at(0).signal;
    if (m_orders && m_orders->ready) CheckStability();
    if (m_temperature && m_temperature->ready) {
        if (m_temperature->valid && !m_temperature->sensorError)
            out.temperature = m_value.temperature = m_temperature->value;
        if (!m_velocity) {
            m_data->m_status = settling ? Meas::Settling : Meas::Done;
            m_data->m_refresh = true;
        }
    }
    if (m_acceleration && m_acceleration->ready) {
        m_value.acc = m_acceleration->Get(kovra::DetectTypes::Rms);
        m_accelerationErrors = (m_acceleration->params.icpError ? Head::ICP_ERROR[0] : 0) |
                               (m_acceleration->params.overload ? Head::OVERLOAD[0] : 0);
        m_hasAcceleration = true;
    }
    if (m_velocity && m_velocity->ready) {
        Evaluate();
        m_hasVelocity = true;
    }
    // After a trigger velocity and acceleration are ready one after the other, and each alone could make a
    // machine look sound.
    if (!m_hasVelocity || (m_acceleration && !m_hasAcceleration)) return true;
    m_hasVelocity = m_hasAcceleration = false;

    m_head.status |= m_accelerationErrors;
    vesko::calcPercent(m_value);
    out = m_value;
    for (double* value : {&out.acc, &out.vel, &out.unbalance, &out.misalignment, &out.looseness, &out.other})
        if (!std::isfinite(*value)) *value = FLT_MAX;
    Publish();
    Deliver();
    return true;
}

void EndpointVesko::CheckStability() {
    m_rotations[m_rotationCount++ % m_rotations.size()] = {m_orders->amplitudes[1], m_orders->real[1],
                                                           m_orders->imaginary[1],
                                                           static_cast<float>(m_orders->params.speed)};
    const std::span latest(m_rotations.data(), std::min(m_rotationCount, m_rotations.size()));
    if (latest.size() <= 2) return;

    const auto sum = [&](auto term) {
        double total = 0;
        for (const Rotation& rotation : latest)
            total += term(rotation);
        return total;
    };
    const auto isUnstable = [&](double Rotation::*value, double tolerance) {
        const double mean = sum([&](const Rotation& r) { return r.*value; }) / latest.size();
        const double deviation = sum([&](const Rotation& r) { return std::abs(mean - r.*value); });
        return deviation / latest.size() > tolerance * mean;
    };
    if (isUnstable(&Rotation::speed, 0.05)) m_unstable |= Head::UNSTABLE_SPEED;
    if (isUnstable(&Rotation::amplitude, 0.3)) m_unstable |= Head::UNSTABLE_AMPLITUDE;

    const double together = std::hypot(sum([](const Rotation& r) { return r.real; }),
                                       sum([](const Rotation& r) { return r.imaginary; }));
    if (together / sum([](const Rotation& r) { return r.amplitude; }) < 0.9)
        m_unstable |= Head::UNSTABLE_PHASE;
    Publish();
}

/// Hands the head over to the store, with what is known of the stability.
void EndpointVesko::Publish() {
    constexpr uint32_t all = Head::UNSTABLE_SPEED | Head::UNSTABLE_AMPLITUDE | Head::UNSTABLE_PHASE;
    m_head.status = (m_head.status & ~all) | m_unstable;
    m_data->GetHead() = m_head;
    m_data->m_refresh = true;
}

void EndpointVesko::Evaluate() {
    SetHeadParams(m_velocity->params, m_velocity->params2);
    SetSignal(0, m_spectrum->amplitudes.data(), m_spectrum->amplitudes.size());
    m_value.vel = m_velocity->Get(kovra::DetectTypes::Rms);

    m_hasTacho |= m_head.speed != 0;
    if (!m_hasTacho) m_head.speed = m_defaultSpeed;
    const kovra::VeskoParam& param = m_data->m_param.vesko;
    kovra::calcAlerts(m_value, 60 * m_head.speed, param.vesko_velLimitCoef, param.vesko_accLimitCoef);
    SplitEnergy(m_head.speed);
}

void EndpointVesko::SplitEnergy(double speed) {
    if (speed < 1) {
        m_head.status |= Head::LOSPEED;
        vesko::vesko(0, 0, 0, 0, m_value);
        return;
    }
    const std::span<const float> amplitudes = m_spectrum->amplitudes;
    double above = 0;
    for (int harmonic = 3; harmonic <= 7; ++harmonic)
        above += EnergyAt(amplitudes, harmonic * speed);
    vesko::vesko(EnergyAt(amplitudes, speed), EnergyAt(amplitudes, 2 * speed), above, Energy(amplitudes),
                 m_value);
}

}  // namespace engine
