#include "device/temperature.h"

namespace engine {

bool frame2temperature(uint16_t word, float& celsius, bool& error, bool& busError) {
    celsius = word * 0.02 - 273.15;
    error = word & temperatureError;
    busError = word == temperatureBusError;
    return word != 0;
}

}  // namespace engine
