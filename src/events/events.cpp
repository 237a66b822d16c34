#include "events/events.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <mutex>
#include <poll.h>
#include <stdexcept>
#include <unistd.h>
#include <vector>

#include "base/check.h"
#include "base/lg.h"
#include "base/processthread.h"
#include "events/gpio.h"
#include "events/keyboard.h"
#include "events/poller.h"
#include "events/timer.h"

namespace events {

std::deque<Event> eventsBuf;

namespace {

std::vector<std::unique_ptr<Poller>> pollers;
std::vector<pollfd> pollfds;  // one for each poller, in the same order
size_t pollerIndex = 0;       // the poller served last

constexpr Sources wakeUps[] = {SOURCE_FLASH,      SOURCE_BATTERY,      SOURCE_TERMINATE,
                               SOURCE_SCREENSHOT, SOURCE_POWEROFF_REQ, SOURCE_CALL_STROBO};

/// Guards what follows, so that stop() can't close a descriptor while another thread writes to it.
std::mutex mutex;

/// The descriptors that other threads write to, by source; -1 before start and after stop.
struct {
    int fd = -1;  // in a struct, so that each begins with -1
} shared[txtSources.size()];

int poweroffSec = 0;

void Share(Sources source, int fd) {
    const std::lock_guard lock(mutex);
    shared[source].fd = fd;
}

void Wake(Sources source) {
    const std::lock_guard lock(mutex);
    signal(shared[source].fd);
}

/// To be called with the mutex held.
void SetPoweroffTimer(int seconds) {
    setTimer(shared[SOURCE_TIMER_POWEROFF].fd, seconds, 0, 0, 0);
}

auto FindPoller(int fd) {
    return std::find_if(pollers.begin(), pollers.end(), [fd](auto& poller) { return poller->m_fd == fd; });
}

/// Waits as poll() does, but a signal to the process doesn't end the waiting.
int Wait(pollfd* fds, size_t count, int timeout) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + milliseconds(timeout);
    for (;;) {
        const int ready = ::poll(fds, count, timeout);
        if (ready >= 0 || errno != EINTR) return ready;
        if (timeout > 0) timeout = std::max<int>(0, ceil<milliseconds>(end - steady_clock::now()).count());
    }
}

/// Serves a source that poll() found ready. One that only has errors to report would be ready for ever, so it
/// is not waited for again.
void Serve(size_t index, Event& event) {
    Poller& poller = *pollers[index];
    const int ready = pollfds[index].revents;
    event.source = SOURCE_ERROR;
    try {
        if (ready & poller.m_mask) return poller.process(event);
    } catch (const std::runtime_error&) {
        // The log has it.
    }
    if ((ready & (POLLERR | POLLHUP | POLLNVAL)) == 0) return;
    base::lg::text(base::lg::error, "%s (%d) is broken and no longer watched", poller.name(), poller.m_fd);
    poller.m_broken = true;
    syncFds();
}

}  // namespace

bool start() try {
    pollerIndex = 0;
    const int fdTimerMain = createTimer(SOURCE_TIMER_MAIN);
    if (fdTimerMain < 0) return false;
    setTimer(fdTimerMain, 1, 0, 1, 0);
    const int fdPoweroff = createTimer(SOURCE_TIMER_POWEROFF);
    if (fdPoweroff < 0) return false;
    Share(SOURCE_TIMER_POWEROFF, fdPoweroff);
    registerPoller(std::make_unique<PollerForKeyboard>(openKeypad()));
    if (gpio::create()) registerPoller(std::make_unique<PollerForGpio>(gpio::usbCable, SOURCE_USB_PLUG));
    for (const Sources source : wakeUps)
        Share(source, registerPoller(std::make_unique<PollerForEvent>(source)));
    base::ProcessThread::onEnd = signalTerminate;
    return true;
} catch (const std::runtime_error&) {
    return false;  // the log has the reason
}

bool stop() {
    Share(SOURCE_TIMER_POWEROFF, -1);
    for (const Sources source : wakeUps)
        Share(source, -1);
    releasePollers();
    return gpio::destroy();
}

bool get(Event& event, int timeout) {
    if (!eventsBuf.empty()) {
        event = eventsBuf.front();
        eventsBuf.pop_front();
        return true;
    }
    if (pollers.empty()) return false;

    const int ready = Wait(pollfds.data(), pollfds.size(), timeout);
    if (ready < 0) {
        base::lg::text(base::lg::error, "poll failed");
        event.source = SOURCE_POLLFAILED;
        return false;
    }
    if (ready == 0) {
        if (timeout != 0) base::lg::text(base::lg::error, "poll timeout");
        event.source = SOURCE_POLLTIMEOUT;
        return false;
    }
    // The source served last comes last, so that one that is always ready cannot starve the others.
    do {
        pollerIndex = (pollerIndex + 1) % pollers.size();
    } while (pollfds[pollerIndex].revents == 0);
    Serve(pollerIndex, event);
    return true;
}

void throwKeyboardMessages() {
    for (size_t i = 0; i < pollers.size(); ++i) {
        if (pollers[i]->m_source != SOURCE_KEYBOARD) continue;
        // No keypad or pipe holds as much as 64 reads take: one that goes on is stuck, and must not hold us.
        // A keypad that fails here will fail in get(), which deals with it.
        for (int reads = 0; reads < 64 && Wait(&pollfds[i], 1, 0) > 0; ++reads) {
            Event event;
            try {
                pollers[i]->process(event);
            } catch (const std::runtime_error&) {
                break;
            }
            eventsBuf.push_back(event);
        }
    }
    for (Event& event : eventsBuf) {
        if (event.source == SOURCE_KEYBOARD) event.source = SOURCE_OTHER;
    }
}

void signalFlash() {
    Wake(SOURCE_FLASH);
}

void signalBattery() {
    Wake(SOURCE_BATTERY);
}

void signalTerminate() {
    Wake(SOURCE_TERMINATE);
}

void signalScreenshot() {
    Wake(SOURCE_SCREENSHOT);
}

void signalPowerOffReq() {
    Wake(SOURCE_POWEROFF_REQ);
}

void signalStrobo() {
    Wake(SOURCE_CALL_STROBO);
}

void signal(int fd) try {
    const uint64_t one = 1;
    base::checkWrite(fd, "signal event", ::write(fd, &one, sizeof one), sizeof one);
} catch (const std::runtime_error&) {
    // The log has it. A thread that signals its end must not fail by that.
}

void setPoweroffTimeout(int seconds) {
    const std::lock_guard lock(mutex);
    poweroffSec = seconds;
    SetPoweroffTimer(poweroffSec);
}

void resetPowerManagement() {
    const std::lock_guard lock(mutex);
    SetPoweroffTimer(poweroffSec);
}

void disablePowerManagement() {
    const std::lock_guard lock(mutex);
    SetPoweroffTimer(0);
}

void Light() {
    gpio::pin_toggle(gpio::lamp);
}

bool isLight() {
    gpio::HighLow level = gpio::HIGH;
    return gpio::pin_get(gpio::lamp, level) && level == gpio::LOW;
}

void displayOn() {
    gpio::pin_write(gpio::display, gpio::LOW);
}

void displayOff() {
    gpio::pin_write(gpio::display, gpio::HIGH);
}

void boardOn() {
    gpio::pin_write(gpio::boardPower, gpio::HIGH);
}

void boardOff() {
    gpio::pin_write(gpio::boardPower, gpio::LOW);
}

int registerPoller(std::unique_ptr<Poller> poller) {
    pollers.push_back(std::move(poller));
    syncFds();
    return pollers.back()->m_fd;
}

void unregisterPoller(int fd) {
    const auto found = FindPoller(fd);
    if (found == pollers.end()) return;
    pollers.erase(found);
    syncFds();
}

void releasePollers() {
    pollers.clear();
    syncFds();
}

void syncFds() {
    pollfds.clear();
    for (const auto& poller : pollers)
        pollfds.push_back({.fd = poller->m_broken ? -1 : poller->m_fd, .events = poller->m_mask});
}

void blockEvents(int ticks) {
    Event event;
    while (ticks >= 0 && get(event, -1)) {
        if (event.source == SOURCE_TIMER_MAIN) --ticks;
    }
}

Poller* getPollerByFd(int fd) {
    const auto found = FindPoller(fd);
    return found == pollers.end() ? nullptr : found->get();
}

const char* getSourceName(int fd) {
    const Poller* poller = getPollerByFd(fd);
    return poller ? poller->name() : txtSources[SOURCE_OTHER];
}

void logevent(const Event& event) {
    base::lg::text(base::lg::trace, "event: src = %d (%s), fd = %d, type = %d, code = %d, value = %d, n = %d",
                   event.source, txtSources[event.source], event.fd, event.type, event.code, event.value,
                   event.repeat);
}

void sortPollers() {
    std::stable_sort(pollers.begin(), pollers.end(),
                     [](auto& a, auto& b) { return IsHigherPriority(*a, *b); });
    syncFds();
}

}  // namespace events
