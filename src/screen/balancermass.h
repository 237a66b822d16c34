#pragma once

#include "kovra/project/projectbalancer.h"
#include "screen/screen.h"

namespace screen {

/// The sum of all weights that a balancing job has put on the rotor, plane by plane.
class BalancerMass : public Screen {
public:
    explicit BalancerMass(const kovra::ProjectBalancer& project) : m_project(project) {}

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;

private:
    void Show(int plane);

    const kovra::ProjectBalancer& m_project;
    int m_plane = 0;
};

}  // namespace screen
