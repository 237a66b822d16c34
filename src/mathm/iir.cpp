#include "mathm/iir.h"

#include <algorithm>

#include "mathm/iircoefreader.h"

namespace mathm {

bool Iir::SetCoef(const std::string& path, double f) {
    m_pairs.clear();
    m_states.clear();
    IirCoefReader reader;
    if (!reader.Read(path, f)) return false;
    m_scaleIn = reader.GetScaleIn();
    m_scaleOut = reader.GetScaleOut();

    int count = 0;
    for (const auto& [b0, b1, b2, a0, a1, a2] : reader.GetSections()) {
        if (b0 == 1 && b1 == 0 && b2 == 0 && a1 == 0 && a2 == 0) continue;  // passes everything
        if (count % 2 == 0) m_pairs.emplace_back();
        Pair& pair = m_pairs.back();
        const int i = count++ % 2;
        pair.b0[i] = b0;
        pair.b1[i] = b1;
        pair.b2[i] = b2;
        pair.a1[i] = a1;
        pair.a2[i] = a2;
    }
    m_states.resize(m_pairs.size());
    return true;
}

void Iir::Process(const float* source, float* destination, int count) {
    switch (m_pairs.size()) {
        case 1:
            return Run<1>(source, destination, count);
        case 2:
            return Run<2>(source, destination, count);
        case 3:
            return Run<3>(source, destination, count);
        default:
            break;
    }
    const double scale = m_scaleIn * m_scaleOut * m_gain;
    std::transform(source, source + count, destination,
                   [=](float x) { return static_cast<float>(x * scale); });
}

template <int count>
struct Iir::Cascade {
    // A section gives its output one step after its input, and hands it on one step later.
    static constexpr int delay = 4 * count - 1;

    State states[count];

    double Step(const Pair (&pairs)[count], double sample) {
        Two input = {sample, states[0].output[0]};
#pragma GCC unroll 3
        for (int i = 0; i < count; ++i) {
            const Pair& c = pairs[i];
            State& s = states[i];
            const Two x = input;
            if (i + 1 < count) input = Two{s.output[1], states[i + 1].output[0]};
            const Two y = s.next - c.a1 * s.output;
            s.next = c.b0 * x + (s.second - c.a2 * s.output);
            s.second = c.b1 * x + s.third;
            s.third = c.b2 * x;
            s.output = y;
        }
        return states[count - 1].output[1];
    }
};

template <int pairs>
void Iir::Run(const float* source, float* destination, int count) {
    constexpr int delay = Cascade<pairs>::delay;
    Pair coefs[pairs];
    Cascade<pairs> cascade;
    std::copy_n(m_pairs.begin(), pairs, coefs);
    std::copy_n(m_states.begin(), pairs, cascade.states);
    const double scaleIn = m_scaleIn, scaleOut = m_scaleOut * m_gain;

    // The first outputs belong to the block before, which has them already.
    const int begin = std::min(delay, count);
    for (int i = 0; i < begin; ++i)
        cascade.Step(coefs, scaleIn * source[i]);
    for (int i = begin; i < count; ++i)
        destination[i - delay] = static_cast<float>(scaleOut * cascade.Step(coefs, scaleIn * source[i]));
    std::copy_n(cascade.states, pairs, m_states.begin());

    for (int i = count - delay; i < count; ++i) {
        const double sample = cascade.Step(coefs, 0);
        if (i >= 0) destination[i] = static_cast<float>(scaleOut * sample);
    }
}

}  // namespace mathm
