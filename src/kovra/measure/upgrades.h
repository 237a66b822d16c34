#pragma once

#include "kovra/measure/speclines.h"

// Older programs kept the number of averages as one byte, and revolutions as an index. Records still hold
// both, so that programs of any age read them.
namespace kovra {

constexpr uint8_t convertAvgTypeToByte(uint32_t count) {
    return static_cast<uint8_t>(count < 255 ? count : 255);
}

/// After reading: a file of an older program holds the number in the byte only. It moves to `count`, and
/// leaves a 1.
constexpr void avgCheckObsoleteAfterDeser(uint32_t& count, uint8_t& oldByte) {
    if (count >= 2) return;
    count = oldByte;
    oldByte = 1;
}

constexpr void revolutionsCheckObsoleteAfterDeser(uint32_t& revolutions, uint8_t index) {
    if (revolutions == 0) revolutions = GetApsSpeedLineByIndex(index);
}

}  // namespace kovra
