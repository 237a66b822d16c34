#pragma once

#include <map>

#include "dialog/numbers.h"
#include "kovra/project/balancerrecords.h"
#include "wrapper/report/balancer.h"

namespace dialog {

/// Asks for the influences of a trial weight, in mm/s for each kilogram, or shows them (m_readonly).
class BalancerDf : public Numbers {
public:
    using Factors = std::map<int, wrapper::AP>;  // by measuring point, from 0

    /// The plane of the trial weight counts from 0.
    BalancerDf(Factors factors, int trialPlane, const kovra::BalancerHead& head)
        : m_factors(std::move(factors)), m_trialPlane(trialPlane), m_head(head) {}

    const Factors& Get() const { return m_factors; }

private:
    void DoMenu() override;

    Factors m_factors;
    const int m_trialPlane;
    const kovra::BalancerHead& m_head;
};

}  // namespace dialog
