#pragma once

#include <json/value.h>
#include <memory>
#include <string>
#include <vector>

#include "kovra/measure/datacelltypeparam.h"
#include "kovra/measure/isosettings.h"
#include "wrapper/run/alarmspool.h"

// Which alarm a measured value means, by the limits that a project keeps for its data cells.
namespace wrapper {

/// The verdict on a value.
struct AlarmEx {
    const Alarm* alarm = nullptr;  // null for no alarm
    std::string range;             // the bounds of the zone, such as "> 2.3, < 4.5"
    char letter = ' ';             // names a zone of ISO 10816
    std::string obstacle;          // why the speed allows no judgement

    AlarmEx() = default;
    /// -DBL_MAX and DBL_MAX are no bounds.
    AlarmEx(const Alarm* alarm, double low, double high, char letter = ' ');
};

struct LimitsBorder {
    double value = 0;              // in the unit of the data cell
    const Alarm* alarm = nullptr;  // the alarm of the zone above the value
};

/// Judges the values of one data cell. Its alarms lie in the pool, which must outlive it.
class LimitsChecker {
public:
    virtual ~LimitsChecker() = default;

    /// Judges a value in the unit of the data cell. `speed` is the speed at which it was measured, in Hz; 0
    /// or undefined when that is not known.
    virtual AlarmEx Check(double value, double speed) const = 0;
    /// The limits as a graph can draw them. There are none when they depend on the speed.
    virtual std::vector<LimitsBorder> GetLimitsBorders() const = 0;

    /// The checker for the data cell `id`. Limits that make no sense judge nothing. `extras` are those of the
    /// project, null for none. `iso` is the machine to judge by, null for the one that the limits name. The
    /// running speed, in Hz, is that of values whose own is not known; 0 for none.
    static std::unique_ptr<LimitsChecker> CreateFromExtras(const Json::Value* extras, unsigned id,
                                                           const kovra::DataCellTypeParam& definition,
                                                           const kovra::IsoSettings* iso, AlarmsPool& pool,
                                                           double runningSpeed = 0);
};

}  // namespace wrapper
