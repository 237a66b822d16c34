#include "engine/pulses.h"

#include "mathm/clamp.h"

namespace engine {

LevelDetector::LevelDetector(float level) : m_rising(level >= 0), m_level(level), m_last(level) {}

LevelDetector::LevelDetector(float level, float hysteresis) : LevelDetector(level) {
    m_staysArmed = false;
    m_rearmLevel = m_rising ? level - hysteresis : level + hysteresis;
}

SpeedDetector::SpeedDetector(double fs, double slowest)
    : m_fs(fs), m_timeout(mathm::ToInt<int64_t>(fs / slowest + 0.5)) {}

bool SpeedDetector::Process(bool pulse) {
    State& state = m_state;
    ++state.samples;
    if (!pulse) {
        if (state.samples > m_timeout) {
            state.hasPulse = false;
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
            m_frequency = 0;
        }
        return false;
    }
    const double frequency = m_fs / state.samples;
    m_frequency = state.lastPeriod ? (frequency + state.last) / 2 : frequency;
    state = {.hasPulse = true, .last = frequency, .lastPeriod = state.samples};
    return true;
}

}  // namespace engine
