#pragma once

#include <functional>
#include <set>

#include "engine/buffer.h"

/// Plays a signal, trigger marks and tacho pulses to a buffer, frame by frame as the engine does.
class Feed {
public:
    static constexpr int FRAME = 100;

    std::function<double(int)> signal = [](int) { return 0.; };  // gets the number of the sample
    std::function<double(int)> signal2 = [](int) { return 0.; };
    std::function<bool(int)> pulse = [](int) { return false; };
    std::set<int> trigs;
    int now = 0;
    engine::Frame frame;

    Feed() {
        frame.Set(FRAME);
        m_signal.Set(m_samples[0], FRAME);
        m_signal2.Set(m_samples[1], FRAME);
        m_trig.Set(m_marks[0], FRAME);
        m_tacho.Set(m_marks[1], FRAME);
    }

    engine::Inputs One() { return {.signal = &m_signal, .trig = &m_trig, .tacho = &m_tacho}; }
    engine::Inputs Two() {
        return {.signal = &m_signal, .signal2 = &m_signal2, .trig = &m_trig, .tacho = &m_tacho, .ch2 = 1};
    }

    /// Does what the engine does with a buffer before its first frame.
    void Connect(engine::Buffer& buffer) {
        buffer.frame = &frame;
        buffer.Reset();
        buffer.Retrig();
    }

    void Step(engine::Buffer& buffer) {
        for (int i = 0; i < FRAME; ++i, ++now) {
            m_samples[0][i] = static_cast<float>(signal(now));
            m_samples[1][i] = static_cast<float>(signal2(now));
            m_marks[0][i] = trigs.contains(now);
            m_marks[1][i] = pulse(now);
        }
        frame.time = kovra::_FILETIME::FromTicks(frame.time.Ticks() + 1);
        buffer.Process();
    }

    /// Plays until there is a result; false when none came in so many frames.
    bool Next(engine::Buffer& buffer, int frames = 10000) {
        while (frames-- > 0) {
            Step(buffer);
            if (buffer.ready) return true;
        }
        return false;
    }

    /// Begins a series and plays it to its end.
    bool Complete(engine::Buffer& buffer) {
        buffer.Retrig();
        while (Next(buffer))
            if (buffer.complete) return true;
        return false;
    }

private:
    float m_samples[2][FRAME] = {};
    uint8_t m_marks[2][FRAME] = {};
    engine::StartPointSignal m_signal, m_signal2;
    engine::StartPointTrig m_trig, m_tacho;
};
