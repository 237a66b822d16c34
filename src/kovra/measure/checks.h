#pragma once

#include "kovra/measure/datacelltypeparam.h"
#include "kovra/measure/ids.h"
#include "kovra/measure/ranges.h"
#include "kovra/measure/sensors.h"

// Checking the records that the user edits or that a measurement starts from. Each check adds an error for
// every setting that is out of its limits, and answers whether the list is empty then. Its repair puts the
// default into each such setting.
namespace pelta {

bool CheckAcSensor(const kovra::ACSensorParam& sensor, ErrorList& list);
bool CheckDcSensor(const kovra::DCSensorParam& sensor, ErrorList& list);
bool CheckTachoSensor(const kovra::TachoSensorParam& sensor, ErrorList& list);
bool CheckTrigger(const kovra::TriggerParam& trigger, ErrorList& list);
bool CheckRecord(const kovra::RecordParam& record, ErrorList& list);
bool CheckVesko(const kovra::VeskoParam& vesko, ErrorList& list);

/// Clears the list first. A kind that the instrument does not measure is one error, and stays when repairing.
bool CheckDatacell(const kovra::DataCellTypeParam& definition, ErrorList& list);

void RepairAcSensor(kovra::ACSensorParam& sensor);
void RepairDcSensor(kovra::DCSensorParam& sensor);
void RepairTachoSensor(kovra::TachoSensorParam& sensor);
void RepairTrigger(kovra::TriggerParam& trigger);
void RepairRecord(kovra::RecordParam& record);
void RepairVesko(kovra::VeskoParam& vesko);
void RepairDatacell(kovra::DataCellTypeParam& definition);

/// Whether values in one unit can be shown in the other for this kind, which may integrate or differentiate.
bool CheckUnitMeasurability(const kovra::Unit* from, const kovra::Unit* to, kovra::DataType kind);

}  // namespace pelta
