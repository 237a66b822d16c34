#pragma once

#include "dialog/settings.h"
#include "kovra/project/balancerrecords.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits the units that a balancing job is shown in.
class BalancerUnits : public Settings<kovra::BalancerHead, wrapper::balparamunits2str> {
public:
    using Settings::Settings;

private:
    void DoMenu() override;
};

}  // namespace dialog
