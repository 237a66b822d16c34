#include "engine/headcheck.h"

#include <cstring>

#include "base/lg.h"

namespace engine {

bool HeadCheck::check(const uint8_t* head) {
    if (std::memcmp(head, "RXC", 3) != 0) {
        base::lg::bytes(base::lg::error, head, headLen, "Error head sign");
        return false;
    }
    if (const uint8_t sum = device::ChSum(head, headLen - 1); sum != head[headLen - 1]) {
        base::lg::bytes(base::lg::error, head, headLen, "Error head chsum (%02x received, %02x calculated)",
                        head[headLen - 1], sum);
        return false;
    }
    if (!m_countFrames) return true;
    if (m_hasFirst && head[3] != m_expected) {
        base::lg::bytes(base::lg::error, head, headLen, "Error head cnt (%02x received, %02x expected)",
                        head[3], m_expected);
        return false;
    }
    m_hasFirst = true;
    m_expected = head[3] + 1;
    return true;
}

}  // namespace engine
