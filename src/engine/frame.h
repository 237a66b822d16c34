#pragma once

#include <array>
#include <cstdint>
#include <limits>

#include "containers/signal.h"
#include "kovra/core/filetime.h"

namespace engine {

/// What the board sent, decoded: the samples that every chain begins with. Its arrays stay where they are for
/// a whole run.
struct Frame {
    std::array<uint8_t, 16> head = {};  // of the last raw frame
    int32_t ns = 0;                     // samples of each channel
    int32_t fs = 1;                     // Hz

    std::array<containers::Signal<float>, 4> ac;  // mV
    bool icpError = false;                        // on any channel
    std::array<bool, 4> icpErrors = {};
    bool overload = false;  // stays false, see `overloads`
    std::array<bool, 4> overloads = {};
    std::array<float, 4> dc = {};  // mV
    std::array<bool, 4> dcOverloads = {};

    // Filters remember errors. For each channel, in s: the time from the end of the last earlier frame with
    // an error to the end of this frame, and how long the correction of the sensor remembers an error.
    static constexpr double NEVER = std::numeric_limits<double>::infinity();
    std::array<double, 4> sinceIcpError = {NEVER, NEVER, NEVER, NEVER};
    std::array<double, 4> sinceOverload = {NEVER, NEVER, NEVER, NEVER};
    std::array<double, 4> initSeconds = {};

    containers::Signal<uint8_t> rawTacho;  // as received, or found in a signal used in its place
    containers::Signal<uint8_t> tacho;     // pulses that count
    containers::Signal<float> speeds;      // Hz, for each sample; 0 while none is known
    double speed = 0;                      // Hz, at the beginning of the frame
    bool speedKnown = false;               // `speed` was measured, or waited for long enough
    containers::Signal<uint8_t> trigger;   // marks that start a block

    kovra::_FILETIME time;

    // Raw words, see device::BatteryVolts and engine::frame2temperature.
    uint32_t battery = 0xFFFF;
    uint32_t tempExt = 0;
    uint32_t tempInt = 0;

    bool Set(int samples);
    void CopyDataTo(Frame& other) const;

    /// Whether both hold the same samples, but for a step of the board's converters.
    bool CompareData(const Frame& other) const;
};

}  // namespace engine
