#include "gui/desktop.h"

#include <gtest/gtest.h>

#include "device/device.h"
#include "graphic/canvas.h"
#include "gui/window.h"
#include "storage/storage.h"

namespace {

namespace desktop = gui::desktop;

/// The instrument switches itself off when the battery is empty, so only a reading may say so.
TEST(Desktop, KnowsAnEmptyBattery) {
    constexpr uint16_t none = 0xFFFF, at8100mV = 62087, at6000mV = 45991, at5900mV = 45224;
    const std::vector<device::BatteryValue> table = {{5.99, 0}, {8, 100}};
    const struct {
        uint16_t battery;
        std::vector<device::BatteryValue> table;
        bool empty;
    } cases[] = {
        {none, table, false},     {at5900mV, {}, false}, {at6000mV, table, false},
        {at5900mV, table, true},  {none, table, false},  // the board is gone
        {at8100mV, table, false},
    };
    for (const auto& test : cases) {
        device::setBatteryValues(test.table);
        device::SetBattery(test.battery);
        desktop::refreshBattery();
        EXPECT_EQ(desktop::isbatteryempty(), test.empty);
    }
    device::setBatteryValues({});
    device::SetBattery(none);
}

TEST(Desktop, GivesRowsToTheSecondStatusLine) {
    const int left = (240 - 234) / 2;
    EXPECT_EQ(desktop::Client(), (graphic::Region{left, 14, left + 233, 303}));
    desktop::UseStatus2(true);
    EXPECT_EQ(desktop::statustop(), 14);
    EXPECT_EQ(desktop::clienttop(), 28);
    EXPECT_EQ(desktop::clientheight(), 276);
    desktop::UseStatus2(false);
    EXPECT_EQ(desktop::clientheight(), 290);
}

/// A PC that waits for the flash disk gets it when the module is left.
TEST(Desktop, TellsHowThePcGetsTheDisk) {
    ASSERT_TRUE(desktop::init());
    constexpr struct {
        storage::States state;
        bool isLocked;
        bool tells;
    } cases[] = {{storage::STATE_PC_PENDING, true, true},
                 {storage::STATE_PC_PENDING, false, false},
                 {storage::STATE_PC, true, false},
                 {storage::STATE_READY, true, false}};
    for (const auto& [state, isLocked, tells] : cases) {
        storage::SetState(state);
        isLocked ? storage::Lock() : storage::Unlock();
        desktop::refreshFlash();
        gui::Window::ToScreen();
        const graphic::Filter screen(graphic::canvas::getprimary());
        EXPECT_EQ(screen.IsSingleColor({desktop::clientleft() + 11, 0, 50, 14}), !tells);
    }
    storage::Unlock();
    storage::SetState(storage::STATE_START);
    desktop::close();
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

    // The second status line follows a change of the background, too.
    const auto ground = [] {
        const graphic::Filter screen(graphic::canvas::getprimary());
        return screen.GetColor(desktop::clientleft(), desktop::statustop());
    };
    const graphic::Color before = graphic::color::graphBckg;
    graphic::color::graphBckg = {1, 2, 3};
    gui::Window::RefreshAll();
    gui::Window::ToScreen();
    EXPECT_EQ(ground(), 0x010203);
    graphic::color::graphBckg = before;
    desktop::UseStatus2(false);
    EXPECT_EQ(desktop::clientheight(), 290);
    desktop::close();
}

}  // namespace
