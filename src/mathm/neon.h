#pragma once

#include <memory>
#include <span>
#include <vector>

struct kiss_fftr_state;

// The vector functions that the analysis stands on: Fourier transform and FIR filters. Single precision,
// samples in time order, a whole block at a time. What a block needs is allocated in Set.
namespace neon {

bool init();

/// Numbers too small for their format count as zero on the calling thread from here on. Filters that are fed
/// with silence would else get very slow.
void flushDenormals();

/// X[k] = sum of x[i] exp(-2 pi j k i / n) for k = 0 .. n/2, not scaled.
class Fft {
public:
    Fft();
    ~Fft();

    bool Set(int n);  // even; the plan is kept as long as n stays the same
    int Len() const { return m_len; }

    /// n samples in; n + 2 values out, real and imaginary parts in turn.
    void Process(const float* in, float* out) const;

private:
    std::unique_ptr<kiss_fftr_state, void (*)(kiss_fftr_state*)> m_plan;
    int m_len = 0;
};

/// A tap, and where the sample lies that it multiplies for the first output.
struct Tap {
    float value;
    int offset;
};

/// Filters and keeps every factor-th value, the first of each block among them.
class FirDecimator {
public:
    void Set(std::span<const float> taps, int factor, int length);  // length of a block: a multiple of factor
    void Process(const float* in, float* out);

private:
    int m_factor = 1;
    int m_outLen = 0;
    int m_history = 0;  // samples kept of earlier blocks, in each phase
    int m_stride = 0;   // from phase to phase
    std::vector<Tap> m_taps;
    std::vector<float> m_phases;  // phase p holds the samples p, p + factor, p + 2 factor, ...
};

/// Puts factor - 1 zeros behind each sample, filters, and makes up for the level that the zeros take.
class FirInterpolator {
public:
    void Set(std::span<const float> taps, int factor, int length);
    void Process(const float* in, float* out);

private:
    int m_factor = 1;
    int m_length = 0;
    int m_history = 0;
    std::vector<std::vector<Tap>> m_taps;  // for each output phase the taps that meet no zeros
    std::vector<float> m_samples;          // the end of the last block, then the new one
    std::vector<float> m_phase;            // outputs of one phase
};

}  // namespace neon
