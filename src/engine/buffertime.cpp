#include "engine/buffertime.h"

namespace engine {

bool BufferTime::Set(const Params& p) {
    if (!Check(p.blocks, false, true)) return false;
    m_params = p;
    SetBlocks(p.blocks);
    const int ns = p.blocks.ns;
    m_samples.SetLen(ns);
    m_tacho.SetLen(ns);
    wave.assign(ns, 0);
    marks.assign(ns, 0);
    m_average.emplace(ns, p.blocks.series.avgs);
    return true;
}

int BufferTime::Store(int from, int count) {
    m_samples.Write(m_params.blocks.in.signal->data + from, count, m_params.coef);
    m_tacho.Write(m_params.blocks.in.tacho->data + from, count);
    return count;
}

int BufferTime::Evaluate() {
    m_samples.CopyTo(wave.data());
    m_tacho.CopyTo(marks.data());
    m_average->Process_I(wave);
    return static_cast<int>(m_average->GetCount());
}

}  // namespace engine
