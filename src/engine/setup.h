#pragma once

#include <array>
#include <string>
#include <vector>

#include "device/protocol.h"
#include "kovra/measure/sensors.h"
#include "kovra/measure/triggerparam.h"

namespace engine {

/// What a run of the engine measures with.
struct Setup {
    std::string inputPath;  // a file with frequency, RMS value and phase of a sine; empty: the board measures
    device::StreamSetup stream;
    kovra::TriggerParam trig = kovra::TriggerParam::def;
    kovra::TachoSensorParam tacho = kovra::TachoSensorParam::def;

    // The sensors, by channel.
    std::vector<kovra::ACSensorParam> acs;
    std::vector<kovra::DCSensorParam> dcs;
    std::vector<kovra::TachoSensorParam> tachos;

    bool speedDetection = false;          // nothing but the speed is wanted
    bool runup = false;                   // the run-up's mode says when to measure again
    uint32_t prolongation = 0;            // s of settling, on top of what the chain needs
    std::array<std::string, 4> linFiles;  // filters that make sensors linear, by AC channel; empty for none
};

}  // namespace engine
