#pragma once

#include <string>
#include <vector>

#include "kovra/core/fields.h"
#include "kovra/core/values.h"

// Relays that the PC software's alarms switch. The instrument gives them no meaning: it reads, compares and
// writes them, so that projects keep them.
namespace kovra {

struct RelayParam : Record<RelayParam> {
    static const RelayParam def;

    uint32_t words1[3] = {};
    uint8_t byte = 0;
    uint32_t words2[2] = {1, 1};
    std::wstring name;

    auto Fields() { return std::tie(words1, byte, words2, name); }
};
inline constinit const RelayParam RelayParam::def{};

/// At which alarm levels a relay is used.
struct RelayUssage : Record<RelayUssage> {
    static const RelayUssage def;

    uint32_t relay = 0;
    uint8_t usage[5] = {};

    auto Fields() { return std::tie(relay, usage); }
};
inline constexpr RelayUssage RelayUssage::def{};

struct RelayAlarmValues : Record<RelayAlarmValues> {
    static const RelayAlarmValues def;

    double values[4] = {};

    auto Fields() { return std::tie(values); }

    bool IsAllNone() const {
        return std::all_of(std::begin(values), std::end(values),
                           [](double value) { return value >= DBL_MAX; });
    }
};
inline constexpr RelayAlarmValues RelayAlarmValues::def{};

/// The rows of a table as they lie in a file, behind their number. If the table ends before it has that many,
/// the missing ones are default rows.
struct RelayRows {
    std::vector<RelayUssage>& rows;

    uint32_t Size() const { return static_cast<uint32_t>(4 + rows.size() * RelayUssage::def.SizeOf()); }
    bool Write(Serializer& out) const;
    bool Read(Deserializer& in) const;
    friend bool operator==(const RelayRows& a, const RelayRows& b) { return a.rows == b.rows; }
};

/// The relays and alarm values of a data cell.
struct RelayAlarmTable : Record<RelayAlarmTable> {
    static const RelayAlarmTable def;

    std::vector<RelayUssage> rows;
    RelayAlarmValues values;

    auto Fields() { return ListFields(RelayRows{rows}, values); }

    void AddRow(const RelayUssage& row) { rows.push_back(row); }
    void Clear() { rows.clear(); }
};
inline constinit const RelayAlarmTable RelayAlarmTable::def{};

}  // namespace kovra
