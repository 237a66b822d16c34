#pragma once

#include "kovra/measure/datacelltypeparam.h"

namespace kovra {

/// The default definition of a kind.
inline DataCellTypeParam Define(DataType type, DataType innerType = DataType::Stat) {
    DataCellTypeParam param;
    param.type = type;
    param.innerType = innerType;
    if (type == DataType::MinMax) param.minmax = MinMaxParam::def;
    param.ResetRecord();
    return param;
}

inline DataCellTypeParam DefineManualEntry(DataType type) {
    DataCellTypeParam param = Define(type);
    param.subtype = RXC_Subtype::ManualEntry;
    return param;
}

}  // namespace kovra
