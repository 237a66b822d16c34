#pragma once

#include <memory>

#include "engine/bufferblock.h"
#include "kovra/measure/enums.h"
#include "mathm/avg.h"
#include "mathm/shaftsensors.h"

namespace engine {

/// The largest displacement of a shaft in any direction, from two probes around it.
class BufferSmax : public BufferBlock {
public:
    struct Params {
        Blocks blocks;
        kovra::StatAveragingTypes averaging = kovra::StatAveragingTypes::Linear;
        float coef1 = 1;  // into the unit of the result
        float coef2 = 1;
        float angle1 = 0;  // where the probes sit, in degrees
        float angle2 = 0;

        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return m_params == params; }
    Kind Type() const override { return SMAX; }

    float value = 0;  // infinite when it is not known

private:
    int Store(int from, int count) override;
    int Evaluate() override;
    void Restart() override { m_average->Restart(); }
    bool IsAtStart() const override { return m_average->IsAtStart(); }
    float GetSmax() const;

    Params m_params;
    mathm::ShaftSensors m_sensors;
    Ring<float> m_samples1;
    Ring<float> m_samples2;
    std::unique_ptr<mathm::AvgStat> m_average;
};

}  // namespace engine
