#include "gui/desktop.h"

#include <gtest/gtest.h>

#include "gui/hooks.h"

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

}  // namespace
