#pragma once

#include <chrono>

#include "engine/codec.h"
#include "engine/input.h"

namespace engine {

/// A generator in place of the board: a sine on the first channel, with a tacho pulse wherever it rises
/// through zero, at the pace of the board.
class InputMath : public Input {
public:
    /// Frequency in Hz, amplitude in mV (peak), phase of the first sample in radians.
    InputMath(const Setup& setup, double frequency, double amplitude, double phase);
    ~InputMath() override { WaitForFinish(); }

protected:
    bool OnSetup() override;
    bool ReadStream(uint8_t* bytes, int count) override;
    bool WaitIfFul() const override { return true; }

private:
    void Generate();

    const Setup m_engineSetup;
    containers::Signal<uint8_t> m_raw;
    Frame m_frame;
    Codec m_codec;
    std::chrono::steady_clock::time_point m_next;  // when the next frame is due

    const double m_step;  // radians from sample to sample
    const double m_amplitude;
    double m_phase;  // radians at the next sample
    double m_last = -1;
};

}  // namespace engine
