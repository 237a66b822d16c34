#include "engine/codec.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "base/exception.h"
#include "base/lg.h"
#include "engine/sample.h"
#include "mathm/iir.h"
#include "text/strings.h"

namespace engine {

namespace {

constexpr double dcBlockerFrequency = 0.1;  // Hz
constexpr double linearizationSeconds = 3;

/// Takes one channel out of the packets. Answers whether a sample was an overload.
bool DecodeChannel(const uint8_t* packet, int packetLen, int packets, int sampleStep, float factor,
                   float* out) {
    uint32_t overloads = 0;
    for (; packets > 0; --packets, packet += packetLen) {
        const uint8_t* bytes = packet;
        for (int i = 0; i < packetSamples; ++i, bytes += sampleStep) {
            const int32_t raw = bytes[0] | bytes[1] << 8 | static_cast<int8_t>(bytes[2]) * 0x10000;
            overloads |= static_cast<uint32_t>(raw + acLimit) > 2u * acLimit;
            *out++ = static_cast<float>(raw) * factor;
        }
    }
    return overloads;
}

/// The coefficient of the filter that takes the DC out while the inputs' own high-pass is off.
double GetDcBlockerCoef(int fs) {
    const int band = fs <= 32768 ? 32768 : fs <= 65536 ? 65536 : 196608;
    return std::exp(-2 * std::numbers::pi * dcBlockerFrequency / band);
}

double GetMean(const containers::Signal<float>& signal) {
    return std::accumulate(signal.begin(), signal.end(), 0.) / signal.Len();
}

std::unique_ptr<mathm::Iir> MakeLinearization(const std::string& file, int fs) {
    auto filter = std::make_unique<mathm::Iir>();
    bool isReady;
    try {
        isReady = filter->SetCoef(file, fs);
    } catch (const std::exception& exception) {
        throw base::Exception(text::Messages.ErrStartingLinearization, exception);
    }
    if (!isReady) throw base::Exception(text::Messages.ErrInitializingFilter);
    return filter;
}

}  // namespace

Codec::Codec() = default;
Codec::~Codec() = default;

bool Codec::Set(containers::Signal<uint8_t>* raw, Frame* frame, const device::StreamParam& param,
                const Setup& setup, bool live) {
    if (!raw) return base::lg::NullPointer("raw");
    raw->SetLen(param.frameLen);
    if (!frame) return base::lg::NullPointer("frame");
    m_raw = raw;
    m_frame = frame;
    m_param = param;
    m_position = frame->ns;  // what comes next begins a new frame

    m_slotCount = 0;
    for (const int channel : param.order) {
        if (param.chon.at(channel)) m_slots[m_slotCount++] = channel;
    }
    m_packetLen = 3 * packetSamples * m_slotCount + 1;
    m_dataLen = param.frameLen - headLen;
    m_headCheck = HeadCheck(true);
    m_counter = 0;

    const kovra::TriggerParam& trig = setup.trig;
    m_source = trig.source;
    m_isSpeedFromAc = trig.useAmplTacho;
    m_amplChannel = trig.amplChannel;
    if (m_amplChannel >= setup.acs.size()) return base::lg::FailedCall("m_amplch < setup.acs.size()");
    const float sensitivity = setup.acs[m_amplChannel].sensitivity;
    const float level = trig.amplLevel * sensitivity;
    if (m_isSpeedFromAc) {
        m_pulsesPerRotation = 1;
        m_level = LevelDetector(level, trig.amplTachoHysteresis * sensitivity);
    } else {
        m_pulsesPerRotation = setup.tacho.pulsesPerRotation;
        m_level = LevelDetector(level);
        m_tachoDelay.Init(param.trigDelay);
    }
    m_speed = SpeedDetector(param.fsc, m_pulsesPerRotation * setup.tacho.minSpeed, m_pulsesPerRotation);

    frame->fs = param.fsc;
    frame->initSeconds = {};
    frame->dc = {};
    frame->battery = 0xFFFF;
    frame->tempExt = frame->tempInt = 0;
    m_dcBytes = {};

    m_dcBlockerCoef = live && param.highPassOff ? GetDcBlockerCoef(param.fsc) : 0;
    m_dcBlockers = {};
    m_linearizations = {};
    for (size_t i = 0; live && i < m_linearizations.size(); ++i) {
        const std::string& file = setup.linFiles[i];
        if (!param.chon[i] || file.empty()) continue;
        base::lg::text(base::lg::trace, "Codec::Set: sensorLinearizaion[%zu] = %s", i, file.c_str());
        m_linearizations[i] = MakeLinearization(file, param.fsc);
        frame->initSeconds[i] = linearizationSeconds;
    }
    return true;
}

void Codec::Close() {
    m_raw = nullptr;
    m_frame = nullptr;
}

double Codec::GetInitSeconds() const {
    const bool isCorrected =
        std::ranges::any_of(m_linearizations, [](const auto& filter) { return filter != nullptr; });
    return isCorrected ? linearizationSeconds : 0;
}

bool Codec::Decode(bool manualTrig, double defaultSpeed) {
    uint8_t* const head = m_raw->Data() + m_dataLen;
    if (!m_headCheck.check(head)) return false;

    const bool isFirst = IsFrameFull();
    if (isFirst) {
        m_position = 0;
        const double speed = m_speed.Frequency() / m_pulsesPerRotation;
        m_frame->speed = speed != 0 ? speed : defaultSpeed;
        m_frame->speedKnown = m_speed.IsKnown();
    }
    DecodeHead(head, isFirst);

    const int packets = m_dataLen / m_packetLen;
    const int begin = m_position;
    const int end = begin + packetSamples * packets;
    if (packets * m_packetLen != m_dataLen) {
        base::lg::text(base::lg::error, "Stream decoder error check 1");
        return false;
    }
    if (end > m_frame->ns) {
        base::lg::text(base::lg::error, "Stream decoder error check 2");
        return false;
    }
    DecodeSamples(m_raw->Data(), packets);
    FindPulses(begin, end);
    if (m_source == kovra::TrigEnum::Manual || m_source == kovra::TrigEnum::ManualSequential)
        m_frame->trigger.Element(begin) = manualTrig;
    m_position = end;
    if (IsFrameFull()) Correct();
    return true;
}

void Codec::DecodeHead(uint8_t* head, bool isFirst) {
    Frame& frame = *m_frame;
    if (isFirst) {
        const double seconds = static_cast<double>(frame.ns) / frame.fs;
        for (size_t i = 0; i < frame.icpErrors.size(); ++i) {
            frame.sinceIcpError[i] = (frame.icpErrors[i] ? 0 : frame.sinceIcpError[i]) + seconds;
            frame.sinceOverload[i] = (frame.overloads[i] ? 0 : frame.sinceOverload[i]) + seconds;
        }
        frame.icpError = frame.overload = false;
        frame.icpErrors = frame.overloads = {};
    }
    for (size_t i = 0; i < frame.icpErrors.size(); ++i) {
        frame.icpErrors[i] |= m_param.chon[i] && m_param.icp[i] && head[6] & device::MASK_CHUSED[i];
        frame.icpError |= frame.icpErrors[i];
    }

    uint8_t* const values = head + 7;
    if (IsAlternateHead(head)) {
        frame.battery = device::Endian16(values);
        frame.tempExt = device::Endian16(values + 2);
        frame.tempInt = device::Endian16(values + 4);
        // Whoever keeps the raw frame finds DC values in each head.
        std::ranges::copy(m_dcBytes, values);
        head[headLen - 1] = device::ChSum(head, headLen - 1);
    } else {
        for (size_t i = 0; i < frame.dc.size(); ++i)
            frame.dc[i] = frame2dc(values + 2 * i, frame.dcOverloads[i]);
        std::copy_n(values, m_dcBytes.size(), m_dcBytes.begin());
    }
    std::copy_n(head, headLen, frame.head.begin());
}

void Codec::DecodeSamples(const uint8_t* packets, int count) {
    for (int i = 0; i < m_slotCount; ++i) {
        const int channel = m_slots[i];
        const auto factor = static_cast<float>(acStep * m_param.calAc[channel]);
        m_frame->overloads[channel] |= DecodeChannel(packets + 3 * i, m_packetLen, count, 3 * m_slotCount,
                                                     factor, m_frame->ac[channel].Data() + m_position);
    }
    uint8_t* tacho = m_frame->rawTacho.Data() + m_position;
    for (const uint8_t* bits = packets + m_packetLen - 1; count > 0; --count, bits += m_packetLen) {
        for (const uint8_t mask : device::MASK_TRIG)
            *tacho++ = (*bits & mask) != 0;
    }
}

/// Fills in the pulses, the speeds and the triggers of new samples.
void Codec::FindPulses(int begin, int end) {
    const float* ac = m_frame->ac[m_amplChannel].Data();
    uint8_t* raw = m_frame->rawTacho.Data();
    uint8_t* tacho = m_frame->tacho.Data();
    uint8_t* trigger = m_frame->trigger.Data();
    float* speeds = m_frame->speeds.Data();

    if (m_source == kovra::TrigEnum::External) {  // the tacho input triggers, and there is no speed
        for (int i = begin; i < end; ++i) {
            tacho[i] = trigger[i] = raw[i];
            if (m_isSpeedFromAc) raw[i] = m_level.Process(ac[i]);
            speeds[i] = 0;
        }
        return;
    }

    auto speed = static_cast<float>(m_speed.Frequency() / m_pulsesPerRotation);
    double frequency = m_speed.Frequency();
    for (int i = begin; i < end; ++i) {
        if (m_isSpeedFromAc) raw[i] = m_level.Process(ac[i]);
        tacho[i] = m_speed.Process(m_isSpeedFromAc ? raw[i] : m_tachoDelay.Process(raw[i]));
        if (m_speed.Frequency() != frequency) {
            frequency = m_speed.Frequency();
            speed = static_cast<float>(frequency / m_pulsesPerRotation);
        }
        speeds[i] = speed;
    }

    const bool isTriggeredByAc = m_source == kovra::TrigEnum::Amplitude;
    if (m_source == kovra::TrigEnum::Tacho || (isTriggeredByAc && m_isSpeedFromAc))
        std::copy(tacho + begin, tacho + end, trigger + begin);
    else if (isTriggeredByAc)
        std::transform(ac + begin, ac + end, trigger + begin, [this](float x) { return m_level.Process(x); });
    else
        std::fill(trigger + begin, trigger + end, 0);
}

/// Corrects a whole frame at once: the filters keep what they need for the next one.
void Codec::Correct() {
    for (int i = 0; i < m_slotCount; ++i) {
        const int channel = m_slots[i];
        containers::Signal<float>& signal = m_frame->ac[channel];
        if (m_dcBlockerCoef != 0) {
            // A probe gives a voltage at rest, which would take long to fade: the filter begins with it.
            if (!m_dcBlockers[channel])
                m_dcBlockers[channel] = {.in = m_param.icp[channel] ? 0 : GetMean(signal)};
            DcBlocker state = *m_dcBlockers[channel];
            for (float& sample : signal) {
                state.out = sample - state.in + m_dcBlockerCoef * state.out;
                state.in = sample;
                sample = static_cast<float>(state.out);
            }
            m_dcBlockers[channel] = state;
        }
        if (m_linearizations[channel])
            m_linearizations[channel]->Process(signal.Data(), signal.Data(), signal.Len());
    }
}

bool Codec::Code() {
    if (m_packetLen * (m_frame->ns / packetSamples) != m_dataLen) return false;
    std::array<const float*, 4> channels;
    for (int i = 0; i < m_slotCount; ++i)
        channels[i] = m_frame->ac[m_slots[i]].Data();
    uint8_t* out = CodePackets({channels.data(), static_cast<size_t>(m_slotCount)}, m_frame->rawTacho.Data(),
                               m_frame->ns, m_raw->Data());

    std::fill_n(out, headLen, 0);
    std::copy_n("RXC", 3, out);
    out[3] = m_counter++;
    for (size_t i = 0; i < m_frame->icpErrors.size(); ++i) {
        if (m_frame->icpErrors[i]) out[6] |= device::MASK_CHUSED[i];
        dc2frame(m_frame->dc[i], out + 7 + 2 * i);
    }
    out[headLen - 1] = device::ChSum(out, headLen - 1);
    return true;
}

}  // namespace engine
