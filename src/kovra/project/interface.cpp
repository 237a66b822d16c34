#include "kovra/project/interface.h"

#include "kovra/core/time.h"
#include "kovra/measure/extras.h"

namespace kovra {

namespace {

/// Calls `function` with the parameters of the item's level.
template <class Level, class Function>
auto WithActive(Level& param, Function function) {
    switch (param.level) {
        case LVL_MACHINE:
            return function(param.machine);
        case LVL_MEASPLACE:
            return function(*param.measplace);
        case LVL_DATA:
            return function(param.datacell);
        default:
            return function(param.root);
    }
}

}  // namespace

void DataPreview::Set(const _FILETIME& resultTime, double resultSpeed, double first, double second,
                      double third, uint32_t resultStatus) {
    state = Values;
    time = resultTime;
    speed = resultSpeed;
    values[0] = first;
    values[1] = second;
    values[2] = third;
    status = resultStatus;
}

bool RegulatorList::Read(Deserializer& in) const {
    values.clear();
    uint32_t count = 0;
    if (!in.ReadItem(count)) return false;
    if (count > UINT32_MAX / sizeof(double)) return in.GetStream().Fail(Ret::StructSizeError);
    const auto size = static_cast<uint32_t>(count * sizeof(double));
    if (!in.CheckLeft(size)) return false;
    values.resize(count);
    return count == 0 || in.ReadBuf(values.data(), size);
}

// Size and Write only look at the item, which may be a constant. Without as_const, Indirect would make a
// measuring place in it.

uint32_t LevelParam::Active::Size() const {
    if (param.level > LVL_DATA) return 0;
    return WithActive(std::as_const(param), [](const auto& record) { return record.SizeOf(); });
}

bool LevelParam::Active::Write(Serializer& out) const {
    if (param.level > LVL_DATA) return out.GetStream().Fail(Ret::UnknownLevel);
    return WithActive(std::as_const(param),
                      [&](const auto& record) { return record.Serialize(out.GetStream()); });
}

bool LevelParam::Active::Read(Deserializer& in) const {
    if (param.level > LVL_DATA) return in.GetStream().Fail(Ret::UnknownLevel);
    return WithActive(param, [&](auto& record) { return in.ReadStructure(record); });
}

bool operator==(const LevelParam::Active& first, const LevelParam::Active& second) {
    const LevelParam& a = first.param;
    const LevelParam& b = second.param;
    switch (a.level) {
        case LVL_MACHINE:
            return a.machine == b.machine;
        case LVL_MEASPLACE:
            return *a.measplace == *b.measplace;
        case LVL_DATA:
            return a.datacell == b.datacell;
        default:
            return true;
    }
}

Json::Value kovra_item::Limits() const {
    return extras ? Ex::TakeValueById(Ex::TakeValue(*extras, Ex::Tags::limits), id) : Json::Value();
}

void SetDefaulMeasplace(kovra_item& item) {
    item = kovra_item::def;
    item.data.level = LVL_MEASPLACE;
}

void SetDefaultDatacell(kovra_item& item) {
    item = kovra_item::def;
    item.data.level = LVL_DATA;
}

void ProjectAnalyserInfo::BeforeWrite() {
    GetActualFiletime(time);
}

void MeasuredState::Add(const kovra_item& item) {
    if (!item.IsDataCell()) return;
    const uint8_t flags = item.data.datacell.datacell_flags;
    const bool measured = flags & DataCellParam::FLAG_MEASURED;
    if (!measured && !item.data.datacell.valid) return;  // deleted: nobody can measure it any more
    m_all = m_all && measured;
    m_any = m_any || measured;
    m_problem = m_problem || flags & DataCellParam::FLAG_PROBLEM;
}

uint8_t MeasuredState::Get() const {
    return (m_any ? m_all ? ALL : SOME : 0) | (m_problem ? PROBLEM : 0);
}

}  // namespace kovra
