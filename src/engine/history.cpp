#include "engine/history.h"

#include "kovra/core/time.h"

namespace engine {

void History::initCnt(uint32_t count) {
    m_ref = m_min = m_max = m_actual = {};
    m_channels.resize(count);
    m_names.resize(count);
}

void History::setRef(kovra::_FILETIME time) {
    if (time == m_ref) return;
    m_ref = time;
    m_seconds.SetLen(m_times.Len());
    for (uint32_t i = 0; i < m_times.Len(); ++i)
        m_seconds.Element(i) = kovra::FiletimeToDouble(m_times.Element(i), m_ref);
}

void History::reduceLen(uint32_t length) {
    m_times.SetLen(length);
    m_seconds.SetLen(length);
    for (auto& channel : m_channels)
        channel.SetLen(length);
}

}  // namespace engine
