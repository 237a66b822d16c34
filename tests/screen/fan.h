#pragma once

#include "device/machine.h"
#include "device/simboard.h"

/// The machine to be balanced, in memory that the test shares with the program.
struct Fan {
    std::array<std::complex<double>, 2> unbalance = {std::complex(0.2, 0.1), std::complex(-0.05, 0.12)};
    bool sensorMoved = false;  // the first sensor is at the second bearing
    bool tachoMoved = false;   // the tacho doesn't see the mark, so a run doesn't end by itself
    bool switchedOff = false;  // the machine is off, and slows down

    // Faults of sensor, board and battery, which only balancer.cpp's Board obeys.
    bool sensorBroken = false;
    bool unplugged = false;
    bool batteryEmpty = false;
};

class Running : public device::Source {
public:
    explicit Running(const Fan& fan) : m_fan(fan) {}

    double Speed(double now) const override { return m_machine.Speed(now); }
    void Begin(double now, int fs, int lead) override {
        m_machine.Set({.unbalance = m_fan.unbalance}, now);
        m_machine.Begin(now, fs, lead);
        m_time = now;
        m_step = 8. / fs;
    }
    std::array<Sample, 8> Next() override {
        m_time += m_step;
        if (m_fan.switchedOff)
            m_machine.Set({.running = false, .rampTime = 100, .unbalance = m_fan.unbalance}, m_time);
        std::array<Sample, 8> samples = m_machine.Next();
        for (Sample& sample : samples) {
            if (m_fan.sensorMoved) sample.channels[0] = sample.channels[1];
            if (m_fan.tachoMoved) sample.mark = false;
        }
        return samples;
    }

private:
    const Fan& m_fan;
    device::Machine m_machine{{}};
    double m_time = 0;
    double m_step = 0;
};

/// For the program's process: the board measures this fan, in a world that runs five times as fast.
inline void Turn(const Fan& fan) {
    device::timeScale = 0.2;
    dynamic_cast<device::SimBoard&>(*device::bridge).Play(std::make_unique<Running>(fan));
}
