#pragma once

#include <algorithm>
#include <numeric>
#include <vector>

namespace mathm {

/// A line that stands out of a spectrum, with the energy of the lines around it.
template <class T>
struct Peak {
    T frequency;
    T energy;
};

template <class T>
bool compareEnergy(const Peak<T>& a, const Peak<T>& b) {
    return a.energy > b.energy;
}

/// Finds the frequencies that a machine may rotate at: the peaks of its vibration that hold at least 5 % of
/// the energy.
template <class T>
struct SpeedDetection {
    const T* amplitudes = nullptr;
    int count = 0;
    T delta = 0;  // Hz from line to line

    /// Adds the frequencies, those with the most energy first.
    void get(std::vector<T>& out) const {
        const T threshold = static_cast<T>(GetEnergy(0, count) * 5. / 100);
        std::vector<Peak<T>> peaks;
        for (int i = 2; i + 2 < count; ++i) {
            const T* const a = amplitudes + i;
            if (a[0] == 0 || a[0] < a[-1] || a[0] < a[1] || a[-1] < a[-2] || a[1] < a[2]) continue;
            // The true place of the peak is on the side that is higher.
            const double ratio = (a[2] + a[0] + a[1] - a[-1] - a[-2]) / (2. * a[0]);
            const T frequency = static_cast<T>(i * delta - delta / 2 + ratio * delta);
            const T energy = GetEnergy(i - 2, i + 3);
            if (frequency != 0 && energy >= threshold) peaks.push_back({frequency, energy});
        }
        std::sort(peaks.begin(), peaks.end(), compareEnergy<T>);
        for (const Peak<T>& peak : peaks)
            out.push_back(peak.frequency);
    }

private:
    T GetEnergy(int begin, int end) const {
        return std::inner_product(amplitudes + begin, amplitudes + end, amplitudes + begin, T(0));
    }
};

}  // namespace mathm
