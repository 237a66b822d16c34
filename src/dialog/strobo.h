#pragma once

#include "dialog/settings.h"
#include "instrument/modules.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits what the stroboscope flashes with.
class Strobo : public Settings<instrument::StroboSettings, wrapper::stroboparam2str> {
public:
    using Settings::Settings;

private:
    void DoMenu() override;
    bool Check(Lines& errors) const override;
    void Repair() override;
};

}  // namespace dialog
