#include "device/temperature.h"

namespace engine {

bool frame2temperature(uint16_t word, float& celsius, bool& error, bool& busError) {
    celsius = Celsius(word);
    error = word & temperatureError;
    busError = word == temperatureBusError;
    return word != 0;
}

}  // namespace engine
