#include "kovra/measure/meastemplate.h"

#include <algorithm>

#include "kovra/measure/subtypes.h"

namespace kovra {

DataCellTypeParam MeasTemplate::GetParam(const Unit& speedUnit, bool imperial) const {
    DataCellTypeParam result = param;
    if (IsFactory()) SetUserUnit(result, speedUnit, imperial);
    return result;
}

bool MeasTemplatesHeader::Deserialize(Stream& stream) {
    Deserializer in;
    return in.Begin(stream) && (in.Size() == SizeOf() || stream.Fail(Ret::StructSizeError));
}

void MeasTemplates::InsertItem(const MeasTemplate& item, size_t index) {
    m_items.insert(m_items.begin() + static_cast<ptrdiff_t>(std::min(index, Count())), item);
}

bool MeasTemplates::Serialize(Stream& stream) {
    return MeasTemplatesHeader::def.Serialize(stream) &&
           std::all_of(m_items.begin(), m_items.end(),
                       [&](MeasTemplate& item) { return item.Serialize(stream); });
}

bool MeasTemplates::Deserialize(Stream& stream) {
    MeasTemplatesHeader header;
    if (!header.Deserialize(stream)) return false;
    while (stream.Tell() != stream.Len()) {
        MeasTemplate item;
        if (!item.Deserialize(stream)) return false;
        m_items.push_back(std::move(item));
    }
    return true;
}

void MeasTemplates::InitWithFactoryItems() {
    m_items.clear();
    for (uint32_t i = 1; i < GetSubtypesCount(); ++i) {
        MeasTemplate& item = m_items.emplace_back();
        item.name = GetSubtypeName(RXC_Subtype(i));
        GetSubtypeParam(RXC_Subtype(i), item.param, Unit::herz, false);
    }
}

}  // namespace kovra
