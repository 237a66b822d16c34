#pragma once

#include <json/forwards.h>
#include <memory>

#include "kovra/core/string.h"
#include "kovra/measure/datacelltypeparam.h"
#include "kovra/measure/graphproperties.h"
#include "kovra/measure/relay.h"
#include "kovra/project/measplaceparam.h"

// The items of an analyser project, as its tree holds them and its files list them.
namespace kovra {

/// What an item is. A child is one level below its parent.
enum TreeLevel : uint32_t { LVL_ROOT = 0, LVL_MACHINE = 1, LVL_MEASPLACE = 2, LVL_DATA = 3 };

struct RootParam : Record<RootParam> {
    static const RootParam def;

    auto Fields() { return std::tie(); }
};
inline constexpr RootParam RootParam::def{};

/// How the speed of a machine is found when it varies. In which order speeds count is told in
/// wrapper/set/speeddetection.h.
enum VariableSpeed : uint8_t {
    variableSpeed_None = 0,
    variableSpeed_Detected = 1,
    variableSpeed_Entered = 2
};

struct MachineParam : Record<MachineParam> {
    static const MachineParam def;

    VariableSpeed variableSpeed = variableSpeed_None;

    auto Fields() { return std::tie(variableSpeed); }
};
inline constexpr MachineParam MachineParam::def{};

/// The last result of a data cell, for other programs; nothing here reads it.
struct DataPreview : Record<DataPreview> {
    static const DataPreview def;

    enum State : uint8_t { Unknown = 0, Empty = 1, Values = 3 };

    State state = Unknown;
    _FILETIME time;
    double speed = 0;
    double values[3] = {};  // set for kinds that give single values
    uint32_t status = 0;    // the status word of DataHead

    auto Fields() { return std::tie(state, time, speed, values, status); }

    void Set(const _FILETIME& resultTime, double resultSpeed, double first, double second, double third,
             uint32_t resultStatus);
    void SetInvalid() { SetState(Unknown); }
    void SetValid() { SetState(Empty); }
    void Reset() { SetState(Empty); }

private:
    void SetState(State newState) {
        state = newState;
        status = 0;
    }
};
inline constexpr DataPreview DataPreview::def{};

/// A value that a file may leave out, in a record of its own.
template <class T>
struct Optional : Record<Optional<T>> {
    static const Optional def;

    bool hasValue = false;
    T value{};

    struct Value {
        const bool& present;
        T& value;

        uint32_t Size() const { return present ? sizeof value : 0; }
        bool Write(Serializer& out) const { return !present || out.WriteItem(value); }
        bool Read(Deserializer& in) const { return !present || in.ReadItem(value); }
        friend bool operator==(const Value& a, const Value& b) { return a.value == b.value; }
    };
    auto Fields() { return ListFields(hasValue, Value{hasValue, value}); }
};
template <class T>
inline constexpr Optional<T> Optional<T>::def{};

/// A list that must end inside its record: a longer one is damage. A plain vector would be filled up with its
/// last value.
struct RegulatorList {
    std::vector<double>& values;

    uint32_t Size() const { return static_cast<uint32_t>(4 + values.size() * sizeof(double)); }
    bool Write(Serializer& out) const { return out.WriteVector(values); }
    bool Read(Deserializer& in) const;
    friend bool operator==(const RegulatorList& a, const RegulatorList& b) { return a.values == b.values; }
};

/// Kept for other programs; has no effect here.
struct RegulatorParam : Record<RegulatorParam> {
    static const RegulatorParam def;

    uint8_t bytes[2] = {};
    uint32_t count = 21600;
    std::vector<double> lists[3];
    bool flag = false;
    uint32_t word = 0;

    auto Fields() {
        return ListFields(bytes, count, RegulatorList{lists[0]}, RegulatorList{lists[1]},
                          RegulatorList{lists[2]}, flag, word);
    }
};
inline constinit const RegulatorParam RegulatorParam::def{};

struct DataCellParam : Record<DataCellParam> {
    static const DataCellParam def;

    static constexpr uint8_t FLAG_MEASURED = 1;  // there is a result
    static constexpr uint8_t FLAG_PROBLEM = 2;   // the last result came with errors

    bool valid = true;  // false: deleted by the user, and kept as long as there are results
    uint8_t datacell_flags = 0;
    DataCellTypeParam definition;
    GraphProperties graph;
    uint32_t kept1 = 0;  // without an effect, like all that is called kept
    uint32_t kept2 = 0;
    DataPreview preview;
    Optional<unsigned> keptOptional;
    uint32_t kept3 = 0;
    std::optional<RegulatorParam> regulator;

    auto Fields() {
        return std::tie(valid, datacell_flags, definition, graph, kept1, kept2, preview, keptOptional, kept3,
                        regulator);
    }

    /// Forgets the results.
    void Clear() {
        datacell_flags = 0;
        preview.Reset();
    }
};
inline constinit const DataCellParam DataCellParam::def{};

/// Holds a record that few items use and that is larger than all others. It takes memory only after the first
/// access that can change it. Each copy has a record of its own.
template <class R>
class Indirect {
public:
    constexpr Indirect() = default;
    Indirect(const Indirect& other) { *this = other; }
    Indirect& operator=(const Indirect& other) {
        m_record = other.m_record ? std::make_unique<R>(*other.m_record) : nullptr;
        return *this;
    }

    const R& operator*() const { return m_record ? *m_record : R::def; }
    const R* operator->() const { return &**this; }
    R& operator*() {
        if (!m_record) m_record = std::make_unique<R>();
        return *m_record;
    }
    R* operator->() { return &**this; }

private:
    std::unique_ptr<R> m_record;
};

/// The level of an item, and the parameters of all levels, of which only those of its own mean something.
struct LevelParam : Record<LevelParam> {
    static const LevelParam def;

    uint32_t level = LVL_ROOT;
    RootParam root;
    MachineParam machine;
    Indirect<MeasPlaceParam> measplace;
    DataCellParam datacell;

    /// What a file holds of all parameters: those of the item's own level.
    struct Active {
        LevelParam& param;

        uint32_t Size() const;
        // Write and Read fail with UnknownLevel for a level above LVL_DATA.
        bool Write(Serializer& out) const;
        bool Read(Deserializer& in) const;
        friend bool operator==(const Active& a, const Active& b);  // both must have the same level
    };
    auto Fields() { return ListFields(level, Active{*this}); }
};
inline constinit const LevelParam LevelParam::def{};

/// A node of a project's tree: the root, a machine, a measuring place or a data cell.
struct kovra_item : Record<kovra_item> {
    static const kovra_item def;

    const Json::Value* extras = nullptr;  // the extras of the project that holds the item
    uint32_t id = 0;                      // unique in the project
    char name[50] = {};
    uint32_t parentId = 0;
    uint32_t originId1 = 0;  // given by the PC software to the items that it prepares
    uint32_t originId2 = 0;
    int32_t originId3 = 0;
    LevelParam data;
    uint32_t codepage = CODEPAGE_UTF8;  // tells how the name is coded
    std::optional<RelayAlarmTable> relays;

    auto Fields() {
        return std::tie(id, name, parentId, originId1, originId2, originId3, data, codepage, relays);
    }
    void AfterRead() { name[sizeof name - 1] = 0; }

    bool IsDataCell() const { return data.level == LVL_DATA; }
    bool IsFromPqs() const { return originId1 != 0 || originId2 != 0; }  // made by the PC software
    void ResetOrigin() { originId1 = originId2 = originId3 = 0; }

    /// What the item is and, for a data cell, how it measures: "012_stat_ch:1_B:10-1000_NS:4096_mm/s".
    /// Only a density or min/max may go without the prefix, and then gives just what it measures.
    void GetOpcName(char* buffer, uint32_t capacity, bool withPrefix) const;
    void GetDefaultName(char* buffer, uint32_t capacity) const { GetOpcName(buffer, capacity, true); }
    void GenerateDefaultName(uint32_t nameCodepage);
    std::string GetName() const;  // the name in UTF-8
    void SetName(const StringCoded& newName);

    Json::Value Limits() const;  // null when there are none
};
inline constinit const kovra_item kovra_item::def{};

// These reset an item to the defaults of a measuring place or a data cell.
void SetDefaulMeasplace(kovra_item& item);
void SetDefaultDatacell(kovra_item& item);

/// A project in one line, for lists of projects.
struct ProjectAnalyserInfo : Record<ProjectAnalyserInfo> {
    static const ProjectAnalyserInfo def;

    uint8_t flags = 0;  // see MeasuredState
    uint32_t rootLevel = 0;
    _FILETIME time;  // when it was written

    auto Fields() { return std::tie(flags, rootLevel, time); }
    void BeforeWrite();
};
inline constexpr ProjectAnalyserInfo ProjectAnalyserInfo::def{};

/// Sums up the flags of data cells.
class MeasuredState {
public:
    static constexpr uint8_t ALL = 1;      // every cell has a result
    static constexpr uint8_t PROBLEM = 2;  // a last result came with errors
    static constexpr uint8_t SOME = 4;     // some cells have a result; may be set with ALL, too

    void Add(const kovra_item& item);  // ignores an item that is no data cell
    uint8_t Get() const;

private:
    bool m_all = true;
    bool m_any = false;
    bool m_problem = false;
};

}  // namespace kovra
