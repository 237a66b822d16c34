#pragma once

#include "engine/bufferbytrigs.h"
#include "mathm/avg.h"
#include "mathm/orda.h"

namespace engine {

/// Compares the vibration of two places at the running speed, by amplitude and phase.
class BufferPshift : public BufferRevolutions {
public:
    struct Params {
        Revolutions revolutions;
        double userSpeed = 0;  // Hz; 0 follows the tacho
        float coef1 = 1;       // factor from mV to the unit to compare, without the integrations
        int I1 = 0;            // integrations of the first signal; below 0: differentiations
        float coef2 = 1;
        int I2 = 0;

        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return m_params == params; }
    Kind Type() const override { return PSHIFT; }

    /// The second signal in relation to the first; all FLT_MAX where one of them is not known.
    mathm::AvgPshift::Result result = {};

private:
    int Evaluate() override;
    void SetUndefined() override;
    mathm::AvgCount& GetCount() override { return m_average; }
    void CalculateAmplPhase(const BufferByTrigs& block, float coef, int integrations, float& amplitude,
                            float& phase);

    Params m_params;
    mathm::Orda m_orda;
    mathm::AvgPshift m_average;
};

}  // namespace engine
