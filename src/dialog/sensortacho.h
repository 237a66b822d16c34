#pragma once

#include "dialog/settings.h"
#include "kovra/measure/sensors.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits the tacho input. The measurement board can find the trigger level by itself.
class SensorTacho : public Settings<kovra::TachoSensorParam, wrapper::tachoparam2str> {
public:
    using Settings::Settings;

private:
    void DoMenu() override;
    void Choose(MenuItem& row, const SubmenuItem& choice) override;
    bool Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;
    bool Check(Lines& errors) const override;
    void Repair() override;
    void Detect();

    // The signal's extremes when the level was detected, in V.
    double m_minimum = 0;
    double m_maximum = 0;  // 0 when no level was detected
};

}  // namespace dialog
