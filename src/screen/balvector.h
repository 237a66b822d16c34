#pragma once

#include "kovra/project/projectbalancer.h"
#include "screen/pictures.h"

namespace screen {

/// A page for each measuring point: how its vibration went from run to run.
class BalVector : public Pictures {
public:
    explicit BalVector(const kovra::ProjectBalancer& project) : m_project(project) {}

    bool UseMenuTrigger() const override { return false; }

private:
    void draw(std::vector<graphic::Picture>& pages) override;

    const kovra::ProjectBalancer& m_project;
};

}  // namespace screen
