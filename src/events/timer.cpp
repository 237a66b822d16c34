#include "events/timer.h"

#include <stdexcept>
#include <sys/timerfd.h>

#include "base/check.h"
#include "events/poller.h"

namespace events {

Timer::Timer() : m_fd(createTimer(SOURCE_TIMER)) {}

Timer::~Timer() {
    destroyTimer(m_fd);
}

void Timer::set(int32_t seconds, int32_t nanoseconds, int32_t intervalSeconds, int32_t intervalNanoseconds) {
    setTimer(m_fd, seconds, nanoseconds, intervalSeconds, intervalNanoseconds);
}

int createTimer(Sources source) try {
    return registerPoller(std::make_unique<PollerForTimer>(source));
} catch (const std::runtime_error&) {
    return -1;  // the log has the reason
}

void setTimer(int fd, int32_t seconds, int32_t nanoseconds, int32_t intervalSeconds,
              int32_t intervalNanoseconds) try {
    const itimerspec setting = {.it_interval = {intervalSeconds, intervalNanoseconds},
                                .it_value = {seconds, nanoseconds}};
    base::checkWrite(fd, "set timer", ::timerfd_settime(fd, 0, &setting, nullptr), 0);
} catch (const std::runtime_error&) {
    // The log has it; nobody can do more about it.
}

void destroyTimer(int fd) {
    unregisterPoller(fd);
}

}  // namespace events
