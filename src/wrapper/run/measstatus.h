#pragma once

#include <set>
#include <string>

#include "engine/meas.h"
#include "graphic/painter.h"
#include "kovra/core/values.h"
#include "text/formater.h"

namespace wrapper {

using ChannelSet = std::set<unsigned>;  // channels count from 0

/// Whether a result with this status word says nothing: without its sensor every machine is quiet.
inline bool IsSignalBad(uint32_t status) {
    return status & (kovra::DataHead::ICP_ERRORS | kovra::DataHead::OVERLOADS);
}

/// Whether there is a speed. It is 0 without a tacho, and when the machine stands still.
inline bool IsSpeedKnown(double speed) {
    return speed > 0 && kovra::IsDefinedValue(speed);
}

/// What went wrong while a result was measured, or several ones that are shown together.
class MeasStatus {
public:
    void check(const engine::Meas& meas);  // adds the problems of a result

    bool isOk() const { return m_ok; }

    /// The most important problem in a few words.
    std::string getDetail(bool withChannels) const;

    /// What the user can do about a sensor's signal. Empty when the signals are good.
    std::string getAdvice() const;

    /// Draws the most important problem with the top right corner at x, y.
    bool drawRightTop(graphic::Painter& painter, int x, int y) const;

private:
    bool m_ok = true;
    ChannelSet m_icpErrors;
    ChannelSet m_overloads;
    bool m_noSpeed = false;
    bool m_noTacho = false;
    bool m_lowSpeed = false;
    bool m_highSpeed = false;
    bool m_unstableAmplitude = false;
    bool m_unstablePhase = false;
    bool m_unstableSpeed = false;
};

void insertChannel(ChannelSet& channels, const uint8_t* channel);  // null for none
bool printChannels(const ChannelSet& channels, text::formater& out);

}  // namespace wrapper
