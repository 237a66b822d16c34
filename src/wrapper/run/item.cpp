#include "wrapper/run/item.h"

#include "instrument/sensors.h"
#include "wrapper/run/datacell.h"
#include "wrapper/run/gp.h"

namespace wrapper::item {

using kovra::kovra_item;

void SetDefaults(kovra_item& item, uint32_t level) {
    item = kovra_item::def;
    item.data.level = level;
    if (IsMeasplaceItem(item)) *item.data.measplace = instrument::GetMp();
    if (IsDataItem(item)) {
        datacell::SetDefaults(item.data.datacell.definition);
        gp::SetDefaults(item.data.datacell.graph);
    }
}

void SetParams(kovra_item& item, const kovra::DataCellTypeParam& definition) {
    if (IsDataItem(item)) item.data.datacell.definition = definition;
}

void SetProperties(kovra_item& item, const kovra::GraphProperties& properties) {
    if (IsDataItem(item)) item.data.datacell.graph = properties;
}

void SetNoneSensors(kovra_item& item) {
    if (!IsMeasplaceItem(item)) return;
    for (kovra::ACSensorParam& sensor : item.data.measplace->ac)
        sensor.unit.id = kovra::Unit::no_unit.id;
    for (kovra::DCSensorParam& sensor : item.data.measplace->dc)
        sensor.unit.id = kovra::Unit::no_unit.id;
}

bool IsDataItem(const kovra_item& item) {
    return item.data.level == kovra::LVL_DATA;
}

bool IsMeasplaceItem(const kovra_item& item) {
    return item.data.level == kovra::LVL_MEASPLACE;
}

kovra::DataType GetDataType(const kovra_item& item) {
    return IsDataItem(item) ? item.data.datacell.definition.type : kovra::DataType{};
}

bool IsSameDataType(const kovra_item& a, const kovra_item& b) {
    return GetDataType(a) == GetDataType(b);
}

}  // namespace wrapper::item
