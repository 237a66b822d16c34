#pragma once

#include <span>
#include <vector>

#include "containers/signal.h"
#include "mathm/fft.h"
#include "mathm/specwindow.h"

namespace mathm {

/// The order transform: whole revolutions, resampled to equal steps of the shaft's angle, so that the lines
/// of their spectrum lie on orders however the speed changes.
class Orda {
public:
    /// `revolutions` are analysed at a time. The signal is sampled at `rate` and reaches up to `cutoff`, both
    /// in Hz.
    void Set(int revolutions, float rate, float cutoff, bool anglesAgainstRotation);

    /// `marks` are the indices of the samples where revolutions begin: one before the analysed revolutions,
    /// the analysed ones, and one after them. The last mark is the end of the last revolution.
    void Calculate(std::span<const float> samples, const containers::Signal<int>& marks);

    /// The mean speed of the last block, in Hz.
    float GetRevFreq() const { return m_revFreq; }

    /// Line m is the order m / revolutions. Lines above the highest one are too near the cut-off, or beyond
    /// it.
    int GetHighestLine() const { return m_highestLine; }
    float GetReal(int line) const { return m_lines[2 * line]; }
    float GetImaginary(int line) const { return m_lines[2 * line + 1]; }

private:
    struct Revolution {
        const float* samples;
        int length;
        float frequency;
    };

    void Resample(const Revolution& before, const Revolution& now, const Revolution& next, float* out,
                  int points) const;

    int m_count = 0;
    float m_rate = 0;
    float m_cutoff = 0;
    bool m_againstRotation = false;
    int m_highestLine = 0;
    float m_revFreq = 0;
    std::vector<Revolution> m_revolutions;
    std::vector<float> m_block;
    std::vector<float> m_lines;
    Fft m_fft;
    SpecWindow m_window;
};

}  // namespace mathm
