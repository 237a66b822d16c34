#pragma once

#include <string>

#include "kovra/measure/datacelltypeparam.h"
#include "kovra/measure/sensors.h"
#include "text/formater.h"

// Measurements and sensors in one line.
namespace wrapper {

/// A measurement definition in one line: "SPECTRUM; ch1; 1-400Hz".
bool meas2str(const kovra::DataCellTypeParam& definition, bool withUnit, text::formater& out);

bool acsensor2str(const kovra::ACSensorParam& sensor, text::formater& out);
bool dcsensor2str(const kovra::DCSensorParam& sensor, text::formater& out);

/// The name with the axis: "ACC1 triax X". A sensor without a name is said to have none.
bool sensorname2str(const char* name, kovra::SensorFlags flags, text::formater& out);
/// The name with the axis, or nothing for a sensor without a name.
bool sensorcaption2str(const char* name, kovra::SensorFlags flags, text::formater& out);
bool triaxText(const std::string& name, text::formater& out);  // "triax ", unless the name says it

}  // namespace wrapper
