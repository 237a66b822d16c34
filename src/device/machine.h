#pragma once

#include <array>
#include <complex>
#include <cstdint>

#include "device/source.h"

namespace device {

/// The machine that the simulated board measures: a rotor in two bearings. A tacho sees it turn, and at each
/// bearing it shakes two accelerometers of 100 mV/g at right angles: channels 0 and 2 at the first one, 1 and
/// 3 at the second.
class Machine : public Source {
public:
    /// Accelerations are those at full speed. Where the speed doesn't wander and nothing but the unbalance
    /// shakes the machine, the vibration is a pure sine.
    struct Settings {
        bool running = true;    // when this changes, the machine runs up from standstill, or down to it
        double rampTime = 30;   // s that it takes to run up or down
        double speed = 25;      // Hz
        double wander = 0.002;  // part of the speed by which it goes up and down

        // The unbalance in a plane near each bearing, as the vibration in g RMS that it causes there; its
        // angle is in the direction of rotation. The other bearing feels some of it, too. Trial weights can
        // be added here.
        std::array<std::complex<double>, 2> unbalance = {std::complex(0.2, 0.1), std::complex(-0.05, 0.12)};
        double misalignment = 0.08;  // g RMS, at twice the speed
        double looseness = 0;        // g RMS, at 3 to 7 times the speed together
        double bearingFault = 0.5;   // g, peak: balls hit a damage in the first bearing, whose housing rings
        double noise = 0.01;         // g RMS, on each channel
    };

    explicit Machine(const Settings& settings);

    void Set(const Settings& settings, double now);  // all times are in seconds

    double Speed(double time) const override;
    void Begin(double now, int fs, int lead) override;
    std::array<Sample, 8> Next() override;

private:
    double Ramp(double time) const;  // 0 at standstill, 1 at full speed

    Settings m_settings;
    double m_switched = 0;  // when the machine was last started or stopped
    double m_ramp;          // what Ramp was at m_switched

    // What a channel gets at full speed, in mV, peak.
    struct Gain {
        std::array<std::complex<float>, 7> orders;  // at the speed, at twice the speed, and so on
        float ring;
    };
    std::array<Gain, 4> m_gains;
    float m_noise = 0;  // mV for each step of the random numbers

    double m_time = 0;  // when the next sample is taken
    int m_fs = 0;
    int m_lead = 0;
    double m_angle = 0;      // turns of the rotor since its mark
    double m_balls = 0;      // grows to 1 until the next ball hits the damage
    float m_ring = 0;        // the housing's swing
    float m_ringBefore = 0;  // m_ring one sample earlier
    uint64_t m_random = 1;
};

}  // namespace device
