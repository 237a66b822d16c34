#pragma once

#include <vector>

#include "engine/bufferblock.h"

namespace engine {

/// A long signal in few samples: each short stretch becomes the RMS values of its negative and of its
/// positive part, in the order of its extremes. A stretch on one side of zero becomes two equal samples, each
/// with half its power.
class BufferDorn : public BufferBlock {
public:
    struct Params {
        Blocks blocks;      // counted in compressed samples; one block makes a result
        double fsin = 0;    // Hz, of the signal
        double dornfs = 0;  // Hz, of the result
        float coef = 1;     // into the unit of the result

        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return m_params == params; }
    Kind Type() const override { return DORN; }

    std::vector<float> wave;
    std::vector<uint8_t> marks;  // tacho marks, by sample of `wave`

    // The input is the block before its compression, the output what came of it.
    float inputRms = 0;
    float outputRms = 0;
    float inputPeak = 0;
    float outputPeak = 0;

private:
    /// A stretch of the signal that becomes two samples.
    struct Window {
        float greatest = 0;
        float least = 0;
        int greatestAt = 0;
        int leastAt = 0;
        float positives = 0;  // sum of squares
        float negatives = 0;
        int positiveCount = 0;
        int count = 0;
        bool mark = false;

        void Add(const float* samples, int count, float coef);
        void Compress(float (&values)[2]) const;
    };

    int Store(int from, int count) override;
    int SamplesFor(int written) const override;
    int Evaluate() override;

    Params m_params;
    int m_windowLen = 0;
    Window m_window;  // goes on from block to block
    Ring<float> m_samples;
    Ring<uint8_t> m_marks;
    Ring<Window> m_windows;
};

}  // namespace engine
