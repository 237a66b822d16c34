#include "mathm/neon.h"

#include <algorithm>
#include <cfloat>
#include <cstdlib>
#include <kiss_fftr.h>
#ifdef __SSE2__
#include <xmmintrin.h>
#endif

namespace neon {
namespace {

using Four = float __attribute__((vector_size(16)));
using FourAnywhere = float __attribute__((vector_size(16), aligned(4), may_alias));

// Outputs that are computed together, so that their sums stay in registers.
constexpr int vectors = 8;
constexpr int tile = 4 * vectors;

constexpr int RoundUp(int count) {
    return (count + tile - 1) / tile * tile;
}

/// Computes `tile` values of out[m] = sum of tap * samples[offset + m].
inline void ConvolveTile(const std::vector<Tap>& taps, const float* samples, float* out) {
    Four sums[vectors] = {};
    for (const Tap& tap : taps) {
        const float* from = samples + tap.offset;
#pragma GCC unroll 8
        for (int i = 0; i < vectors; ++i)
            sums[i] += tap.value * *reinterpret_cast<const FourAnywhere*>(from + 4 * i);
    }
#pragma GCC unroll 8
    for (int i = 0; i < vectors; ++i)
        *reinterpret_cast<FourAnywhere*>(out + 4 * i) = sums[i];
}

/// Computes `count` values, but reads the samples of whole tiles.
void Convolve(const std::vector<Tap>& taps, const float* samples, float* out, int count) {
    int done = 0;
    for (; done + tile <= count; done += tile)
        ConvolveTile(taps, samples + done, out + done);
    if (done == count) return;
    float last[tile];
    ConvolveTile(taps, samples + done, last);
    std::copy_n(last, count - done, out + done);
}

/// Samples of earlier blocks that the filter reaches back to, in one phase.
int History(std::span<const float> taps, int factor) {
    return (static_cast<int>(taps.size()) - 1 + factor - 1) / factor;
}

template <int factor>
void Split(const float* in, float* phases, int stride, int count) {
    for (int i = 0; i < count; ++i)
        for (int phase = 0; phase < factor; ++phase)
            phases[phase * stride + i] = in[factor * i + phase];
}

}  // namespace

bool init() {
    return true;
}

void flushDenormals() {
#if defined(__SSE2__)
    _mm_setcsr(_mm_getcsr() | 0x8040);  // 0x8000: results, 0x0040: operands
#elif defined(__arm__)
    __builtin_arm_set_fpscr(__builtin_arm_get_fpscr() | 1 << 24);
#elif defined(__aarch64__)
    __builtin_aarch64_set_fpcr(__builtin_aarch64_get_fpcr() | 1 << 24);
#endif
}

Fft::Fft() : m_plan(nullptr, [](kiss_fftr_state* plan) { std::free(plan); }) {}
Fft::~Fft() = default;

bool Fft::Set(int n) {
    if (m_plan && n == m_len) return true;
    m_plan.reset(n > 0 && n % 2 == 0 ? kiss_fftr_alloc(n, 0, nullptr, nullptr) : nullptr);
    m_len = m_plan ? n : 0;
    return m_plan != nullptr;
}

void Fft::Process(const float* in, float* out) const {
    kiss_fftr(m_plan.get(), in, reinterpret_cast<kiss_fft_cpx*>(out));
}

void FirDecimator::Set(std::span<const float> taps, int factor, int length) {
    m_factor = factor;
    m_outLen = length / factor;
    m_history = History(taps, factor);
    m_stride = m_history + RoundUp(m_outLen);
    m_phases.assign(factor * m_stride, 0);

    m_taps.clear();
    for (int t = 0; t < static_cast<int>(taps.size()); ++t) {
        const int back = (t + factor - 1) / factor;
        m_taps.push_back({taps[t], (back * factor - t) * m_stride + m_history - back});
    }
}

void FirDecimator::Process(const float* in, float* out) {
    float* now = m_phases.data() + m_history;
    switch (m_factor) {
        case 2:
            Split<2>(in, now, m_stride, m_outLen);
            break;
        case 3:
            Split<3>(in, now, m_stride, m_outLen);
            break;
        default:
            for (int phase = 0; phase < m_factor; ++phase)
                for (int i = 0; i < m_outLen; ++i)
                    now[phase * m_stride + i] = in[m_factor * i + phase];
    }
    Convolve(m_taps, m_phases.data(), out, m_outLen);
    for (int phase = 0; phase < m_factor; ++phase) {
        float* begin = m_phases.data() + phase * m_stride;
        std::copy_n(begin + m_outLen, m_history, begin);
    }
}

void FirInterpolator::Set(std::span<const float> taps, int factor, int length) {
    m_factor = factor;
    m_length = length;
    m_history = History(taps, factor);
    m_samples.assign(m_history + RoundUp(length), 0);
    m_phase.assign(length, 0);

    m_taps.assign(factor, {});
    for (int t = 0; t < static_cast<int>(taps.size()); ++t)
        m_taps[t % factor].push_back({taps[t], m_history - t / factor});
}

void FirInterpolator::Process(const float* in, float* out) {
    const auto factor = static_cast<float>(m_factor);
    float* now = m_samples.data() + m_history;
    for (int i = 0; i < m_length; ++i)
        now[i] = in[i] < FLT_MAX ? in[i] * factor : in[i];

    for (int phase = 0; phase < m_factor; ++phase) {
        Convolve(m_taps[phase], m_samples.data(), m_phase.data(), m_length);
        for (int i = 0; i < m_length; ++i)
            out[m_factor * i + phase] = m_phase[i];
    }
    std::copy_n(m_samples.data() + m_length, m_history, m_samples.data());
}

}  // namespace neon
