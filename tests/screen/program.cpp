#include "screen/program.h"

#include <chrono>
#include <gtest/gtest.h>

#include "device/device.h"
#include "events/keyboard.h"
#include "events/poller.h"
#include "gui/keys.h"
#include "screen/session.h"
#include "screen/update.h"
#include "storage/storage.h"

namespace {

using namespace std::chrono_literals;
namespace key = gui::key;

class Program : public testing::Test {
protected:
    Program() {
        screen::startPause = 0ms;
        storage::second = 10;
    }

    Device device;
};

/// The module whose icon is selected, or -1.
int selectedIcon(const Session& session) {
    constexpr uint32_t selected = 0x0078D7;
    for (int i = 0; i < 9; i++) {
        const int left = 3 + i % 3 * 78;
        const int top = 14 + i / 3 * 97;
        for (int x = left; x < left + 78; x++)
            if (session.Pixel(x, top + 20) == selected) return i;
    }
    return -1;
}

bool selects(const Session& session, int icon) {
    return Session::Await([&] { return selectedIcon(session) == icon; });
}

int switchOff(Session& session) {
    session.Press({key::F3});
    EXPECT_TRUE(session.ShowsBox(Session::question));
    session.Press({key::F1});
    return session.End();
}

TEST_F(Program, ShowsItsMenuInSixSeconds) {
    screen::startPause = 5000ms;
    auto best = 1h * 1.0;
    for (int attempt = 0; attempt < 3 && best > 6s; attempt++) {  // the PC may be busy
        const auto start = std::chrono::steady_clock::now();
        Session session(device);
        EXPECT_TRUE(selects(session, 0));
        best = std::min<decltype(best)>(best, std::chrono::steady_clock::now() - start);
        EXPECT_EQ(switchOff(session), 0);
    }
    EXPECT_GT(best, 5s);
    EXPECT_LT(best, 6s);
    EXPECT_NE(device.Log().find("POWEROFF - REQUEST"), std::string::npos);
    EXPECT_EQ(device.Log().find("{3}"), std::string::npos) << "errors in a run without any";
}

TEST_F(Program, EndsWhenItCannotStart) {
    {
        Session session(device, [] { events::openKeypad = [] { return -1; }; });
        EXPECT_EQ(session.End(), 1);
        EXPECT_TRUE(session.Logs("ERROR IN FUNCCALL events::start()"));
    }
    std::filesystem::remove_all(device.folder.Path("bin/language"));
    Session session(device);
    EXPECT_EQ(session.End(), 1);
    EXPECT_TRUE(session.Logs("ERROR IN FUNCCALL text::init()"));
}

TEST_F(Program, SwitchesOffWithEmptyBattery) {
    Session session(device, [] {
        dynamic_cast<device::SimBoard&>(*device::bridge).Set({.battery = 6.1});
        device::setBatteryValues({{6.2, 0}, {8, 100}});
    });
    EXPECT_EQ(session.End(), 0);
    EXPECT_TRUE(session.Logs("POWER OFF - BATTERY EMPTY"));
}

TEST_F(Program, SelectsIconsByArrows) {
    {
        Session session(device);
        ASSERT_TRUE(selects(session, 0));
        constexpr struct {
            uint16_t key;
            int icon;
        } steps[] = {{key::Up, 8},   {key::Down, 0}, {key::Left, 8}, {key::Right, 0}, {key::Right, 1},
                     {key::Down, 4}, {key::Down, 7}, {key::Down, 2}, {key::Up, 7},    {key::Up, 4}};
        for (const auto& [key, icon] : steps) {
            session.Press({key});
            EXPECT_TRUE(selects(session, icon)) << "key " << key;
        }
    }
    device.folder.Write(
        "disk/rxb/icons.cfg",
        "[HIDDEN]\nmeter=2\nvesko=1\nstrobo=1\nanalyzer=1\nroute=1\nbalancer=1\nrecorder=1\nrunup=1\n");
    {
        Session session(device);
        ASSERT_TRUE(session.Logs("ultrasound not hidden"));
        for (const int icon : {1, 0}) {  // two icons are left, in one row
            session.Press({key::Down});
            EXPECT_TRUE(selects(session, icon));
        }
    }
    device.folder.Write(
        "disk/rxb/icons.cfg",
        "[HIDDEN]\nmeter=1\nvesko=1\nstrobo=1\nanalyzer=1\nroute=1\nbalancer=1\nrecorder=1\nrunup=1\n"
        "ultrasound=1\n");
    Session session(device);
    ASSERT_TRUE(session.Logs("ultrasound hidden"));
    session.Press({key::Up, key::Down, key::Left, key::Right, key::Enter});
    EXPECT_EQ(switchOff(session), 0);
}

TEST_F(Program, AsksOnceWhetherToSwitchOff) {
    Session session(device, [] {
        events::eventsBuf = {{events::SOURCE_POWEROFF_REQ},
                             {events::SOURCE_ERROR},
                             {events::SOURCE_POLLFAILED},
                             {events::SOURCE_TIMER_POWEROFF},
                             {events::SOURCE_POWEROFF_REQ}};
    });
    ASSERT_TRUE(session.ShowsBox(Session::question));
    session.Press({key::F3});
    EXPECT_TRUE(session.ShowsBox(Session::question, false));
    EXPECT_EQ(switchOff(session), 0);
}

TEST_F(Program, SavesScreenshotsAndLogs) {
    device.folder.Write("data/rxb.cfg", "[Global]\nscreenshots=1\n");
    Session session(device);
    ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
    const auto size = [this](const char* name) { return device.folder.Read(name).size(); };

    session.Press({key::F2, key::Up, key::Enter});
    EXPECT_TRUE(Session::Await(
        [&] { return size("disk/rxb/screenshots/screenshot_0001.bmp") == 54 + 240 * 320 * 3; }));
    session.Press({key::F2, key::Up, key::Up, key::Enter});
    EXPECT_TRUE(session.Logs("Exporting logs"));
    EXPECT_TRUE(Session::Await([&] { return size("disk/rxb/log/rxb.cfg") == size("data/rxb.cfg"); }));
    EXPECT_EQ(switchOff(session), 0);
}

// Archives come with whatever names their makers like.
TEST_F(Program, InstallsUpdate) {
    struct : host::Pc {
        using Pc::Pc;
        int Run(const std::vector<std::string>& argv, const std::string& appendTo) override {
            const bool isForDisk = argv[0] == "mount" || argv[0] == "eject";
            return isForDisk ? Pc::Run(argv, appendTo) : Host::Run(argv, appendTo);
        }
    } installer([](const std::string&) {});

    device.folder.Write("script", "#!/bin/sh\nprintf '%s|' \"$@\" > \"$2/installed\"\n");
    device.folder.Write("disk/rxb/updates/old", "");
    const std::string archive = device.folder.Path("disk/rxb/updates/up to $(date); now.tar");
    ASSERT_EQ(chmod(device.folder.Path("script").c_str(), 0700), 0);
    ASSERT_EQ(installer.Run({"tar", "-cf", archive, "-C", device.folder.Path(), "script"}, ""), 0);

    Session session(device, [&] {
        host::current = &installer;
        screen::updateFolder = device.folder.Path("tmpdir");
    });
    ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
    session.Press({key::F2, key::Up, key::Up, key::Enter, key::Up, key::Enter});
    EXPECT_EQ(session.End(), 0);
    const std::string disk = device.folder.Path("mounted/rxb");
    EXPECT_EQ(device.folder.Read("disk/rxb/installed"),
              disk + "/updates/up to $(date); now.tar|" + disk + "|");
    EXPECT_NE(device.folder.Read("output").find("update successful"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists(device.folder.Path("tmpdir")));
}

TEST_F(Program, RemembersItsSettings) {
    device.folder.Write("bin/language/deu.txt", "[Func]\nMenu=Menü\n");
    {
        Session session(device);
        ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
        session.Press({key::F2, key::Down, key::Enter});               // global settings
        session.Press({key::Down, key::Down, key::Down, key::Enter});  // the language,
        session.Press({key::Up, key::Enter});
        session.Press({key::Down, key::Enter, key::Down, key::Enter});  // and the units below it
        session.Press({key::F3});
        EXPECT_TRUE(session.Logs("deu.txt loading"));
        session.Plug(true);
        EXPECT_TRUE(session.Logs("StorageThread flash state 2"));
        session.Plug(false);
        EXPECT_TRUE(session.Logs("StorageThread flash state 1"));
        EXPECT_TRUE(selects(session, 0));
        EXPECT_EQ(switchOff(session), 0);
    }
    Session session(device);
    EXPECT_TRUE(session.Logs("deu.txt loading"));
    EXPECT_NE(device.folder.Read("data/rxb.cfg").find("\nunits=1\n"), std::string::npos);
}

TEST_F(Program, SharesItsDiskWithPc) {
    Session session(device);
    ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
    session.Plug(true);
    EXPECT_TRUE(session.Logs("StorageThread flash state 2"));
    EXPECT_TRUE(selects(session, -1));  // the picture of the PC is over the icons
    session.Plug(false);
    EXPECT_TRUE(session.Logs("StorageThread flash state 1"));
    EXPECT_TRUE(selects(session, 0));

    session.Press({key::F1});  // while another screen runs, the disk stays
    EXPECT_TRUE(selects(session, -1));
    session.Plug(true);
    EXPECT_TRUE(session.Logs("usb pluged but locked"));
    session.Press({key::F1});
    EXPECT_TRUE(session.Logs("StorageThread flash state 2"));
    EXPECT_TRUE(session.Logs("StorageThread blocked"));
    EXPECT_EQ(switchOff(session), 0);
}

TEST_F(Program, SwitchesOffWithoutDisk) {
    {
        Session session(device, [] { storage::paths = {"/nowhere"}; });
        session.Press({key::F2, key::Up, key::Enter});
        EXPECT_TRUE(session.Logs("Logs not exported"));
        EXPECT_EQ(switchOff(session), 0);
    }
    // A screenshot wants the disk while a PC has it.
    Session session(device, [] {
        events::eventsBuf = {{events::SOURCE_SCREENSHOT}, {events::SOURCE_POWEROFF_REQ}};
    });
    session.Plug(true);
    ASSERT_TRUE(session.ShowsBox(Session::question));
    session.Press({key::F1});
    EXPECT_EQ(session.End(), 0);
}

}  // namespace
