#include "screen/program.h"

#include <chrono>
#include <gtest/gtest.h>
#include <linux/input-event-codes.h>

#include "device/device.h"
#include "events/keyboard.h"
#include "events/poller.h"
#include "graphic/bmp.h"
#include "gui/keys.h"
#include "pc/instrument.h"
#include "screen/menu.h"
#include "screen/session.h"
#include "screen/update.h"
#include "storage/storage.h"

namespace {

using namespace std::chrono_literals;
namespace key = gui::key;
namespace menu = screen::menu;

class Program : public testing::Test {
protected:
    Device device;
};

/// The place of the selected icon in the main menu, or -1.
int SelectedIcon(const Session& session) {
    constexpr uint32_t selected = 0x0078D7;
    for (int i = 0; i < 9; i++) {
        const int left = 3 + i % 3 * 78;
        const int top = 14 + i / 3 * 97;
        for (int x = left; x < left + 78; x++)
            if (session.Pixel(x, top + 20) == selected) return i;
    }
    return -1;
}

bool Selects(const Session& session, int icon) {
    return Session::Await([&] { return SelectedIcon(session) == icon; });
}

/// Whether the picture of a connected PC is over the menu: there is nothing in the place of the upper icons.
bool ShowsPc(const Session& session) {
    return Session::Await([&] { return session.Pixel(120, 60) == 0; });
}

int SwitchOff(Session& session) {
    session.Press({key::F3});
    EXPECT_TRUE(session.ShowsBox(Session::question));
    session.Press({key::F1});
    return session.End();
}

TEST_F(Program, StartsAndEnds) {
    {
        Session session(device, [] { screen::startPause = 1h; });
        EXPECT_TRUE(Session::Await([&] { return session.Pixel(120, 160) != 0; }));  // the start picture
    }
    {
        graphic::Bmp large = {480, 640, std::vector<uint8_t>(3 * 480 * 640)};
        std::fill_n(large.bits.begin(), 3 * 480, 255);  // the last row
        std::ostringstream file;
        ASSERT_TRUE(save(file, large));
        device.folder.Write("data/pictures/StartScreen.bmp", file.str());
        Session session(device, [] { screen::startPause = 1h; });
        EXPECT_TRUE(Session::Await([&] { return session.Pixel(239, 319) != 0; }));
    }
    {
        Session session(device);
        EXPECT_TRUE(Selects(session, 0));
        EXPECT_EQ(SwitchOff(session), 0);
        EXPECT_TRUE(session.Logs("POWEROFF - REQUEST"));
        EXPECT_TRUE(session.Logs("Log end"));
        EXPECT_FALSE(std::filesystem::exists(device.folder.Path("mounted")));
        EXPECT_EQ(device.Log().find("{3}"), std::string::npos) << "errors in a run without any";
    }
    std::filesystem::remove(device.folder.Path("bin/pictures"));  // the program can do without its pictures
    Session session(device);
    EXPECT_EQ(SwitchOff(session), 0);
}

TEST_F(Program, ForgetsKeysThatWereTypedBeforeItsMenu) {
    Session session(device, [] {
        events::eventsBuf = {
            {.source = events::SOURCE_KEYBOARD, .type = EV_KEY, .code = key::F3, .value = 1}};
    });
    session.Press({key::Right});
    EXPECT_TRUE(Selects(session, 1)) << "it asks whether to switch off";
}

TEST_F(Program, StartsAgainAfterACrash) {
    {
        Session killed(device);
        ASSERT_TRUE(killed.Logs("StorageThread flash state 1"));
    }
    Session session(device);
    EXPECT_TRUE(session.Logs("StorageThread flash umount ok"));
    EXPECT_TRUE(session.Logs("gpio created"));  // this gives the disk to the PC
    EXPECT_TRUE(session.Logs("StorageThread flash state 1"));
}

TEST_F(Program, EndsWhenItCannotStart) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);  // what the window gets on a PC without a display
    EXPECT_EXIT(pc::Instrument().Show(), testing::ExitedWithCode(1),
                "^There is no display to open the window on.\n$");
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

TEST_F(Program, TellsThatItsBatteryIsEmpty) {
    const auto row = [](const Session& session, int y) {
        std::vector<uint32_t> pixels;
        for (int x = 0; x < 240; x++)
            pixels.push_back(session.Pixel(x, y));
        return pixels;
    };
    Session full(device);
    EXPECT_EQ(SwitchOff(full), 0);
    Session empty(device, [] { dynamic_cast<device::SimBoard&>(*device::bridge).Set({.battery = 6.1}); });
    EXPECT_EQ(empty.End(), 0);
    EXPECT_TRUE(empty.Logs("POWER OFF - BATTERY EMPTY"));
    EXPECT_EQ(row(empty, 140), row(full, 140));  // both end with a box of the same size
    EXPECT_NE(row(empty, 160), row(full, 160));  // its text tells the reason
}

TEST_F(Program, SelectsIconsByArrows) {
    {
        Session session(device);
        ASSERT_TRUE(Selects(session, 0));
        constexpr struct {
            uint16_t key;
            int icon;
        } steps[] = {{key::Up, 8},   {key::Down, 0}, {key::Left, 8}, {key::Right, 0}, {key::Right, 1},
                     {key::Down, 4}, {key::Down, 7}, {key::Down, 2}, {key::Up, 7},    {key::Up, 4}};
        for (const auto& [key, icon] : steps) {
            session.Press({key});
            EXPECT_TRUE(Selects(session, icon)) << "key " << key;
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
            EXPECT_TRUE(Selects(session, icon));
        }
    }
    device.folder.Write(
        "disk/rxb/icons.cfg",
        "[HIDDEN]\nmeter=1\nvesko=1\nstrobo=1\nanalyzer=1\nroute=1\nbalancer=1\nrecorder=1\nrunup=1\n"
        "ultrasound=1\n");
    Session session(device);
    ASSERT_TRUE(session.Logs("ultrasound hidden"));
    session.Press({key::Up, key::Down, key::Left, key::Right, key::Enter});
    EXPECT_EQ(SwitchOff(session), 0);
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
    session.Plug(true);
    EXPECT_TRUE(session.Logs("StorageThread flash state 2"));
    session.Press({key::F3});
    EXPECT_TRUE(session.ShowsBox(Session::question, false));
    EXPECT_TRUE(ShowsPc(session));  // the picture had to wait for the answer
    EXPECT_EQ(SwitchOff(session), 0);
}

/// The second press of F3 would be a No that nobody means.
TEST_F(Program, AsksAlsoWhoPressesTheKeyTwice) {
    Session session(device, [] { gui::EarlyKeys::unseen = 1h; });
    session.Press({key::F3});
    ASSERT_TRUE(session.ShowsBox(Session::question));
    session.Press({key::F3});
    ASSERT_TRUE(session.IsReady());
    EXPECT_EQ(session.Pixel(8, 159), Session::question);
    session.Press({key::F1});
    EXPECT_EQ(session.End(), 0);
}

TEST_F(Program, SavesScreenshotsAndLogs) {
    device.folder.Write("data/rxb.cfg", "[Global]\nscreenshots=1\n");
    Session session(device);
    ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
    const auto size = [this](const char* name) { return device.folder.Read(name).size(); };

    session.ChooseFromMenu(menu::Screenshot);
    EXPECT_TRUE(Session::Await(
        [&] { return size("disk/rxb/screenshots/screenshot_0001.bmp") == 54 + 240 * 320 * 3; }));
    session.FillDisk(200'000);
    session.ChooseFromMenu(menu::Screenshot);
    Answer(session, Session::error, key::F3);
    EXPECT_FALSE(std::filesystem::exists(device.folder.Path("disk/rxb/screenshots/screenshot_0002.bmp")));
    session.FillDisk(RLIM_INFINITY);
    session.ChooseFromMenu(menu::ExportLogs);
    EXPECT_TRUE(Session::Await([&] { return size("disk/rxb/log/rxb.cfg") == size("data/rxb.cfg"); }));
    ASSERT_TRUE(session.IsReady());  // else the box of the export may not have come up yet
    EXPECT_TRUE(session.ShowsBox(Session::progress, false));
    EXPECT_NE(session.Pixel(8, 159), Session::question) << "a message";
    std::filesystem::remove_all(device.folder.Path("disk/rxb/log"));
    device.folder.Write("disk/rxb/log", "a file in the place of the folder");
    session.ChooseFromMenu(menu::ExportLogs);
    Answer(session, Session::error, key::F3);
    EXPECT_EQ(SwitchOff(session), 0);
}

TEST_F(Program, SaysWhyTheDiskRefuses) {
    device.folder.Write("data/rxb.cfg", "[Global]\nscreenshots=1\n");
    device.folder.Write("disk/rxb/notes", "in the folder's place");
    device.folder.Write("disk/rxb/screenshots", "");
    Session session(device);
    ASSERT_TRUE(session.Logs("shown: Error while writing notes; Not a directory; "));
    Answer(session, Session::error, key::F3);
    session.ChooseFromMenu(menu::Screenshot);
    EXPECT_TRUE(session.Logs("/screenshots; File exists"));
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

    device.folder.Write("disk/rxb/updates/old", "");
    const std::string archive = device.folder.Path("disk/rxb/updates/up to $(date); now.tar");
    for (const bool works : {false, true}) {
        device.folder.Write("script", std::string("#!/bin/sh\nprintf '%s|' \"$@\" > \"$2/installed\"\n") +
                                          (works ? "true" : "false"));
        ASSERT_EQ(chmod(device.folder.Path("script").c_str(), 0700), 0);
        ASSERT_EQ(installer.Run({"tar", "-cf", archive, "-C", device.folder.Path(), "script"}, ""), 0);

        Session session(device, [&] {
            host::current = &installer;
            screen::updateFolder = device.folder.Path("tmpdir");
        });
        ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
        session.ChooseFromMenu(menu::Update);
        session.Press({key::Up, key::Enter});
        EXPECT_EQ(session.End(), 0);
        const std::string disk = device.folder.Path("mounted/rxb");
        EXPECT_EQ(device.folder.Read("disk/rxb/installed"),
                  disk + "/updates/up to $(date); now.tar|" + disk + "|");
        EXPECT_EQ(device.folder.Read("output").find("update successful") != std::string::npos, works);
        EXPECT_FALSE(std::filesystem::exists(device.folder.Path("tmpdir")));
    }
}

TEST_F(Program, RemembersItsSettings) {
    device.folder.Write("bin/language/deu.txt", "[Func]\nMenu=Menü\n");
    {
        Session session(device);
        ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
        session.ChooseFromMenu(menu::Global);
        session.Press({key::Down, key::Down, key::Down, key::Enter});  // the language
        session.Press({key::Up, key::Enter});
        session.Press({key::Down, key::Enter, key::Down, key::Enter});  // the units, one row below
        session.Press({key::F3});
        EXPECT_TRUE(session.Logs("deu.txt loading"));
        session.ChooseFromMenu(menu::Sensors);
        session.Choose(menu::SensorSettling);
        session.Press(std::vector<uint16_t>(10, KEY_9));
        session.Press({key::F3});
        EXPECT_TRUE(session.Logs("shown: Error; Settling Prolongation [s]: invalid value"));
        Answer(session, Session::error, key::F3);
        session.Choose(menu::SensorSettling);
        session.Press({KEY_7, key::F3});
        session.Choose(menu::SensorAc + 1);
        session.Press({key::Enter, key::Down, key::Enter, key::F3});  // no supply
        session.Choose(menu::SensorAllDc);
        session.Press({key::Down, key::Enter, key::Down, key::Enter, KEY_9, key::F3, key::F3});  // an offset
        session.Choose(menu::SensorTacho);
        session.Press({key::Enter, key::Down, key::Enter, KEY_5, key::F3, key::F3});  // a level
        session.Press({key::F1});
        EXPECT_TRUE(session.Logs("DeviceThread setup"));
        session.ChooseFromMenu(menu::Trigger);
        session.Press({key::Enter, key::Up, key::Enter, key::F3});  // measures once

        session.Plug(true);
        EXPECT_TRUE(ShowsPc(session));
        session.Plug(false);
        EXPECT_TRUE(Selects(session, 0));
        EXPECT_EQ(SwitchOff(session), 0);
    }
    Session session(device);
    EXPECT_TRUE(session.Logs("deu.txt loading"));
    EXPECT_EQ(SwitchOff(session), 0);
    const std::string settings = device.folder.Read("data/rxb.cfg");  // each start writes what it has read
    const auto count = [&settings](const std::string& line) {
        int found = 0;
        for (size_t at = 0; (at = settings.find("\n" + line + "\n", at)) != settings.npos; at++)
            found++;
        return found;
    };
    EXPECT_EQ(count("language=deu"), 1);
    EXPECT_EQ(count("units=1"), 1);
    EXPECT_EQ(count("settling prolongation=7"), 1);
    EXPECT_EQ(count("icp=0"), 2) << "of AC2, and of the ultrasound sensor";
    EXPECT_EQ(count("offset=9"), 3);
    EXPECT_EQ(count("trig th=5"), 1);
    EXPECT_EQ(count("mode=0"), 1);
}

// --- The flash disk ---

TEST_F(Program, KeepsItsDiskWhileAScreenIsOpen) {
    Session session(device);
    ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
    session.Press({key::F1});
    EXPECT_TRUE(Selects(session, -1));
    session.Plug(true);
    EXPECT_TRUE(session.Logs("usb pluged but locked"));
    session.Press({key::F1});
    EXPECT_TRUE(session.Logs("StorageThread flash state 2"));
    EXPECT_TRUE(session.Logs("StorageThread blocked"));
    EXPECT_EQ(SwitchOff(session), 0);
}

/// The disk takes some seconds to go over to the PC.
TEST_F(Program, AnswersWhileItsDiskGoesToThePc) {
    const auto arrived = [this] {
        return device.Log().find("StorageThread flash state 2") != std::string::npos;
    };
    {
        Session session(device, [] { storage::second = 2000; });
        ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
        session.Plug(true);
        ASSERT_TRUE(session.Logs("usb pluged - mounted"));
        session.Press({key::F1});
        EXPECT_TRUE(Selects(session, -1));  // the information
        EXPECT_FALSE(arrived());
    }
    Session session(device, [] { storage::second = 2000; });
    ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
    session.Plug(true);
    ASSERT_TRUE(session.Logs("usb pluged - mounted"));
    session.ChooseFromMenu(menu::ExportLogs);
    EXPECT_TRUE(session.ShowsBox(Session::progress));
    session.Press({key::F1});
    EXPECT_TRUE(session.ShowsBox(Session::progress, false));
    EXPECT_TRUE(session.Logs("Logs not exported"));
    EXPECT_FALSE(arrived());
}

TEST_F(Program, TellsThatItsDiskDoesNotComeBack) {
    Session session(device);
    ASSERT_TRUE(session.Logs("StorageThread flash state 1"));
    session.Plug(true);
    ASSERT_TRUE(ShowsPc(session));
    ASSERT_TRUE(session.Logs("StorageThread blocked"));
    std::filesystem::rename(device.folder.Path("disk"), device.folder.Path("lost"));
    session.Plug(false);
    EXPECT_TRUE(session.ShowsBox(Session::error));
    session.Press({key::F3});
    EXPECT_TRUE(Selects(session, 0));
}

TEST_F(Program, MountsItsDiskAgain) {
    Session session(device, [this] { device.folder.Write("mounted/in the way", ""); });
    EXPECT_TRUE(session.Logs("StorageThread mount error (File exists)"));
    session.Press({key::Enter});  // a module, which has to wait
    EXPECT_TRUE(session.ShowsBox(Session::progress));
    std::filesystem::remove_all(device.folder.Path("mounted"));
    EXPECT_TRUE(session.Logs("StorageThread flash state 1"));
    EXPECT_TRUE(session.HasStarted());
    EXPECT_TRUE(session.Logs("Modul meter"));
}

TEST_F(Program, GivesUpWithoutADisk) {
    Session session(device, [] { storage::paths = {"/nowhere"}; });
    session.ChooseFromMenu(menu::ExportLogs);
    EXPECT_TRUE(session.ShowsBox(Session::progress));
    EXPECT_TRUE(session.Logs("shown: flash error!!!; Flash disk not found"));
    session.Press({key::F3});
    EXPECT_TRUE(session.Logs("Logs not exported"));
    EXPECT_EQ(SwitchOff(session), 0);
}

TEST_F(Program, AsksForADiskThatAPcHas) {
    const auto plug = [] { events::pc::Cable().Plug(true); };
    {
        Session session(device, [plug] {
            plug();
            events::eventsBuf = {{events::SOURCE_SCREENSHOT}};
        });
        ASSERT_TRUE(session.Logs("init complete"));
        ASSERT_TRUE(ShowsPc(session));
        session.Plug(false);
        EXPECT_TRUE(Session::Await([&] {
            if (session.Pixel(8, 159) == Session::error)
                session.Press({key::F3});  // the screenshot may have asked for the disk
            return device.folder.Read("disk/rxb/screenshots/screenshot_0001.bmp") != "-";
        }));
    }
    // The question must not keep the instrument from switching off.
    Session session(device, [plug] {
        plug();
        events::eventsBuf = {{events::SOURCE_SCREENSHOT}, {events::SOURCE_POWEROFF_REQ}};
    });
    ASSERT_TRUE(session.ShowsBox(Session::question));
    session.Press({key::F1});
    EXPECT_EQ(session.End(), 0);
}

TEST_F(Program, WarnsOnceOfAFullDisk) {
    for (const int used : {800, 801}) {
        Session session(device, [used] { Session::diskUsed = used; });
        ASSERT_TRUE(session.Logs("% used"));
        const size_t told = device.Log().rfind("% used");
        if (used > 800) {
            EXPECT_TRUE(session.ShowsBox(Session::question));
            session.Press({key::F3});
        }
        EXPECT_TRUE(session.HasStarted());  // not before the warning is closed
        session.Plug(true);
        EXPECT_TRUE(session.Logs("StorageThread flash state 2"));
        session.Plug(false);
        EXPECT_TRUE(session.Logs("StorageThread flash state 1"));
        EXPECT_EQ(SwitchOff(session), 0);
        EXPECT_EQ(device.Log().rfind("% used"), told);
    }
}

}  // namespace
