#include "engine/sample.h"

#include <cmath>

#include "device/protocol.h"
#include "mathm/clamp.h"

namespace engine {

namespace {

constexpr int16_t dcOverload = 0x7FFF;

}  // namespace

float frame2ac(const uint8_t* bytes, bool& overload) {
    const int32_t raw = bytes[0] | bytes[1] << 8 | static_cast<int8_t>(bytes[2]) * 0x10000;
    overload |= raw > acLimit || raw < -acLimit;
    return static_cast<float>(raw * acStep);
}

void ac2frame(float value, uint8_t* bytes) {
    constexpr double full = 1 << 23;
    const double steps = value / acStep;
    const int32_t raw = steps >= full - 1 ? full - 1
                        : steps <= -full  ? -full
                                          : mathm::ToInt<int32_t>(std::nearbyint(steps));
    bytes[0] = raw;
    bytes[1] = raw >> 8;
    bytes[2] = raw >> 16;
}

float frame2dc(const uint8_t* bytes, bool& overload) {
    const auto raw = static_cast<int16_t>(device::Endian16(bytes));
    overload = raw == dcOverload;
    return static_cast<float>(raw * dcStep);
}

void dc2frame(float value, uint8_t* bytes) {
    const double steps = value / dcStep;
    const int16_t raw = steps < INT16_MIN ? dcOverload : mathm::ToInt<int16_t>(steps);
    bytes[0] = raw >> 8;
    bytes[1] = raw;
}

uint8_t* CodePackets(std::span<const float* const> channels, const uint8_t* tacho, int samples,
                     uint8_t* out) {
    for (int sample = 0; sample < samples;) {
        uint8_t bits = 0;
        for (const uint8_t mask : device::MASK_TRIG) {
            for (const float* channel : channels) {
                ac2frame(channel[sample], out);
                out += 3;
            }
            if (tacho[sample]) bits |= mask;
            ++sample;
        }
        *out++ = bits;
    }
    return out;
}

}  // namespace engine
