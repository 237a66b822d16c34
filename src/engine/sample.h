#pragma once

#include <cstdint>
#include <span>

// The numbers in the frames of the measurement board, as values in mV.
namespace engine {

inline constexpr double acStep = 1725. / (1 << 20);  // mV, of the AC converters
inline constexpr double dcStep = 6025. / 8192;       // mV, of the DC converter

/// What one of the AC converters answers beyond this, either way, is no measured value.
inline constexpr int32_t acLimit = 0x7E0000;

// An AC sample has 3 bytes, the least one first; its value is the one before calibration. `overload` is never
// cleared.
float frame2ac(const uint8_t* bytes, bool& overload);
void ac2frame(float value, uint8_t* bytes);

// A DC value has 2 bytes, the greatest one first.
float frame2dc(const uint8_t* bytes, bool& overload);
void dc2frame(float value, uint8_t* bytes);

inline constexpr int packetSamples = 8;

/// Writes the packets of a frame: eight samples of each channel, and a byte with the tacho's state at each of
/// them. Answers the end.
uint8_t* CodePackets(std::span<const float* const> channels, const uint8_t* tacho, int samples, uint8_t* out);

}  // namespace engine
