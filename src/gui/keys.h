#pragma once

#include <cstdint>

#include "events/events.h"

namespace gui {

/// The keypad's twelve keys, by Linux key code.
namespace key {

inline constexpr uint16_t F1 = 59;
inline constexpr uint16_t F2 = 60;
inline constexpr uint16_t F3 = 61;
inline constexpr uint16_t F4 = 62;
inline constexpr uint16_t Lamp = 63;
inline constexpr uint16_t Thermometer = 64;
inline constexpr uint16_t Tab = 15;
inline constexpr uint16_t Enter = 28;
inline constexpr uint16_t Up = 103;
inline constexpr uint16_t Left = 105;
inline constexpr uint16_t Right = 106;
inline constexpr uint16_t Down = 108;

}  // namespace key

inline bool IsPress(const events::Event& event) {
    return event.source == events::SOURCE_KEYBOARD && event.value == 1;
}
inline bool IsPressOrRepeat(const events::Event& event) {
    return event.source == events::SOURCE_KEYBOARD && event.value != 0;
}

/// What the lamp and the thermometer key do wherever a window has no other use for them. Other keys do
/// nothing.
void keydown(int code);

}  // namespace gui
