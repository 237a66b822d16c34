#pragma once

#include <optional>
#include <vector>

#include "engine/bufferblock.h"
#include "kovra/measure/enums.h"
#include "mathm/avg.h"
#include "mathm/fft.h"
#include "mathm/specwindow.h"

namespace engine {

/// The spectrum of a signal, averaged over blocks that may overlap.
class BufferSpec : public BufferBlock {
public:
    struct Params {
        Blocks blocks;
        int lines = 0;
        int overlap = 0;  // percent
        kovra::SpecAveragingTypes averaging = kovra::SpecAveragingTypes::Linear;
        bool timeSynchro = false;                   // averages the weighted blocks and not their spectra
        const mathm::SpecWindow* window = nullptr;  // the engine's, of a block's length
        float coef = 1;                             // into the unit of the result
        bool anglesAgainstRotation = false;

        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return m_params == params; }
    Kind Type() const override { return SPEC; }

    std::vector<float> amplitudes;  // RMS, by line; line 0 is the mean
    std::vector<float> phases;      // degrees; FLT_MAX where the averages don't agree
    std::vector<float> wave;        // the last block

private:
    int Store(int from, int count) override;
    int Evaluate() override;
    void Restart() override;
    bool IsAtStart() const override { return GetCount().IsAtStart(); }
    const mathm::AvgCount& GetCount() const;

    Params m_params;
    Ring<float> m_samples;
    std::vector<float> m_weighted;
    std::vector<float> m_fftOut;
    std::vector<float> m_real;
    std::vector<float> m_imaginary;
    mathm::Fft m_fft;
    mathm::AvgOrda m_average;
    std::optional<mathm::AvgLinear> m_timeAverage;
};

}  // namespace engine
