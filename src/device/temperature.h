#pragma once

#include <cstdint>

// This is in the engine's namespace because the engine's frames carry temperature words, too.
namespace engine {

// Words in the place of a temperature.
inline constexpr uint16_t temperatureError = 0x8000;     // with this bit the sensor failed
inline constexpr uint16_t temperatureBusError = 0xE12C;  // the sensor could not be reached

inline double Celsius(uint16_t word) {
    return word * 0.02 - 273.15;
}

/// A temperature word of the measurement board in degrees Celsius. False when there is no value yet.
bool frame2temperature(uint16_t word, float& celsius, bool& error, bool& busError);

}  // namespace engine
