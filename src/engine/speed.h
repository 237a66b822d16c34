#pragma once

#include <cstdint>

// The running speed of a machine, and where it is known from.
namespace engine {

enum class SpeedSource : int32_t {
    None = 0,
    Tacho = 1,
    Entered = 2,
    Selected = 3,  // chosen from the lines of a spectrum
};

struct Speed {
    double value = 0;  // Hz
    SpeedSource source = SpeedSource::None;
};

}  // namespace engine
