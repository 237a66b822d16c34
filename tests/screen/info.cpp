#include "screen/info.h"

#include <gtest/gtest.h>

#include "dialog/user.h"
#include "events/gpio.h"
#include "instrument/instrument.h"
#include "screen/session.h"

namespace {

using namespace gui::key;

TEST(Info, AsksForCode) {
    const Device device;
    const struct {
        const char* settings;
        std::vector<uint16_t> keys;
        bool opens;
    } cases[] = {
        {"", {F4, F2, Up, Enter}, true},
        {"", {F4, Up, F2, Enter}, false},
        {"", {F4, F2, Up, Tab, Enter}, false},
        {"", {F4, Down, F4, F2, Up, Enter}, false},
        {"", {Down, Enter, F4, F2, Up, Enter}, true},
        {"[Info]\naccess code=12\n", {Tab, Up, Enter}, true},
        {"[Info]\naccess code=12\n", {F4, F2, Up, Enter}, false},
        {"[Info]\naccess code=\n", {Enter}, false},
    };
    for (const auto& [settings, keys, opens] : cases) {
        device.folder.Write("data/rxb.cfg", settings);
        const int asked = WithDisplay([&keys = keys] {
            instrument::init();
            gui::desktop::init();
            return Use([] { screen::Info().DoModal(); }, 0, keys);
        });
        EXPECT_EQ(asked, opens) << settings << testing::PrintToString(keys);
    }
}

TEST(Info, LendsBoardToPc) {
    const Device device;
    Session session(device);
    ASSERT_TRUE(session.HasStarted());
    session.Press({F1});
    for (const uint16_t answer : {F1, F3}) {  // no, and yes
        session.Press({F4, F2, Up, Enter});
        Answer(session, Session::error, answer);
    }
    session.Press({Right});
    EXPECT_TRUE(session.Logs("DeviceThread stopped"));
    const std::string line = std::to_string(events::gpio::pins[events::gpio::boardLink].number);
    EXPECT_TRUE(
        Session::Await([&] { return device.folder.Read("gpio/gpio" + line + "/value").starts_with("1"); }));
    session.Press({F1});
    EXPECT_TRUE(session.Logs("DeviceThread INITIALIZED"));
}

}  // namespace
