#include "mathm/orda.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/exception.h"

namespace mathm {
namespace {

constexpr float bandToCutoff = 1.28f;

}  // namespace

void Orda::Set(int revolutions, float rate, float cutoff, bool anglesAgainstRotation) {
    m_count = revolutions;
    m_rate = rate;
    m_cutoff = cutoff;
    m_againstRotation = anglesAgainstRotation;
    m_revolutions.resize(revolutions + 2);
}

void Orda::Calculate(std::span<const float> samples, const containers::Signal<int>& marks) {
    if (marks.Len() != m_revolutions.size() + 1)
        throw base::ExceptionArgument("wrong L0", "engine/../mathm/orda.h");

    const int* mark = marks.Data();
    for (Revolution& revolution : m_revolutions) {
        const int length = mark[1] - mark[0];
        revolution = {samples.data() + mark[0], length, m_rate / static_cast<float>(length)};
        ++mark;
    }
    const float slowest = std::ranges::min(m_revolutions, {}, &Revolution::frequency).frequency;
    m_revFreq = m_count * m_rate / static_cast<float>(marks.Data()[m_count + 1] - marks.Data()[1]);

    // As many lines as reach the cut-off at the slowest revolution.
    int lines = 25, length = 64;
    for (const int needed = static_cast<int>(m_count * m_cutoff / slowest); lines < needed; lines *= 2)
        length *= 2;
    m_highestLine = std::min(static_cast<int>(m_cutoff / bandToCutoff * m_count / m_revFreq), lines - 1);
    m_block.resize(length);
    m_lines.resize(length + 2);

    const int points = length / m_count;
    for (int r = 1; r <= m_count; ++r)
        Resample(m_revolutions[r - 1], m_revolutions[r], m_revolutions[r + 1], &m_block[(r - 1) * points],
                 points);
    std::fill(m_block.begin() + m_count * points, m_block.end(), 0);
    if (m_window.SetAsHanning(length)) m_window.Process(m_block.data(), m_block.data(), m_block.size());
    if (m_fft.Set(length, m_againstRotation)) m_fft.Process(m_block, m_lines);
}

void Orda::Resample(const Revolution& before, const Revolution& now, const Revolution& next, float* out,
                    int points) const {
    const auto at = [&](double position) {
        const int i = static_cast<int>(position);
        if (i >= now.length - 1) return now.samples[now.length - 1];
        const auto part = static_cast<float>(position - i);
        return now.samples[i] + part * (now.samples[i + 1] - now.samples[i]);
    };

    // The angular speeds at the two ends.
    const double begin = std::numbers::pi * (now.frequency + before.frequency);
    const double end = std::numbers::pi * (now.frequency + next.frequency);
    if (const double ratio = begin / end; ratio > 0.999 && ratio < 1.001) {
        const double step = static_cast<double>(now.length) / points;
        for (int i = 0; i < points; ++i)
            out[i] = at(i * step);
        return;
    }
    const double acceleration = m_rate * (end - begin) / now.length;
    const double step = (begin + end) / (2 * now.frequency * points);
    for (int i = 0; i < points; ++i) {
        const double speed = std::sqrt(begin * begin + 2 * acceleration * step * i);
        out[i] = at(std::abs(m_rate * (speed - begin) / acceleration));
    }
}

}  // namespace mathm
