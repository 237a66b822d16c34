#pragma once

#include <atomic>
#include <pthread.h>
#include <string>

#include "base/cond.h"

namespace base {

/// A thread that can be started again and again. ThreadFunc does the work and returns soon after m_run drops.
/// Whatever it throws ends the run, never the program.
///
/// A class with a ThreadFunc calls WaitForFinish in its destructor: later its members and its Stop are gone,
/// while the thread still uses them.
class Thread {
public:
    Thread() = default;
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;
    virtual ~Thread();

    /// Ends an earlier run first. A thread in real time comes before all others; the program needs the right
    /// to start one.
    virtual bool Start(bool realtime = false);
    virtual void Stop();           // asks the thread to end, and does not wait
    virtual void WaitForFinish();  // calls Stop first
    virtual void WaitForFinishNoStop();

    // These sleep in steps of 100 ms, and end early when the flag drops.
    void SleepWhileRun(unsigned ms) const { SleepWhile(m_run, ms); }
    void SleepWhileRunning(unsigned ms) const { SleepWhile(m_running, ms); }
    void SleepWhileExec(unsigned ms) const { SleepWhile(m_exec, ms); }

    // Any thread may read these.
    std::atomic<bool> m_run = false;      // the thread shall go on
    std::atomic<bool> m_running = false;  // started and not yet joined
    std::atomic<bool> m_exec = false;     // ThreadFunc has not returned yet

protected:
    virtual void ThreadFunc() = 0;
    virtual void AfterExec() {}  // runs on the thread after m_exec has dropped

    /// ThreadFunc has thrown; `text` is what the exception says.
    virtual void Failed(const std::string& text);

private:
    static void SleepWhile(const std::atomic<bool>& flag, unsigned ms);
    bool Create(bool realtime);
    void Run();
    void Join();

    pthread_t m_thread = {};  // valid while m_running is set
};

/// A thread that sleeps on a condition; Stop wakes it.
class ThreadWithCond : public Thread {
public:
    ~ThreadWithCond() override { WaitForFinish(); }

    void Stop() override;
    void Signal() { m_cond.Signal(); }

protected:
    Cond m_cond;
};

/// A thread that waits on a semaphore; Stop posts it.
class ThreadWithSemaphore : public Thread {
public:
    ~ThreadWithSemaphore() override { WaitForFinish(); }

    void Stop() override;

protected:
    Sem m_sem;
};

}  // namespace base
