#include "engine/bufferblock.h"

#include <algorithm>

namespace engine {

using base::lg::FailedCall;

bool BufferBlock::Check(const Blocks& blocks, bool two, bool tacho, base::lg::Place place) {
    if (!Buffer::Check(blocks.in, two, tacho, place)) return false;
    if (blocks.ns <= 0) return FailedCall("ns > 0", place);
    if (blocks.series.avgs < 1) return FailedCall("avgs >= 1", place);
    if (blocks.pretrig < -100 || blocks.pretrig > 100)
        return FailedCall("pretrig_percent >= -100 && pretrig_percent <= 100", place);
    return true;
}

void BufferBlock::SetBlocks(const Blocks& blocks, int marksPerSample) {
    m_blocks = blocks;
    m_trigger.Init(!blocks.series.trigger, blocks.pretrig, blocks.ns);
    m_trigger.SetMarksPerSample(marksPerSample);
    m_count = 0;
    params.triggeredSample = m_trigger.GetTriggeredSample();
}

void BufferBlock::Reset() {
    ready = false;
    complete = true;
    m_count = 0;
    m_trigger.Reset();
    Restart();
}

bool BufferBlock::Process() {
    const int count = Begin(m_blocks.in);
    for (int i = 0; i < count;)
        i += Take(i, count - i);
    return count >= 0;
}

int BufferBlock::Keep(int from, int count) {
    const int written = Store(from, count);
    CountKept(written);
    return written;
}

/// Handles the next samples, at most until the block or the pretrigger is full, or the trigger comes.
int BufferBlock::Take(int from, int count) {
    const int pretrig = static_cast<int>(m_trigger.GetPretrigLen());
    if (!complete && m_trigger.IsTriggered()) {
        count = std::min(count, SamplesFor(m_blocks.ns - m_count));
        m_count += Keep(from, count);
        if (m_count < m_blocks.ns) return count;

        TakeErrors(m_blocks.ns);
        const bool wait = Finish(m_blocks.series, Evaluate());
        if (wait) m_trigger.Reset();
        m_count = wait ? 0 : m_overlap;
        return count;
    }

    // A trigger counts only when there are enough samples to go before it.
    if (!complete && m_count < pretrig) {
        count = std::min(count, SamplesFor(pretrig - m_count));
    } else if (!complete) {
        count = m_trigger.Skip(m_blocks.in.trig->data + from, count);
        if (m_trigger.IsTriggered() && IsAtStart()) Stamp();
    }
    if (pretrig > 0) m_count = std::min(m_count + Keep(from, count), pretrig);
    return count;
}

}  // namespace engine
