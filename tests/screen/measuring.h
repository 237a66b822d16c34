#pragma once

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <memory>
#include <sstream>

#include "device/machine.h"
#include "device/simboard.h"
#include "gui/keys.h"
#include "kovra/project/projectanalyser.h"
#include "kovra/project/trend.h"
#include "screen/session.h"
#include "screen/set.h"
#include "wrapper/run/item.h"

namespace fs = std::filesystem;
namespace key = gui::key;
namespace menu = screen::menu;
using Keys = std::vector<uint16_t>;

/// For tests of the analyser, of routes and run-ups by keys: makes projects, opens them, and does what a user
/// does again and again.
class Measuring : public testing::Test {
protected:
    /// Runs the program in a world that is ten times as fast, with the usual machine or another one.
    void Start(const std::function<std::unique_ptr<device::Source>()>& source = [] {
        return std::make_unique<device::Machine>(device::Machine::Settings());
    }) {
        session.reset();
        session = std::make_unique<Session>(device, [&source] {
            device::timeScale = 0.1;
            static_cast<device::SimBoard*>(device::bridge)->Play(source());
        });
        ASSERT_TRUE(session->HasStarted());
    }

    /// Makes a project "1" with these measurements at its only place, or at each of several places of a
    /// machine.
    void Make(const std::string& modul, const std::vector<kovra::DataCellTypeParam>& definitions,
              const std::vector<std::string>& places = {}) const {
        const std::string folder = device.folder.Path("disk/rxb/" + modul);
        fs::create_directories(folder);
        kovra::kovra_item root;
        wrapper::item::SetDefaults(root, places.empty() ? kovra::LVL_MEASPLACE : kovra::LVL_ROOT);
        kovra::ProjectAnalyser project;
        ASSERT_EQ(kovra::ProjectAnalyser::New(folder, "1", root), kovra::Ret::NoError);
        ASSERT_EQ(project.Open(folder, "1"), kovra::Ret::NoError);
        const auto add = [&project](uint32_t parent, const std::string& name) {
            kovra::kovra_item* item = nullptr;
            EXPECT_EQ(project.AddItem(item, parent, kovra::ProjectAnalyser::NO_ID, {name}, false),
                      kovra::Ret::NoError);
            return item;
        };
        const auto measure = [&](uint32_t place) {
            for (const kovra::DataCellTypeParam& definition : definitions)
                add(place, "")->data.datacell.definition = definition;
        };
        if (places.empty()) measure(0);
        const uint32_t machine = places.empty() ? 0 : add(0, "Fan")->id;
        for (const std::string& place : places)
            measure(add(machine, place)->id);
        ASSERT_EQ(project.Save(), kovra::Ret::NoError);
    }

    /// Opens the module that these keys lead to.
    void Open(Keys way) {
        way.push_back(key::Enter);
        session->Press(way);
        ASSERT_TRUE(session->Logs("Modul"));
    }

    /// Presses a key until it has this effect in the log. While something runs behind a box, keys have no
    /// effect.
    void Press(uint16_t code, const std::string& effect) {
        const size_t before = device.Log().size();
        int polls = 0;
        EXPECT_TRUE(Session::Await([&] {
            if (polls++ % 100 == 0) session->Press({code});
            return device.Log().find(effect, before) != std::string::npos;
        })) << effect;
    }

    /// Chooses from the menu, and goes on with these keys.
    void Do(int id, const Keys& keys = {}) {
        Press(key::F2, "menu:");
        session->Choose(id);
        session->Press(keys);
    }

    /// Waits for the end of what runs behind a box.
    void AwaitJob() {
        ASSERT_TRUE(session->ShowsBox(Session::progress));
        ASSERT_TRUE(session->ShowsBox(Session::progress, false));
    }

    /// Presses a key after which unsaved results would be lost, and has them saved.
    void PressAndSave(uint16_t code) {
        session->Press({code});
        ASSERT_TRUE(session->ShowsBox(Session::question));
        session->Press({key::F3});
        ASSERT_NO_FATAL_FAILURE(AwaitJob());
    }

    /// Whether a set of the analyser has results of its first measurement on the disk.
    bool IsStored(const std::string& set) const {
        return fs::exists(device.folder.Path("disk/rxb/analyzer/" + set + "/data/Data_00001.bin"));
    }

    void SaveAndClear(const std::string& set) {
        Do(menu::SaveData);
        ASSERT_NO_FATAL_FAILURE(AwaitJob());
        Do(menu::ClearData);
        ASSERT_TRUE(session->ShowsBox(Session::question));
        session->Press({key::F3});
        EXPECT_TRUE(Session::Await([&] { return !IsStored(set); }));
    }

    void AgreeWithError(const std::string& message) {
        ASSERT_TRUE(session->Logs("shown: " + message));
        Answer(*session, Session::error, key::F3);
    }

    /// Tries to leave, and to measure again. On a full disk neither gets further than the question.
    void TryToGoOn() {
        for (const uint16_t code : {key::F1, key::F3}) {
            session->Press({code});
            ASSERT_TRUE(session->ShowsBox(Session::question));
            session->Press({key::F3});
            ASSERT_NO_FATAL_FAILURE(AgreeWithError("Error while saving data"));
        }
    }

    /// Waits until the menu offers an item.
    void AwaitItem(int id) {
        EXPECT_TRUE(Session::Await([&] {
            Press(key::F2, "menu:");
            EXPECT_TRUE(session->Logs("menu:"));
            const std::string log = device.Log();
            session->Press({key::F1});
            std::istringstream items(log.substr(log.rfind("menu:") + 5));
            int item = 0;
            while (items >> item && item != id) {
            }
            return item == id;
        }));
    }

    /// Whether the first value on the screen has the colour of the worst zone.
    bool IsInDanger() const {
        for (int y = 40; y < 70; y++)
            for (int x = 0; x < 240; x++)
                if (session->Pixel(x, y) == 0xFF0000) return true;
        return false;
    }

    /// All stored values of the first measurement, when the trend view has loaded them.
    std::vector<double> ExportTrend() {
        AwaitItem(menu::ClearLastData);
        fs::remove_all(device.folder.Path("disk/rxb/csv"));
        Do(menu::Export);
        session->Choose(menu::ExportAll);
        AwaitJob();

        std::vector<double> values;
        for (const auto& file : fs::recursive_directory_iterator(device.folder.Path("disk/rxb/csv"))) {
            if (!file.path().filename().string().starts_with("01_")) continue;
            std::ifstream table(file.path());
            std::string field;
            std::getline(table, field);
            while (std::getline(table, field, ';') && std::getline(table, field, ';')) {
                values.push_back(std::atof(field.c_str()));
                std::getline(table, field);
            }
        }
        return values;
    }

    static std::deque<kovra::TrendItem> ReadResults(const std::string& path, uint32_t cell) {
        kovra::StreamFileBuffered stream;
        kovra::Trend trend;
        EXPECT_TRUE(stream.OpenForReading(path.c_str())) << path;
        EXPECT_TRUE(trend.ReadTrend(stream, kovra::DataCellTypeParam::def, {}, cell)) << path;
        return trend.Items();
    }

    static size_t CountResults(const std::string& path, uint32_t cell) {
        return ReadResults(path, cell).size();
    }

    /// The bytes that run-ups have on the disk.
    uintmax_t Recorded() const {
        uintmax_t size = 0;
        for (const auto& file : fs::recursive_directory_iterator(device.folder.Path("disk/rxb/runup")))
            if (file.path().filename().string().starts_with("Data_")) size += file.file_size();
        return size;
    }

    Device device;
    std::unique_ptr<Session> session;
};

inline const Keys route = {key::Down, key::Right};
inline const Keys runup = {key::Down, key::Down, key::Right};

/// DOWN for so many rows, then the keys of `then`.
inline Keys Downs(int count, Keys then) {
    then.insert(then.begin(), count, key::Down);
    return then;
}
