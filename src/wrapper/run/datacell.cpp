#include "wrapper/run/datacell.h"

#include "wrapper/run/checks.h"

namespace wrapper::datacell {

void SetDefaults(kovra::DataCellTypeParam& definition) {
    definition = kovra::DataCellTypeParam::def;
    RepairUnit(definition);
}

kovra::DataType GetDataType(const kovra::DataCellTypeParam& definition) {
    return definition.type;
}

bool IsSameDataType(const kovra::DataCellTypeParam& a, const kovra::DataCellTypeParam& b) {
    return a.type == b.type;
}

}  // namespace wrapper::datacell
