#include "engine/bufferspec.h"

namespace engine {

using base::lg::FailedCall;

bool BufferSpec::Set(const Params& p) {
    if (!Check(p.blocks, false, true)) return false;
    if (p.overlap < 0) return FailedCall("overlap >= 0");
    if (p.overlap >= 100) return FailedCall("overlap < 100");
    const int ns = p.blocks.ns;
    if (p.lines > ns / 2 + 1) return FailedCall("lines <= ns / 2 + 1");
    if (!p.window) return base::lg::NullPointer("window");
    if (p.window->Len() != ns) return FailedCall("window->Len() == ns");
    if (!m_fft.Set(ns, p.anglesAgainstRotation))
        return FailedCall("m_fft.Set(m_ns, instrument::GetGlobal().anglesAgainstRotation)");

    m_params = p;
    SetBlocks(p.blocks);
    m_overlap = static_cast<int>(int64_t{ns} * p.overlap / 100);
    m_samples.SetLen(ns);
    wave.assign(ns, 0);
    m_weighted.assign(ns, 0);
    m_fftOut.assign(ns + 2, 0);
    for (auto* lines : {&amplitudes, &phases, &m_real, &m_imaginary})
        lines->assign(p.lines, 0);

    // A phase is given only while all blocks agree exactly.
    constexpr float threshold = 1;
    const int avgs = p.blocks.series.avgs;
    const bool peakHold = p.averaging == kovra::SpecAveragingTypes::PeakHold;
    m_average.Set(p.timeSynchro ? 1 : avgs, p.lines, peakHold && !p.timeSynchro, threshold);
    if (p.timeSynchro)
        m_timeAverage.emplace(ns, avgs);
    else
        m_timeAverage.reset();
    return true;
}

const mathm::AvgCount& BufferSpec::GetCount() const {
    if (m_timeAverage) return *m_timeAverage;
    return m_average;
}

void BufferSpec::Restart() {
    m_average.Restart();
    if (m_timeAverage) m_timeAverage->Restart();
}

int BufferSpec::Store(int from, int count) {
    m_samples.Write(m_params.blocks.in.signal->data + from, count, m_params.coef);
    return count;
}

int BufferSpec::Evaluate() {
    m_samples.CopyTo(wave.data());
    m_params.window->Process(wave.data(), m_weighted.data(), m_weighted.size());
    if (m_timeAverage) m_timeAverage->Process_I(m_weighted);

    m_fft.Process(m_weighted, m_fftOut);
    for (int line = 0; line < m_params.lines; ++line) {
        m_real[line] = m_fftOut[2 * line];
        m_imaginary[line] = m_fftOut[2 * line + 1];
    }
    m_average.Process(m_real.data(), m_imaginary.data(), amplitudes.data(), phases.data());
    return static_cast<int>(GetCount().GetCount());
}

}  // namespace engine
