#include "dialog/record.h"

namespace dialog {

/// The definition of a measurement that is nothing but this recording.
static kovra::DataCellTypeParam Define(const kovra::RecordParam& param) {
    kovra::DataCellTypeParam definition;
    definition.SetType(kovra::DataType::Record, kovra::ImperialMetric::Metric, true);
    definition.record = param;
    return definition;
}

Record::Record(const kovra::RecordParam& param, std::string folder)
    : RecordRows(Define(param)), m_folder(std::move(folder)) {}

}  // namespace dialog
