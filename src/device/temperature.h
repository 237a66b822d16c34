#pragma once

#include <cstdint>

namespace engine {

// Temperature words that are none.
inline constexpr uint16_t temperatureError = 0x8000;     // with this bit the sensor failed
inline constexpr uint16_t temperatureBusError = 0xE12C;  // it could not be reached

/// A temperature word of the measurement board in degrees Celsius. False when there is no value yet.
bool frame2temperature(uint16_t word, float& celsius, bool& error, bool& busError);

}  // namespace engine
