#include "events/events.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <pthread.h>
#include <sys/eventfd.h>
#include <thread>

#include "events/gpio.h"
#include "events/poller.h"
#include "events/timer.h"
#include "loop.h"

namespace {

using namespace events;
using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

/// The next event, leaving out the ticks of the main timer, which come at any time on a slow machine.
Event Next(int timeout = -1) {
    Event event;
    for (int ticks = 0; ticks < 30; ++ticks) {
        get(event, timeout);
        if (event.source != SOURCE_TIMER_MAIN) break;
    }
    return event;
}

/// A source that reads nothing, and so stays ready for ever.
class Stuck : public PollerForEvent {
public:
    Stuck() : PollerForEvent(SOURCE_TIMER) { signal(m_fd); }
    void process(Event& event) override { event.source = m_source; }
};

TEST_F(Loop, TicksEachSecondAndTakesKeys) {
    stop();
    const auto begin = Clock::now();
    ASSERT_TRUE(start());
    Event event;
    EXPECT_TRUE(get(event, -1));
    EXPECT_EQ(event.source, SOURCE_TIMER_MAIN);
    EXPECT_TRUE(getPollerByFd(event.fd)->text().ends_with(", interval: 1 sec, 0 nsec"));
    Type({{KEY_F1, 1}});
    EXPECT_TRUE(get(event, -1));
    EXPECT_EQ(event.source, SOURCE_KEYBOARD);
    EXPECT_EQ(event.code, KEY_F1);
    EXPECT_EQ(event.value, 1);
    EXPECT_TRUE(get(event, -1));
    EXPECT_EQ(event.source, SOURCE_TIMER_MAIN);
    EXPECT_EQ(event.code, KEY_F1) << "a tick leaves the fields of a key as they were";
    EXPECT_GE(Clock::now() - begin, 2s);
}

TEST_F(Loop, StopsWhileOthersWakeIt) {
    std::atomic<bool> done = false;
    std::thread busy([&done] {
        while (!done)
            signalFlash();
    });
    for (int round = 0; round < 20; ++round) {
        stop();
        Event event;
        EXPECT_FALSE(get(event, -1));
        throwKeyboardMessages();
        // Now the descriptors are somebody else's.
        std::vector<int> strangers(20);
        for (int& fd : strangers)
            fd = eventfd(0, EFD_NONBLOCK);
        for (auto wakeUp : {signalFlash, signalBattery, signalTerminate, signalScreenshot, signalPowerOffReq,
                            signalStrobo, resetPowerManagement})
            wakeUp();
        for (int fd : strangers) {
            uint64_t count;
            EXPECT_EQ(read(fd, &count, sizeof count), -1);
            close(fd);
        }
        EXPECT_TRUE(start());
    }
    done = true;
    busy.join();
    signalFlash();
    EXPECT_EQ(Pending(), SourceList{SOURCE_FLASH});
}

TEST_F(Loop, DeliversKeysInOrder) {
    // The first key of a read is delivered at once, the others from the queue. Equal neighbours become one.
    Type({{0, 0, EV_SYN}, {KEY_UP, 1}, {KEY_UP, 2}, {KEY_UP, 2}, {0, 0, EV_SYN}, {KEY_UP, 0}, {KEY_UP, 1}});
    const struct { int value, repeat; } expected[] = {{1, 0}, {2, 1}, {0, 0}, {1, 0}};
    for (const auto& [value, repeat] : expected) {
        const Event event = Next(0);
        EXPECT_EQ(event.source, SOURCE_KEYBOARD);
        EXPECT_EQ(event.code, KEY_UP);
        EXPECT_EQ(event.value, value);
        EXPECT_EQ(event.repeat, repeat);
    }
    for (int repeat : {1, 2}) {
        Type({{KEY_UP, 2}});
        EXPECT_EQ(Next(0).repeat, repeat);
    }
    Type({{0, 0, EV_SYN}});
    EXPECT_EQ(Pending(), SourceList{SOURCE_OTHER});
    Type(std::vector<Record>(300, {KEY_UP, 2}));  // more than one read takes
    EXPECT_EQ(Pending(), SourceList(3, SOURCE_KEYBOARD));
}

TEST_F(Loop, WakeUpsCollapseAndAllGetTheirTurn) {
    for (int i = 0; i < 3; ++i)
        signalFlash();
    std::thread([] {
        signalTerminate();
        signalBattery();
        signalPowerOffReq();
        signalScreenshot();
        signalStrobo();
    }).join();
    Type({{KEY_F1, 1}});
    EXPECT_EQ(Pending(), (SourceList{SOURCE_KEYBOARD, SOURCE_FLASH, SOURCE_BATTERY, SOURCE_TERMINATE,
                                     SOURCE_SCREENSHOT, SOURCE_POWEROFF_REQ, SOURCE_CALL_STROBO}));
}

TEST_F(Loop, AStuckSourceStarvesNobody) {
    registerPoller(std::make_unique<Stuck>());
    signalFlash();
    Type({{KEY_F1, 1}});
    SourceList served;
    for (int i = 0; i < 6; ++i)
        served.push_back(Next(0).source);
    EXPECT_EQ(std::count(served.begin(), served.end(), SOURCE_FLASH), 1);
    EXPECT_EQ(std::count(served.begin(), served.end(), SOURCE_KEYBOARD), 1);

    Type({{KEY_F1, 0}, {KEY_F2, 1}});
    signalBattery();
    throwKeyboardMessages();
    EXPECT_EQ(eventsBuf.size(), 2u);
    EXPECT_EQ(Next(0).source, SOURCE_OTHER);
    EXPECT_EQ(Next(0).source, SOURCE_OTHER);
    served = {Next(0).source, Next(0).source};
    EXPECT_EQ(std::count(served.begin(), served.end(), SOURCE_BATTERY), 1);
}

TEST_F(Loop, AKeypadThatNeverFallsSilentHoldsNobody) {
    stop();
    openKeypad = [] { return open("/dev/zero", O_RDONLY); };
    ASSERT_TRUE(start());
    throwKeyboardMessages();
    signalFlash();
    const SourceList served = Pending();
    EXPECT_EQ(std::count(served.begin(), served.end(), SOURCE_FLASH), 1);
}

TEST_F(Loop, ABrokenSourceReportsOnce) {
    Type({{KEY_F1, 1}});
    EXPECT_EQ(write(keypad[1], "abc", 3), 3);  // the last record is not whole
    close(keypad[1]);
    throwKeyboardMessages();
    EXPECT_EQ(Pending(), SourceList{SOURCE_ERROR});
    Timer timer;  // a new source must not bring the broken one back
    EXPECT_EQ(Next(20).source, SOURCE_POLLTIMEOUT);
    keypad[1] = -1;
}

TEST_F(Loop, ASignalDoesNotEndTheWaiting) {
    struct sigaction handler = {}, old;
    handler.sa_handler = [](int) {};
    sigaction(SIGUSR1, &handler, &old);
    constexpr int many = 1000;
    std::atomic<bool> done = false;
    int sent = 0;
    std::thread disturber([&, self = pthread_self()] {
        for (; sent < many && !done; ++sent) {
            std::this_thread::sleep_for(20ms);
            pthread_kill(self, SIGUSR1);
        }
    });
    const auto begin = Clock::now();
    EXPECT_EQ(Next(200).source, SOURCE_POLLTIMEOUT);
    EXPECT_GE(Clock::now() - begin, 199ms);
    done = true;
    disturber.join();
    sigaction(SIGUSR1, &old, nullptr);
    EXPECT_LT(sent, many) << "each signal began the time anew";
}

TEST_F(Loop, TimersExpireAsSet) {
    Timer once, often;
    once.set(0, 30'000'000, 0, 0);
    often.set(0, 1, 0, 1'000'000);
    std::this_thread::sleep_for(50ms);
    std::vector<int> expired = {Next(0).fd, Next(0).fd};
    std::sort(expired.begin(), expired.end());
    EXPECT_EQ(expired, (std::vector<int>{once.fd(), often.fd()}));
    often.set(0, 0, 0, 0);
    EXPECT_EQ(Next(20).source, SOURCE_POLLTIMEOUT);

    // Set anew by another thread, a timer that poll() found expired has nothing to read any more.
    Event event;
    getPollerByFd(once.fd())->process(event);
    EXPECT_EQ(event.source, SOURCE_OTHER);
}

TEST_F(Loop, RemovingTheSourceServedLastKeepsTheOthers) {
    {
        Timer timers[5];
        timers[4].set(0, 1, 0, 0);
        EXPECT_EQ(Next().fd, timers[4].fd());
    }
    destroyTimer(12345);
    signalStrobo();
    signalFlash();
    // Sources take turns. The next turn is that of a source behind the flash disk, so the disk comes last.
    EXPECT_EQ(Pending(), (SourceList{SOURCE_CALL_STROBO, SOURCE_FLASH}));
}

TEST_F(Loop, AKeyBeginsThePowerOffTimeAnew) {
    setPoweroffTimeout(1);
    disablePowerManagement();
    const auto begin = Clock::now();
    Type({{KEY_F1, 1}});
    EXPECT_EQ(Next().source, SOURCE_KEYBOARD);
    EXPECT_EQ(Next(5000).source, SOURCE_TIMER_POWEROFF);
    EXPECT_GE(Clock::now() - begin, 1s);
    setPoweroffTimeout(0);
}

TEST(Start, FailsWithoutAKeypadOnly) {
    openKeypad = [] { return -1; };
    EXPECT_FALSE(start());
    stop();

    gpio::root = "/nowhere";
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    openKeypad = [&] { return ends[0]; };
    EXPECT_TRUE(start());
    stop();
    close(ends[1]);
}

}  // namespace
