#include "engine/trigger.h"

namespace engine {

bool Trigger::Init(bool freeRun, int pretrig, unsigned ns) {
    m_freeRun = freeRun;
    m_delay = pretrig < 0 && ns > 0 ? std::min<uint64_t>(uint64_t{ns} * -int64_t{pretrig} / 100, ns - 1) : 0;
    m_pretrig = freeRun ? 0 : GetPretrigLen(pretrig, ns);
    Reset();
    return true;
}

void Trigger::Reset() {
    m_triggered = m_freeRun;
    m_counting = false;
    m_counter = 0;
}

bool Trigger::Triggered(uint8_t mark) {
    if (m_triggered) return true;
    if (m_counting) return m_triggered = ++m_counter > m_delay;
    if (mark != 1) return false;
    m_counting = m_delay > 0;
    m_counter = 0;
    return m_triggered = !m_counting;
}

unsigned Trigger::GetPretrigLen(int pretrig, unsigned ns) {
    return pretrig > 0 && ns > 0 ? std::min<uint64_t>(uint64_t{ns} * pretrig / 100, ns - 1) : 0;
}

}  // namespace engine
