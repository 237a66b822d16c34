#include "engine/bufferwideband.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <limits>
#include <numeric>

namespace engine {
namespace {

/// What the overall values follow from. Every eighth sample goes to the same lane, so that the compiler can
/// handle eight at once.
struct Sums {
    static constexpr int LANES = 8;
    float squares[LANES] = {};
    float fourths[LANES] = {};
    float magnitudes[LANES] = {};
    float least[LANES];
    float greatest[LANES];

    Sums() {
        std::fill_n(least, LANES, FLT_MAX);
        std::fill_n(greatest, LANES, -FLT_MAX);
    }

    void Add(const float* samples, int count) {
        for (int i = 0; i < count; ++i) {
            const float x = samples[i];
            const float square = x * x;
            squares[i] += square;
            fourths[i] += square * square;
            magnitudes[i] += std::abs(x);
            least[i] = x < least[i] ? x : least[i];
            greatest[i] = x > greatest[i] ? x : greatest[i];
        }
    }

    static double Total(const float (&lanes)[LANES]) { return std::accumulate(lanes, lanes + LANES, 0.); }
};

}  // namespace

bool BufferWideband::Set(const Params& p) {
    if (!Check(p.blocks, false, false)) return false;
    m_params = p;
    SetBlocks(p.blocks);
    m_samples.SetLen(p.blocks.ns);
    for (int i = 0; i < DETECTIONS; ++i)
        m_averages[i] = mathm::AvgStat::create(p.blocks.series.avgs, p.averaging, kovra::DetectTypes{i});
    return true;
}

void BufferWideband::Restart() {
    for (auto& average : m_averages)
        average->Restart();
}

int BufferWideband::Store(int from, int count) {
    m_samples.Write(m_params.blocks.in.signal->data + from, count, m_params.coef);
    return count;
}

int BufferWideband::Evaluate() {
    const int ns = m_samples.Len();
    Sums sums;
    int done = 0;
    for (; done + Sums::LANES <= ns; done += Sums::LANES)
        sums.Add(m_samples.Data() + done, Sums::LANES);
    sums.Add(m_samples.Data() + done, ns - done);

    const double square = Sums::Total(sums.squares) / ns;
    const double rms = std::sqrt(square);
    const double least = *std::ranges::min_element(sums.least);
    const double greatest = *std::ranges::max_element(sums.greatest);
    const double peak = std::max(std::abs(least), std::abs(greatest));
    constexpr double infinite = std::numeric_limits<double>::infinity();
    const double results[] = {
        rms,
        peak,
        greatest - least,
        rms > 0 ? peak / rms : infinite,
        rms > 0 ? Sums::Total(sums.fourths) / ns / (square * square) : infinite,
        Sums::Total(sums.magnitudes) / ns,
    };
    for (int i = 0; i < DETECTIONS; ++i) {
        values[i] = static_cast<float>(results[i]);
        m_averages[i]->Process(values[i]);
    }
    return static_cast<int>(m_averages[0]->GetCount());
}

}  // namespace engine
