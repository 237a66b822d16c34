#pragma once

#include "dialog/settings.h"
#include "kovra/project/projectbalancer.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// The settings of a balancing job. The last two fields are for rows whose settings the head keeps in another
/// form.
struct BalancerSetup {
    BalancerSetup() = default;
    explicit BalancerSetup(const kovra::ProjectBalancer& project);

    kovra::BalancerHead head;
    kovra::BalancerPlane planes[2];  // ProjectBalancer::SetPlanesParams uses as many as the head has
    bool removeTrial[2] = {true, true};
    int32_t planesCnt = 1;
};

/// Edits the machine, its measuring points and how the job is done.
class BalancerSettings : public Settings<BalancerSetup, wrapper::balparam2str> {
public:
    using Settings::Settings;

private:
    void DoMenu() override;
    void Repair() override;
};

}  // namespace dialog
