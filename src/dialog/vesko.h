#pragma once

#include "dialog/settings.h"
#include "kovra/measure/kindparams.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits what the machine diagnosis and the meter measure, and by which limits they judge.
class Vesko : public Settings<kovra::VeskoParam, wrapper::veskoparam2str> {
public:
    /// The limits of the diagnosis always follow from the machine's speed. The meter also has standards with
    /// fixed limits.
    Vesko(const kovra::VeskoParam& record, bool meter) : Settings(record), m_meter(meter) {}

private:
    void DoMenu() override;
    bool Check(Lines& errors) const override;
    void Repair() override;

    const bool m_meter;
};

}  // namespace dialog
