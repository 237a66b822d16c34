#include "base/thread.h"

#include <algorithm>
#include <chrono>
#include <sched.h>
#include <stdexcept>
#include <thread>

#include "base/exception.h"
#include "base/processthread.h"
#include "instrument.h"

namespace {

using namespace base;
using namespace std::chrono_literals;

class Threads : public Instrument {};

double Seconds(const std::function<void()>& function) {
    const auto start = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Counts its runs, and sleeps until it is stopped.
class Sleeper : public ThreadWithCond {
public:
    ~Sleeper() override { WaitForFinish(); }

    std::atomic<int> begun = 0;
    std::atomic<int> ended = 0;
    std::atomic<bool> wasExec = true;

private:
    void ThreadFunc() override {
        ++begun;
        while (m_run)
            m_cond.WaitWithTimeout(60);
        ++ended;
    }
    void AfterExec() override { wasExec = m_exec.load(); }
};

TEST_F(Threads, StartEndsTheRunBefore) {
    Sleeper thread;
    thread.WaitForFinish();
    EXPECT_FALSE(thread.m_running);

    EXPECT_TRUE(thread.Start());
    EXPECT_TRUE(thread.m_run && thread.m_running && thread.m_exec);
    EXPECT_TRUE(thread.Start());
    EXPECT_EQ(thread.ended, 1);
    EXPECT_FALSE(thread.wasExec);

    thread.Stop();
    thread.SleepWhileExec(60000);
    EXPECT_FALSE(thread.m_exec);
    EXPECT_TRUE(thread.m_running) << "until it is joined";
    thread.WaitForFinishNoStop();
    EXPECT_FALSE(thread.m_running);
    EXPECT_EQ(thread.begun, 2);

    EXPECT_TRUE(thread.Start()) << "ended by the destructor";
}

TEST_F(Threads, RunInRealTimeWithTheRightToIt) {
    struct Job : Thread {
        ~Job() override { WaitForFinish(); }
        void ThreadFunc() override {
            policy = sched_getscheduler(0);
            sched_getparam(0, &param);
        }
        int policy = -1;
        sched_param param = {};
    } job;
    const sched_param highest{.sched_priority = sched_get_priority_max(SCHED_FIFO)}, normal = {};
    const bool hasRight = sched_setscheduler(0, SCHED_FIFO, &highest) == 0;
    sched_setscheduler(0, SCHED_OTHER, &normal);
    EXPECT_EQ(job.Start(true), hasRight);
    job.WaitForFinish();
    EXPECT_EQ(job.policy, hasRight ? SCHED_FIFO : -1);
    EXPECT_EQ(job.param.sched_priority, hasRight ? highest.sched_priority : 0);

    EXPECT_TRUE(job.Start());
    job.WaitForFinish();
    EXPECT_EQ(job.policy, SCHED_OTHER);

    const auto startAsNobody = [&] {
        const rlimit none = {};
        setrlimit(RLIMIT_RTPRIO, &none);
        if (getuid() == 0 && setuid(65534) != 0) _exit(2);
        _exit(job.Start(true) || job.m_run || job.m_running || job.m_exec);
    };
    EXPECT_EXIT(startAsNobody(), testing::ExitedWithCode(0), "");
}

TEST_F(Threads, SleepInSteps) {
    Sleeper thread;
    EXPECT_LT(Seconds([&] { thread.SleepWhileRun(60000); }), 30) << "the flag is not set";
    thread.Start();
    EXPECT_GE(Seconds([&] { thread.SleepWhileRun(250); }), 0.3);
    EXPECT_GE(Seconds([&] { thread.SleepWhileRunning(0); }), 0.1);
    thread.Stop();
    EXPECT_LT(Seconds([&] { thread.SleepWhileExec(60000); }), 30);
}

TEST_F(Threads, AnyExceptionEndsTheRunOnlyAndIsReported) {
    const struct {
        std::function<void()> body;
        std::string error, detail;
    } cases[] = {
        {[] { throw std::runtime_error("X\nY\nZ"); }, "X", "Y\nZ"},
        {[] { throw Exception("X", std::runtime_error("Y")); }, "X", "Y"},
        {[] { throw ExceptionIndex(3, 3, "a", 1); },
         "unexpected exception occured (bad index - 3/3) in a at line 1", ""},
        {[] { throw 50; }, "unknown exception", ""},
        {nullptr, "bad_function_call", ""},
    };
    for (const auto& [body, error, detail] : cases) {
        SCOPED_TRACE(error);
        ProcessThreadEx thread(body, "title");
        EXPECT_TRUE(thread.Start());
        thread.WaitForFinish();
        EXPECT_EQ(thread.m_error, error);
        EXPECT_EQ(thread.m_details, detail.empty() ? Lines{} : Lines{detail});
        EXPECT_FALSE(thread.m_ok);
        const Lines logged = Logged();
        EXPECT_EQ(std::count(logged.begin(), logged.end(), "3 Thread ended by an exception: " + error), 1);
    }

    struct Thrower : Thread {
        ~Thrower() override { WaitForFinish(); }
        void ThreadFunc() override { throw 1; }
        void AfterExec() override { throw std::runtime_error("at the end"); }
    } thread;
    thread.Start();
    thread.WaitForFinish();
    EXPECT_EQ(Logged(), (Lines{"3 Thread ended by an exception: unknown exception",
                               "3 Thread ended by an exception: at the end"}));
}

TEST_F(Threads, JobsTellTheirProgress) {
    bool done = false;
    ProcessThreadEx plain([&] { done = true; });
    EXPECT_EQ(plain.GetProgress(), -1);
    plain.Start();
    plain.WaitForFinish();
    EXPECT_TRUE(done && plain.m_ok && plain.m_error.empty() && plain.m_details.empty());

    struct Job : ProgressProcessThread {
        ~Job() override { WaitForFinish(); }
        void ThreadFunc() override { m_progress = 42; }
    } job;
    EXPECT_EQ(job.GetProgress(), 0);
    job.Start();
    job.WaitForFinish();
    EXPECT_EQ(job.GetProgress(), 42);
}

TEST(Cond, KeepsAWakeUpForTheNextWait) {
    Cond cond;
    cond.Signal();
    EXPECT_LT(Seconds([&] { cond.WaitWithTimeout(60); }), 30);
    EXPECT_GE(Seconds([&] { cond.WaitWithTimeout(1); }), 1) << "the wake-up is used up";
    cond.Signal();
    cond.Reset();
    std::atomic<bool> signalled = false;
    std::thread waker([&] {
        std::this_thread::sleep_for(100ms);
        signalled = true;
        cond.Signal();
    });
    cond.Wait();
    EXPECT_TRUE(signalled) << "the wake-up before was dropped";
    waker.join();
}

TEST(Sem, CountsDown) {
    struct Waiter : ThreadWithSemaphore {
        ~Waiter() override { WaitForFinish(); }
        void ThreadFunc() override { sem_wait(&m_sem.m_sem); }
    } waiter;
    waiter.Start();
    waiter.WaitForFinish();

    Sem sem;
    sem_post(&sem.m_sem);
    sem_post(&sem.m_sem);
    EXPECT_EQ(sem.GetValue(), 2);
    sem.Reset();
    EXPECT_EQ(sem.GetValue(), 0);
}

TEST(Signal, CallsItsSlotsInTheirOrder) {
    base::Signal signal;
    std::string calls;
    signal.AddSlot([&] {
        calls += 'a';
        if (calls.size() == 1) signal.AddSlot([&] { calls += 'c'; });
    });
    signal.AddSlot([&] { calls += 'b'; });
    signal.Invoke();
    EXPECT_EQ(calls, "abc");

    signal.AddSlot(nullptr);
    EXPECT_THROW(signal.Invoke(), std::bad_function_call);
}

}  // namespace
