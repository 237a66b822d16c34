#include "wrapper/run/limitschecker.h"

#include <algorithm>
#include <array>
#include <cfloat>
#include <stdexcept>

#include "engine/vesko.h"
#include "kovra/core/json.h"
#include "kovra/core/recalculate.h"
#include "kovra/measure/extraslimits.h"
#include "kovra/measure/semaphorecalculator.h"
#include "mathm/clamp.h"
#include "text/strings.h"
#include "wrapper/run/measstatus.h"
#include "wrapper/texts/values.h"

namespace wrapper {

using kovra::Unit;
using kovra::Ex::TakeValue;
namespace Tags = kovra::Ex::Tags;

AlarmEx::AlarmEx(const Alarm* alarm, double low, double high, char letter) : alarm(alarm), letter(letter) {
    char buffer[64];
    text::formater out(buffer, sizeof(buffer));
    if (low > -DBL_MAX) {
        out.AddStr("> ");
        double2str(low, out);
    }
    if (high < DBL_MAX) {
        out.AddStr(low > -DBL_MAX ? ", < " : "< ");
        double2str(high, out);
    }
    range = out.Finish();
}

namespace {

/// What checkers are made of.
struct Source {
    const Json::Value& entry;   // the limits of the data cell
    const Json::Value& alarms;  // the alarms of the project
    const kovra::DataCellTypeParam& definition;
    const kovra::IsoSettings* iso;
    AlarmsPool& pool;
    double runningSpeed;

    const Alarm* GetAlarm(const Json::Value& id) const {
        unsigned number = 0;
        if (!Json::FromJson(id, number)) throw std::invalid_argument("alarm id");
        return pool.GetAlarm(number, alarms);
    }
};

/// The alarms of a project when the limits name none, the least severe one first.
class AlarmsBySeverity {
public:
    explicit AlarmsBySeverity(const Source& source)
        : m_source(source), m_sorted(kovra::Ex::SortedArray(source.alarms, Tags::severity, 0)) {
        if (m_sorted.empty()) throw std::invalid_argument("no alarms");
    }

    size_t Last() const { return m_sorted.size() - 1; }
    /// An index beyond the last alarm gives the last one.
    const Alarm* Get(size_t index) const {
        return m_source.GetAlarm(TakeValue(m_sorted[std::min(index, Last())], Tags::id));
    }

private:
    const Source& m_source;
    std::vector<Json::Value> m_sorted;
};

/// Limits in the unit of the data cell, and the alarms below the first one, above it, and so on.
struct Limits {
    std::vector<double> values;
    std::vector<const Alarm*> alarms;
};

Limits ReadUserLimits(const Source& source) {
    const Json::Value& values = TakeValue(source.entry, Tags::lim_vals);
    const Json::Value& ids = TakeValue(source.entry, Tags::alarm_ids);
    if (!values.isArray() || !ids.isArray() || values.empty() || ids.size() != values.size() + 1)
        throw std::invalid_argument("limits without alarms");

    Unit unit;
    unit.FromJson(TakeValue(source.entry, Tags::lim_unit));
    const Unit& measured = source.definition.GetValueUnit();
    if (unit.IsNone() || source.definition.IsUnitHidden()) unit = measured;
    Limits limits;
    // Throws for a unit that is not related to the measured one: such limits are not used.
    for (const Json::Value& value : values) {
        double limit = 0;
        Json::FromJson(value, limit);
        limits.values.push_back(kovra::RecalculateVal(limit, unit, measured));
    }
    for (const Json::Value& id : ids)
        limits.alarms.push_back(source.GetAlarm(id));
    return limits;
}

Limits ReadIsoLimits(const Source& source) {
    kovra::IsoSettings iso;
    if (source.iso) {
        iso = *source.iso;
    } else {
        iso.group = mathm::ToInt<uint8_t>(kovra::Ex::ParamMachineGroup().TakeFromOrError(source.entry));
        iso.foundation =
            static_cast<uint8_t>(kovra::Ex::ParamMachineFoundation().ValueIndexFrom(source.entry));
    }
    kovra::SemaphoreCalculator calculator;
    calculator.Init(&source.definition, &iso);
    if (calculator.GetLimits().empty()) throw std::invalid_argument("no ISO limits");

    Limits limits{.values = calculator.GetLimits()};
    const AlarmsBySeverity alarms(source);
    for (size_t i = 0; i <= limits.values.size(); ++i)
        limits.alarms.push_back(alarms.Get(i));
    return limits;
}

/// Results are floats, so limits are compared as floats, too: else 2.8 would lie below a limit of 2.8.
bool IsBelow(double value, double limit) {
    return static_cast<float>(value) < static_cast<float>(limit);
}

/// For a value that, at its speed, says nothing about the machine or has no limit.
AlarmEx NotJudged(const std::string& obstacle) {
    AlarmEx zone;
    zone.obstacle = obstacle;
    return zone;
}

/// The speed in Hz below which a low velocity says nothing about the machine, since the filter cuts the
/// running speed itself out. 0 for other values.
double GetLeastSpeed(const kovra::DataCellTypeParam& definition) {
    const bool isVelocity = definition.type == kovra::DataType::Stat &&
                            definition.GetValueUnit().GetUnitType() == kovra::UnitTypeIdEnum::Velocity;
    return isVelocity ? definition.stat.stat_highpass : 0;
}

class LimitsCheckerNone : public LimitsChecker {
public:
    AlarmEx Check(double, double) const override { return {}; }
    std::vector<LimitsBorder> GetLimitsBorders() const override { return {}; }
};

class LimitsCheckerUser : public LimitsChecker {
public:
    explicit LimitsCheckerUser(const Limits& limits, bool lettered = false) : m_limits(limits.values) {
        for (size_t i = 0; i < limits.alarms.size(); ++i)
            m_zones.emplace_back(limits.alarms[i], i > 0 ? m_limits[i - 1] : -DBL_MAX,
                                 i < m_limits.size() ? m_limits[i] : DBL_MAX,
                                 lettered ? static_cast<char>('A' + i) : ' ');
    }

    AlarmEx Check(double value, double /*speed*/) const override {
        if (kovra::IsUndefinedValue(value)) return {};
        const auto above =
            std::ranges::find_if(m_limits, [value](double limit) { return IsBelow(value, limit); });
        return m_zones[above - m_limits.begin()];
    }

    std::vector<LimitsBorder> GetLimitsBorders() const override {
        std::vector<LimitsBorder> borders;
        for (size_t i = 0; i < m_limits.size(); ++i)
            borders.push_back({m_limits[i], m_zones[i + 1].alarm});
        return borders;
    }

private:
    std::vector<double> m_limits;
    std::vector<AlarmEx> m_zones;
};

/// The zones of ISO 10816 for a machine, or limits that the user has set in their place.
class LimitsCheckerIso : public LimitsCheckerUser {
public:
    explicit LimitsCheckerIso(const Source& source)
        : LimitsCheckerUser(Read(source), true),
          m_runningSpeed(source.runningSpeed),
          m_leastSpeed(GetLeastSpeed(source.definition)) {}

    AlarmEx Check(double value, double speed) const override {
        const AlarmEx zone = LimitsCheckerUser::Check(value, speed);
        if (!IsSpeedKnown(speed)) speed = m_runningSpeed;
        const bool isSlow = IsSpeedKnown(speed) && speed < m_leastSpeed;
        return zone.letter == 'A' && isSlow ? NotJudged(text::MeasError.LowSpeed) : zone;
    }

private:
    static Limits Read(const Source& source) {
        try {
            return ReadUserLimits(source);
        } catch (const std::exception&) {
            return ReadIsoLimits(source);
        }
    }

    double m_runningSpeed;  // Hz, 0 for none
    double m_leastSpeed;
};

/// The maker's limit, which depends on the speed.
class LimitsCheckerLumbo : public LimitsChecker {
public:
    explicit LimitsCheckerLumbo(const Source& source)
        : m_runningSpeed(source.runningSpeed), m_leastSpeed(GetLeastSpeed(source.definition)) {
        if (!source.definition.LumboLimitsEnabled()) throw std::invalid_argument("no maker's limits");
        Json::FromJson(TakeValue(source.entry, Tags::coef), m_coef);

        const Unit& unit = source.definition.GetValueUnit();
        if (Unit::GetRelation(&Unit::mm_in_sec, &unit, m_factor, m_offset))
            m_curve = 0;
        else if (Unit::GetRelation(&Unit::g, &unit, m_factor, m_offset))
            m_curve = 1;
        else
            throw std::invalid_argument("no curve for the unit");
        m_factor *= kovra::GetDetectTypeCoef(kovra::DetectTypes::Rms, source.definition.stat.stat_detect);

        const Json::Value& ids = TakeValue(source.entry, Tags::alarm_ids);
        if (ids.isArray() && ids.size() > 2) {
            for (unsigned i = 0; i < m_alarms.size(); ++i)
                m_alarms[i] = source.GetAlarm(ids[i]);
        } else {
            const AlarmsBySeverity alarms(source);
            m_alarms = {alarms.Get(0), alarms.Get(alarms.Last() / 2), alarms.Get(alarms.Last())};
        }
    }

    AlarmEx Check(double value, double speed) const override {
        if (kovra::IsUndefinedValue(value)) return {};
        if (!IsSpeedKnown(speed)) speed = m_runningSpeed;
        if (!IsSpeedKnown(speed)) return NotJudged(text::MeasError.NoSpeed);
        const double alert = m_offset + m_factor * kovra::getAlert(speed * 60, m_curve, m_coef);
        if (IsBelow(value, alert)) {
            if (speed < m_leastSpeed) return NotJudged(text::MeasError.LowSpeed);
            return {m_alarms[0], -DBL_MAX, alert};
        }
        if (IsBelow(value, 2 * alert)) return {m_alarms[1], alert, 2 * alert};
        return {m_alarms[2], 2 * alert, DBL_MAX};
    }

    std::vector<LimitsBorder> GetLimitsBorders() const override { return {}; }

private:
    // Factor and offset convert a limit from the unit of the curve into that of the data cell.
    double m_factor = 1;
    double m_offset = 0;
    double m_coef = 1;                       // multiplies the limit, as the project sets it
    std::array<const Alarm*, 3> m_alarms{};  // below the limit, below twice the limit, above
    int m_curve = 0;
    double m_runningSpeed;  // Hz, 0 for none
    double m_leastSpeed;
};

}  // namespace

std::unique_ptr<LimitsChecker> LimitsChecker::CreateFromExtras(const Json::Value* extras, unsigned id,
                                                               const kovra::DataCellTypeParam& definition,
                                                               const kovra::IsoSettings* iso,
                                                               AlarmsPool& pool, double runningSpeed) {
    if (!extras) return std::make_unique<LimitsCheckerNone>();
    const Json::Value& limits = TakeValue(*extras, Tags::limits);
    const Source source = {kovra::Ex::TakeValueById(limits, id),
                           TakeValue(limits, Tags::alarms),
                           definition,
                           iso,
                           pool,
                           runningSpeed};
    std::string type;
    Json::FromJson(TakeValue(source.entry, Tags::type), type);
    try {
        if (type == Tags::lumbo) return std::make_unique<LimitsCheckerLumbo>(source);
        if (type == Tags::iso10816) return std::make_unique<LimitsCheckerIso>(source);
        if (type == Tags::user) return std::make_unique<LimitsCheckerUser>(ReadUserLimits(source));
    } catch (const std::exception&) {
        // Limits that make no sense judge nothing, and the user sees it. Each drawing would log it again.
    }
    return std::make_unique<LimitsCheckerNone>();
}

}  // namespace wrapper
