#pragma once

#include <functional>

#include "events/poller.h"

namespace events {

/// Gives a descriptor that delivers `struct input_event` records, or -1. By default the instrument's keypad;
/// a PC has another one.
extern std::function<int()> openKeypad;

/// The number of an input device with an Enter key; -1 when none is found.
int findKeyboard();

/// Reads the keypad, and closes its descriptor in the end.
class PollerForKeyboard : public Poller {
public:
    explicit PollerForKeyboard(int fd);
    void process(Event& event) override;

private:
    Event m_last;  // the last key seen; counts its autorepeats
};

}  // namespace events
