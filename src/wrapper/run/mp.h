#pragma once

#include <cstdint>
#include <set>

#include "kovra/project/measplaceparam.h"

// Measuring places and the instrument's sensors.
namespace wrapper::mp {

void SetDefaults(kovra::MeasPlaceParam& place);  // gives it the sensors of the instrument

/// Gives the instrument the sensors that the place has on these channels, and tells the user which ones when
/// they are others or were not compared yet. Answers whether it did. Otherwise the instrument keeps its own,
/// also unnamed ones that differ a little; only where they sit is taken over silently. Other pulses per
/// rotation than 1 are told with them.
bool loadSensors(const kovra::MeasPlaceParam& place, const std::set<uint8_t>& acChannels,
                 const std::set<uint8_t>& dcChannels, double pulses = 1);

/// Gives the instrument a single sensor, as loadSensors does.
bool loadSensor(uint8_t channel, const kovra::ACSensorParam& sensor);

/// Tells the user of the pulses per rotation of a place whose sensors are not compared.
void TellPulses(double pulses);

}  // namespace wrapper::mp
