#pragma once

#include <array>

#include "engine/endpoint.h"

namespace engine {

/// The condition diagnosis of one measuring point: velocity and acceleration against their limits, and what
/// the spectrum of the velocity says about the cause. Any buffer may be null, but a velocity needs its
/// spectrum.
class EndpointVesko : public Endpoint {
public:
    // The spectrum has a line at every Hz.
    static constexpr int32_t SPEC_NS = 2048;
    static constexpr int32_t SPEC_FSC = 2048;  // Hz
    static constexpr float SPEC_DF = 1;        // Hz

    bool Set(const BufferWideband* velocity, const BufferWideband* acceleration, const BufferSpec* spectrum,
             const BufferOrda* orders, const BufferTemperature* temperature, Meas* data);
    void Reset() override;
    bool Process() override;
    void setVeskoDefaultSpeed(double speed) override { m_defaultSpeed = speed; }

private:
    /// The vibration at the running speed, as one block had it.
    struct Rotation {
        double amplitude, real, imaginary, speed;
    };

    void CheckStability();
    void Evaluate();
    void SplitEnergy(double speed);
    void Publish();

    const BufferWideband* m_velocity = nullptr;
    const BufferWideband* m_acceleration = nullptr;
    const BufferSpec* m_spectrum = nullptr;
    const BufferOrda* m_orders = nullptr;
    const BufferTemperature* m_temperature = nullptr;

    kovra::VeskoVal m_value;  // the next result, as far as it is known
    bool m_hasVelocity = false;
    bool m_hasAcceleration = false;
    double m_defaultSpeed = 0;  // Hz
    bool m_hasTacho = false;    // the tacho gave a speed in this run: from then on 0 is a standstill

    std::array<Rotation, 32> m_rotations;  // the latest ones
    size_t m_rotationCount = 0;            // how many there were in this run
    uint32_t m_unstable = 0;               // bits of the head's status; what was unstable once stays so

    // The errors of the acceleration, as bits of the head's status. They wait here, since the velocity can be
    // ready later and begins the status anew.
    uint32_t m_accelerationErrors = 0;
};

}  // namespace engine
