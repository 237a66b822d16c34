#pragma once

#include <complex>
#include <memory>
#include <vector>

#include "kovra/measure/enums.h"

// Averaging of results: single values, whole vectors, spectral lines, and the relation of two vectors. The N
// results of a series are given one after the other, and each gives the average so far. The next result after
// these N begins a new series, but for AvgStatFloat, which always averages the last N.
namespace mathm {

/// Where a series stands.
class AvgCount {
public:
    void SetLen(uint32_t n) {
        m_n = n < 1 ? 1 : n;
        Restart();
    }
    void Restart() { m_count = m_n < 2 ? 1 : 0; }

    /// Counts the next result; true when it is the first of a series.
    bool Next() {
        if (m_n < 2) return true;
        m_count = m_count >= m_n ? 1 : m_count + 1;
        return m_count == 1;
    }

    uint32_t GetCount() const { return m_count; }
    bool IsComplete() const { return m_count >= m_n; }
    bool IsAtStart() const { return m_count == 0 || IsComplete(); }  // the next result begins a series

protected:
    uint32_t m_n = 1;
    uint32_t m_count = 1;
};

/// Averages single values.
class AvgStat : public AvgCount {
public:
    virtual ~AvgStat() = default;

    /// RMS values, and what is scaled from them, have a quadratic mean.
    static std::unique_ptr<AvgStat> create(uint32_t n, kovra::StatAveragingTypes type,
                                           kovra::DetectTypes detection);

    void Process(float& value) {
        const bool first = Next();
        if (m_n < 2) return;
        if (first) OnReset();
        OnProcess(value);
    }

protected:
    virtual void OnReset() = 0;
    virtual void OnProcess(float& value) = 0;
};

/// Averages the last N values, anew for each value.
class AvgStatFloat : public AvgStat {
public:
    explicit AvgStatFloat(uint32_t n) {
        SetLen(n);
        m_window.reserve(m_n);
    }

protected:
    virtual float calc() const = 0;

    std::vector<float> m_window;  // the oldest first

private:
    void OnReset() override {}  // the window goes on
    void OnProcess(float& value) override;
};

class AvgStatFloatLin : public AvgStatFloat {
    using AvgStatFloat::AvgStatFloat;
    float calc() const override;
};

class AvgStatFloatSqr : public AvgStatFloat {
    using AvgStatFloat::AvgStatFloat;
    float calc() const override;
};

class AvgStatFloatMax : public AvgStatFloat {
    using AvgStatFloat::AvgStatFloat;
    float calc() const override;
};

class AvgStatFloatMin : public AvgStatFloat {
    using AvgStatFloat::AvgStatFloat;
    float calc() const override;
};

class AvgStatFloatMed : public AvgStatFloat {
    using AvgStatFloat::AvgStatFloat;
    float calc() const override;
};

float median(std::vector<float> values);  // 0 when there are no values

/// Averages vectors of one length, value by value.
class Avg : public AvgCount {
public:
    virtual ~Avg() = default;

    static std::unique_ptr<Avg> create(kovra::SpecAveragingTypes type, uint32_t length, uint32_t n);

    virtual void Process_I(std::vector<float>& values) = 0;

protected:
    Avg(uint32_t length, uint32_t n);

    std::vector<float> m_running;  // sums, or the greatest values so far
};

class AvgLinear : public Avg {
public:
    AvgLinear(uint32_t length, uint32_t n) : Avg(length, n) {}
    void Process_I(std::vector<float>& values) override;
};

class AvgPeakHold : public Avg {
public:
    AvgPeakHold(uint32_t length, uint32_t n) : Avg(length, n) {}
    void Process_I(std::vector<float>& values) override;
};

/// Averages complex lines: gives the power average or the peak of each, and its phase while that is steady.
class AvgOrda : public AvgCount {
public:
    /// A line has a phase while the sum of its vectors is at least `threshold` times as long as the sum of
    /// their lengths.
    void Set(uint32_t n, uint32_t lines, bool peakHold, float threshold);

    /// Each array has as many values as there are lines; phases are in degrees.
    void Process(const float* real, const float* imaginary, float* amplitudes, float* phases);

private:
    void First(const float* real, const float* imaginary, float* amplitudes, float* phases);
    template <bool peakHold>
    void Next(const float* real, const float* imaginary, float* amplitudes, float* phases);

    struct Sums {
        std::vector<float> real, imaginary;
        std::vector<float> magnitude;
        std::vector<float> power;  // sum or greatest of the squares; FLT_MAX once a value was undefined
    } m_sums;
    bool m_peakHold = false;
    float m_threshold = 0;
};

/// Averages the relation of a second vector to a first one.
class AvgPshift : public AvgCount {
public:
    struct Result {
        float ratio;
        float shift;  // degrees
        float coherence;
    };

    /// Phases in degrees.
    Result Process(float amplitude1, float phase1, float amplitude2, float phase2);

private:
    float m_power1 = 0;
    float m_power2 = 0;
    std::complex<float> m_cross;
};

}  // namespace mathm
