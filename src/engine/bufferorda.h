#pragma once

#include <array>

#include "engine/bufferbytrigs.h"
#include "kovra/measure/enums.h"
#include "mathm/avg.h"
#include "mathm/orda.h"

namespace engine {

/// The vibration at the running speed and at its multiples, with its phase to the tacho mark.
class BufferOrda : public BufferRevolutions {
public:
    struct Params {
        Revolutions revolutions;
        kovra::SpecAveragingTypes averaging = kovra::SpecAveragingTypes::Linear;
        float coef = 1;  // factor from mV to the unit of the result, without the integrations
        int I = 0;       // integrations of the result; below 0: differentiations

        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return m_params == params; }
    Kind Type() const override { return ORDA; }

    /// Element 0 is the half order, k the order k; FLT_MAX where it is not known.
    using Orders = std::array<float, 11>;
    Orders amplitudes = {};  // RMS
    Orders phases = {};      // degrees
    Orders real = {};
    Orders imaginary = {};
    float slowest = 0;  // Hz, the speed of the slowest average so far

private:
    int Evaluate() override;
    void SetUndefined() override;
    mathm::AvgCount& GetCount() override { return m_average; }
    void Integrate();

    Params m_params;
    mathm::Orda m_orda;
    mathm::AvgOrda m_average;
};

}  // namespace engine
