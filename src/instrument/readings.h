#pragma once

#include <optional>

// What the measurement board told last of itself, in units that are shown.
namespace instrument {

struct Battery {
    double volts = 0;
    std::optional<int> percent;  // -1 when it is empty; none without a table of the battery's voltages
};

std::optional<Battery> GetBattery();    // none: not read yet
std::optional<float> GetThermometer();  // °C; none while the external sensor gives no value

}  // namespace instrument
