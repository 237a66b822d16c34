#include "wrapper/run/alarmspool.h"

#include "kovra/core/json.h"
#include "kovra/measure/extras.h"

namespace wrapper {

namespace Tags = kovra::Ex::Tags;

const Alarm* AlarmsPool::GetAlarm(unsigned id, const Json::Value& alarms) {
    if (const auto known = m_alarms.find(id); known != m_alarms.end()) return known->second;

    if (alarms.isArray()) {
        for (const Json::Value& element : alarms) {
            unsigned key = 0;
            if (!Json::FromJson(kovra::Ex::TakeValue(element, Tags::id), key)) continue;
            // Red is the lowest byte.
            const unsigned code = Json::AsColor(kovra::Ex::TakeValue(element, Tags::color), 0);
            const Alarm alarm = {static_cast<uint8_t>(code), static_cast<uint8_t>(code >> 8),
                                 static_cast<uint8_t>(code >> 16)};
            const Alarm*& shown = m_alarms[key];
            if (!shown || *shown != alarm) shown = &m_owned.emplace_back(alarm);
        }
    }
    return m_alarms.at(id);
}

void AlarmsPool::Clear() {
    m_alarms.clear();
    m_owned.clear();
}

}  // namespace wrapper
