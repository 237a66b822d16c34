#pragma once

#include <array>
#include <cstdint>
#include <ctime>
#include <deque>
#include <memory>
#include <string>

#include "events/events.h"

// The sources behind the event loop. Everything here belongs to the GUI thread.
namespace events {

/// The names of the sources, for the log.
inline constexpr std::array txtSources = {
    "SOURCE_ERROR",     "SOURCE_POLLFAILED",  "SOURCE_POLLTIMEOUT",  "SOURCE_TIMER_MAIN",
    "SOURCE_TIMER",     "SOURCE_KEYBOARD",    "SOURCE_USB_PLUG",     "SOURCE_FLASH",
    "SOURCE_BATTERY",   "SOURCE_SCREENSHOT",  "SOURCE_POWEROFF_REQ", "SOURCE_TIMER_POWEROFF",
    "SOURCE_TERMINATE", "SOURCE_CALL_STROBO", "SOURCE_OTHER",
};
static_assert(txtSources.size() == SOURCE_OTHER + 1);

/// One source: a descriptor that the loop waits for. It closes the descriptor in the end.
class Poller {
public:
    Poller(int16_t mask, int fd, Sources source);  // throws when there is no descriptor
    virtual ~Poller();
    Poller(const Poller&) = delete;
    Poller& operator=(const Poller&) = delete;

    /// Takes what is ready and makes an event of it. Throws when reading fails.
    virtual void process(Event& event) = 0;
    virtual std::string text() const;

    const char* name() const { return txtSources[m_source]; }

    int16_t m_mask;  // what poll() shall wait for
    int32_t m_fd;
    Sources m_source;
    bool m_broken = false;  // reports nothing but errors, and is no longer waited for

protected:
    void takeCount(Event& event);
};

class PollerForTimer : public Poller {
public:
    explicit PollerForTimer(Sources source);
    void process(Event& event) override { takeCount(event); }
    std::string text() const override;
};

/// A wake-up by another thread, see signal().
class PollerForEvent : public Poller {
public:
    explicit PollerForEvent(Sources source);
    PollerForEvent(int fd, Sources source);
    void process(Event& event) override { takeCount(event); }
};

/// Waits for changes of an input line, on a descriptor of its own: a descriptor reports a change only until
/// it is read, and other code reads the one in gpio::pins.
class PollerForGpio : public Poller {
public:
    PollerForGpio(int pin, Sources source);
    void process(Event& event) override;
};

/// Events that were read and not yet delivered.
extern std::deque<Event> eventsBuf;

int registerPoller(std::unique_ptr<Poller> poller);  // returns its descriptor
void unregisterPoller(int fd);
void releasePollers();
void syncFds();

void blockEvents(int ticks);  // discards all events until the main timer has ticked ticks + 1 times

// For the log.
Poller* getPollerByFd(int fd);
const char* getSourceName(int fd);
void logevent(const Event& event);

// Puts the timers behind all other sources, and the one that expires next at the very end.
void sortPollers();
bool IsHigherPriority(const Poller& a, const Poller& b);
bool IsHigherPriorityTimespec(const timespec& a, const timespec& b);
bool IsNullTimespec(const timespec& time);

}  // namespace events
