#pragma once

#include <functional>
#include <optional>

#include "text/DateTimeFormater.h"

// The way from the widgets up to the rest of the program; screen/connect.cpp fills it in.
namespace gui {

struct Battery {
    double volts = 0;
    std::optional<int> percent;  // -1 when it is empty; none without a table of the battery's voltages
};

/// The state of the flash disk's thread in which the disk can be used.
inline constexpr int STORAGE_READY = 1;

/// What the widgets need of the board, the disk and the settings, which do not lie below them.
struct Hooks {
    std::function<void()> toggleLamp = [] {};
    std::function<void(bool on)> switchThermometer = [](bool) {};
    std::function<std::optional<float>()> temperature = [] { return std::nullopt; };  // °C
    std::function<bool()> isBoardHeld = [] { return false; };                         // by a measurement
    std::function<std::optional<Battery>()> battery = [] { return std::nullopt; };    // none: not read yet
    std::function<int()> storageState = [] { return 0; };

    // How the user wants to see and type values.
    std::function<text::DateFormats()> dateFormat = [] { return text::DateFormats::DayMonthYear; };
    std::function<bool()> isImperial = [] { return false; };
    std::function<double()> speedFactor = [] { return 1.0; };      // the user's unit in 1 Hz
    std::function<double()> frequencyFactor = [] { return 1.0; };  // likewise
};
inline Hooks hooks;

}  // namespace gui
