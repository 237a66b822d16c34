#include "events/poller.h"

#include <cerrno>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/timerfd.h>
#include <unistd.h>

#include "base/check.h"
#include "events/gpio.h"

namespace events {

namespace {

itimerspec Setting(const Poller& timer) {
    itimerspec now = {};
    ::timerfd_gettime(timer.m_fd, &now);
    return now;
}

bool IsTimer(const Poller& poller) {
    return dynamic_cast<const PollerForTimer*>(&poller);
}

}  // namespace

Poller::Poller(int16_t mask, int fd, Sources source) : m_mask(mask), m_fd(fd), m_source(source) {
    base::checkOpen(fd, name());
}

Poller::~Poller() {
    if (m_fd >= 0) base::checkClose(m_fd, name(), ::close(m_fd));
}

std::string Poller::text() const {
    return std::string(name()) + ", fd: " + std::to_string(m_fd);
}

/// Timers and wake-ups count in the kernel until they are read: many make one event.
void Poller::takeCount(Event& event) {
    uint64_t count;
    const ssize_t result = ::read(m_fd, &count, sizeof count);
    // Another thread may have set the timer anew after poll() had found it expired.
    const bool nothing = result < 0 && errno == EAGAIN;
    if (!nothing) base::checkRead(m_fd, name(), result, sizeof count);
    event.source = nothing ? SOURCE_OTHER : m_source;
    event.fd = m_fd;
}

PollerForTimer::PollerForTimer(Sources source)
    : Poller(POLLIN, ::timerfd_create(CLOCK_MONOTONIC, TFD_NONBLOCK | TFD_CLOEXEC), source) {}

std::string PollerForTimer::text() const {
    const timespec interval = Setting(*this).it_interval;
    return Poller::text() + ", interval: " + std::to_string(interval.tv_sec) + " sec, " +
           std::to_string(interval.tv_nsec) + " nsec";
}

PollerForEvent::PollerForEvent(Sources source)
    : PollerForEvent(::eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC), source) {}

PollerForEvent::PollerForEvent(int fd, Sources source) : Poller(POLLIN, fd, source) {}

PollerForGpio::PollerForGpio(int pin, Sources source)
    : Poller(POLLPRI, gpio::pin_fd_open_rd(gpio::pins[pin].number), source) {
    gpio::HighLow level;
    gpio::pin_read_value(m_fd, level);  // or the new descriptor would report a change at once
}

void PollerForGpio::process(Event& event) {
    char level;
    base::checkRead(m_fd, name(), ::pread(m_fd, &level, 1, 0), 1);
    event.source = m_source;
    event.fd = m_fd;
}

bool IsHigherPriority(const Poller& a, const Poller& b) {
    if (!IsTimer(a) || !IsTimer(b)) return !IsTimer(a) && IsTimer(b);
    return IsHigherPriorityTimespec(Setting(a).it_value, Setting(b).it_value);
}

bool IsHigherPriorityTimespec(const timespec& a, const timespec& b) {
    if (IsNullTimespec(a) || IsNullTimespec(b)) return IsNullTimespec(a) && !IsNullTimespec(b);
    return a.tv_sec != b.tv_sec ? a.tv_sec > b.tv_sec : a.tv_nsec > b.tv_nsec;
}

bool IsNullTimespec(const timespec& time) {
    return time.tv_sec == 0 && time.tv_nsec == 0;
}

}  // namespace events
