#include "engine/trigger.h"

#include <cstring>

namespace engine {

bool Trigger::Init(bool freeRun, int pretrig, unsigned ns) {
    m_freeRun = freeRun;
    if (freeRun) pretrig = 0;  // may be left over from a time when a trigger was set
    m_delay = GetPretrigLen(-pretrig, ns);
    m_pretrig = GetPretrigLen(pretrig, ns);
    Reset();
    return true;
}

void Trigger::Reset() {
    m_triggered = m_freeRun;
    m_counting = false;
    m_counter = 0;
}

int Trigger::Skip(const uint8_t* marks, int count) {
    if (m_triggered) return 0;
    int skipped = 0;
    if (!m_counting) {
        const void* mark = std::memchr(marks, 1, count);
        if (!mark) return count;
        skipped = static_cast<int>(static_cast<const uint8_t*>(mark) - marks);
        if (m_delay == 0) {
            m_triggered = true;
            return skipped;
        }
        m_counting = true;
        m_counter = 0;
        ++skipped;
    }
    const unsigned left = m_delay * m_marks - m_counter;
    if (static_cast<unsigned>(count - skipped) <= left) {
        m_counter += count - skipped;
        return count;
    }
    m_triggered = true;
    return skipped + static_cast<int>(left);
}

unsigned Trigger::GetPretrigLen(int pretrig, unsigned ns) {
    return pretrig > 0 && ns > 0 ? std::min<uint64_t>(uint64_t{ns} * pretrig / 100, ns - 1) : 0;
}

}  // namespace engine
