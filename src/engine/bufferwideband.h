#pragma once

#include <array>
#include <memory>

#include "engine/bufferblock.h"
#include "kovra/measure/enums.h"
#include "mathm/avg.h"

namespace engine {

/// The overall values of a signal, such as RMS value and peak, averaged over some blocks.
class BufferWideband : public BufferBlock {
public:
    struct Params {
        Blocks blocks;
        kovra::StatAveragingTypes averaging = kovra::StatAveragingTypes::Linear;
        float coef = 1;  // into the unit of the result

        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return m_params == params; }
    Kind Type() const override { return WIDEBAND; }

    /// By kovra::DetectTypes, from Rms to Avg. Crest factor and kurtosis of silence are infinite.
    static constexpr int DETECTIONS = 6;
    std::array<float, DETECTIONS> values = {};
    float Get(kovra::DetectTypes detection) const { return values[static_cast<int>(detection)]; }

private:
    int Store(int from, int count) override;
    int Evaluate() override;
    void Restart() override;
    bool IsAtStart() const override { return m_averages[0]->IsAtStart(); }

    Params m_params;
    Ring<float> m_samples;
    std::array<std::unique_ptr<mathm::AvgStat>, DETECTIONS> m_averages;
};

}  // namespace engine
