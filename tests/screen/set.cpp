#include "screen/set.h"

#include <algorithm>
#include <atomic>
#include <gtest/gtest.h>
#include <linux/input-event-codes.h>
#include <thread>

#include "device/machine.h"
#include "device/simboard.h"
#include "engine/engine.h"
#include "events/events.h"
#include "graph/selspeeddlg.h"
#include "graphic/canvas.h"
#include "gui/editbox.h"
#include "gui/messagebox.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/notes.h"
#include "screen/analyzer.h"
#include "screen/measuring.h"
#include "screen/notes.h"
#include "screen/tree.h"
#include "screen/vesko.h"

namespace {

using device::Machine;

/// Two machines, a bad one and a good one. The sensors are at one of them.
class Plant : public device::Source {
public:
    explicit Plant(const std::atomic<bool>& atGoodOne) : m_atGoodOne(atGoodOne) {}

    double Speed(double now) const override { return m_bad.Speed(now); }
    void Begin(double now, int fs, int lead) override {
        m_bad.Begin(now, fs, lead);
        m_good.Begin(now, fs, lead);
    }
    std::array<Sample, 8> Next() override { return m_atGoodOne ? m_good.Next() : m_bad.Next(); }

private:
    const std::atomic<bool>& m_atGoodOne;
    Machine m_bad{{}};
    Machine m_good{{.unbalance = {0.005, 0.005}, .misalignment = 0, .bearingFault = 0}};
};

/// A machine that is switched on when the measurement begins.
class StartingMachine : public Machine {
public:
    StartingMachine() : Machine({.running = false}) {}
    void Begin(double now, int fs, int lead) override {
        Set({}, now);
        Machine::Begin(now, fs, lead);
    }
};

/// The engineer's day: a route is made, walked and looked at, and all of it is there the next morning.
TEST_F(Measuring, ARouteFromTheFirstKeyToTheNextMorning) {
    const Shared<std::atomic<bool>> atGoodOne;
    const auto plant = [&] { return std::make_unique<Plant>(*atGoodOne); };
    const auto isAt = [this](const std::string& item) {
        return session->Logs("Actual Item: Route01" + item);
    };

    Start(plant);
    Open(route);
    Do(menu::NewRoute, {key::F3, key::F3});
    ASSERT_TRUE(isAt(""));
    Do(menu::NewMachine, {KEY_F, KEY_A, KEY_N, key::F3, key::F3});
    ASSERT_TRUE(isAt("/fan"));
    Do(menu::NewPoint, {KEY_D, KEY_E, key::F3, key::F3});
    ASSERT_TRUE(isAt("/fan/de"));

    // An overall value with the limits of its standard, a spectrum, and an orbit, for which the instrument
    // has to know where the sensors are.
    Do(menu::NewMeasBasic, Downs(1, {key::F3, key::F3}));
    Do(menu::Limits, {key::Enter, key::Down, key::Down, key::Enter, key::F3});
    Do(menu::NewMeasBasic, Downs(13, {key::F3, key::F3}));
    Do(menu::NewMeasAdvanced, {key::Enter});
    session->Press(Downs(7, {key::Enter, key::F3}));
    Do(menu::Sensors);
    for (const int channel : {0, 1}) {
        session->Choose(menu::SensorAc + channel);
        session->Press(Downs(4, {key::Enter}));
        session->Press(Downs(channel == 0 ? 1 : 3, {key::Enter, key::F3}));  // 0° and 90°
    }
    ASSERT_TRUE(session->Logs("menu:"));
    session->Press({key::F1, key::F1});
    ASSERT_TRUE(isAt("/fan"));

    // The other places and the other machine are alike.
    Do(menu::CopyPoint, {key::F3});
    Do(menu::CopyPoint, {key::F3, key::F1});
    ASSERT_TRUE(isAt(""));
    Do(menu::CopyMachine, {KEY_P, KEY_U, KEY_M, KEY_P, key::F3, key::Up, key::F3});

    for (const std::string machine : {"/fan", "/pump"}) {
        ASSERT_TRUE(isAt(machine));
        for (int place = 0; place < 3; place++) {
            session->Press({key::F3});
            ASSERT_NO_FATAL_FAILURE(AwaitJob());
            EXPECT_EQ(IsInDanger(), machine == "/fan") << place;
            session->Press({key::F1});
            ASSERT_TRUE(isAt(machine));
        }
        *atGoodOne = true;
        session->Press({key::F1});
        ASSERT_TRUE(isAt(""));
        if (machine == "/fan") session->Press({key::F3});
    }

    // The bad machine again, and what has become of it.
    *atGoodOne = false;
    session->Press({key::Up, key::F3, key::Enter});
    ASSERT_TRUE(isAt("/fan/de"));
    for (int i = 1; i < 5; i++) {
        session->Press({key::F3});
        ASSERT_NO_FATAL_FAILURE(AwaitJob());
    }
    Do(menu::PlaceNotes);
    Do(menu::AddNote, {key::Enter, KEY_L, KEY_O, KEY_U, KEY_D, key::F3});
    session->Press({key::F3});
    Do(menu::ViewTrend);
    const std::vector<double> trend = ExportTrend();
    EXPECT_EQ(trend.size(), 5);
    session->Press({key::F1, key::F1});
    ASSERT_TRUE(isAt("/fan"));
    session->Press({key::F1, key::F1});
    Press(key::F1, "Modul");
    session->Press({key::F3});
    ASSERT_TRUE(session->ShowsBox(Session::question));
    session->Press({key::F1});
    EXPECT_EQ(session->End(), 0);

    Start(plant);
    Open(route);
    session->Press({key::F3, key::F3, key::Enter});
    ASSERT_TRUE(isAt("/fan/de"));
    Do(menu::ViewTrend);
    EXPECT_EQ(ExportTrend(), trend);
    EXPECT_TRUE(IsInDanger());
    const std::string project = device.folder.Path("disk/rxb/route/Route01");
    kovra::Note note{.text = "loud"};  // about the last result
    kovra::ft2tinfo(ReadResults(kovra::GetDataDest(project, 3), 3).back().head.time, note.time);
    std::vector<kovra::Note> notes;
    EXPECT_TRUE(kovra::NotesReader().read(kovra::GetNoticesDest(project, 2), notes));
    EXPECT_EQ(notes, std::vector{note});
    EXPECT_EQ(device.Log().find("{3}"), std::string::npos) << "errors in a day without any";
}

/// With this setting a route needs one key for each place: it is saved, and the next one is selected.
TEST_F(Measuring, ARouteThatGoesOnByItself) {
    device.folder.Write("data/rxb.cfg", "[Global]\nroute autoforward=1\n");
    Start();
    Open(route);
    Do(menu::NewRoute, {key::F3, key::F3});
    Do(menu::NewMachine, {key::F3, key::F3});
    Do(menu::NewPoint, {key::F3, key::Enter});
    ASSERT_TRUE(session->Logs("/Point01"));
    Do(menu::NewMeasBasic, {key::F3, key::F3, key::F1});
    Do(menu::CopyPoint, {key::F3, key::Up, key::F3});
    ASSERT_TRUE(session->Logs("/Point01"));
    ASSERT_TRUE(session->Logs("Actual Item: Route01/Machine01"));
    session->Press({key::F3});
    ASSERT_TRUE(session->Logs("/Point02"));
    ASSERT_TRUE(session->Logs("Actual Item: Route01/Machine01"));

    // In the trend of one place, up and down lead to the others.
    session->Press({key::Up, key::Enter});
    ASSERT_TRUE(session->Logs("/Point01"));
    Do(menu::ViewTrend, {key::Tab, key::Down});
    EXPECT_TRUE(session->Logs("/Point02"));
    session->Press({key::Down, key::Up});
    EXPECT_TRUE(session->Logs("/Point01"));
}

/// Who begins to measure a place again, but gives it up, stays there.
TEST_F(Measuring, ARouteGoesOnOnlyWhenSomethingWasMeasured) {
    kovra::DataCellTypeParam diagnosis;
    diagnosis.SetType(kovra::DataType::Vesko, kovra::ImperialMetric::Metric, true);
    Make("route", {diagnosis}, {"DE", "NDE"});
    Start([] {
        return std::make_unique<device::Formula>([](double time) {  // without a tacho
            const double value = 100 * std::sin(2 * M_PI * 25 * time);
            return std::array{value, value, value, value};
        });
    });
    Open(route);
    session->Press({key::F3, key::F3, key::F3});
    ASSERT_TRUE(session->Logs("speed select"));
    session->Press({key::F3});
    ASSERT_NO_FATAL_FAILURE(AwaitJob());
    // From now on the route goes on by itself.
    Do(menu::Global, Downs(1, {key::Enter, key::Up, key::Enter, key::F3}));

    session->Press({key::F3});
    ASSERT_TRUE(session->Logs("speed select"));
    session->Press({key::F1});
    ASSERT_TRUE(session->Logs("speed select canceled"));
    Do(menu::ViewTrend);
}

/// F3 that comes too late to stop a measurement doesn't measure again, nor at the next place, where the
/// sensor isn't yet.
TEST_F(Measuring, AKeyToStopDoesNotStart) {
    device.folder.Write("data/rxb.cfg", "[Global]\nroute autoforward=1\n[Trigger]\nmode=0\n");
    Make("analyzer", {kovra::DataCellTypeParam::def});
    const auto start = [&] {
        Start([&] {
            StretchHalfSecond([] {
                return engine::Engine::getInstance() ||
                       dynamic_cast<const gui::Editbox*>(gui::Window::focused);
            });
            return std::make_unique<Machine>(Machine::Settings());
        });
    };

    start();
    Open({key::Down});
    session->Press({key::F3, key::F3, key::F2});  // the run ends behind the menu
    ASSERT_TRUE(session->Logs("set stopped"));
    session->Press({key::F1});
    for (const uint16_t code : {key::F3, key::Enter}) {
        session->Press({code});
        ASSERT_TRUE(session->IsReady());
        // A new run would begin with the question whether to save the last results.
        EXPECT_NE(session->Pixel(8, 159), Session::question) << code;
    }

    kovra::DataCellTypeParam typed;
    typed.subtype = kovra::RXC_Subtype::ManualEntry;
    for (const kovra::DataCellTypeParam& definition : {kovra::DataCellTypeParam::def, typed}) {
        fs::remove_all(device.folder.Path("disk/rxb/route"));
        Make("route", {definition}, {"DE", "NDE"});
        start();
        Open(route);
        session->Press({key::F3, key::F3, key::F3});
        ASSERT_TRUE(session->Logs("Actual Item: 1/Fan/DE"));
        if (definition == typed) session->Press({key::Lamp, key::F3});
        ASSERT_TRUE(session->Logs("Actual Item: 1/Fan"));
        const size_t back = device.Log().size();
        session->Press({key::F3, key::Enter});
        ASSERT_TRUE(session->IsReady());
        EXPECT_EQ(device.Log().find("Actual Item", back), std::string::npos);
    }
}

/// The search for the speed comes before the measurement: in the analyser as in VESKO.
class Searching : public Measuring {
protected:
    Searching() {
        device.folder.Write("data/rxb.cfg", "[Global]\nadavanced=1\n");  // doesn't offer to save results
        kovra::DataCellTypeParam diagnosis;
        diagnosis.SetType(kovra::DataType::Vesko, kovra::ImperialMetric::Metric, true);
        Make("analyzer", {diagnosis});
    }

    void Open(
        bool vesko, const std::function<void()>& prepare,
        const device::Formula::Turns& tacho = [](double) { return 0.; }) {
        Start([&] {
            prepare();
            const auto shake = [](double time) {
                const double value = 10 * std::sin(2 * M_PI * 25 * time);
                return std::array{value, value, value, value};
            };
            return std::make_unique<device::Formula>(shake, tacho);
        });
        Measuring::Open({vesko ? key::Right : key::Down});
        if (!vesko) session->Press({key::F3});
    }
};

/// F3 may come when the search has just ended. It still stops: the user isn't asked for the speed, and
/// nothing is measured.
TEST_F(Searching, IsStoppedAtItsEnd) {
    for (const bool vesko : {true, false}) {
        Open(vesko, [] {});
        bool isAsked = true;
        for (int i = 0; i < 10 && isAsked; i++) {  // the question may be faster than the key
            if (i > 0) Press(key::F3, "Engine: finished");
            Press(key::F3, "Speed Detection: starting");
            const size_t before = device.Log().size();
            const auto has = [&](const char* text) {
                return device.Log().find(text, before) != std::string::npos;
            };
            ASSERT_TRUE(Session::Await([&] { return has("Engine: finished"); }));
            session->Press({key::F3});
            ASSERT_TRUE(Session::Await([&] { return has("Speed Detection: process"); }));
            ASSERT_TRUE(session->IsReady());
            isAsked = has("speed select");
        }
        EXPECT_FALSE(isAsked) << vesko;
    }
}

/// Who goes on pressing F3 to stop the search chooses no speed by that.
TEST_F(Searching, AsksWhoMeansIt) {
    for (const bool vesko : {true, false}) {
        Open(vesko, [] {
            StretchHalfSecond([] { return dynamic_cast<const gui::SelSpeedDlg*>(gui::Window::focused); });
        });
        Press(key::F3, "Speed Detection: starting");
        ASSERT_TRUE(session->Logs("speed select"));
        const size_t asked = device.Log().size();
        session->Press({key::F3});
        ASSERT_TRUE(session->IsReady());
        EXPECT_EQ(device.Log().find("speed selected", asked), std::string::npos) << vesko;
    }
}

/// With a tacho the measurement follows by itself. Who doesn't want it stops it at once.
TEST_F(Searching, LeadsToARunThatCanBeStopped) {
    for (const bool vesko : {true, false}) {
        Open(
            vesko, [] { StretchHalfSecond(engine::Engine::getInstance); },
            [](double time) { return 25 * time; });
        Press(key::Enter, "Speed Detection: starting");
        ASSERT_TRUE(session->Logs("Speed Detection: tacho"));
        ASSERT_TRUE(session->Logs("Engine: chain started"));
        ASSERT_TRUE(session->IsReady());
        session->Press({key::F3});
        EXPECT_TRUE(session->Logs("Engine: closed")) << vesko;
    }
}

/// Who presses F3 once too often on a message about a run starts no other one.
TEST_F(Searching, DoesNotStartAgainAtAMessage) {
    for (const bool vesko : {true, false}) {
        Open(vesko, [] {
            // The message still takes keys at once. On the screen behind it the half second lasts: F3 starts
            // no run.
            StretchHalfSecond([] { return dynamic_cast<const gui::Messagebox*>(gui::Window::focused); });
            // The board is gone before the run.
            graphic::canvas::onFlip = [show = graphic::canvas::onFlip](graphic::Surface* shown) {
                const gui::Window* const top = gui::Window::focused;
                if (dynamic_cast<const screen::Set*>(top) || dynamic_cast<const screen::Vesko*>(top))
                    static_cast<device::SimBoard*>(device::bridge)->Plug(false);
                show(shown);
            };
        });
        session->Press({key::F3});
        ASSERT_NO_FATAL_FAILURE(AgreeWithError("Measurement error"));
        const size_t closed = device.Log().size();
        session->Press({key::F3});
        ASSERT_TRUE(session->IsReady());
        EXPECT_EQ(device.Log().find("Speed Detection: starting", closed), std::string::npos) << vesko;
    }
}

/// Nothing measured is lost, and nothing stored deleted, without a question.
TEST_F(Measuring, ASetIsSavedAndCleared) {
    device.folder.Write("data/rxb.cfg", "[Trigger]\nmode=0\n");  // measures once
    Start();
    Open({key::Down});
    Do(menu::NewSet, {key::F3, key::F3});
    ASSERT_TRUE(session->Logs("Actual Item: Analyzer01"));
    Do(menu::NewMeasBasic, {key::F3, key::F3});
    const auto isStored = [this] { return IsStored("Analyzer01"); };

    session->Press({key::Enter});
    ASSERT_TRUE(session->Logs("set stopped"));
    session->Press({key::F3});
    ASSERT_TRUE(session->ShowsBox(Session::question));
    session->Press({key::F1});  // no: the next results replace them
    ASSERT_TRUE(session->Logs("set stopped"));
    EXPECT_FALSE(isStored());
    session->Press({key::F1});
    ASSERT_TRUE(session->ShowsBox(Session::question));
    session->Press({key::F3});
    ASSERT_NO_FATAL_FAILURE(AwaitJob());
    EXPECT_TRUE(isStored());

    Press(key::F3, "Actual Item: Analyzer01");
    Do(menu::ClearData);
    ASSERT_TRUE(session->ShowsBox(Session::question));
    EXPECT_TRUE(isStored());
    session->Press({key::F3});
    EXPECT_TRUE(Session::Await([&] { return !isStored(); }));

    // Results that are deleted from the disk while the screen shows them can be saved again from the menu,
    // but no question offers it.
    const auto measureAndClear = [&] {
        session->Press({key::F3});
        ASSERT_TRUE(session->Logs("set stopped"));
        SaveAndClear("Analyzer01");
    };
    ASSERT_NO_FATAL_FAILURE(measureAndClear());
    Do(menu::SaveData);
    ASSERT_NO_FATAL_FAILURE(AwaitJob());
    EXPECT_TRUE(isStored());
    ASSERT_NO_FATAL_FAILURE(measureAndClear());
    ASSERT_NO_FATAL_FAILURE(measureAndClear());  // begins without a question
    Press(key::F1, "Modul");                     // leaves without a question
    EXPECT_FALSE(isStored());
}

/// The 130 dB of a spectrum are no 130 mm/s.
TEST_F(Measuring, ACopyOfAnotherKindHasNoScaleInDecibels) {
    const std::string folder = device.folder.Path("disk/rxb/analyzer");
    const kovra::GraphProperties decibels = {
        .scale = kovra::GraphScale::User, .scaleMax = 130, .yMetric = kovra::AxeMetrics::Db};
    kovra::DataCellTypeParam spectrum;
    spectrum.type = kovra::DataType::Spec;
    spectrum.ResetRecord();
    Make("analyzer", {spectrum});
    {
        kovra::ProjectAnalyser project;
        ASSERT_EQ(project.Open(folder, "1"), kovra::Ret::NoError);
        project.GetItem(1)->data.datacell.graph = decibels;
        ASSERT_EQ(project.Save(), kovra::Ret::NoError);
    }
    Start();
    Open({key::Down});
    Press(key::F3, "Actual Item: 1");
    Do(menu::CopyMeas, {key::F3});
    Do(menu::CopyMeas, {key::Enter, key::Down, key::Enter, key::F3});
    Press(key::F1, "Modul");

    kovra::ProjectAnalyser project;
    ASSERT_EQ(project.Open(folder, "1"), kovra::Ret::NoError);
    for (const auto& [cell, kind, scale] : {std::tuple{1, kovra::DataType::Spec, kovra::GraphScale::User},
                                            {2, kovra::DataType::Spec, kovra::GraphScale::User},
                                            {3, kovra::DataType::Time, kovra::GraphScale::Max}}) {
        ASSERT_TRUE(project.GetItem(cell));
        EXPECT_EQ(project.GetItem(cell)->data.datacell.definition.type, kind);
        EXPECT_EQ(project.GetItem(cell)->data.datacell.graph.scale, scale);
    }
}

/// What lies behind a damaged result can't be shown. The user is told, so he doesn't take the rest for all.
TEST_F(Measuring, ADamagedResultIsTold) {
    device.folder.Write("data/rxb.cfg", "[Trigger]\nmode=0\n");  // measures once
    Make("analyzer", {kovra::DataCellTypeParam::def});
    Start();
    Open({key::Down});
    session->Press({key::F3, key::Enter});
    ASSERT_TRUE(session->Logs("set stopped"));
    Do(menu::SaveData);
    ASSERT_NO_FATAL_FAILURE(AwaitJob());
    const std::string file = "disk/rxb/analyzer/1/data/Data_00001.bin";
    const std::string saved = device.folder.Read(file);
    std::string damaged = saved + saved;
    damaged[saved.size()] ^= 0x40;
    device.folder.Write(file, damaged);

    Do(menu::ViewTrend);
    ASSERT_NO_FATAL_FAILURE(AgreeWithError("A stored result is damaged"));
    AwaitItem(menu::ClearLastData);
    Do(menu::Export);
    session->Choose(menu::ExportAll);
    ASSERT_NO_FATAL_FAILURE(AgreeWithError("A stored result is damaged"));
    ASSERT_NO_FATAL_FAILURE(AwaitJob());

    Do(menu::ViewActual, {key::Enter});
    ASSERT_TRUE(session->Logs("set stopped"));
    Do(menu::SaveData);
    ASSERT_NO_FATAL_FAILURE(AgreeWithError("Saved. An older result was damaged"));
    EXPECT_EQ(device.folder.Read(file + ".damaged01"), damaged);
    Do(menu::ViewTrend);
    EXPECT_EQ(ExportTrend().size(), 2);
}

/// A run-up is saved while the machine speeds up, and can be looked through afterwards.
TEST_F(Measuring, ARunUpFromStandstill) {
    Start([] { return std::make_unique<StartingMachine>(); });
    Open(runup);
    Do(menu::NewSet, {key::F3, key::F3});
    ASSERT_TRUE(session->Logs("Actual Item: Runup01"));
    Do(menu::NewMeasBasic, {key::F3, key::F3});
    session->Press({key::F3});
    EXPECT_TRUE(Session::Await([this] { return Recorded() > 6'000; })) << Recorded();
    session->Press({key::F3});
    ASSERT_TRUE(session->Logs("set stopped"));

    Do(menu::ViewRunups, {key::F3});
    ASSERT_TRUE(session->Logs("loading trend"));
    const std::vector<double> speeds = ExportTrend();
    ASSERT_GE(speeds.size(), 20);
    EXPECT_LT(speeds.front(), 5);
    EXPECT_NEAR(speeds.back(), 25, 0.5);
    EXPECT_TRUE(std::ranges::is_sorted(speeds.begin(), speeds.begin() + 10));

    const auto isRecorded = [folder = device.folder.Path("disk/rxb/runup/Runup01")] {
        return std::ranges::any_of(fs::directory_iterator(folder), [](const fs::directory_entry& entry) {
            return entry.path().filename().string().starts_with("20");
        });
    };
    EXPECT_TRUE(isRecorded());
    session->Press({key::F1, key::F2});  // back in the list: delete
    Answer(*session, Session::question, key::F3);
    ASSERT_TRUE(session->ShowsBox(Session::progress, false));
    EXPECT_FALSE(isRecorded());
    session->Press({key::F2, key::F3, key::F1});  // in the empty list only the last key does anything
    Press(key::F2, "menu:");
    EXPECT_EQ(device.Log().find("{3}"), std::string::npos);
}

/// The user is told, and has what was measured before. What the disk has refused stays until there is room.
TEST_F(Measuring, ARunUpOnADiskThatFillsUp) {
    Start([] { return std::make_unique<StartingMachine>(); });
    Open(runup);
    session->FillDisk(400'000);
    Do(menu::NewSet, {key::F3, key::F3});
    ASSERT_TRUE(session->Logs("Actual Item: Runup01"));
    Do(menu::NewMeasBasic, Downs(9, {key::F3, key::F3}));
    session->Press({key::F3});
    ASSERT_NO_FATAL_FAILURE(AgreeWithError("Error while saving runup; Writing error"));
    const auto countResults = [this] {
        for (const auto& file : fs::recursive_directory_iterator(device.folder.Path("disk/rxb/runup")))
            if (file.path().filename() == "Data_00001.bin") return CountResults(file.path(), 1);
        return size_t{0};
    };
    const size_t before = countResults();
    EXPECT_GT(before, 5);

    ASSERT_NO_FATAL_FAILURE(TryToGoOn());
    session->FillDisk(RLIM_INFINITY);
    Do(menu::SaveData);
    ASSERT_NO_FATAL_FAILURE(AwaitJob());
    EXPECT_EQ(countResults(), before + 1);
    Do(menu::ViewRunups, {key::F3});
    ASSERT_TRUE(session->Logs("loading trend"));
    AwaitItem(menu::ClearLastData);
}

/// What was measured stays on the screen until there is room, or until the user gives it up.
TEST_F(Measuring, AFullDiskCostsNothing) {
    device.folder.Write("data/rxb.cfg", "[Trigger]\nmode=0\n");  // measures once
    kovra::DataCellTypeParam signal;
    signal.SetType(kovra::DataType::Time, kovra::ImperialMetric::Metric, true);
    signal.time.time_ns = 32768;
    Make("analyzer", {signal});
    Make("route", {signal}, {"DE"});
    const struct {
        Keys modul;
        Keys place;
        std::string at;
        std::string file;
    } cases[] = {
        {{key::Down}, {key::F3, key::Enter}, "1", "analyzer/1/data/Data_00001.bin"},
        {route, {key::F3, key::F3, key::F3}, "1/Fan/DE", "route/1/data/Data_00003.bin"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.file);
        Start();
        Open(c.modul);
        session->FillDisk(200'000);
        session->Press(c.place);
        ASSERT_TRUE(session->Logs("Actual Item: " + c.at));
        ASSERT_TRUE(session->Logs("set stopped"));
        if (c.modul == route) AgreeWithError("Error while saving data");  // saves by itself

        const size_t measured = device.Log().size();
        ASSERT_NO_FATAL_FAILURE(TryToGoOn());
        session->FillDisk(RLIM_INFINITY);
        ASSERT_NO_FATAL_FAILURE(PressAndSave(key::F1));
        EXPECT_LT(device.Log().rfind("set starting"), measured);
        EXPECT_GT(fs::file_size(device.folder.Path("disk/rxb/" + c.file)), 200'000);
    }
}

/// Once the power goes off, nobody is asked whether to save. What the user has deleted stays deleted.
TEST_F(Measuring, ResultsAreSavedWhenThePowerGoesOff) {
    device.folder.Write("data/rxb.cfg", "[Trigger]\nmode=0\n");
    Make("analyzer", {kovra::DataCellTypeParam::def});
    for (const bool isDeleted : {true, false}) {
        SCOPED_TRACE(isDeleted);
        fs::remove(device.folder.Path("off"));
        Start([this] {
            std::thread([this] {
                while (device.folder.Read("off") == "-")
                    std::this_thread::sleep_for(std::chrono::milliseconds(10));
                events::signalPowerOffReq();
            }).detach();
            return std::make_unique<Machine>(Machine::Settings());
        });
        Open({key::Down});
        session->Press({key::F3, key::Enter});
        ASSERT_TRUE(session->Logs("set stopped"));
        if (isDeleted) {
            ASSERT_NO_FATAL_FAILURE(SaveAndClear("1"));
        }
        device.folder.Write("off", "");
        ASSERT_TRUE(session->ShowsBox(Session::question));
        session->Press({key::F1});
        EXPECT_EQ(session->End(), 0);
        EXPECT_EQ(IsStored("1"), !isDeleted);
    }
}

/// The user leaves, goes on, edits and exports without waiting for anything.
TEST_F(Measuring, AnEngineerInAHurryHasAllHeMeasured) {
    device.folder.Write("data/rxb.cfg", "[Global]\nroute autosave=0\n");
    const kovra::DataCellTypeParam value = kovra::DataCellTypeParam::def;
    Make("route", {value, value}, {"DE", "NDE"});
    const auto file = [](int cell) {
        return "disk/rxb/route/1/data/Data_0000" + std::to_string(cell) + ".bin";
    };
    Start();
    Open(route);
    session->Press({key::F3, key::F3});
    ASSERT_TRUE(session->Logs("Actual Item: 1/Fan"));
    session->Press({key::F3});
    ASSERT_TRUE(session->Logs("set stopped"));
    ASSERT_NO_FATAL_FAILURE(PressAndSave(key::F1));
    ASSERT_TRUE(session->Logs("Actual Item: 1/Fan"));

    // The second measurement has a long history, which takes a while to load.
    constexpr int old = 30'000;
    const std::string result = device.folder.Read(file(4));
    std::string history;
    for (int i = 0; i < old; i++)
        history += result;
    device.folder.Write(file(4), history);
    session->Press({key::Up, key::Enter});
    ASSERT_TRUE(session->Logs("Actual Item: 1/Fan/DE"));
    Do(menu::ViewTrend);
    AwaitItem(menu::Export);
    Do(menu::Export);
    session->Choose(menu::ExportAll);
    const auto countLines = [this] {
        int lines = 0;
        for (const auto& entry : fs::recursive_directory_iterator(device.folder.Path("disk/rxb"))) {
            if (!entry.path().filename().string().starts_with("02_")) continue;
            std::ifstream table(entry.path());
            for (std::string line; std::getline(table, line);)
                lines++;
        }
        return lines;
    };
    EXPECT_TRUE(Session::Await([&] { return countLines() == old + 1; })) << countLines();
    AwaitItem(menu::ViewActual);

    // Back, measure, and from the history to the next place.
    session->Press({key::F1, key::F3});
    ASSERT_TRUE(session->Logs("set stopped"));
    Do(menu::ViewTrend, {key::Tab, key::Tab});
    ASSERT_NO_FATAL_FAILURE(PressAndSave(key::Down));
    ASSERT_TRUE(session->Logs("Actual Item: 1/Fan/NDE"));

    session->Press({key::F1, key::F3});
    ASSERT_TRUE(session->Logs("set stopped"));
    Do(menu::EditMeas);
    ASSERT_TRUE(session->ShowsBox(Session::question));
    session->Press({key::F3});
    ASSERT_NO_FATAL_FAILURE(AwaitJob());
    session->Press({key::Enter, key::Down, key::Enter, key::F3});  // another kind of measurement
    session->Press({key::F3});
    ASSERT_TRUE(session->Logs("set stopped"));
    ASSERT_NO_FATAL_FAILURE(PressAndSave(key::F1));
    ASSERT_TRUE(session->Logs("Actual Item: 1/Fan"));

    for (const auto& [cell, results] : {std::pair{3, 2}, {4, old + 1}, {6, 1}, {7, 2}, {8, 1}})
        EXPECT_EQ(CountResults(device.folder.Path(file(cell)), cell), results) << cell;
}

}  // namespace
