#pragma once

#include "dialog/settings.h"
#include "instrument/modules.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits whether the stroboscope flashes at a rate that the user sets or with the tacho.
class Strobo : public Settings<instrument::StroboSettings, wrapper::stroboparam2str> {
public:
    using Settings::Settings;

private:
    void DoMenu() override;
    bool Check(Lines& errors) const override;
    void Repair() override;
};

}  // namespace dialog
