#pragma once

#include <cstdint>

// The one loop that the program waits in. All of the user's interaction runs on the GUI thread, which blocks
// in get() for its next event: a timer, a key, the USB cable, or a wake-up by another thread.
namespace events {

enum Sources : int32_t {
    SOURCE_ERROR = 0,            // a source failed
    SOURCE_POLLFAILED = 1,       // waiting failed
    SOURCE_POLLTIMEOUT = 2,      // nothing came in the given time
    SOURCE_TIMER_MAIN = 3,       // once a second
    SOURCE_TIMER = 4,            // a Timer expired
    SOURCE_KEYBOARD = 5,         // a key was pressed, held or released
    SOURCE_USB_PLUG = 6,         // the USB cable was plugged in or out
    SOURCE_FLASH = 7,            // the state of the flash disk changed
    SOURCE_BATTERY = 8,          // there are new battery values
    SOURCE_SCREENSHOT = 9,       // a screenshot is wanted
    SOURCE_POWEROFF_REQ = 10,    // the instrument shall be switched off
    SOURCE_TIMER_POWEROFF = 11,  // nobody touched the instrument for the power-off time
    SOURCE_TERMINATE = 12,       // a worker thread finished
    SOURCE_CALL_STROBO = 13,     // the stroboscope's screen shall open
    SOURCE_OTHER = 14,           // nothing to act on
};

/// One event. Only a key event fills what stands below `fd`.
struct Event {
    Sources source = SOURCE_OTHER;
    int32_t fd = -1;     // the descriptor of the source
    uint16_t type = 0;   // as Linux input events have it: 1 is a key
    uint16_t code = 0;   // the Linux key code
    int32_t value = 0;   // 0 release, 1 press, 2 autorepeat
    int32_t repeat = 0;  // how many autorepeats of this press there were
    int64_t time = 0;    // when it was read, in ms of a steady clock
};

// --- The GUI thread only ---

bool start();
bool stop();

/// Waits up to `timeout` ms (-1: without limit, 0: not at all) and delivers one event. False when waiting
/// timed out or failed; the event's source says which.
bool get(Event& event, int timeout);

/// Keys pressed up to now shall not act any more: they are delivered as SOURCE_OTHER.
void throwKeyboardMessages();

// --- Any thread ---

// Each wakes the loop with an event of its source. Several calls before the loop gets to it make one event.
void signalFlash();
void signalBattery();
void signalTerminate();
void signalScreenshot();
void signalPowerOffReq();
void signalStrobo();
void signal(int fd);  // for a PollerForEvent that the caller has registered

/// Sets after how many seconds without a key SOURCE_TIMER_POWEROFF comes; 0 for never.
void setPoweroffTimeout(int seconds);
void resetPowerManagement();  // the power-off time begins anew
void disablePowerManagement();

/// Toggles the lamp.
void Light();
bool isLight();

void displayOn();
void displayOff();
void boardOn();
void boardOff();

}  // namespace events
