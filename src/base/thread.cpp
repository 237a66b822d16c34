#include "base/thread.h"

#include <chrono>
#include <sched.h>
#include <thread>

#include "base/exception.h"
#include "base/lg.h"

namespace base {

Thread::~Thread() {
    m_run = false;
    Join();
}

bool Thread::Start(bool realtime) {
    WaitForFinish();
    m_run = m_running = m_exec = true;
    if (!Create(realtime)) m_run = m_running = m_exec = false;
    return m_running;
}

bool Thread::Create(bool realtime) {
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    if (realtime) {
        const sched_param highest{.sched_priority = sched_get_priority_max(SCHED_FIFO)};
        pthread_attr_setinheritsched(&attributes, PTHREAD_EXPLICIT_SCHED);  // or the next two are ignored
        pthread_attr_setschedpolicy(&attributes, SCHED_FIFO);
        pthread_attr_setschedparam(&attributes, &highest);
    }
    const auto run = [](void* self) -> void* {
        static_cast<Thread*>(self)->Run();
        return nullptr;
    };
    const int code = pthread_create(&m_thread, &attributes, run, this);
    pthread_attr_destroy(&attributes);
    return code == 0 || lg::FailedCall("pthread_create", code);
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
        Thread::Failed(CaughtText());  // logs only: others may read the outcome by now
    }
}

void Thread::Join() {
    if (m_running) {
        pthread_join(m_thread, nullptr);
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
