#pragma once

#include <cstdint>

#include "events/events.h"

namespace events {

/// A timer of a screen or widget, which expires with SOURCE_TIMER. For the GUI thread.
class Timer {
public:
    Timer();
    ~Timer();
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;

    /// Expires after seconds + nanoseconds (0: never), and then after each interval (0: once only).
    void set(int32_t seconds, int32_t nanoseconds, int32_t intervalSeconds, int32_t intervalNanoseconds);

    int fd() const { return m_fd; }  // its events carry this descriptor

private:
    int32_t m_fd;
};

/// The descriptor of a new timer that expires with events of this source, or -1.
int createTimer(Sources source);
void setTimer(int fd, int32_t seconds, int32_t nanoseconds, int32_t intervalSeconds,
              int32_t intervalNanoseconds);
void destroyTimer(int fd);

}  // namespace events
