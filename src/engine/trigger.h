#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace engine {

/// When a block begins: at a trigger mark, some samples before it, or some after it.
class Trigger {
public:
    /// `pretrig` is a percentage of the block's length ns, negative for a delay after the mark. In free run
    /// the block begins at once.
    bool Init(bool freeRun, int pretrig, unsigned ns);
    void Reset();

    /// Looks through the marks of the next samples. Answers how many samples pass until the trigger has come
    /// and its delay is over: `count` when that is later.
    int Skip(const uint8_t* marks, int count);
    bool Triggered(uint8_t mark) { return Skip(&mark, 1) == 0; }
    bool IsTriggered() const { return m_triggered; }

    unsigned GetPretrigLen() const { return m_pretrig; }  // samples to keep from before the mark
    static unsigned GetPretrigLen(int pretrig, unsigned ns);

    /// Where the block begins, counted from the mark: minus the pretrigger length, or the delay. After a
    /// delay it really begins one sample later.
    int GetTriggeredSample() const {
        return m_pretrig ? -static_cast<int>(m_pretrig) : static_cast<int>(m_delay);
    }

    /// Tells how many marks come for each sample of the block: the delay is counted in samples.
    void SetMarksPerSample(unsigned marks) { m_marks = marks; }

private:
    bool m_freeRun = true;
    unsigned m_delay = 0;
    unsigned m_pretrig = 0;
    unsigned m_marks = 1;  // marks for each sample of the delay

    bool m_triggered = true;
    bool m_counting = false;  // the mark came, the delay runs
    unsigned m_counter = 0;
};

/// Delays bytes by the length less one; a length below 1 counts as 1.
class TrigDelay {
public:
    void Init(int length) {
        m_bytes.assign(std::max(1, length), 0);
        m_position = 0;
    }
    void Reset() { Init(static_cast<int>(m_bytes.size())); }

    uint8_t Process(uint8_t byte) {
        m_bytes[m_position] = byte;
        if (++m_position == m_bytes.size()) m_position = 0;
        return m_bytes[m_position];
    }

private:
    std::vector<uint8_t> m_bytes = {0};
    size_t m_position = 0;
};

}  // namespace engine
