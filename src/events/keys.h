#pragma once

#include <array>
#include <cstdint>

// Which characters the keys type, by Linux key code.
namespace events {

using KeyTable = std::array<char[2], 768>;  // texts of one character, or empty

extern const KeyTable keysLower;
extern const KeyTable keysUpper;

/// The character that a key types, as a text, or null.
const char* keyLower(uint16_t code);
const char* keyUpper(uint16_t code);

/// Puts the digits and the signs of numbers into the table.
void initNums(KeyTable& table);

}  // namespace events
