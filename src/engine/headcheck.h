#pragma once

#include <cstdint>

#include "device/protocol.h"

namespace engine {

using device::headLen;

/// Each frame of the board ends with a head: "RXC", a counter, measured values, and a check byte.
class HeadCheck {
public:
    explicit HeadCheck(bool countFrames) : m_countFrames(countFrames) {}

    /// Whether this is a head, and with `countFrames` the next one in the count. Logs what is wrong.
    bool check(const uint8_t* head);

private:
    bool m_countFrames;
    bool m_hasFirst = false;
    uint8_t m_expected = 0;
};

/// Heads with an odd counter carry the board's battery and temperatures in place of the DC values.
inline bool IsAlternateHead(const uint8_t* head) {
    return head[3] & 1;
}

}  // namespace engine
