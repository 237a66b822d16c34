#include "mathm/avg.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <numeric>

#include "kovra/core/recalculate.h"
#include "kovra/core/values.h"
#include "mathm/phase.h"

namespace mathm {
namespace {

using kovra::DetectTypes;
using kovra::StatAveragingTypes;

bool IsDefined(float value) {
    return value < FLT_MAX;
}

class AvgStatLin : public AvgStat {
    void OnReset() override { m_sum = 0; }
    void OnProcess(float& value) override {
        m_sum += value;
        value = m_sum / static_cast<float>(m_count);
    }
    float m_sum = 0;
};

class AvgStatSqr : public AvgStat {
    void OnReset() override { m_sum = 0; }
    void OnProcess(float& value) override {
        m_sum += value * value;
        value = std::sqrt(m_sum / static_cast<float>(m_count));
    }
    float m_sum = 0;
};

class AvgStatMax : public AvgStat {
    void OnReset() override { m_value = -FLT_MAX; }
    void OnProcess(float& value) override { value = m_value = std::max(m_value, value); }
    float m_value = 0;
};

class AvgStatMin : public AvgStat {
    void OnReset() override { m_value = FLT_MAX; }
    void OnProcess(float& value) override { value = m_value = std::min(m_value, value); }
    float m_value = 0;
};

class AvgStatMed : public AvgStat {
    void OnReset() override { m_values.clear(); }
    void OnProcess(float& value) override {
        m_values.push_back(value);
        value = median(m_values);
    }
    std::vector<float> m_values;
};

std::unique_ptr<AvgStat> MakeAvgStat(StatAveragingTypes type, DetectTypes detection) {
    switch (type) {
        case StatAveragingTypes::Maximum:
            return std::make_unique<AvgStatMax>();
        case StatAveragingTypes::Minimum:
            return std::make_unique<AvgStatMin>();
        case StatAveragingTypes::Median:
            return std::make_unique<AvgStatMed>();
        default:
            break;
    }
    if (detection == DetectTypes::Rms || detection == DetectTypes::ScaledZeroPeak ||
        detection == DetectTypes::ScaledPeakPeak)
        return std::make_unique<AvgStatSqr>();
    return std::make_unique<AvgStatLin>();
}

}  // namespace

std::unique_ptr<AvgStat> AvgStat::create(uint32_t n, StatAveragingTypes type, DetectTypes detection) {
    auto avg = MakeAvgStat(type, detection);
    avg->SetLen(n);
    return avg;
}

void AvgStatFloat::OnProcess(float& value) {
    if (m_window.size() >= m_n) m_window.erase(m_window.begin(), m_window.end() - (m_n - 1));
    m_window.push_back(value);
    m_count = static_cast<uint32_t>(m_window.size());
    value = calc();
}

float AvgStatFloatLin::calc() const {
    return std::accumulate(m_window.begin(), m_window.end(), 0.f) / static_cast<float>(m_count);
}

float AvgStatFloatSqr::calc() const {
    const float sum = std::inner_product(m_window.begin(), m_window.end(), m_window.begin(), 0.f);
    return std::sqrt(sum / static_cast<float>(m_count));
}

float AvgStatFloatMax::calc() const {
    return *std::ranges::max_element(m_window);
}

float AvgStatFloatMin::calc() const {
    return *std::ranges::min_element(m_window);
}

float AvgStatFloatMed::calc() const {
    return median(m_window);
}

float median(std::vector<float> values) {
    if (values.empty()) return 0;
    std::sort(values.begin(), values.end());
    const size_t middle = values.size() / 2;
    return values.size() % 2 ? values[middle] : (values[middle - 1] + values[middle]) * 0.5f;
}

std::unique_ptr<Avg> Avg::create(kovra::SpecAveragingTypes type, uint32_t length, uint32_t n) {
    if (type == kovra::SpecAveragingTypes::PeakHold) return std::make_unique<AvgPeakHold>(length, n);
    return std::make_unique<AvgLinear>(length, n);
}

Avg::Avg(uint32_t length, uint32_t n) {
    SetLen(n);
    if (n >= 2) m_running.resize(length);
}

void AvgLinear::Process_I(std::vector<float>& values) {
    const bool first = Next();
    if (m_n < 2) return;
    if (first) {
        std::copy(values.begin(), values.end(), m_running.begin());
        return;
    }
    const auto count = static_cast<float>(m_count);
    for (size_t i = 0; i < values.size(); ++i)
        values[i] = (m_running[i] += values[i]) / count;
}

void AvgPeakHold::Process_I(std::vector<float>& values) {
    const bool first = Next();
    if (m_n < 2) return;
    if (first) std::copy(values.begin(), values.end(), m_running.begin());
    for (size_t i = 0; i < values.size(); ++i)
        values[i] = m_running[i] = std::max(m_running[i], values[i]);
}

void AvgOrda::Set(uint32_t n, uint32_t lines, bool peakHold, float threshold) {
    SetLen(n);
    m_peakHold = peakHold;
    m_threshold = threshold;
    for (auto* sum : {&m_sums.real, &m_sums.imaginary, &m_sums.magnitude, &m_sums.power})
        sum->assign(lines, 0);
}

// First and Next compute every line, also one without a value, so that their loops can be vectorised. No two
// of the arrays overlap.

void AvgOrda::First(const float* real, const float* imaginary, float* amplitudes, float* phases) {
    const auto lines = static_cast<int>(m_sums.power.size());
    float *sumReal = m_sums.real.data(), *sumImaginary = m_sums.imaginary.data();
    float *sumMagnitude = m_sums.magnitude.data(), *sumPower = m_sums.power.data();
#pragma GCC ivdep
    for (int i = 0; i < lines; ++i) {
        const float re = real[i], im = imaginary[i];
        const bool defined = (re < FLT_MAX) & (im < FLT_MAX);
        const float power = re * re + im * im;
        const float magnitude = std::sqrt(power);
        sumReal[i] = re;
        sumImaginary[i] = im;
        sumMagnitude[i] = magnitude;
        sumPower[i] = defined ? power : FLT_MAX;
        amplitudes[i] = defined ? magnitude : FLT_MAX;
        phases[i] = defined ? Phase(re, im) : FLT_MAX;
    }
}

template <bool peakHold>
void AvgOrda::Next(const float* real, const float* imaginary, float* amplitudes, float* phases) {
    const auto lines = static_cast<int>(m_sums.power.size());
    const auto count = static_cast<float>(m_count);
    const float threshold = m_threshold;
    float *sumReal = m_sums.real.data(), *sumImaginary = m_sums.imaginary.data();
    float *sumMagnitude = m_sums.magnitude.data(), *sumPower = m_sums.power.data();
#pragma GCC ivdep
    for (int i = 0; i < lines; ++i) {
        const float re = real[i], im = imaginary[i];
        const float before = sumPower[i];
        const bool defined = (re < FLT_MAX) & (im < FLT_MAX) & (before < FLT_MAX);
        const float square = re * re + im * im;
        const float power = peakHold ? std::max(square, before) : before + square;
        const float amplitude = std::sqrt(peakHold ? power : power / count);
        const float x = sumReal[i] + re, y = sumImaginary[i] + im;
        const float magnitude = sumMagnitude[i] + std::sqrt(square);
        const float phase = Phase(x, y);
        const bool steady = (magnitude > 0) & (std::sqrt(x * x + y * y) / magnitude >= threshold);
        sumReal[i] = x;
        sumImaginary[i] = y;
        sumMagnitude[i] = magnitude;
        sumPower[i] = defined ? power : FLT_MAX;
        amplitudes[i] = defined ? amplitude : FLT_MAX;
        phases[i] = defined & steady ? phase : FLT_MAX;
    }
}

void AvgOrda::Process(const float* real, const float* imaginary, float* amplitudes, float* phases) {
    if (AvgCount::Next())
        First(real, imaginary, amplitudes, phases);
    else if (m_peakHold)
        Next<true>(real, imaginary, amplitudes, phases);
    else
        Next<false>(real, imaginary, amplitudes, phases);
}

AvgPshift::Result AvgPshift::Process(float amplitude1, float phase1, float amplitude2, float phase2) {
    constexpr Result undefined = {FLT_MAX, FLT_MAX, FLT_MAX};
    const bool first = Next();
    if (first) {
        m_power1 = m_power2 = 0;
        m_cross = 0;
    }
    // After an undefined amplitude the rest of the series is undefined.
    if (!IsDefined(amplitude1) || !IsDefined(amplitude2)) m_power1 = FLT_MAX;
    if (!IsDefined(m_power1)) return undefined;

    m_power1 += amplitude1 * amplitude1;
    m_power2 += amplitude2 * amplitude2;
    m_cross += kovra::ap_2_complex(amplitude1, -phase1) * kovra::ap_2_complex(amplitude2, phase2);
    if (first) {
        if (amplitude1 == 0) return undefined;
        return {amplitude2 / amplitude1, kovra::ValidatePhase(phase2 - phase1), 1};
    }

    const float cross = std::abs(m_cross);
    if (m_power1 == 0 || m_power2 == 0 || cross == 0) return undefined;
    return {cross / m_power1, Phase(m_cross.real(), m_cross.imag()), (cross / m_power1) / (m_power2 / cross)};
}

}  // namespace mathm
