#pragma once

#include <cstdint>
#include <set>

#include "kovra/project/measplaceparam.h"

// Measuring places and the instrument's sensors.
namespace wrapper::mp {

void SetDefaults(kovra::MeasPlaceParam& place);  // gives the place the sensors of the instrument

/// Gives the instrument the settling prolongation of the place, and its sensors on these channels. The user
/// is told which sensors, unless they were compared before and are still the same: then the instrument keeps
/// its own and only learns where they sit. He is also told the pulses per rotation when they have changed,
/// unless there is only 1. True when he was told anything.
bool loadSensors(const kovra::MeasPlaceParam& place, const std::set<uint8_t>& acChannels,
                 const std::set<uint8_t>& dcChannels, double pulses = 1);

/// Gives the instrument a single sensor, as loadSensors does.
bool loadSensor(uint8_t channel, const kovra::ACSensorParam& sensor);

/// Tells the user of the pulses per rotation of a place whose sensors are not compared.
void TellPulses(double pulses);

}  // namespace wrapper::mp
