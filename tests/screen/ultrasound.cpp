#include "screen/ultrasound.h"

#include <gtest/gtest.h>
#include <linux/input-event-codes.h>
#include <numbers>

#include "gui/keys.h"
#include "screen/session.h"

namespace {

namespace key = gui::key;
namespace menu = screen::menu;

/// A board that hears a leak after a while. The board is gone while there is a file "unplugged".
class Leak : public device::SimBoard {
public:
    explicit Leak(std::string unplugged) : m_unplugged(std::move(unplugged)) {
        Play(std::make_unique<device::Formula>([](double time) {
            const double leak = time < 1.5 ? 0 : 100 * std::sin(2 * std::numbers::pi * 40000 * time);
            return std::array{leak, 0., 0., 0.};
        }));
    }
    int read(uint8_t* bytes, int count) override {
        return std::filesystem::exists(m_unplugged) ? -1 : SimBoard::read(bytes, count);
    }

private:
    const std::string m_unplugged;
};

constexpr uint32_t white = 0xFFFFFF;  // the background of the light theme

/// How much of the bar in this row is filled.
double Filled(const Session& session, int y) {
    constexpr int left = 35;  // the bar's frame
    constexpr int right = 204;
    int x = left;
    while (x < right && session.Pixel(x + 1, y) == session.Pixel(left, y))
        ++x;
    return double(x - left) / (right - left);
}

TEST(Ultrasound, ListensWithItsOwnSensor) {
    const Device device;
    device.folder.Write("data/rxb.cfg", "[AC1]\nsensitivity=50\n[Global]\nbackground=1\n");
    const std::string unplugged = device.folder.Path("unplugged");
    const auto sensitivity = [&](const char* section) {
        const std::string settings = device.folder.Read("data/rxb.cfg");
        const size_t at = settings.find("sensitivity=", settings.find(section));
        return settings.substr(at, settings.find('\n', at) - at);
    };
    Session session(device, [&] {
        static Leak board(unplugged);
        device::bridge = &board;
    });
    ASSERT_TRUE(session.HasStarted());
    session.Press({key::Left, key::Enter});
    ASSERT_TRUE(session.ShowsBox(Session::question));  // tells which sensor it is
    EXPECT_EQ(session.Pixel(120, 290), white) << "the screen behind it";
    session.Press({key::F3});
    ASSERT_TRUE(session.ShowsBox(Session::question, false));

    session.ChooseFromMenu(menu::Sensors);
    session.Choose(menu::SensorAc);
    session.Press({key::Down, key::Enter, key::Up, key::Enter, key::F3});
    ASSERT_TRUE(session.Logs("menu:"));
    session.Press({key::F1});
    session.ChooseFromMenu(menu::UltrasoundSettings);
    session.Press({key::Down, key::Enter, KEY_8, KEY_0, key::F3, key::F3});

    session.Press({key::Enter});
    const auto shows = [&session](int row, double part) {
        return Session::Await([&] { return std::abs(Filled(session, row) - part) < 0.01; });
    };
    EXPECT_TRUE(shows(56, 60. / 80)) << "dB";
    EXPECT_TRUE(shows(116, 3. / 60)) << "dB between peak and RMS";
    session.Press({key::F1, key::F2});  // do nothing before the run ends

    device.folder.Write("unplugged", "");
    EXPECT_TRUE(session.Logs("shown: Measurement error"));
    ASSERT_TRUE(session.ShowsBox(Session::error));
    EXPECT_EQ(sensitivity("[AC1]"), "sensitivity=50");  // also if the power fails now
    session.Press({key::F3});
    ASSERT_TRUE(session.ShowsBox(Session::error, false));
    session.ChooseFromMenu(menu::UltrasoundSettings);
    session.Press({key::Down, key::Enter, KEY_1, KEY_2, KEY_0, key::F3, key::F3});
    EXPECT_TRUE(shows(56, 60. / 120)) << "the last result, on another scale";
    session.Press({key::F1});
    EXPECT_TRUE(session.Logs("Modul ultrasound"));
    EXPECT_EQ(sensitivity("[AC1]"), "sensitivity=50");
    EXPECT_EQ(sensitivity("[Ultrasound Sensor]"), "sensitivity=100");
}

}  // namespace
