#pragma once

#include "kovra/measure/datacelltypeparam.h"
#include "kovra/measure/extras.h"
#include "kovra/measure/isosettings.h"

// The alarm limits of a data cell, as a project keeps them. Every member may be missing:
//
//     "type"       "none", "lumbo": the maker's limit, which depends on the speed; "iso10816": the zones of a
//                  machine; or "user": own limits
//     "coef"       multiplies the maker's limit
//     "mach_grp"   1 to 4
//     "mach_fnd"   "rigid" or "flexible"
//     "lim_unit"   the unit of the own limits
//     "lim_vals"   the own limits, smallest first
//     "alarm_ids"  the alarm below the first limit, above it, above the second one and so on
namespace kovra::Ex {

/// Replaces each own limit x by k * x + q.
void ConvertLimits(Json::Value& limits, double k, double q);

class ParamLimitsType : public ParamEnum {
public:
    ParamLimitsType()
        : ParamEnum(Tags::type, Tags::none, {Tags::none, Tags::lumbo, Tags::iso10816, Tags::user}) {}
};

class ParamLumboLimitsCoef : public ParamTemplate<float> {
public:
    ParamLumboLimitsCoef() : ParamTemplate(Tags::coef, 1) { hasUserEntry = true; }
};

class ParamMachineGroup : public ParamTemplate<unsigned> {
public:
    ParamMachineGroup() : ParamTemplate(Tags::mach_grp, 1, {1, 2, 3, 4}) {}
};

class ParamMachineFoundation : public ParamEnum {
public:
    ParamMachineFoundation() : ParamEnum(Tags::mach_fnd, Tags::rigid, {Tags::rigid, Tags::flexible}) {}
};

class ParamLimUnit : public ParamTemplate<Unit> {
public:
    explicit ParamLimUnit(std::vector<Unit> menu = {})
        : ParamTemplate(Tags::lim_unit, Unit::no_unit, std::move(menu)) {}
};

/// A limit, which must lie between its neighbours.
class ParamLimVal : public ParamTemplate<float> {
public:
    ParamLimVal() : ParamTemplate(Tags::lim_vals, 0) {}

    void SetValidOpenedOpened(float low, float high, std::string message);  // refuses the bounds, too
};

/// One of a project's alarms, by its id. The menu begins with the least severe one. An alarm is an object
/// with "id", "severity", "color" and "name".
class ParamAlarm : public ParamTemplate<unsigned> {
public:
    explicit ParamAlarm(const Json::Value& alarms);

    std::string ValueToString(const Json::Value& value) const override;

    const std::vector<Json::Value>& GetSorted() const { return m_sorted; }
    const Json::Value* Find(unsigned id) const;  // null when there is none

    /// The alarm that is one step more severe; the most severe one when there is none, or for an unknown id.
    unsigned GetNext(const Json::Value& id) const;

private:
    std::vector<Json::Value> m_sorted;  // the alarms, the least severe one first
    std::map<unsigned, Json::Value> m_byId;
};

/// The limits of a data cell while they are edited.
class LimitsSetup : public Setup {
public:
    /// `limits` is null for a cell that has none yet; `iso`, which may be null, is the machine that the
    /// cell's input belongs to.
    LimitsSetup(const Json::Value& limits, const Json::Value& alarms, const DataCellTypeParam& definition,
                const IsoSettings* iso);

    std::vector<std::shared_ptr<Param>> GetParams(bool readonly) override;

    /// Adds a limit at its place. The band above it gets an alarm one step more severe than the band below.
    void AddLimit(Json::Value& json, const std::string& text) const;
    void AddLimitFloat(Json::Value& json, float limit) const;

    /// Removes a limit and the band above it.
    static void RemoveLimit(Json::Value& json, unsigned index);

private:
    using Rows = std::vector<std::shared_ptr<Param>>;

    void AddMachine(Rows& rows);
    void AddLimits(Rows& rows, bool readonly);

    std::shared_ptr<const ParamAlarm> m_alarm;
    DataCellTypeParam m_definition;
    Unit m_unit;  // the unit of the cell's values; may be none
    const IsoSettings* m_iso;
};

}  // namespace kovra::Ex
