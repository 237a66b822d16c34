#include "screen/stroboscope.h"

#include <bit>
#include <gtest/gtest.h>
#include <linux/input-event-codes.h>

#include "base/lg.h"
#include "device/device.h"
#include "gui/keys.h"
#include "screen/session.h"

namespace {

namespace key = gui::key;
namespace menu = screen::menu;
using Keys = std::vector<uint16_t>;

/// A board that tells what its lamp does.
class Lamp : public device::SimBoard {
public:
    int write(const uint8_t* bytes, int count) override {
        if (bytes[0] == device::CMD_EXTENSIONS) {
            const bool external = bytes[4] & 0x80;
            const auto frequency = std::bit_cast<float>(device::Endian32(bytes + 5));
            base::lg::text(base::lg::trace, external ? "lamp: tacho" : "lamp: %.4f Hz", frequency);
        }
        return SimBoard::write(bytes, count);
    }
};

class Strobe : public testing::Test {
protected:
    static void UseLamp() {
        static Lamp lamp;
        device::bridge = &lamp;
        device::timeScale = 0.1;
    }

    static void Open(Session& session) {
        ASSERT_TRUE(session.HasStarted());
        session.Press({key::Right, key::Right, key::Enter});
        ASSERT_TRUE(session.Logs("Modul strobo"));
    }

    /// Presses the keys one by one: the board gets the last of several rates that come at once.
    static void ExpectRates(Session& session, const std::vector<std::pair<uint16_t, double>>& steps) {
        for (const auto& [code, rpm] : steps) {
            session.Press({code});
            char lamp[32];
            std::snprintf(lamp, sizeof lamp, "lamp: %.4f Hz", rpm / 60);
            EXPECT_TRUE(session.Logs(lamp)) << "key " << code << ", " << rpm;
        }
    }

    Device device;
};

TEST_F(Strobe, FlashesAtTheRateOfTheUser) {
    device.folder.Write("data/rxb.cfg", "[Strobo]\nrpm=30\n");
    {
        Session session(device, UseLamp);
        Open(session);
        ExpectRates(session, {
                                 {key::F3, 60},  // the slowest
                                 {key::Up, 61},
                                 {key::Down, 60},
                                 {key::Right, 120},
                                 {key::F2, 240},
                                 {key::F2, 480},
                                 {key::F2, 960},
                                 {key::F2, 1920},
                                 {key::F2, 3840},
                             });
        session.Press({key::F2});  // would be too fast
        ExpectRates(session, {{key::Up, 3841}, {key::F1, 1920.5}, {key::Left, 1860.5}});
        session.Press({key::Enter, KEY_1, KEY_1, KEY_0});  // Hz
        ExpectRates(session, {{key::F3, 6600}, {key::Right, 6660}, {key::Down, 6659}, {key::Right, 6660}});
        session.Press({key::Enter, KEY_1, KEY_DOT, KEY_5});
        ExpectRates(session, {{key::F3, 90}, {key::Left, 60}});
        session.Press({key::F1});  // would be too slow
        ExpectRates(session, {{key::Right, 120}, {key::F3, 0}, {key::F3, 120}});
        session.Press({key::Lamp});
        EXPECT_TRUE(session.Logs("lamp: 0.0000 Hz"));
        session.Press({key::Up, key::F1});  // UP sets the rate also while nothing flashes
        EXPECT_TRUE(session.Logs("Modul strobo"));
    }
    EXPECT_NE(device.folder.Read("data/rxb.cfg").find("rpm=121"), std::string::npos);
}

TEST_F(Strobe, FlashesWithTheTacho) {
    Session session(device, UseLamp);
    Open(session);
    ExpectRates(session, {{key::F3, 1500}, {key::F3, 0}});
    session.ChooseFromMenu(menu::StroboSettings);
    session.Press({key::Enter, key::Down, key::Enter, key::F3, key::F3});
    EXPECT_TRUE(session.Logs("lamp: tacho"));
    EXPECT_NE(device.folder.Read("data/rxb.cfg").find("rpm=1500\nsource=0\n"), std::string::npos)
        << "until it is left";
    session.Press(
        {key::Up, key::Right, key::Enter, key::F1, key::F2, key::F3});  // only the last does anything
    EXPECT_TRUE(session.Logs("lamp: 0.0000 Hz"));
    session.Press({key::F1});
    EXPECT_TRUE(session.Logs("Modul strobo"));
    const std::string settings = device.folder.Read("data/rxb.cfg");
    EXPECT_NE(settings.find("rpm=1500\nsource=1\n"), std::string::npos);
}

/// The upper part of the display, where the second status line is.
std::vector<uint32_t> Top(const Session& session) {
    std::vector<uint32_t> pixels;
    for (int y = 16; y < 60; y++)
        for (int x = 0; x < 240; x++)
            pixels.push_back(session.Pixel(x, y));
    return pixels;
}

TEST_F(Strobe, OpensOverAnotherScreen) {
    Session session(device, UseLamp);
    ASSERT_TRUE(session.HasStarted());
    session.Press({key::Down, key::Enter});
    ASSERT_TRUE(session.Logs("Modul analyzer"));
    const auto hasStatus2 = [&] { return session.Pixel(235, 27) != 0; };  // status line 2 is underlined
    ASSERT_TRUE(Session::Await(hasStatus2));
    const auto before = Top(session);

    session.Press({key::F4});  // F4 doesn't open the stroboscope while the lamp is off
    session.Press({key::Lamp, key::F4});
    ASSERT_TRUE(session.Logs("Modul strobo"));
    ASSERT_TRUE(Session::Await([&] { return !hasStatus2(); }));
    session.Press({key::F4, key::F3});
    EXPECT_TRUE(session.Logs("lamp: 25.0000 Hz"));
    session.Press({key::F3, key::F1});
    ASSERT_TRUE(session.Logs("Modul strobo"));
    EXPECT_TRUE(Session::Await([&] { return Top(session) == before; }));
    session.Press({key::F1});
    EXPECT_TRUE(session.Logs("Modul analyzer"));
}

}  // namespace
