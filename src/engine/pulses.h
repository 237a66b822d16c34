#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// What the decoder finds in a signal, sample by sample: crossings of a level, and the speed of tacho pulses.
namespace engine {

/// Finds where a signal rises through a level that is 0 or above, or falls through a level below 0.
class LevelDetector {
public:
    LevelDetector() = default;
    explicit LevelDetector(float level);  // each crossing counts

    /// After a crossing the signal first has to go back by the hysteresis.
    LevelDetector(float level, float hysteresis);

    bool Process(float sample) {
        const bool isPulse = m_armed && (m_rising ? sample >= m_level && m_level > m_last
                                                  : sample <= m_level && m_level < m_last);
        if (!m_armed)
            m_armed = m_rising ? sample < m_rearmLevel : sample > m_rearmLevel;
        else if (isPulse)
            m_armed = m_staysArmed;
        m_last = sample;
        return isPulse;
    }

private:
    bool m_rising = true;
    bool m_armed = true;
    bool m_staysArmed = true;
    float m_level = 0;
    float m_rearmLevel = 0;
    float m_last = 0;
};

/// Measures the frequency of pulses, and sorts out those that come much too early.
class SpeedDetector {
public:
    SpeedDetector() = default;

    /// Pulses slower than `slowest`, in Hz, count as a standstill. Several marks on a shaft never sit quite
    /// evenly: only all pulses of a turn together tell its speed.
    SpeedDetector(double fs, double slowest, double pulsesPerTurn);

    /// To be called for each sample. Answers whether it has a pulse that counts.
    bool Process(bool pulse);

    double Frequency() const { return m_frequency; }  // Hz, 0 while there is none
    bool IsKnown() const { return m_isKnown; }        // a speed was measured, or waited for long enough

private:
    static constexpr int glitchRatio = 8;   // a pulse after less than 1/8 of the last period does not count
    static constexpr int glitchesMax = 10;  // after so many early pulses the speed is measured anew

    double Measure(int64_t period);

    /// The last periods, in samples: as many as there is room for.
    struct Periods {
        std::vector<int64_t> lengths;
        size_t count = 0;
        size_t next = 0;
        int64_t sum = 0;

        void Add(int64_t length);
        void Clear() { count = next = sum = 0; }
    };

    double m_fs = 1;
    int64_t m_timeout = 0;  // samples
    bool m_isKnown = false;

    struct State {
        bool hasPulse = false;
        int64_t samples = 0;     // since the last pulse
        int64_t lastPeriod = 0;  // samples
        int64_t glitchAt = 0;    // what `samples` was at the last pulse that came too early
        int glitches = 0;        // since the last pulse
    };
    State m_state;
    Periods m_turn;  // the periods of one turn; not used with one pulse a turn
    double m_frequency = 0;
};

}  // namespace engine
