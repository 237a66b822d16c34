#pragma once

#include "dialog/settings.h"
#include "instrument/global.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits the settings that hold for the whole instrument.
class Globals : public Settings<instrument::GlobalSettings, wrapper::globalparam2str> {
public:
    using Settings::Settings;

private:
    void DoMenu() override;
    bool Check(Lines& errors) const override;
    void Repair() override;
};

}  // namespace dialog
