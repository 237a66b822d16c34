#include "engine/bufferbytrigs.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "base/exception.h"
#include "mathm/clamp.h"

namespace engine {

void BufferByTrigs::Set(const Limits& limits) {
    m_limits = limits;
    m_samples.reserve(65536);  // most blocks are shorter
    m_marks.SetLen(limits.revolutions + 1);
    Reset();
}

void BufferByTrigs::Reset() {
    m_sinceMark = 0;
    m_samples.clear();
    m_marks.SetLen(0);
}

int BufferByTrigs::Add(const float* samples, int count, bool mark) {
    if (m_sinceMark >= m_limits.most) throw base::ExceptionLowSpeed();  // a mark comes too late now
    if (const int length = m_limits.length; length > 0) {
        mark = !IsRunning() || m_sinceMark == length;
        count = std::min(count, mark ? length : length - m_sinceMark);
    }
    if (mark) {
        if (IsRunning() && m_sinceMark < m_limits.least) throw base::ExceptionHighSpeed();
        m_marks.push_back(static_cast<int>(m_samples.size()));
        m_sinceMark = 0;
        if (IsFull()) count = 1;  // a block ends with the sample of its last mark
    }
    if (IsRunning()) m_samples.insert(m_samples.end(), samples, samples + count);
    m_sinceMark += count;
    if (m_sinceMark > m_limits.most) throw base::ExceptionLowSpeed();
    return count;
}

bool BufferRevolutions::Check(const Revolutions& revolutions, bool two, base::lg::Place place) {
    return Buffer::Check(revolutions.in, two, true, place) &&
           (revolutions.series.avgs >= 1 || base::lg::FailedCall("avgs >= 1", place));
}

void BufferRevolutions::SetRevolutions(const Revolutions& r, int pulsesPerBlock, int length) {
    m_revolutions = r;
    m_pulsesPerBlock = pulsesPerBlock;
    m_pulses = 0;
    m_trigger.Init(!r.series.trigger, 0, 0);

    // The slowest revolutions that there is memory for.
    constexpr double mostSamples = 4194304;
    const double slowest = std::max(r.minSpeedHz, r.fsc * r.L0 / mostSamples);
    const float band = static_cast<float>(r.flp) / 1.28f;
    const BufferByTrigs::Limits limits = {
        .revolutions = r.L0 + 2,  // one on each side says how the speed changes
        .length = length,
        .least = mathm::ToInt<int>(static_cast<float>(r.fsc) / band),
        .most = mathm::ToInt<int>(r.fsc / slowest),
    };
    m_collectors[0].Set(limits);
    if (r.in.signal2) m_collectors[1].Set(limits);
}

void BufferRevolutions::Reset() {
    ready = false;
    complete = true;
    m_speed = 0;
    Rearm();
    GetCount().Restart();
}

void BufferRevolutions::Rearm() {
    m_trigger.Reset();
    EmptyCollectors();
}

void BufferRevolutions::EmptyCollectors() {
    for (BufferByTrigs& collector : m_collectors)
        collector.Reset();
    ForgetErrors();
}

bool BufferRevolutions::Process() {
    const int count = Begin(m_revolutions.in);
    if (complete || frame->speed > 0) m_speed = frame->speed;
    try {
        for (int i = 0; i < count;)
            i += Take(i, count - i);
    } catch (const base::ExceptionLowSpeed&) {
        params.speed = std::exchange(m_speed, 0);  // the last known speed of a machine that stops
        EndWithout(params.lowSpeed);
    } catch (const base::ExceptionHighSpeed&) {
        EndWithout(params.highSpeed);
    }
    return count >= 0;
}

void BufferRevolutions::EndWithout(bool& speedError) {
    speedError = true;
    ready = complete = true;
    params.averages = 0;
    CountKept(0);
    TakeErrors(ALL);  // errors may have hidden the speed
    SetUndefined();
    GetCount().Restart();
    Rearm();
}

/// Handles the next samples: up to the next pulse, or to the trigger.
int BufferRevolutions::Take(int from, int count) {
    const Inputs& in = m_revolutions.in;
    const uint8_t* tacho = in.tacho->data + from;
    const bool pulse = *tacho == 1;
    if (pulse) m_pulses = (m_pulses + 1) % m_pulsesPerBlock;
    if (const void* next = std::memchr(tacho + 1, 1, count - 1))
        count = static_cast<int>(static_cast<const uint8_t*>(next) - tacho);
    if (complete) return count;

    if (!m_trigger.IsTriggered()) {
        const int before = m_trigger.Skip(in.trig->data + from, count);
        if (m_trigger.IsTriggered() && GetCount().IsAtStart()) Stamp();
        if (before > 0) return before;
    }

    BufferByTrigs& first = m_collectors[0];
    const bool mark = pulse && (first.IsRunning() || m_pulses == 0);
    if (pulse && !mark) first.SawPulse();
    count = first.Add(in.signal->data + from, count, mark);
    if (in.signal2) m_collectors[1].Add(in.signal2->data + from, count, mark);
    CountKept(count);
    if (!first.IsFull()) return count;

    TakeErrors(static_cast<double>(first.Samples().size()));
    if (Finish(m_revolutions.series, Evaluate())) m_trigger.Reset();
    EmptyCollectors();
    return count;
}

}  // namespace engine
