#pragma once

#include <cstdint>
#include <deque>
#include <json/value.h>
#include <map>

#include "graphic/color.h"

namespace wrapper {

/// The colour of an alarm.
using Alarm = graphic::Color;

/// The alarm colours that the cells of one place share. An alarm stays where it is until the pool is cleared.
class AlarmsPool {
public:
    AlarmsPool() = default;
    AlarmsPool(const AlarmsPool&) = delete;
    AlarmsPool& operator=(const AlarmsPool&) = delete;

    /// Finds an alarm of the project, whose list is `alarms`. Throws std::out_of_range when it isn't there.
    const Alarm* GetAlarm(unsigned id, const Json::Value& alarms);
    void Clear();

private:
    std::map<uint32_t, const Alarm*> m_alarms;  // by id, read from the list whenever one is missing here
    std::deque<Alarm> m_owned;  // also colours that a later list has replaced: checkers still point to them
};

}  // namespace wrapper
