#include <csignal>
#include <gtest/gtest.h>

// Where the display library takes signals, it blocks them in the threads of the program.
TEST(Canvas, LeavesTheSignalsOfACrashAlone) {
    sigset_t blocked;
    ASSERT_EQ(pthread_sigmask(SIG_SETMASK, nullptr, &blocked), 0);
    for (const int signal : {SIGSEGV, SIGABRT, SIGTERM})
        EXPECT_FALSE(sigismember(&blocked, signal)) << signal;
}
