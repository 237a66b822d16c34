#pragma once

#include <string>

#include "containers/list.h"
#include "containers/signal.h"
#include "kovra/core/filetime.h"

namespace engine {

/// The trend of one data cell: when its results were measured, and what they were. Meas::insertToTrend adds
/// the points.
struct History {
    containers::Signal<kovra::_FILETIME> m_times;            // oldest first
    containers::Signal<double> m_seconds;                    // m_times in s since m_ref
    containers::List<containers::Signal<float>> m_channels;  // FLT_MAX for a missing value
    containers::List<std::string> m_names;                   // names of the channels

    kovra::_FILETIME m_ref;
    kovra::_FILETIME m_min;     // from here the trend is shown
    kovra::_FILETIME m_max;     // up to here the trend is shown
    kovra::_FILETIME m_actual;  // the time under the cursor

    /// Makes empty channels, and forgets m_ref, the shown range and the cursor. The points' times stay.
    void initCnt(uint32_t count);

    void setRef(kovra::_FILETIME time);
    void setMinMax(kovra::_FILETIME min, kovra::_FILETIME max) {
        m_min = min;
        m_max = max;
    }
    void setActual(kovra::_FILETIME time) { m_actual = time; }

    bool isTrend() const { return m_channels.Len() > 0 && m_min < m_max; }

    /// Keeps so many points, the oldest ones. An empty trend gets as many, to take their memory at once.
    void reduceLen(uint32_t length);
};

}  // namespace engine
