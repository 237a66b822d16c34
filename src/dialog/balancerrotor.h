#pragma once

#include "dialog/settings.h"
#include "kovra/project/projectbalancer.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// Edits what the unbalance of a rotor and its permissible value follow from, in the units of the job.
class BalancerRotor : public Settings<kovra::BalancerHead, wrapper::rotorparam2str> {
public:
    /// The project has the measured speed, which counts when no operating speed is set.
    explicit BalancerRotor(const kovra::ProjectBalancer& project)
        : Settings(project.GetHead()), m_project(project) {}

private:
    void DoMenu() override;
    bool Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;

    const kovra::ProjectBalancer& m_project;
};

}  // namespace dialog
