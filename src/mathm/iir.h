#pragma once

#include <string>
#include <vector>

namespace mathm {

/// A filter of up to five second-order sections, designed beforehand.
///
/// The sections work side by side, each some samples behind the one before it, so that none waits for
/// another. At the end of a block the last samples are pushed through with zeros behind them, and the
/// sections then go back to where they stood: the next block continues there.
class Iir {
public:
    /// Loads from a file the design with the cut-off frequency nearest to `f`, and forgets all samples.
    bool SetCoef(const std::string& path, double f);

    /// A factor of the output, on top of the design's own.
    void SetGain(double gain) { m_gain = gain; }

    /// May work in place.
    void Process(const float* source, float* destination, int count);

private:
    using Two = double __attribute__((vector_size(16)));

    /// Two sections. They pass everything until they get their coefficients.
    struct Pair {
        Two b0 = {1, 1}, b1 = {}, b2 = {}, a1 = {}, a2 = {};
    };
    /// The last output of a pair, and what is already known of its next three.
    struct State {
        Two output = {}, next = {}, second = {}, third = {};
    };

    template <int count>
    struct Cascade;
    template <int pairs>
    void Run(const float* source, float* destination, int count);

    std::vector<Pair> m_pairs;
    std::vector<State> m_states;
    double m_scaleIn = 1;
    double m_scaleOut = 1;
    double m_gain = 1;
};

}  // namespace mathm
