#include "screen/analyzer.h"

#include <gtest/gtest.h>
#include <linux/input-event-codes.h>
#include <thread>

#include "events/events.h"
#include "gui/keys.h"
#include "kovra/core/fileutils.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/projectanalyser.h"
#include "screen/notes.h"
#include "screen/route.h"
#include "screen/session.h"
#include "screen/set.h"
#include "screen/threads.h"
#include "screen/tree.h"

namespace {

namespace fs = std::filesystem;
namespace key = gui::key;
namespace menu = screen::menu;
using kovra::ProjectAnalyser;

constexpr uint16_t analyzer = key::Down;  // leads from the first icon to the analyser's

class Projects : public testing::Test {
protected:
    std::string Folder(const char* modul) const { return device.folder.Path("disk/rxb/") + modul; }

    std::string List(const char* modul) const {
        std::set<std::string> names;
        for (const auto& entry : fs::directory_iterator(Folder(modul)))
            names.insert(entry.path().filename());
        std::string text;
        for (const std::string& name : names)
            text += (text.empty() ? "" : " ") + name;
        return text;
    }

    /// The names of a saved project's items, each indented by its level.
    std::string Items(const char* modul, const std::string& name) const {
        ProjectAnalyser project;
        if (project.Open(Folder(modul), name) != kovra::Ret::NoError) return "-";
        std::string text;
        for (const kovra::kovra_item* item : project.GetTree())
            text += std::string(item->data.level, ' ') + item->name + "\n";
        return text;
    }

    /// A route of two machines with two places each. The first `measured` places have results.
    void MakeRoute(const std::string& name, int measured) const {
        fs::create_directories(Folder("route"));
        ASSERT_EQ(ProjectAnalyser::New(Folder("route"), name, kovra::kovra_item::def), kovra::Ret::NoError);
        ProjectAnalyser project;
        ASSERT_EQ(project.Open(Folder("route"), name), kovra::Ret::NoError);
        for (const char* machineName : {"Fan", "Pump"}) {
            kovra::kovra_item* machine = nullptr;
            project.AddItem(machine, 0, kovra::ProjectAnalyser::NO_ID, {machineName}, true);
            for (const char* placeName : {"DE", "NDE"}) {
                kovra::kovra_item *place = nullptr, *cell = nullptr;
                project.AddItem(place, machine->id, kovra::ProjectAnalyser::NO_ID, {placeName}, true);
                project.AddItem(cell, place->id, 0, {""}, true);
                if (measured-- <= 0) continue;
                cell->data.datacell.datacell_flags = kovra::DataCellParam::FLAG_MEASURED;
                device.folder.Write("disk/rxb/route/" + name + "/data/" +
                                        fs::path(kovra::GetDataFilePath(cell->id, "")).filename().string(),
                                    "results");
            }
        }
        ASSERT_EQ(project.Save(), kovra::Ret::NoError);
    }

    /// A project of one measuring place.
    void MakeSet(const char* modul, const std::string& name) const {
        fs::create_directories(Folder(modul));
        kovra::kovra_item place;
        place.data.level = kovra::LVL_MEASPLACE;
        ASSERT_EQ(ProjectAnalyser::New(Folder(modul), name, place), kovra::Ret::NoError);
    }

    /// Opens the module that these keys lead to.
    static void Open(Session& session, std::vector<uint16_t> way) {
        ASSERT_TRUE(session.HasStarted());
        way.push_back(key::Enter);
        session.Press(way);
        ASSERT_TRUE(session.Logs("Modul"));
    }

    /// Chooses from the menu of the screen shown, and types a name where that is asked for.
    static void Do(Session& session, int id, const std::vector<uint16_t>& name = {}) {
        session.ChooseFromMenu(id);
        session.Press(name);
    }

    Device device;
};

const std::vector<uint16_t> route = {key::Down, key::Right};

TEST_F(Projects, ARouteIsMadeAndKept) {
    Session session(device);
    Open(session, route);
    Do(session, menu::NewRoute, {key::F3});
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("Actual Item: Route01"));

    Do(session, menu::NewMachine, {key::F3});
    Do(session, menu::NewMachine, {KEY_F, KEY_A, KEY_N, key::F3});
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("Actual Item: Route01/fan"));
    Do(session, menu::NewPoint, {key::F3});
    Do(session, menu::CopyPoint, {key::F3});
    Do(session, menu::RenamePoint, {KEY_D, KEY_E, key::F3});
    session.Press({key::F1});
    ASSERT_TRUE(session.Logs("Actual Item: Route01"));

    // A name that is there already is offered again, and can be typed anew.
    Do(session, menu::CopyMachine, {KEY_F, KEY_A, KEY_N, key::F3});
    ASSERT_TRUE(session.Logs("shown: Item exists"));
    Answer(session, Session::error, key::F3);
    session.Press({KEY_F, KEY_A, KEY_N, KEY_2, key::F3});
    Do(session, menu::ItemNotes);
    Do(session, menu::AddNote, {key::Down, key::Enter, key::F3});  // the first of the notes to choose from
    Do(session, menu::AddNote, {key::Enter, KEY_H, KEY_O, KEY_T, key::F3});
    Do(session, menu::AddNote, {key::Enter, KEY_X, key::F3});
    Do(session, menu::DeleteNote);
    Do(session, menu::EditNote, {KEY_1, key::F3});
    session.Press({key::F3, key::Up, key::Up});
    Do(session, menu::DeleteMachine);
    Answer(session, Session::question, key::F3);

    session.Press({key::F1});  // leaves and saves
    EXPECT_TRUE(Session::Await([&] {
        return Items("route", "Route01") == "\n fan\n  Point01\n  de\n fan2\n  Point01\n  de\n";
    })) << Items("route", "Route01");
    std::vector<kovra::Note> notes;
    kovra::NotesReader().read(Folder("route") + "/Route01/notices/Notices_00005.txt", notes);
    ASSERT_EQ(notes.size(), 2u);
    EXPECT_EQ(notes[0].text, "Machine is not running");
    EXPECT_EQ(notes[1].text, "hot1");
}

/// Names from another code page are shown as they are meant, and stay as they were stored.
TEST_F(Projects, ANameKeepsItsCodePage) {
    MakeRoute("mill", 0);
    ProjectAnalyser project;
    ASSERT_EQ(project.Open(Folder("route"), "mill"), kovra::Ret::NoError);
    ASSERT_EQ(project.RenameItem(0, 1, {"Lis \xE8. 1", 1250}, true), kovra::Ret::NoError);
    ASSERT_EQ(project.Save(), kovra::Ret::NoError);

    Session session(device);
    Open(session, route);
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("Actual Item: mill"));
    Do(session, menu::RenameMachine, {key::F3});  // confirms the old name
    session.Press({key::Down});
    Do(session, menu::RenameMachine, {KEY_F, KEY_A, KEY_N, key::F3});
    session.Press({key::Up, key::F3});
    ASSERT_TRUE(session.Logs("Actual Item: mill/Lis č. 1"));
    session.Press({key::F1, key::F1});  // leaves and saves
    EXPECT_TRUE(Session::Await([&] { return Items("route", "mill").find("\n fan\n") != std::string::npos; }));
    EXPECT_TRUE(Items("route", "mill").starts_with("\n Lis \xE8. 1\n")) << Items("route", "mill");
}

TEST_F(Projects, SetsAreCopiedRenamedClearedAndDeleted) {
    Session session(device);
    Open(session, {analyzer});
    const auto holds = [&](const std::string& names) {
        return Session::Await([&] { return List("analyzer") == names; });
    };
    Do(session, menu::NewSet, {key::F3});
    Do(session, menu::CopySet, {key::F3});
    EXPECT_TRUE(holds("Analyzer01 Analyzer02"));
    Do(session, menu::RenameSet, {KEY_DOT, KEY_A, key::F3});  // no file may have this name
    ASSERT_TRUE(session.Logs("shown: Invalid Name"));
    Answer(session, Session::error, key::F3);
    session.Press(std::vector<uint16_t>(300, KEY_A));
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("shown: The name is too long"));
    Answer(session, Session::error, key::F3);
    session.Press({KEY_A, KEY_SPACE, key::F3});  // the flash disk has no names that end with a blank
    EXPECT_TRUE(holds("Analyzer01 a"));
    Do(session, menu::RenameSet, {KEY_SPACE, key::F3});

    device.folder.Write("disk/rxb/analyzer/a/data/Data_00001.bin", "results");
    Do(session, menu::ClearSetData);
    Answer(session, Session::question, key::F1);
    Do(session, menu::ClearSetData);
    EXPECT_TRUE(fs::exists(Folder("analyzer") + "/a/data/Data_00001.bin"));
    Answer(session, Session::question, key::F3);
    EXPECT_TRUE(Session::Await([&] { return !fs::exists(Folder("analyzer") + "/a/data/Data_00001.bin"); }));

    session.Press({key::Up});
    Do(session, menu::DeleteSet);
    Answer(session, Session::question, key::F3);
    EXPECT_TRUE(holds("a"));
    EXPECT_EQ(Items("analyzer", "a"), "  \n");
}

/// The row of pixels where a menu or list over the screen begins; the screen's height without one.
int PopUpTop(const Session& session) {
    int y = 0;
    while (y < 320 && session.Pixel(120, y) != Session::progress)
        y++;
    return y;
}

/// The list of recorded run-ups is as small as its rows allow, also when one of them has gone.
TEST_F(Projects, RunUpsAreDeletedFromTheirList) {
    MakeSet("runup", "1");
    for (const char* name : {"2024_05_06_07_08_09", "2024_05_06_07_08_10"})
        fs::create_directory(Folder("runup") + "/1/" + name);
    Session session(device);
    Open(session, {key::Down, key::Down, key::Right});
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("Actual Item: 1"));
    Do(session, menu::ViewRunups, {key::F2});
    Answer(session, Session::question, key::F1);
    const int top = PopUpTop(session);
    session.Press({key::F2});
    Answer(session, Session::question, key::F3);
    EXPECT_TRUE(Session::Await([&] { return PopUpTop(session) == top + 16; })) << top;
}

TEST_F(Projects, NotesOfASetAreTheSameFromWithin) {
    MakeSet("analyzer", "1");
    fs::create_directory(Folder("analyzer") + "/1/notices");
    ASSERT_TRUE(kovra::NotesWriter().write(kovra::GetNoticesDest(Folder("analyzer") + "/1", 0),
                                           {{{2026, 5, 4, 9, 30, 15}, "Bearing is hot"}}));
    Session session(device);
    Open(session, {analyzer});
    const auto look = [&](int item) {
        Do(session, item, {key::F2});
        EXPECT_TRUE(session.Logs("menu:"));  // the menu of the notes, which are shown by now
        EXPECT_TRUE(Session::Await([&] { return PopUpTop(session) < 320; }));
        session.Press({key::F1});
        EXPECT_TRUE(Session::Await([&] { return PopUpTop(session) == 320; }));
        std::vector<uint32_t> pixels;
        for (int y = 50; y < 290; y++)
            for (int x = 10; x < 230; x++)
                pixels.push_back(session.Pixel(x, y));
        session.Press({key::F3});
        return pixels;
    };
    const auto fromList = look(menu::Notes);
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("Actual Item: 1"));
    EXPECT_TRUE(look(menu::PlaceNotes) == fromList);
}

/// The user comes back to what he has not measured yet.
TEST_F(Projects, TheTreeLeadsPastWhatIsMeasured) {
    MakeRoute("1", 4);
    MakeRoute("2", 3);
    Session session(device);
    Open(session, route);
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("Actual Item: 1"));
    session.Press({key::F1, key::F3});  // all of route 1 is measured, so the list has gone on to route 2
    ASSERT_TRUE(session.Logs("Actual Item: 2"));
    session.Press({key::F3, key::Enter});
    EXPECT_TRUE(session.Logs("Actual Item: 2/Fan/DE"));
    session.Press({key::F1, key::Right});
    EXPECT_TRUE(session.Logs("Actual Item: 2/Fan/NDE"));
    session.Press({key::F1, key::Left, key::F3});
    EXPECT_TRUE(session.Logs("Actual Item: 2/Pump"));
}

TEST_F(Projects, DamagedOnesAreToldOf) {
    MakeRoute("1", 0);
    MakeRoute("2", 0);
    const std::string tree = device.folder.Read("disk/rxb/route/1/script");
    const auto damage = [&] {
        device.folder.Write("disk/rxb/route/1/script.backup", tree);
        device.folder.Write("disk/rxb/route/1/script", tree.substr(0, 20));
    };
    damage();
    device.folder.Write("disk/rxb/route/0.tmp", "");  // a leftover that the list doesn't show
    device.folder.Write("disk/rxb/route/2/script", "");
    fs::remove(Folder("route") + "/2/script.backup");

    Session session(device);
    Open(session, route);
    session.Press({key::F3});
    Answer(session, Session::question, key::F3);  // the warning that the last save was damaged
    EXPECT_TRUE(session.Logs("Actual Item: 1"));
    session.Press({key::F1, key::Down, key::F3});
    EXPECT_TRUE(session.Logs("shown: Error while loading project"));
    Answer(session, Session::error, key::F3);
    session.Press({key::Up, key::F3});
    EXPECT_TRUE(session.Logs("Actual Item: 1"));

    damage();
    session.Press({key::F1});
    Do(session, menu::CopyRoute, {key::F3});
    Answer(session, Session::question, key::F3);
}

/// Changes stay with the user until he gives them up.
TEST_F(Projects, WhatTheDiskDoesNotTakeIsNotLost) {
    MakeRoute("1", 0);
    Session session(device);
    Open(session, route);
    session.Press({key::F3});
    ASSERT_TRUE(session.Logs("Actual Item: 1"));
    Do(session, menu::RenameMachine, {KEY_F, KEY_A, KEY_N, key::F3});
    ASSERT_TRUE(session.Logs("Actual Item: 1"));

    fs::rename(device.folder.Path("disk"), device.folder.Path("lost"));
    session.Press({key::F1});
    Answer(session, Session::error, key::F3);
    Answer(session, Session::question, key::F1);
    fs::rename(device.folder.Path("lost"), device.folder.Path("disk"));
    session.Press({key::F1});
    EXPECT_TRUE(Session::Await([&] { return Items("route", "1").starts_with("\n fan\n"); }));
}

TEST_F(Projects, SwitchingOffSavesThem) {
    MakeRoute("1", 0);
    Session session(device, [this] {
        std::thread([this] {
            while (device.folder.Read("off") == "-")
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            events::signalPowerOffReq();
        }).detach();
    });
    Open(session, route);
    session.Press({key::F3});
    Do(session, menu::DeleteMachine);
    Answer(session, Session::question, key::F3);
    Do(session, menu::ItemNotes);
    Do(session, menu::AddNote, {key::Enter, KEY_H, KEY_O, KEY_T, key::F3, key::F2});
    ASSERT_TRUE(session.Logs("menu:"));  // the note is there
    device.folder.Write("off", "");
    ASSERT_TRUE(Session::Await([&] {
        session.Press({key::F1});  // the notes ignore F1, the question takes it for a Yes
        return device.Log().find("POWEROFF - REQUEST") != std::string::npos;
    }));
    EXPECT_EQ(session.End(), 0);
    EXPECT_TRUE(Items("route", "1").starts_with("\n Pump\n")) << Items("route", "1");
    std::vector<kovra::Note> notes;
    for (const auto& entry : fs::directory_iterator(Folder("route") + "/1/notices"))
        kovra::NotesReader().read(entry.path(), notes);
    ASSERT_EQ(notes.size(), 1u);
    EXPECT_EQ(notes[0].text, "hot");
}

TEST(ProjectList, IsWholeWhenItIsCancelled) {
    const TempFolder folder;
    for (const char* name : {"a", "B", "A9", "A10"})
        folder.Write(name, "");
    gui::Projectbox box;
    screen::CreateProjectListThread* running = nullptr;
    int asked = 0;
    screen::CreateProjectListThread job(box, folder.Path(),
                                        {.getFlag = [&](const std::string&) -> uint8_t {
                                             asked++;
                                             running->Stop();
                                             return 1;
                                         },
                                         .hasNotes = [](const std::string&) { return false; }});
    running = &job;
    job.Start();
    job.WaitForFinishNoStop();
    EXPECT_EQ(asked, 1);
    std::string names;
    int unknown = 0;
    for (int i = 0; i < box.GetCount(); i++) {
        const auto* entry = static_cast<const gui::EntryItem*>(box.GetItem(i));
        names += entry->m_name + " ";
        unknown += entry->m_flag == gui::EntryItem::UNKNOWN;
    }
    EXPECT_EQ(names, "A10 A9 B a ");
    EXPECT_EQ(unknown, 3);
}

/// What the user needs most is where he is now.
TEST(RouteText, LosesItsBeginning) {
    const std::string wide(40, 'a');
    const std::pair<std::string, std::string> cases[] = {
        {"/Route01/Pump 1", "/Route01/Pump 1"},
        {"/" + wide + "/Pump 1/Bearing", "/.../Pump 1/Bearing"},
        {"/Route01/" + wide + "/Bearing", "/.../.../Bearing"},
        {"/Route01/" + wide, "/.../" + wide},
    };
    for (const auto& [text, fitting] : cases)
        EXPECT_TRUE(WithDisplay([&] { return screen::FitRouteText(text, "/") == fitting; })) << text;
}

}  // namespace
