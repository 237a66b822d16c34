#include "engine/pulses.h"

#include <algorithm>
#include <cmath>

#include "mathm/clamp.h"

namespace engine {

LevelDetector::LevelDetector(float level) : m_rising(level >= 0), m_level(level), m_last(level) {}

LevelDetector::LevelDetector(float level, float hysteresis) : LevelDetector(level) {
    m_staysArmed = false;
    m_rearmLevel = m_rising ? level - hysteresis : level + hysteresis;
}

SpeedDetector::SpeedDetector(double fs, double slowest, double pulsesPerTurn)
    : m_fs(fs), m_timeout(mathm::ToInt<int64_t>(fs / slowest + 0.5)) {
    constexpr double most = 1000000;
    if (pulsesPerTurn > 1) m_turn.lengths.resize(std::ceil(std::min(pulsesPerTurn, most)));
}

void SpeedDetector::Periods::Add(int64_t length) {
    if (count == lengths.size())
        sum -= lengths[next];
    else
        ++count;
    lengths[next] = length;
    sum += length;
    if (++next == lengths.size()) next = 0;
}

double SpeedDetector::Measure(int64_t period) {
    if (m_turn.lengths.empty()) {
        const double frequency = m_fs / period;
        const int64_t before = m_state.lastPeriod;
        return before ? (frequency + m_fs / before) / 2 : frequency;
    }
    m_turn.Add(period);
    return m_fs * m_turn.count / m_turn.sum;
}

bool SpeedDetector::Process(bool pulse) {
    State& state = m_state;
    ++state.samples;
    if (!pulse) {
        if (state.samples > m_timeout) {
            state.hasPulse = false;
            m_turn.Clear();
            m_frequency = 0;
            m_isKnown = true;
        }
        return false;
    }
    if (!state.hasPulse) {
        state.hasPulse = true;
        state.samples = state.glitchAt = 0;
        return false;
    }
    m_isKnown = true;
    if (glitchRatio * (state.samples - state.glitchAt) < state.lastPeriod) {
        state.glitchAt = state.samples;
        if (++state.glitches == glitchesMax) {
            state = {};
            m_turn.Clear();
            m_frequency = 0;
        }
        return false;
    }
    m_frequency = Measure(state.samples);
    state = {.hasPulse = true, .lastPeriod = state.samples};
    return true;
}

}  // namespace engine
