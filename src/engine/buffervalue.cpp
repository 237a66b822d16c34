#include "engine/buffervalue.h"

#include <cfloat>

#include "device/temperature.h"

namespace engine {

bool BufferValue::Set(const Params& p) {
    if (!Check(p.trig, "pinTrig")) return false;
    if (p.series.avgs < 1) return base::lg::FailedCall("avgs >= 1");
    m_params = p;
    m_trigger.Init(!p.series.trigger, 0, 0);
    // With this detection the mean is a plain one, not that of the squares.
    m_average = mathm::AvgStat::create(p.series.avgs, p.averaging, kovra::DetectTypes::TrueZeroPeak);
    return true;
}

void BufferValue::Reset() {
    ready = false;
    complete = true;
    m_trigger.Reset();
    m_average->Restart();
}

bool BufferValue::Process() {
    ready = false;
    const int count = m_params.trig->readylen;
    if (complete || m_trigger.Skip(m_params.trig->data, count) == count) return true;

    float reading = 0;
    switch (Read(reading)) {
        case Reading::NOT_YET:
            return true;
        case Reading::NONE:
            value = FLT_MAX;
            params.lowSpeed = true;
            m_average->Restart();
            Finish({}, 0);
            complete = true;
            m_trigger.Reset();
            return true;
        case Reading::VALUE:
            CollectErrors();
            break;
    }
    value = m_params.offset + m_params.coef * reading;
    m_average->Process(value);
    if (Finish(m_params.series, static_cast<int>(m_average->GetCount()))) m_trigger.Reset();
    return true;
}

BufferValue::Reading BufferSpeed::Read(float& value) {
    value = static_cast<float>(frame->speed);
    if (frame->speed != 0) return Reading::VALUE;
    return frame->speedKnown ? Reading::NONE : Reading::NOT_YET;
}

BufferValue::Reading BufferDc::Read(float& value) {
    value = frame->dc[m_params.ch];
    return Reading::VALUE;
}

void BufferDc::CollectErrors() {
    params.overload |= frame->dcOverloads[m_params.ch];
}

BufferValue::Reading BufferTemperature::Read(float& value) {
    bool busError;
    valid = frame2temperature(static_cast<uint16_t>(frame->tempExt), value, sensorError, busError);
    return Reading::VALUE;
}

}  // namespace engine
