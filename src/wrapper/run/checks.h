#pragma once

#include <set>
#include <string>
#include <vector>

#include "instrument/global.h"
#include "instrument/modules.h"
#include "kovra/measure/datacelltypeparam.h"
#include "kovra/project/measplaceparam.h"

// Whether settings are right, and whether the instrument's sensors can measure what is asked of them. What is
// wrong comes as lines for the user.
namespace wrapper {

using Lines = std::vector<std::string>;

// One record. These replace the lines, with one for each setting that is out of its limits.

bool CheckDatacell(const kovra::DataCellTypeParam& definition, Lines& lines);
bool CheckRecord(const kovra::RecordParam& record, Lines& lines);
bool CheckVesko(const kovra::VeskoParam& vesko, Lines& lines);
bool CheckAcSensor(const kovra::ACSensorParam& sensor, Lines& lines);
bool CheckDcSensor(const kovra::DCSensorParam& sensor, Lines& lines);
bool CheckTachoSensor(const kovra::TachoSensorParam& sensor, Lines& lines);
bool CheckTrigger(const kovra::TriggerParam& trigger, Lines& lines);
bool CheckGlobal(const instrument::GlobalSettings& settings, Lines& lines);
bool CheckStrobo(const instrument::StroboSettings& settings, Lines& lines);

// Several sensors. These replace the lines, too.

/// Checks the instrument's sensors on the channels that a measurement uses.
bool CheckSensors(const kovra::DataCellTypeParam& definition, Lines& lines);
bool CheckAcSensors(const std::vector<kovra::ACSensorParam>& sensors, Lines& lines);
bool CheckDcSensors(const std::vector<kovra::DCSensorParam>& sensors, Lines& lines);

// A measurement with the instrument's sensors, trigger and tacho. These add a line at most.

bool CheckPpr(const kovra::DataCellTypeParam& definition, double pulsesPerRotation, Lines& lines);
bool CheckTrig(const kovra::DataCellTypeParam& definition, kovra::TrigEnum source, Lines& lines);
bool CheckAngles(const kovra::DataCellTypeParam& definition, Lines& lines);
bool CheckTrigAndTacho(const kovra::TriggerParam& trigger, const kovra::TachoSensorParam& tacho,
                       Lines& lines);

/// Whether the sensors can give the measurement in this unit; null stands for none and passes.
bool CheckUnitMeasurability(const kovra::DataCellTypeParam& definition, const kovra::Unit* unit,
                            Lines& lines);

// The unit of a measurement.

/// The units to choose from: first the user's own one, where a sensor has such.
std::vector<kovra::Unit> Units(const kovra::DataCellTypeParam& definition);
void RepairUnit(kovra::DataCellTypeParam& definition);  // a unit that can't be had becomes the first of Units

/// How often the signal is integrated on its way from the sensors to the unit.
int GetIntegrations(const kovra::DataCellTypeParam& definition);
void Fit(kovra::DataCellTypeParam& definition);  // raises the high-pass to 1 Hz if the signal is integrated

// Keeping the instrument's sensors with a measuring place.

/// Copies the sensors on the given channels; on its other channels the place has none then.
void StoreSensors(kovra::MeasPlaceParam& place, const std::set<uint32_t>& acChannels,
                  const std::set<uint32_t>& dcChannels);
void StoreSensorsAc(kovra::MeasPlaceParam& place, uint32_t channel);  // the place then has this sensor only

}  // namespace wrapper
