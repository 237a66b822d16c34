#pragma once

#include <chrono>
#include <cstdint>
#include <set>
#include <string>

// What a PC and the tests have in place of the instrument's keypad and GPIO lines.
namespace events::pc {

/// The keypad: a pipe of the same records that the instrument's input device delivers. A window or a test
/// writes, from one thread; openKeypad gets the reading end.
class Keypad {
public:
    using Clock = std::chrono::steady_clock;

    Keypad();
    ~Keypad();
    Keypad(const Keypad&) = delete;
    Keypad& operator=(const Keypad&) = delete;

    int Open() const;  // a descriptor of the reading end for the caller, or -1

    void Press(uint16_t code, Clock::time_point now = Clock::now());  // a key already held stays as it is
    void Release(uint16_t code);

    /// Writes the autorepeat of the held key when it is due; to be called some 50 times a second.
    void Repeat(Clock::time_point now = Clock::now());

private:
    void Write(uint16_t code, int32_t value);

    int m_ends[2] = {-1, -1};
    std::set<uint16_t> m_down;
    uint16_t m_repeating = 0;  // the key pressed last; 0 after any release
    Clock::time_point m_next;
};

/// Puts a folder of plain files in the place of the GPIO lines, with no USB cable plugged in. The other lines
/// can be watched in their "value" files. To be called before events::start.
bool UseGpioFolder(const std::string& folder);

/// The USB cable. A plain file cannot report its change as a GPIO line does, so the cable tells the loop.
class Cable {
public:
    Cable();
    ~Cable();
    Cable(const Cable&) = delete;
    Cable& operator=(const Cable&) = delete;

    /// Lets the event loop notice the cable. For the GUI thread, after each events::start.
    bool Watch() const;
    void Plug(bool in) const;  // plugs the cable in or out; for any thread

private:
    int m_fd;
};

}  // namespace events::pc
