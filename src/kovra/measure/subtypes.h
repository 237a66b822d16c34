#pragma once

#include "kovra/measure/datacelltypeparam.h"

// The measurement definitions that the program brings along.
namespace kovra {

constexpr uint32_t GetSubtypesCount() {
    return 16;  // with RXC_Subtype::General
}

/// The definition of a subtype, in the units that the user reads; General is like IsoRms. False for a
/// subtype without one: `param` is then the default definition, with that subtype.
bool GetSubtypeParam(RXC_Subtype subtype, DataCellTypeParam& param, const Unit& speedUnit, bool imperial);

/// The name that files hold, empty for a subtype without one.
const char* GetSubtypeName(RXC_Subtype subtype);

/// Changes the unit of a definition to the one that the user reads speeds or velocities in.
void SetUserUnit(DataCellTypeParam& param, const Unit& speedUnit, bool imperial);

}  // namespace kovra
