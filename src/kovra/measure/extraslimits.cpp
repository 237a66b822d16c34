#include "kovra/measure/extraslimits.h"

#include <algorithm>
#include <cfloat>

#include "kovra/core/json.h"
#include "kovra/measure/choices.h"

namespace kovra::Ex {

namespace {

/// An array to read; null, which has no elements, for anything else.
const Json::Value& TakeArray(const Json::Value& json, const char* key) {
    const Json::Value& array = TakeValue(json, key);
    return array.isArray() ? array : Json::Value::nullSingleton();
}

/// An array to change, which replaces anything else that stands there.
Json::Value& MakeArray(Json::Value& json, const char* key) {
    Json::Value& array = json[key];
    if (!array.isArray()) array = Json::arrayValue;
    return array;
}

std::string GetType(const Json::Value& limits) {
    std::string type = Tags::none;
    Json::FromJson(TakeValue(limits, Tags::type), type);
    return type;
}

Unit GetLimUnit(const Json::Value& limits) {
    Unit unit = Unit::no_unit;
    unit.FromJson(TakeValue(limits, Tags::lim_unit));
    return unit;
}

bool IsSameQuantity(const Unit& a, const Unit& b) {
    return Unit::AreRelated(&a, &b, false, false);
}

}  // namespace

void ConvertLimits(Json::Value& limits, double k, double q) {
    if (!TakeValue(limits, Tags::lim_vals).isArray()) return;
    double limit;
    for (Json::Value& element : limits[Tags::lim_vals])
        if (Json::FromJson(element, limit)) element = static_cast<float>(q + limit * k);
}

void ParamLimVal::SetValidOpenedOpened(float low, float high, std::string message) {
    SetValid([=](float value) { return low < value && value < high; }, std::move(message));
}

ParamAlarm::ParamAlarm(const Json::Value& alarms)
    : ParamTemplate(Tags::alarm_ids, 0), m_sorted(SortedArray(alarms, Tags::severity, 0)) {
    unsigned id;
    for (const Json::Value& alarm : m_sorted)
        if (Json::FromJson(Ex::TakeValue(alarm, Tags::id), id)) m_menu.push_back(id);
    if (!m_menu.empty()) m_initial = m_menu.front();

    for (const Json::Value& alarm : alarms)
        if (Json::FromJson(Ex::TakeValue(alarm, Tags::id), id)) m_byId[id] = alarm;
}

std::string ParamAlarm::ValueToString(const Json::Value& value) const {
    const std::optional<unsigned> id = Read(value);
    const Json::Value* alarm = id ? Find(*id) : nullptr;
    std::string name;
    return alarm && Json::FromJson(Ex::TakeValue(*alarm, Tags::name), name) ? translator.Translate(name)
                                                                            : "???";
}

const Json::Value* ParamAlarm::Find(unsigned id) const {
    const auto found = m_byId.find(id);
    return found == m_byId.end() ? nullptr : &found->second;
}

unsigned ParamAlarm::GetNext(const Json::Value& id) const {
    if (m_menu.empty()) return 0;
    const auto last = m_menu.end() - 1;
    const auto found = std::find(m_menu.begin(), last, Read(id));
    return found == last ? *last : found[1];
}

LimitsSetup::LimitsSetup(const Json::Value& limits, const Json::Value& alarms,
                         const DataCellTypeParam& definition, const IsoSettings* iso)
    : Setup(limits.isObject() ? limits : Json::Value()),
      m_alarm(std::make_shared<ParamAlarm>(alarms)),
      m_definition(definition),
      m_unit(definition.GetValueUnit()),
      m_iso(iso) {
    if (GetType(value) != Tags::user) return;

    // The cell may have got another unit since its limits were stored.
    const Unit unit = GetLimUnit(value);
    double k, q;
    if (!m_unit.IsNone() && Unit::GetRelation(&unit, &m_unit, k, q)) ConvertLimits(value, k, q);
    PutValue(value, Tags::lim_unit, m_unit.ToJson());
}

std::vector<std::shared_ptr<Param>> LimitsSetup::GetParams(bool readonly) {
    if (GetType(value) != Tags::user) {
        value.removeMember(Tags::lim_vals);
        value.removeMember(Tags::alarm_ids);
    }

    std::vector<std::string> valid = {Tags::none, Tags::user};
    if (m_definition.IsoLimitsEnabled()) valid.push_back(Tags::iso10816);
    if (m_definition.LumboLimitsEnabled()) valid.push_back(Tags::lumbo);
    const auto type = std::make_shared<ParamLimitsType>();
    type->SetValidValues(valid, translator.Translate(Tags::invalid_value));
    if (m_iso && m_iso->group == 0)
        type->SetWarnings({Tags::iso10816}, translator.Translate(Tags::MsgIsoSelGrpWrn));
    if (!type->CheckValue(GetType(value))) type->PutValue(value, Tags::none);

    Rows rows = {type};
    const std::string kind = GetType(value);
    if (kind == Tags::lumbo) rows.push_back(std::make_shared<ParamLumboLimitsCoef>());
    if (kind == Tags::iso10816) AddMachine(rows);
    if (kind == Tags::user) AddLimits(rows, readonly);
    return rows;
}

void LimitsSetup::AddMachine(Rows& rows) {
    const Rows machine = {std::make_shared<ParamMachineGroup>(), std::make_shared<ParamMachineFoundation>()};
    const auto isMissing = [this](const auto& param) { return !value.isMember(param->Name()); };
    if (m_iso && std::ranges::any_of(machine, isMissing)) return;  // the input's machine applies

    for (const auto& param : machine) {
        if (isMissing(param)) param->PutValue(value, param->Intial());
        rows.push_back(param);
    }
}

void LimitsSetup::AddLimits(Rows& rows, bool readonly) {
    if (TakeArray(value, Tags::alarm_ids).empty())
        ParamInArray(m_alarm, 0).PutValue(value, m_alarm->Intial());

    if (!m_unit.IsNone()) {
        std::vector<Unit> units;
        std::ranges::copy_if(pelta::menu::units_meas, std::back_inserter(units),
                             [this](const Unit& unit) { return IsSameQuantity(unit, m_unit); });
        if (units.empty()) units.push_back(m_unit);
        rows.push_back(std::make_shared<ParamLimUnit>(units));
        if (!IsSameQuantity(GetLimUnit(value), m_unit)) PutValue(value, Tags::lim_unit, m_unit.ToJson());
    }

    rows.push_back(std::make_shared<ParamInArray>(m_alarm, 0));
    const Json::Value& limits = TakeArray(value, Tags::lim_vals);
    for (unsigned i = 0; i < limits.size(); ++i) {
        float low = FLT_MIN;
        float high = FLT_MAX;
        if (i > 0) Json::FromJson(limits[i - 1], low);
        if (i + 1 < limits.size()) Json::FromJson(limits[i + 1], high);
        const auto limit = std::make_shared<ParamLimVal>();
        limit->SetValidOpenedOpened(low, high, translator.Translate(Tags::MsgNotSortLimits));

        const auto row = std::make_shared<ParamInArray>(limit, i);
        row->hasUserEntry = true;
        row->userEntryLabel = translator.Translate(Tags::edit_limit);
        row->actions = {
            {translator.Translate(Tags::delete_limit), [i](Json::Value& json) { RemoveLimit(json, i); }}};
        rows.push_back(row);
        rows.push_back(std::make_shared<ParamInArray>(m_alarm, i + 1));
    }

    if (readonly) return;
    const auto add = std::make_shared<ActionOnUserEntry>(
        Tags::add_limit, [this](Json::Value& json, const std::string& text) { AddLimit(json, text); });
    add->isNumber = true;
    rows.push_back(add);
}

void LimitsSetup::AddLimit(Json::Value& json, const std::string& text) const {
    AddLimitFloat(json, StringToVar<float>(text));
}

void LimitsSetup::AddLimitFloat(Json::Value& json, float limit) const {
    Json::Value& limits = MakeArray(json, Tags::lim_vals);
    Json::Value& alarms = MakeArray(json, Tags::alarm_ids);

    // There must be one alarm more than limits, or the limits silently have no effect.
    if (alarms.empty()) alarms.append(m_alarm->Intial());
    while (alarms.size() <= limits.size())
        alarms.append(Json::Value(alarms[alarms.size() - 1]));

    unsigned band = 0;
    for (float other; band < limits.size(); ++band)
        if (Json::FromJson(limits[band], other) && other > limit) break;
    limits.insert(band, limit);
    alarms.insert(band + 1, m_alarm->GetNext(alarms[band]));
}

void LimitsSetup::RemoveLimit(Json::Value& json, unsigned index) {
    Json::Value removed;
    MakeArray(json, Tags::lim_vals).removeIndex(index, &removed);
    MakeArray(json, Tags::alarm_ids).removeIndex(index + 1, &removed);
}

}  // namespace kovra::Ex
