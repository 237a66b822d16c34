#pragma once

#include "kovra/project/interface.h"

// Items of a project's tree, as the instrument makes and compares them.
namespace wrapper::item {

void SetDefaults(kovra::kovra_item& item, uint32_t level);

// These change data cells only. Other items stay as they are.
void SetParams(kovra::kovra_item& item, const kovra::DataCellTypeParam& definition);
void SetProperties(kovra::kovra_item& item, const kovra::GraphProperties& properties);

void SetNoneSensors(kovra::kovra_item& item);  // a measuring place then asks for no sensor

bool IsDataItem(const kovra::kovra_item& item);
bool IsMeasplaceItem(const kovra::kovra_item& item);

kovra::DataType GetDataType(const kovra::kovra_item& item);  // 0 for what is no data cell
bool IsSameDataType(const kovra::kovra_item& a, const kovra::kovra_item& b);

}  // namespace wrapper::item
