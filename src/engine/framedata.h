#pragma once

#include <array>
#include <cstdint>

#include "containers/signal.h"
#include "engine/pin.h"

namespace kovra {
struct SignalSourceParam;
}

namespace engine {

/// What a recorder takes of each frame. It points into the engine's frame and to the pins of the chain, so it
/// is filled once. What is not recorded is null.
struct FrameData {
    const uint8_t* head = nullptr;  // the board's, 16 bytes
    const PinTrig* tachos = nullptr;
    std::array<const PinSignal*, 4> acs = {};  // mV
    std::array<const float*, 4> dcs = {};      // mV, one value each
    const float* speeds = nullptr;             // Hz, for each sample of the engine's frame
    int32_t datalen = 0;                       // samples of each pin
};

/// Whether the frame has everything that a recording of this source needs; logs what it has not.
bool verify(const FrameData& frameData, const kovra::SignalSourceParam& param);

/// Writes a frame as the board would, but calibrated, with the channels in order, and with DC values in each
/// head.
bool code(const FrameData& frameData, const kovra::SignalSourceParam& param, uint8_t counter,
          containers::Signal<uint8_t>& frame);

}  // namespace engine
