#include "screen/screen.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace std::chrono_literals;

struct Measuring : screen::Screen {
    void OnBegin() override {}
    using Screen::IsEndSeen;
    using Screen::ShowEnd;
};

/// A question comes up just when a run has ended, and takes longer than the half second.
TEST(Screen, ShowsTheEndOfARunAfterWhatHidesIt) {
    Measuring screen;
    const auto before = gui::EarlyKeys::unseen;
    gui::EarlyKeys::unseen = 1s;
    screen.ShowEnd();
    screen.OnCovered();
    EXPECT_TRUE(Measuring::IsEndSeen()) << "a screen that covers it has its own runs";
    std::this_thread::sleep_for(1100ms);
    gui::EarlyKeys::unseen = 1h;
    screen.OnTopMost();
    EXPECT_FALSE(screen.IsEndSeen());

    gui::EarlyKeys::unseen = {};
    screen.ShowEnd();
    screen.OnCovered();
    gui::EarlyKeys::unseen = 1h;
    screen.OnTopMost();
    EXPECT_TRUE(screen.IsEndSeen()) << "he had seen it before";
    gui::EarlyKeys::unseen = before;
}

}  // namespace
