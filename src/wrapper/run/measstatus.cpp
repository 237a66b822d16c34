#include "wrapper/run/measstatus.h"

#include "graphic/fonts.h"
#include "text/strings.h"
#include "wrapper/texts/values.h"

namespace wrapper {

using kovra::DataHead;

/// At higher speeds, in Hz, there are always enough pulses. When they are missing all the same, the tacho
/// gives none.
constexpr double HIGHEST_LOW_SPEED = 20;

void MeasStatus::check(const engine::Meas& meas) {
    const DataHead& head = meas.GetHead();
    if (head.status == 0) return;
    m_ok = false;

    const uint8_t* const channels[] = {meas.m_param.GetChannel1Addr(), meas.m_param.GetChannel2Addr()};
    for (uint32_t i = 0; i < std::size(channels); ++i) {
        if (DataHead::IsIcpError(i, head.status)) insertChannel(m_icpErrors, channels[i]);
        if (DataHead::IsOverload(i, head.status)) insertChannel(m_overloads, channels[i]);
    }
    if (DataHead::IsHispeed(head.status)) m_highSpeed = true;
    if (DataHead::IsLospeed(head.status)) {
        const bool hasTacho = head.speed <= HIGHEST_LOW_SPEED;
        (!IsSpeedKnown(head.speed) ? m_noSpeed : hasTacho ? m_lowSpeed : m_noTacho) = true;
    }
    if (DataHead::IsUnstableAmplitude(head.status)) m_unstableAmplitude = true;
    if (DataHead::IsUnstablePhase(head.status)) m_unstablePhase = true;
    if (DataHead::IsUnstableSpeed(head.status)) m_unstableSpeed = true;
}

std::string MeasStatus::getDetail(bool withChannels) const {
    const auto& texts = text::MeasError;
    const struct {
        bool holds;
        const std::string& text;
        const ChannelSet* channels = nullptr;
    } problems[] = {
        // the most important first
        {!m_icpErrors.empty(), texts.IcpError, &m_icpErrors},
        {!m_overloads.empty(), texts.Overload, &m_overloads},
        {m_noSpeed, texts.NoSpeed},
        {m_noTacho, text::Common.TachoError},
        {m_lowSpeed, texts.LowSpeed},
        {m_highSpeed, texts.HighSpeed},
        {m_unstableAmplitude, texts.UnstableAmplitude},
        {m_unstablePhase, texts.UnstablePhase},
        {m_unstableSpeed, texts.UnstableSpeed},
    };
    text::formaterex detail(128);
    for (const auto& problem : problems) {
        if (!problem.holds) continue;
        detail.AddStr(problem.text);
        if (withChannels && problem.channels) printChannels(*problem.channels, detail);
        return detail.Finish();
    }
    return UNKNOWN;
}

std::string MeasStatus::getAdvice() const {
    if (!m_icpErrors.empty()) return text::MeasError.CheckSensor;
    return m_overloads.empty() ? "" : text::MeasError.LowerSensitivity;
}

bool MeasStatus::drawRightTop(graphic::Painter& painter, int x, int y) const {
    return graphic::drawOpaqueRightTop(painter, getDetail(true).c_str(), x, y, graphic::fonts::get(0),
                                       graphic::color::graphBckg, graphic::color::err);
}

void insertChannel(ChannelSet& channels, const uint8_t* channel) {
    if (channel) channels.insert(*channel);
}

bool printChannels(const ChannelSet& channels, text::formater& out) {
    bool fits = true;
    for (const char* separator = " "; const unsigned channel : channels) {
        out.AddStr(separator);
        fits = channel2str(static_cast<int>(channel), out);
        separator = " ,";
    }
    return fits;
}

}  // namespace wrapper
