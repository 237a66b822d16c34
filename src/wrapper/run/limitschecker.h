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

/// What a value is judged to be.
struct AlarmEx {
    const Alarm* alarm = nullptr;  // null for no alarm
    std::string range;             // the bounds of the zone, such as "> 2.3, < 4.5"
    char letter = ' ';             // of a zone of ISO 10816
    std::string obstacle;          // why the speed allows no judgement

    AlarmEx() = default;
    /// -DBL_MAX and DBL_MAX are no bounds.
    AlarmEx(const Alarm* alarm, double low, double high, char letter = ' ');
};

struct LimitsBorder {
    double value = 0;              // in the unit of the data cell
    const Alarm* alarm = nullptr;  // of the zone above
};

/// Judges the values of one data cell. Its alarms lie in the pool, which must outlive it.
class LimitsChecker {
public:
    virtual ~LimitsChecker() = default;

    /// The value in the unit of the data cell, and the speed at which it was measured, in Hz; 0 or undefined
    /// when that is not known.
    virtual AlarmEx Check(double value, double speed) const = 0;
    /// None for limits that depend on the speed.
    virtual std::vector<LimitsBorder> GetLimitsBorders() const = 0;

    /// Limits that make no sense are no limits. `extras`, those of the project, may be null, and so may
    /// `iso`, the machine to judge by when it is not the one that the limits name. The running speed, in Hz,
    /// stands in for that of values whose own is not known; 0 for none.
    static std::unique_ptr<LimitsChecker> CreateFromExtras(const Json::Value* extras, unsigned id,
                                                           const kovra::DataCellTypeParam& definition,
                                                           const kovra::IsoSettings* iso, AlarmsPool& pool,
                                                           double runningSpeed = 0);
};

}  // namespace wrapper
