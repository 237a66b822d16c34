#include "engine/endpoint.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <numbers>
#include <string>

#include "engine/recorder.h"

namespace engine {
namespace {

float Finite(float value) {
    return std::isfinite(value) ? value : FLT_MAX;
}

base::lg::Place InEndpoint(base::lg::Place place) {
    place.file = "engine/endpoint";
    return place;
}

}  // namespace

bool Endpoint::Failed(const char* call, base::lg::Place place) {
    return base::lg::FailedCall(call, InEndpoint(place));
}

bool Endpoint::NullPointer(const char* name, base::lg::Place place) {
    return base::lg::NullPointer(name, InEndpoint(place));
}

bool Endpoint::Bind(Meas* data, int samples, int trigs, base::lg::Place place) {
    if (!data) return NullPointer("data", place);
    const auto wrong = [](uint32_t size, int wanted) {
        return wanted >= 0 && size != static_cast<uint32_t>(wanted);
    };
    if (wrong(data->GetSampleSignalsSize(), samples))
        return Failed(("data->GetSampleSignalsSize() == " + std::to_string(samples)).c_str(), place);
    if (wrong(data->GetTrigSignalsSize(), trigs))
        return Failed(("data->GetTrigSignalsSize() == " + std::to_string(trigs)).c_str(), place);
    m_data = data;
    m_head = data->GetHead();
    return true;
}

void Endpoint::Reset() {
    m_data->m_status = Meas::Nothing;
}

void Endpoint::SetHeadParams(const BufferParams& first, const BufferParams& second) {
    using Head = kovra::DataHead;
    m_head.time = m_head.initial_time = first.time;
    m_head.zeroIndex = first.triggeredSample;
    m_head.speed = first.speed;
    m_head.result = 13;
    m_head.buffer1 = first.word1;
    m_head.buffer2 = first.word2;
    m_head.x0 = first.x0;
    m_head.avg = first.averages;
    m_head.SetAnglesAgainsRotation(anglesAgainstRotation);

    m_head.status = 0;
    const auto set = [this](bool error, uint32_t bit) {
        if (error) m_head.status |= bit;
    };
    set(first.icpError, Head::ICP_ERROR[0]);
    set(second.icpError, Head::ICP_ERROR[1]);
    set(first.overload, Head::OVERLOAD[0]);
    set(second.overload, Head::OVERLOAD[1]);
    set(first.highSpeed || second.highSpeed, Head::HISPEED);
    set(first.lowSpeed || second.lowSpeed, Head::LOSPEED);
}

void Endpoint::Deliver(bool complete) {
    m_data->GetHead() = m_head;
    m_data->m_refresh = true;
    m_data->m_savePrepared = false;
    m_data->m_status = settling ? Meas::Settling : Meas::Done;
    m_data->m_newData = !settling;
    m_data->m_unfinished = !complete;
}

void Endpoint::SetValue(int signal, float value) {
    SetSignal(signal, &value, 1);
}

void Endpoint::SetSignal(int signal, const float* values, size_t count) {
    containers::Signal<float>& out = m_data->m_sampleSignals.at(signal).signal;
    out.SetLen(static_cast<uint32_t>(count));
    std::transform(values, values + count, out.begin(), Finite);
}

void Endpoint::SetMarks(const std::vector<uint8_t>& marks) {
    containers::Signal<uint8_t>& out = m_data->m_trigs.at(0).signal;
    out.SetLen(static_cast<uint32_t>(marks.size()));
    std::ranges::copy(marks, out.begin());
}

void EndpointWideband::Take() {
    using kovra::DetectTypes;
    const float rms = m_buf->Get(DetectTypes::Rms);
    if (m_detect == DetectTypes::ScaledZeroPeak)
        SetValue(0, static_cast<float>(rms * std::numbers::sqrt2));
    else if (m_detect == DetectTypes::ScaledPeakPeak)
        SetValue(0, static_cast<float>(rms * 2 * std::numbers::sqrt2));
    else if (m_detect >= DetectTypes::Rms && m_detect <= DetectTypes::Avg)
        SetValue(0, m_buf->Get(m_detect));
}

void EndpointUltrasound::Take() {
    const double peak = m_buf->Get(kovra::DetectTypes::TrueZeroPeak);
    SetValue(0, static_cast<float>(20 * std::log10(peak / 0.001)));
    SetValue(1, m_buf->Get(kovra::DetectTypes::Crest));
}

void EndpointTime::Take() {
    SetSignal(0, m_buf->wave.data(), m_buf->wave.size());
    SetMarks(m_buf->marks);
}

void EndpointOrbit::Take() {
    SetSignal(0, m_buf1->wave.data(), m_buf1->wave.size());
    SetSignal(1, m_buf2->wave.data(), m_buf2->wave.size());
    SetMarks(m_buf1->marks);
}

void EndpointSpec::Take() {
    SetSignal(0, m_buf->amplitudes.data(), m_buf->amplitudes.size());
    SetSignal(1, m_buf->phases.data(), m_buf->phases.size());
    SetSignal(2, m_buf->wave.data(), m_buf->wave.size());
}

void EndpointGaps::Take() {
    SetValue(0, m_buf1->value);
    SetValue(1, m_buf2->value);
}

bool EndpointTemperature::Set(const BufferTemperature* buf, Meas* data) {
    if (!EndpointOf::Set(buf, data)) return false;
    data->GetHead().speed = 0;
    return true;
}

void EndpointTemperature::Reset() {
    EndpointOf::Reset();
    m_data->GetHead().speed = 0;
}

void EndpointTemperature::Take() {
    SetValue(0, m_buf->valid && !m_buf->sensorError ? m_buf->value : FLT_MAX);
}

void EndpointDorn::Take() {
    m_head.layout = 1;
    const kovra::DornDetectType* detect = m_data->m_param.GetDornDetectAddr();
    const bool peak = detect && *detect == kovra::DornDetectType::Peak;
    const float input = peak ? m_buf->inputPeak : m_buf->inputRms;
    const float output = peak ? m_buf->outputPeak : m_buf->outputRms;
    const float factor = output == 0 ? 1 : input / output;

    SetSignal(0, m_buf->wave.data(), m_buf->wave.size());
    for (float& value : m_data->m_sampleSignals.at(0).signal)
        if (value < FLT_MAX) value *= factor;
    SetMarks(m_buf->marks);
}

void EndpointOrda::Take() {
    SetSignal(0, m_buf->amplitudes.data(), m_buf->amplitudes.size());
    SetSignal(1, m_buf->phases.data(), m_buf->phases.size());
}

void EndpointAps::Take() {
    SetValue(0, m_buf->amplitudes[1]);
    SetValue(1, m_buf->phases[1]);
    m_data->m_slowest = m_buf->slowest;
}

void EndpointPshift::Take() {
    SetValue(0, m_buf->result.ratio);
    SetValue(1, m_buf->result.shift);
    SetValue(2, m_buf->result.coherence);
}

bool EndpointRecord::Set(const Recorder* recorder, Meas* data) {
    if (!recorder) return NullPointer("recorder");
    if (!Bind(data, -1, -1)) return false;
    m_recorder = recorder;
    return true;
}

bool EndpointRecord::Process() {
    const RecorderReport& report = m_recorder->GetReport();
    const BufferParams params = {.time = report.header.param.startTime};
    SetHeadParams(params, params);
    m_data->GetHead() = m_head;
    m_data->m_recorderReports.at(0) = report;
    m_data->m_status = Meas::Done;
    m_data->m_refresh = true;
    return true;
}

/// Only at the end it is known whether the disk has taken the whole recording.
void EndpointRecord::End() {
    if (m_data->m_status == Meas::Done) Process();
}

}  // namespace engine
