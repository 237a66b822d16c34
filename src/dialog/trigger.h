#pragma once

#include "dialog/settings.h"
#include "kovra/measure/triggerparam.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits when measurements start, and when a run-up saves.
class Trigger : public Settings<kovra::TriggerParam, wrapper::triggerparam2str> {
public:
    using Settings::Settings;

private:
    void DoMenu() override;
    bool Check(Lines& errors) const override;
    void Repair() override;
};

}  // namespace dialog
