#include "instrument/readings.h"

#include "device/device.h"
#include "device/temperature.h"

namespace instrument {

std::optional<Battery> GetBattery() {
    constexpr uint16_t notRead = 0xFFFF;
    const uint16_t word = device::GetBattery();
    if (word == notRead) return std::nullopt;
    Battery battery = {.volts = device::BatteryVolts(word)};
    if (device::hasBatteryValues()) battery.percent = device::BatteryPercent(battery.volts);
    return battery;
}

std::optional<float> GetThermometer() {
    float celsius = 0;
    bool error = false;
    bool busError = false;
    if (!engine::frame2temperature(device::GetTempExt(), celsius, error, busError)) return std::nullopt;
    if (error || busError) return std::nullopt;
    return celsius;
}

}  // namespace instrument
