#pragma once

#include <optional>
#include <vector>

#include "engine/bufferblock.h"
#include "mathm/avg.h"

namespace engine {

/// The mean of some blocks of a signal, sample by sample, with the tacho marks of the last one.
class BufferTime : public BufferBlock {
public:
    struct Params {
        Blocks blocks;
        float coef = 1;  // into the unit of the result

        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return m_params == params; }
    Kind Type() const override { return TIME; }

    std::vector<float> wave;
    std::vector<uint8_t> marks;

private:
    int Store(int from, int count) override;
    int Evaluate() override;
    void Restart() override { m_average->Restart(); }
    bool IsAtStart() const override { return m_average->IsAtStart(); }

    Params m_params;
    Ring<float> m_samples;
    Ring<uint8_t> m_tacho;
    std::optional<mathm::AvgLinear> m_average;
};

}  // namespace engine
