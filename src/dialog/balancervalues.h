#pragma once

#include <map>

#include "dialog/numbers.h"
#include "kovra/project/balancerrecords.h"
#include "wrapper/report/balancer.h"

namespace dialog {

/// Lets the user type the vibration of a run instead of measuring it, in the units of the head.
class BalancerValues : public Numbers {
public:
    using Values = std::map<int, wrapper::APS>;  // by measuring point, from 0

    BalancerValues(Values values, const kovra::BalancerHead& head)
        : m_values(std::move(values)), m_head(head) {}

    const Values& Get() const { return m_values; }

private:
    void DoMenu() override;

    Values m_values;
    const kovra::BalancerHead& m_head;
};

}  // namespace dialog
