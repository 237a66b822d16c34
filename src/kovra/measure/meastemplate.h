#pragma once

#include <string>
#include <vector>

#include "kovra/measure/datacelltypeparam.h"

namespace kovra {

/// A measurement definition with a name, to set up data cells from. The program's own ones have a subtype.
struct MeasTemplate : Record<MeasTemplate> {
    static const MeasTemplate def;

    std::string name;
    DataCellTypeParam param;

    auto Fields() { return std::tie(name, param); }

    bool IsUser() const { return param.subtype == RXC_Subtype::General; }
    bool IsFactory() const { return !IsUser(); }

    /// The definition. That of a factory template comes in the units that the user reads.
    DataCellTypeParam GetParam(const Unit& speedUnit, bool imperial) const;
};
inline constinit const MeasTemplate MeasTemplate::def{};

/// The beginning of a templates file: a record without fields.
struct MeasTemplatesHeader : Record<MeasTemplatesHeader> {
    static const MeasTemplatesHeader def;

    auto Fields() { return std::tie(); }

    bool Deserialize(Stream& stream);  // fails for a record with fields, which is no header
};
inline constexpr MeasTemplatesHeader MeasTemplatesHeader::def{};

/// The list of templates. Its file is the header and the templates, without their number.
class MeasTemplates {
public:
    const std::vector<MeasTemplate>& Items() const { return m_items; }
    size_t Count() const { return m_items.size(); }
    const MeasTemplate& operator[](size_t index) const { return m_items[index]; }

    void AddItem(const MeasTemplate& item) { m_items.push_back(item); }
    void InsertItem(const MeasTemplate& item, size_t index);  // at the end when there is no such index
    void DeleteItem(size_t index) { m_items.erase(m_items.begin() + static_cast<ptrdiff_t>(index)); }
    void Clear() { m_items.clear(); }

    bool Serialize(Stream& stream);
    bool Deserialize(Stream& stream);  // adds to the list; what was read before a failure stays

    void InitWithFactoryItems();  // replaces the list

private:
    std::vector<MeasTemplate> m_items;
};

}  // namespace kovra
