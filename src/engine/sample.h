#pragma once

#include <cstdint>
#include <span>

// The numbers in the frames of the measurement board, as values in mV.
namespace engine {

inline constexpr double acStep = 1725. / (1 << 20);  // mV, of the AC converters
inline constexpr double dcStep = 6025. / 8192;       // mV, of the DC converter

/// An AC sample above this, or below its negative, is an overload.
inline constexpr int32_t acLimit = 0x7E0000;

// An AC sample has 3 bytes, the low one first; its value is not calibrated yet. frame2ac sets `overload`, but
// never clears it.
float frame2ac(const uint8_t* bytes, bool& overload);
void ac2frame(float value, uint8_t* bytes);

// A DC value has 2 bytes, the high one first.
float frame2dc(const uint8_t* bytes, bool& overload);
void dc2frame(float value, uint8_t* bytes);

inline constexpr int packetSamples = 8;

/// Writes the packets of a frame: each has eight samples of each channel, and a byte with their tacho marks.
/// Answers where the packets end.
uint8_t* CodePackets(std::span<const float* const> channels, const uint8_t* tacho, int samples, uint8_t* out);

}  // namespace engine
