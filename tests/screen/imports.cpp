#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include "base/instrument.h"
#include "gui/keys.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/stream.h"
#include "kovra/measure/meastemplate.h"
#include "screen/importfiles.h"
#include "screen/session.h"
#include "shipped.h"

namespace {

namespace key = gui::key;

/// A filter that passes everything.
const std::string design = [] {
    std::string text = "32768\n";
    for (int i = 0; i < 5; ++i)
        text += "1 0 0 1 0 0\n";
    return text + "-\n1\n1\n";
}();

class Imports : public testing::Test {
protected:
    Imports() { device::timeScale = 0.1; }
    ~Imports() override { device::timeScale = 1; }

    bool Exists(const std::string& name) const { return std::filesystem::exists(device.folder.Path(name)); }

    Device device;
};

TEST_F(Imports, TakeFilesOver) {
    const TempFolder& folder = device.folder;
    const struct {
        const char* name;  // on the disk
        const char* target;
    } files[] = {
        {"new.btr", "data/battery/new.btr"},
        {"rxb.cfg", nullptr},  // its target always exists; the settings are checked below
        {"brand.txt", "data/brand.txt"},
        {"meas_templates", "data/templ/meas_templates"},
        {"bal2_templ.rtf", "data/templ/bal2_templ.rtf"},
        {"StartScreen of ours", "data/pictures/StartScreen.bmp"},
        {"calibration.txt", "data/calibration.txt"},
        {"sensors.json", "data/sensors/sensors.json"},
    };
    std::filesystem::create_directories(folder.Path("disk/rxb"));
    std::filesystem::copy(Shipped("templ/bal2_templ.rtf"), folder.Path("disk/rxb"));
    std::filesystem::copy(Shipped("pictures/connected.png"), folder.Path("disk/rxb/StartScreen of ours"));
    kovra::MeasTemplates templates;
    templates.InitWithFactoryItems();
    kovra::ReplaceFile(folder.Path("disk/rxb/meas_templates"),
                       [&](kovra::Stream& out) { return templates.Serialize(out); });
    folder.Write("disk/rxb/new.btr", "6 V;0\n7 V;100");
    folder.Write("disk/rxb/rxb.cfg", "[Global]\nlanguage=deu\npoweroff=45\n");
    folder.Write("disk/rxb/brand.txt", "ZU");
    folder.Write("disk/rxb/calibration.txt", "2000-1-1\n2001-1-1\n");
    folder.Write("disk/rxb/sensors.json", "{}");
    folder.Write("disk/rxb/one.lin", design);
    folder.Write("disk/rxb/empty.lin", "");
    folder.Write("disk/rxb/bal1_templ.rtf", "stays");
    folder.Write("disk/rxb/notes/notes.eng.txt", "of the old brand");
    folder.Write("data/battery/old.btr", "");
    folder.Write("data/sensors/empty.lin", "old");
    folder.Write("bin/language/deu.txt", "[PredefNotes]\nN0=Maschine steht\n");
    folder.Write("bin/languagebrand/zu/eng_zu.txt", "[PredefNotes]\nN1=Our bearing\n");

    Session session(device);
    for (const auto& [name, target] : files) {
        ASSERT_TRUE(session.Logs(": import ok")) << name;
        session.Press({key::Enter});
    }
    ASSERT_TRUE(session.Logs("Import ok") && session.Logs("Import ok"));
    session.Press({key::Enter});
    ASSERT_TRUE(session.Logs("calibration is out of date"));

    for (const auto& [name, target] : files) {
        EXPECT_FALSE(Exists(std::string("disk/rxb/") + name)) << name;
        EXPECT_TRUE(!target || Exists(target)) << name;
    }
    EXPECT_FALSE(Exists("data/battery/old.btr"));
    EXPECT_EQ(folder.Read("data/sensors/one.lin"), design);
    EXPECT_FALSE(Exists("data/sensors/empty.lin"));
    EXPECT_TRUE(Exists("disk/rxb/bal1_templ.rtf"));
    const std::string settings = folder.Read("data/rxb.cfg");
    EXPECT_NE(settings.find("poweroff=45"), settings.npos);
    EXPECT_NE(settings.find("language=eng"), settings.npos);

    const std::string english = folder.Read("disk/rxb/notes/notes.eng.txt");
    EXPECT_TRUE(english.starts_with("\xEF\xBB\xBFMachine is not running\r\nOur bearing\r\nNew motor\r\n"));
    EXPECT_EQ(std::count(english.begin(), english.end(), '\n'), 26);
    EXPECT_TRUE(folder.Read("disk/rxb/notes/notes.deu.txt").starts_with("\xEF\xBB\xBFMaschine steht\r\n"));
    EXPECT_NE(folder.Read("disk/rxb/info").find("ZUSIM000001"), std::string::npos);
}

// The power may fail while the user reads the message, so the old table has to be gone by then.
TEST_F(Imports, TellOfABatteryTableWhenOnlyThatOneIsLeft) {
    device.folder.Write("disk/rxb/new.btr", "6;0\n\n");
    device.folder.Write("data/battery/old.btr", "7;0\n");
    Session session(device);
    ASSERT_TRUE(session.Logs(": import ok"));
    EXPECT_FALSE(Exists("data/battery/old.btr"));
    EXPECT_TRUE(Exists("data/battery/new.btr"));
    EXPECT_FALSE(Exists("disk/rxb/new.btr"));
}

TEST_F(Imports, TakeEmptyFilesForDefaults) {
    const TempFolder& folder = device.folder;
    folder.Write("disk/rxb/rxb.cfg", "");
    folder.Write("disk/rxb/brand.txt", "\r\n");
    kovra::ReplaceFile(folder.Path("disk/rxb/meas_templates"),
                       [](kovra::Stream& out) { return kovra::MeasTemplates().Serialize(out); });
    folder.Write("data/brand.txt", "ZU");
    folder.Write("data/rxb.cfg", "[Global]\npoweroff=45\n");
    folder.Write("data/battery/bad.btr", "6 V\n");

    Session session(device);
    for (const char* name : {"rxb.cfg", "brand.txt", "meas_templates"}) {
        ASSERT_TRUE(session.Logs(": import ok")) << name;
        session.Press({key::Enter});
        EXPECT_FALSE(Exists(std::string("disk/rxb/") + name)) << name;
    }
    ASSERT_TRUE(session.ShowsBox(Session::error));  // about the battery's table
    session.Press({key::Enter});
    ASSERT_TRUE(session.HasStarted());
    EXPECT_EQ(folder.Read("data/brand.txt"), "\r\n");
    EXPECT_TRUE(Exists("data/templ/meas_templates"));
    EXPECT_NE(folder.Read("data/rxb.cfg").find("poweroff=30\n"), std::string::npos);
}

TEST_F(Imports, KeepOldFileWhenDiskIsFull) {
    const TempFolder& folder = device.folder;
    folder.Write("disk/rxb/large.btr", "6;0\n7;5\n" + std::string(2'000'000, ' '));
    folder.Write("disk/rxb/large.lin", design + std::string(2'000'000, ' '));
    folder.Write("disk/rxb/small.lin", design);
    folder.Write("disk/rxb/notes/notes.eng.txt", "the user's");
    folder.Write("data/battery/old.btr", "6;0\n");
    folder.Write("data/sensors/large.lin", "old");
    folder.Write("data/sensors/small.lin", "old");

    Session session(device, [] {
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit limit{1'000'000, 1'000'000};
        setrlimit(RLIMIT_FSIZE, &limit);
    });
    for (const char* line : {": import error", "Error while copying"}) {
        ASSERT_TRUE(session.Logs(line));
        session.Press({key::Enter});
    }
    for (const uint32_t color : {Session::question, Session::error}) {
        ASSERT_TRUE(session.ShowsBox(color));
        session.Press({key::Enter});
    }
    ASSERT_TRUE(session.HasStarted());
    EXPECT_EQ(folder.Read("data/battery/old.btr"), "6;0\n");
    EXPECT_EQ(folder.Read("data/sensors/large.lin"), "old");
    EXPECT_EQ(folder.Read("data/sensors/small.lin"), design);
    EXPECT_TRUE(Exists("disk/rxb/large.lin"));
    EXPECT_EQ(folder.Read("disk/rxb/notes/notes.eng.txt"), "the user's");
}

TEST_F(Imports, KeepOldFileWhenNewOneCannotBeRead) {
    const TempFolder& folder = device.folder;
    const std::string zeros(1000, '\0');  // as after a power cut
    const struct {
        std::string name;
        std::string target;
        std::string content;
    } files[] = {
        {"brand.txt", "data/brand.txt", zeros},
        {"meas_templates", "data/templ/meas_templates", zeros},
        {"bal2_templ.rtf", "data/templ/bal2_templ.rtf", "{\\rtf1 {\\b Balancing} report"},
        {"StartScreen.bmp", "data/pictures/StartScreen.bmp", zeros},
        {"calibration.txt", "data/calibration.txt", zeros},
        {"sensors.json", "data/sensors/sensors.json", zeros},
        {"one.lin", "data/sensors/one.lin", design + "65536\n" + design.substr(6) + "196608\n1 0 0"},
    };
    for (const auto& [name, target, content] : files) {
        folder.Write("disk/rxb/" + name, content);
        folder.Write(target, "old");
    }
    folder.Write("disk/rxb/new.btr", "6.5 V\n");
    folder.Write("data/battery/old.btr", "6;0\n");
    folder.Write("disk/rxb/rxb.cfg", "[Global]\nlanguage=deu\n" + zeros);
    folder.Write("data/rxb.cfg", "[Global]\npoweroff=45\n");

    Session session(device);
    std::vector<std::string> lines = {"new.btr", "Error while reading", "rxb.cfg"};
    for (const auto& file : files)
        lines.push_back(file.name);
    for (const std::string& line : lines) {
        ASSERT_TRUE(session.Logs(line.find(' ') == line.npos ? "Import Error; " + line : line)) << line;
        session.Press({key::Enter});
    }
    ASSERT_TRUE(session.HasStarted());
    EXPECT_EQ(folder.Read("data/battery/old.btr"), "6;0\n");
    EXPECT_FALSE(Exists("data/battery/new.btr"));
    EXPECT_NE(folder.Read("data/rxb.cfg").find("poweroff=45\n"), std::string::npos);
    for (const auto& [name, target, content] : files) {
        EXPECT_EQ(folder.Read(target), "old") << name;
        EXPECT_EQ(folder.Read("disk/rxb/" + name), content) << name;
    }
}

// Of "9,99" the program would read 9, and by a table in millivolts every battery would be empty.
TEST_F(Imports, KeepOldFileWhenNumbersWouldBeReadAsOthers) {
    const TempFolder& folder = device.folder;
    const std::string filter = design.substr(6);                       // without its frequency
    const std::string unscaled = filter.substr(0, filter.size() - 2);  // without its last factor
    const std::string unnamed = design.substr(0, design.size() - 6);   // without its last three lines
    const struct {
        std::string name, target, old;
        std::vector<std::string> refused;
        std::string taken[2];
    } files[] = {
        {"one.btr",
         "data/battery/one.btr",
         "6;0\n",
         {"6500;0\n8400;100\n", "6,5;0\n7,1;50\n8,2;100\n", "8;0\n6.5;100\n", "6.5;50\n8;0\n",
          "6.5;0\n6.5;100\n", "6.5 V;0\n8 V;99,5\n", "0;0\n7100;50\n8400;100\n"},
         {"6.5V;0\n7.5 V, 1,5 A;50\n8;100%\n", ""}},
        {"rxb.cfg",
         "data/rxb.cfg",
         "[Global]\npoweroff=45\n",
         {"[AC1]\nsensitivity=9,99\n", "[Vesko]\nvel multiplier=1,9\n", "[DC1]\r\noffset=-0,5\r\n",
          "[Sensors]\nsettling prolongation=1,5\n", "[Ultrasound Sensor]\nangle=,\nsensitivity=200,5 mV\n",
          "[AC1]\nsensitivity=1,000.5\n"},
         {"[AC1]\nangle=\nname=1,5 m\nsensitivity=9.99\n[Balancer]\nspeed={\"id\":13,\"user\":\"1,5\"}\n",
          "[Global]\nlanguage=eng\nlast=1,5\n[Info]\naccess code=1,23\n"}},
        {"calibration.txt",
         "data/calibration.txt",
         "2026-10-05\n2099-10-05\n",
         {"05-10-2026\n05-10-2027\n", "2026-31-12\n2027-31-12\n", "2026-10-05\n05-10-2027\n",
          "2026-10-05\n2027-10-32\n", "26-10-05\n27-10-05\n", "2026-0-5\n2027-10-5\n"},
         {"2026-10-05, Brno\n2099-12-31\n", "2026-1-5\r\n\r\n2099-1-5\r\n"}},
        {"sensors.json",
         "data/sensors/sensors.json",
         "{}",
         {R"({"sensors":[{"name":"a","sensitivity":"9,99"}]})",
          R"({"sensors":[{"name":"a","offset":"abc"}]})", R"({"sensors":[{"name":"a","sensitivity":9,99}]})",
          R"({"sensors":[{"name":"a"},{"name":"b","sensitivity":""}]})",
          R"({"sensors":[{"name":"a","sensitivity":"9.99"}]})", R"({"sensors":[{"name":"a","offset":0,5}]})"},
         {R"({"sensors":[{"name":"1,5 m","sensitivity":9.99,"offset":-2,"unit":{"id":8}}]})",
          R"({"sensors":[{"name":"a","sensitivity":null},5]})"}},
        {"one.lin",
         "data/sensors/one.lin",
         "old",
         {"32768\n" + unscaled + "0,98\n", "32768\n" + unscaled + "0\n", "32,768\n" + filter,
          "30000\n" + unscaled + "1,02\n" + design, "30000\n" + unscaled + "0\n" + design,
          "32768\n1 0 0 1 0 0,5\n" + filter.substr(12), "30000\n" + unscaled + "inf\n" + design},
         {unnamed + "0,98 at 1,5 kHz\n1\n1 (1,02)\n",
          design + "65536 Hz\n" + filter + "196608\n" + filter + "23,5 degrees at 1,5 kHz\n0,98\n"}},
    };
    const auto bring = [&](int run, bool isTaken) {
        SCOPED_TRACE(testing::Message() << (isTaken ? "taken " : "refused ") << run);
        for (const auto& file : files) {
            folder.Write("disk/rxb/" + file.name,
                         isTaken ? file.taken[run] : file.refused[run % file.refused.size()]);
            folder.Write(file.target, file.old);
        }
        Session session(device);
        for (const auto& file : files) {
            const std::string done = file.name == "one.lin" ? "Import ok: one.lin" : ": import ok";
            ASSERT_TRUE(session.Logs(isTaken ? done : "Import Error; " + file.name)) << file.name;
            session.Press({key::Enter});
            if (isTaken || file.name != "one.btr") continue;
            ASSERT_TRUE(session.Logs("Error while reading"));
            session.Press({key::Enter});
        }
        ASSERT_TRUE(session.HasStarted());
        for (const auto& file : files) {
            SCOPED_TRACE(file.name);
            EXPECT_EQ(Exists("disk/rxb/" + file.name), !isTaken);
            if (file.name == "rxb.cfg")  // the program writes it anew
                EXPECT_EQ(folder.Read(file.target).find("poweroff=45\n") == std::string::npos, isTaken);
            else
                EXPECT_EQ(folder.Read(file.target), isTaken ? file.taken[run] : file.old);
        }
    };
    for (int run = 0; run < 7 && !HasFailure(); ++run)
        bring(run, false);
    for (int run = 0; run < 2 && !HasFailure(); ++run)
        bring(run, true);
}

// The board waits in its loader for new firmware. The user is asked only when the disk has some.
TEST_F(Imports, LeadBoardOutOfItsLoader) {
    const auto waitInLoader = [] {
        auto& board = dynamic_cast<device::SimBoard&>(*device::bridge);
        board.Set({.loader = true});
        board.Plug(true);
    };
    {
        Session session(device, waitInLoader);
        EXPECT_TRUE(session.Logs("DeviceThread LOADER"));
        EXPECT_TRUE(session.Logs("DeviceThread INITIALIZED"));
        EXPECT_TRUE(session.HasStarted());
    }
    device.folder.Write("disk/rxb/updates/board.hup", "");
    {
        Session session(device, waitInLoader);
        Answer(session, Session::question, key::F2);  // leads to the list of updates
        session.Press({key::F1});
        ASSERT_TRUE(session.ShowsBox(Session::question));
        session.Press({key::F1});
        EXPECT_TRUE(session.Logs("DeviceThread INITIALIZED"));
        EXPECT_TRUE(session.HasStarted());
    }
    Session session(device, waitInLoader);
    ASSERT_TRUE(session.ShowsBox(Session::question));
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("SOURCE_TIMER open"));  // the question whether to switch off counts down
    session.Press({key::F1});
    EXPECT_EQ(session.End(), 0);
    EXPECT_TRUE(session.Logs("POWEROFF - HW UPDATE MODE"));
}

TEST_F(Imports, KeepTheSerialNumberWithoutABoard) {
    device.folder.Write("disk/rxb/info", R"({"About":{"Type":"RXB","SN":"ABC000007","FW":"old"}})");
    Session session(device, [] { dynamic_cast<device::SimBoard&>(*device::bridge).Plug(false); });
    ASSERT_TRUE(session.Logs("shown: Hw Error"));
    session.Press({key::Enter});
    ASSERT_TRUE(session.HasStarted());
    EXPECT_TRUE(
        Session::Await([&] { return device.folder.Read("disk/rxb/info").find("old") == std::string::npos; }));
    EXPECT_NE(device.folder.Read("disk/rxb/info").find("ABC000007"), std::string::npos);
}

class Battery : public Instrument {};

TEST_F(Battery, ReadsItsTable) {
    using Table = std::vector<std::pair<double, int>>;
    const Table usual = {{6.2, 0}, {7.1, 5}, {7.28, 25}, {7.48, 50}, {7.6, 75}, {8, 100}};
    const struct {
        const char* file;
        Table table;  // empty when it isn't accepted
    } cases[] = {
        {"6.5;0\n8;100\n", {{6.5, 0}, {8, 100}}},
        {"6.5 V ; 0 %\r\n8 V;100\r\n", {{6.5, 0}, {8, 100}}},
        {"6.5;0\n8 100\n", {}},
        {"\xEF\xBB\xBF\r\n6.5;0\r\n\r\n8;100\r\n\r\n", {{6.5, 0}, {8, 100}}},
        {"6.5;0\n8;\n", {}},
        {"6500;0\n8400,5;10\n", {{6500, 0}, {8400, 10}}},  // older programs have taken over such tables
        {"", usual},
    };
    std::vector<device::BatteryValue> table;
    const auto read = [&table] {
        Table pairs;
        if (!screen::ReadBattery(table)) return pairs;
        for (const auto& [volts, percent] : table)
            pairs.emplace_back(volts, percent);
        return pairs;
    };
    EXPECT_EQ(read(), usual);
    for (const auto& [file, expected] : cases) {
        folder.Write("data/battery/any.btr", file);
        EXPECT_EQ(read(), expected) << file;
        EXPECT_EQ(screen::LoadBattery(), !expected.empty());
        EXPECT_EQ(device::BatteryPercent(6), -1) << "an empty battery must be noticed";
    }
    device::setBatteryValues({});
}

}  // namespace
