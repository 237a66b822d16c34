#include "screen/connect.h"

#include "base/brand.h"
#include "base/calibration.h"
#include "base/lg.h"
#include "device/device.h"
#include "device/temperature.h"
#include "graphic/color.h"
#include "graphic/fonts.h"
#include "graphic/polar.h"
#include "gui/hooks.h"
#include "gui/messagebox.h"
#include "gui/symbols.h"
#include "instrument/global.h"
#include "stdutils/stdutils.h"
#include "storage/storage.h"
#include "text/strings.h"
#include "text/text.h"
#include "wrapper/texts/exceptions.h"
#include "wrapper/texts/times.h"

namespace screen {

namespace {

bool createFonts(const std::string& file) {
    constexpr int pixels[] = {10, 12, 15, 20};  // by slot
    bool done = true;
    for (int slot = 0; slot <= graphic::fonts::maxfont(); slot++)
        done &= graphic::fonts::createfont(slot, file.c_str(), pixels[slot], -1);
    base::lg::text(base::lg::trace, "initializing symbols");
    gui::symbols::init(1);
    base::lg::text(base::lg::trace, "symbols initialized");
    return done;
}

std::string dateText(const kovra::TimeInfo& date) {
    text::formaterex out(32);
    wrapper::date2str(date, out);
    return out.Finish();
}

std::optional<gui::Battery> battery() {
    constexpr uint16_t notRead = 0xFFFF;
    const uint16_t word = device::GetBattery();
    if (word == notRead) return std::nullopt;
    gui::Battery battery = {.volts = device::BatteryVolts(word)};
    if (device::hasBatteryValues()) battery.percent = device::BatteryPercent(battery.volts);
    return battery;
}

std::optional<float> temperature() {
    float celsius = 0;
    bool error = false;
    bool busError = false;
    if (!engine::frame2temperature(device::GetTempExt(), celsius, error, busError)) return std::nullopt;
    if (error || busError) return std::nullopt;
    return celsius;
}

void showError(const std::string& message, const std::vector<std::string>& details) {
    gui::Messagebox::Show(graphic::color::err, gui::Messagebox::Ok, message, &details);
}

}  // namespace

void Connect() {
    base::brand::onColor = graphic::color::setBrand;
    base::calibration::dateText = dateText;
    base::calibration::outOfDateText = [] { return text::Messages.CalibrationOutOfDate; };
    stdutils::report = showError;
    text::createFonts = createFonts;
    graphic::Polar::phaseByRange = instrument::recalcPhaseByRange;

    instrument::setBackground = [](instrument::Backgrounds background) {
        background == instrument::Backgrounds::White ? graphic::color::setWhite()
                                                     : graphic::color::setBlack();
    };
    wrapper::ShowException = [](const std::string& caption, const std::exception& exception) {
        base::lg::text(base::lg::error, "Err: %s", caption.c_str());
        showError(caption, {exception.what()});
    };

    gui::hooks.toggleLamp = device::Light;
    gui::hooks.switchThermometer = [](bool on) { on ? device::TurnOnTemp() : device::TurnOffTemp(); };
    gui::hooks.temperature = temperature;
    gui::hooks.isBoardHeld = device::isCaptured;
    gui::hooks.battery = battery;
    gui::hooks.storageState = storage::GetState;
    gui::hooks.dateFormat = [] { return instrument::GetGlobal().dateFormat; };
    gui::hooks.isImperial = [] { return instrument::GetGlobal().units == kovra::ImperialMetric::Imperial; };
    gui::hooks.speedFactor = instrument::GetSpeedUnitCoef;
    gui::hooks.frequencyFactor = instrument::GetFreqUnitCoef;
}

}  // namespace screen
