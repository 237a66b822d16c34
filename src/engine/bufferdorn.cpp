#include "engine/bufferdorn.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>

#include "mathm/clamp.h"

namespace engine {

bool BufferDorn::Set(const Params& p) {
    if (!Check(p.blocks, false, true)) return false;
    const int compression = mathm::ToInt<int>(p.fsin / p.dornfs);
    if (compression < 1 || compression > INT_MAX / 2)
        return base::lg::FailedCall("m_dorn.Init(2 * nCompres)");

    m_params = p;
    m_windowLen = 2 * compression;
    m_window = {};
    SetBlocks(p.blocks, compression);
    const int ns = p.blocks.ns;
    m_samples.SetLen(ns);
    m_marks.SetLen(ns);
    m_windows.SetLen((ns + 1) / 2);
    wave.assign(ns, 0);
    marks.assign(ns, 0);
    return true;
}

void BufferDorn::Window::Add(const float* samples, int n, float coef) {
    for (int i = 0; i < n; ++i) {
        const float x = samples[i] * coef;
        if (x > 0) {
            positives += x * x;
            ++positiveCount;
            if (x > greatest) {
                greatest = x;
                greatestAt = count + i;
            }
        } else {
            negatives += x * x;
            if (x < least) {
                least = x;
                leastAt = count + i;
            }
        }
    }
    count += n;
}

void BufferDorn::Window::Compress(float (&values)[2]) const {
    const auto rms = [](float squares, int n) { return std::sqrt(squares / static_cast<float>(n)); };
    if (positives == 0) {
        values[0] = values[1] = -rms(negatives, 2 * count);
    } else if (negatives == 0) {
        values[0] = values[1] = rms(positives, 2 * count);
    } else {
        values[0] = -rms(negatives, count - positiveCount);
        values[1] = rms(positives, positiveCount);
        if (greatestAt < leastAt) std::swap(values[0], values[1]);
    }
}

int BufferDorn::Store(int from, int count) {
    const float* signal = m_params.blocks.in.signal->data + from;
    const uint8_t* tacho = m_params.blocks.in.tacho->data + from;
    int written = 0;
    for (int i = 0; i < count;) {
        const int n = std::min(count - i, m_windowLen - m_window.count);
        m_window.Add(signal + i, n, m_params.coef);
        m_window.mark |= std::memchr(tacho + i, 1, n) != nullptr;
        i += n;
        if (m_window.count < m_windowLen) break;

        float values[2];
        m_window.Compress(values);
        const uint8_t tachoMarks[2] = {m_window.mark, 0};
        m_samples.Write(values, 2);
        m_marks.Write(tachoMarks, 2);
        m_windows.Write(&m_window, 1);
        m_window = {};
        written += 2;
    }
    return written;
}

int BufferDorn::SamplesFor(int written) const {
    const int64_t windows = (int64_t{written} + 1) / 2;
    return static_cast<int>(std::min<int64_t>(windows * m_windowLen - m_window.count, INT_MAX));
}

int BufferDorn::Evaluate() {
    m_samples.CopyTo(wave.data());
    m_marks.CopyTo(marks.data());

    double input = 0, output = 0;
    inputPeak = outputPeak = 0;
    for (const Window& window : m_windows) {
        input += window.positives + window.negatives;
        inputPeak = std::max({inputPeak, window.greatest, -window.least});
    }
    for (const float value : wave) {
        output += value * value;
        outputPeak = std::max(outputPeak, std::abs(value));
    }
    inputRms = static_cast<float>(std::sqrt(input / m_windows.Len() / m_windowLen));
    outputRms = static_cast<float>(std::sqrt(output / static_cast<double>(wave.size())));
    return 1;
}

}  // namespace engine
