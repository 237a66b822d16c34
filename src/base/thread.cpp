#include "base/thread.h"

#include <chrono>
#include <system_error>

#include "base/exception.h"
#include "base/lg.h"

namespace base {

Thread::~Thread() {
    m_run = false;
    Join();
}

bool Thread::Start() {
    WaitForFinish();
    m_run = m_running = m_exec = true;
    try {
        m_thread = std::thread(&Thread::Run, this);
    } catch (const std::system_error&) {
        m_run = m_running = m_exec = false;
    }
    return m_running;
}

void Thread::Stop() {
    m_run = false;
}

void Thread::WaitForFinish() {
    if (m_running) Stop();
    Join();
}

void Thread::WaitForFinishNoStop() {
    Join();
}

void Thread::Failed(const std::string& text) {
    lg::text(lg::error, "Thread ended by an exception: %s", text.c_str());
}

void Thread::SleepWhile(const std::atomic<bool>& flag, unsigned ms) {
    int left = static_cast<int>(ms);
    while (flag) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        if (left <= 100) return;
        left -= 100;
    }
}

void Thread::Run() {
    try {
        ThreadFunc();
    } catch (...) {
        Failed(CaughtText());
    }
    m_exec = false;
    try {
        AfterExec();
    } catch (...) {
        Thread::Failed(CaughtText());  // the outcome belongs to others by now
    }
}

void Thread::Join() {
    if (m_running) {
        m_thread.join();
        m_running = false;
    }
    m_exec = false;
}

void ThreadWithCond::Stop() {
    Thread::Stop();
    m_cond.Signal();
}

void ThreadWithSemaphore::Stop() {
    Thread::Stop();
    sem_post(&m_sem.m_sem);
}

}  // namespace base
