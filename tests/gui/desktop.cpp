#include "gui/desktop.h"

#include <gtest/gtest.h>

#include "graphic/canvas.h"
#include "gui/hooks.h"
#include "gui/window.h"

namespace {

namespace desktop = gui::desktop;

/// The instrument switches itself off when the battery is empty, so only a reading may say so.
TEST(Desktop, KnowsAnEmptyBattery) {
    const gui::Hooks hooks = gui::hooks;
    const struct {
        std::optional<gui::Battery> battery;
        bool empty;
    } cases[] = {
        {{}, false},
        {gui::Battery{5.9, {}}, false},
        {gui::Battery{6.0, 0}, false},
        {gui::Battery{5.9, -1}, true},
        {{}, true},
        {gui::Battery{8.1, 100}, false},
    };
    for (const auto& test : cases) {
        gui::hooks.battery = [&test] { return test.battery; };
        desktop::refreshBattery();
        EXPECT_EQ(desktop::isbatteryempty(), test.empty);
    }
    gui::hooks = hooks;
}

TEST(Desktop, GivesRowsToTheSecondStatusLine) {
    const int left = (240 - 234) / 2;
    EXPECT_EQ(desktop::client(), (graphic::Region{left, 14, left + 233, 303}));
    desktop::UseStatus2(true);
    EXPECT_EQ(desktop::statustop(), 14);
    EXPECT_EQ(desktop::clienttop(), 28);
    EXPECT_EQ(desktop::clientheight(), 276);
    desktop::UseStatus2(false);
    EXPECT_EQ(desktop::clientheight(), 290);
}

/// The stroboscope opens over any screen and has a second status line of its own.
TEST(Desktop, GivesTheSecondStatusLineBackAsItWas) {
    const auto isEmpty = [] {
        gui::Window::ToScreen();
        const graphic::Filter screen(graphic::canvas::getprimary());
        return screen.IsSingleColor(
            {desktop::clientleft(), desktop::statustop(), desktop::clientwidth(), 14});
    };
    ASSERT_TRUE(desktop::init());
    desktop::UseStatus2(true);
    desktop::setstatus2("/Paper mill");
    EXPECT_FALSE(isEmpty());
    desktop::UseStatus2(true);
    EXPECT_TRUE(isEmpty());
    desktop::UseStatus2(false);
    EXPECT_FALSE(isEmpty());
    EXPECT_EQ(desktop::clientheight(), 276);
    desktop::UseStatus2(false);
    EXPECT_EQ(desktop::clientheight(), 290);
    desktop::close();
}

}  // namespace
