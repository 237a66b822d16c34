#pragma once

#include <array>
#include <memory>
#include <optional>

#include "engine/frame.h"
#include "engine/headcheck.h"
#include "engine/pulses.h"
#include "engine/setup.h"
#include "engine/trigger.h"

namespace mathm {
class Iir;
}

namespace engine {

/// Turns the raw frames of the measurement board, or of a recording, into the frame that the chains begin
/// with, and finds the speed and the triggers in them. Frames must come in the order of the stream; a frame
/// of the engine holds one of them, or several at the fast rate.
class Codec {
public:
    Codec();
    ~Codec();

    /// Prepares for a stream. Sets the length of `raw`; that of `frame` must be set already. Both stay in
    /// use. Only live signals are corrected for their sensors. Throws when a sensor's file of linearisation
    /// cannot be used.
    bool Set(containers::Signal<uint8_t>* raw, Frame* frame, const device::StreamParam& param,
             const Setup& setup, bool live);
    void Close();

    /// Decodes what is in `raw`. `manualTrig`: the user triggers now. The default speed in Hz stands in while
    /// the tacho gives none.
    bool Decode(bool manualTrig, double defaultSpeed);
    bool IsFrameFull() const { return m_frame && m_position == m_frame->ns; }

    /// Writes the frame into `raw` as the board would send it, but with DC values also where the board has
    /// battery and temperatures.
    bool Code();

    double GetInitSeconds() const;  // until the sensors' linearisation has settled

private:
    struct DcBlocker {
        double in = 0;
        double out = 0;
    };

    void DecodeHead(uint8_t* head, bool isFirst);
    void DecodeSamples(const uint8_t* packets, int count);
    void FindPulses(int begin, int end);
    void Correct();

    // The stream.
    containers::Signal<uint8_t>* m_raw = nullptr;
    Frame* m_frame = nullptr;
    device::StreamParam m_param;
    std::array<int, 4> m_slots = {};  // channels in the order of the packets
    int m_slotCount = 0;
    int m_packetLen = 1;  // bytes
    int m_dataLen = 0;    // bytes of a raw frame before its head
    int m_position = 0;   // where the next sample goes in the frame

    HeadCheck m_headCheck{true};
    uint8_t m_counter = 0;                  // in the head of the next coded frame
    std::array<uint8_t, 8> m_dcBytes = {};  // the DC values of the last head that had any

    // Speed and triggers.
    kovra::TrigEnum m_source = kovra::TrigEnum::Freerun;
    bool m_isSpeedFromAc = false;
    uint8_t m_amplChannel = 0;
    double m_pulsesPerRotation = 1;
    LevelDetector m_level;
    SpeedDetector m_speed;
    TrigDelay m_tachoDelay;

    // Corrections.
    double m_dcBlockerCoef = 0;                            // 0: the DC blockers are off
    std::array<std::optional<DcBlocker>, 4> m_dcBlockers;  // by channel; set up with the first frame
    std::array<std::unique_ptr<mathm::Iir>, 4> m_linearizations;
};

}  // namespace engine
