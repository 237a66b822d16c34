#pragma once

#include "kovra/measure/datacelltypeparam.h"

// Measurement definitions, as the instrument makes and compares them.
namespace wrapper::datacell {

void SetDefaults(kovra::DataCellTypeParam& definition);  // in a unit that the sensors can give
kovra::DataType GetDataType(const kovra::DataCellTypeParam& definition);
bool IsSameDataType(const kovra::DataCellTypeParam& a, const kovra::DataCellTypeParam& b);

}  // namespace wrapper::datacell
