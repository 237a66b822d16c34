#pragma once

#include "dialog/settings.h"
#include "instrument/modules.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits the scale of the ultrasound level.
class Ultrasound : public Settings<instrument::UltrasoundSettings, wrapper::ultrasoundparam2str> {
public:
    using Settings::Settings;

private:
    void DoMenu() override;
};

}  // namespace dialog
