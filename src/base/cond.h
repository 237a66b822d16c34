#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <semaphore.h>
#include <vector>

namespace base {

/// A wake-up call. One that comes while nobody waits ends the next wait at once.
class Cond {
public:
    void Wait();
    void WaitWithTimeout(int seconds);  // not affected when the clock is set
    void Signal();
    void Reset();  // drops a call that nobody has waited for

private:
    std::mutex m_mutex;
    std::condition_variable m_cond;
    bool m_flag = false;
};

/// A semaphore that begins at 0. Whoever waits on m_sem applies m_timeout himself.
struct Sem {
    Sem();
    ~Sem();
    Sem(const Sem&) = delete;
    Sem& operator=(const Sem&) = delete;

    void Reset();
    void SetTimeout(int seconds);
    int GetValue();

    sem_t m_sem;
    timespec m_timeout = {};
};

/// Functions that are called together, in the order they were added.
class Signal {
public:
    void AddSlot(std::function<void()> slot);
    void Invoke();

private:
    std::vector<std::function<void()>> m_slots;
};

}  // namespace base
