#include "screen/route.h"

#include <linux/input-event-codes.h>
#include <set>

#include "device/machine.h"
#include "screen/analyzer.h"
#include "screen/measuring.h"
#include "screen/tree.h"

namespace {

using kovra::ProjectAnalyser;

/// A route "1" with two places at one machine, each with one measurement.
class Route : public Measuring {
protected:
    static constexpr int fan = 1;
    static constexpr int cells[] = {3, 5};

    Route() { Make("route", {kovra::DataCellTypeParam::def}, {"DE", "NDE"}); }

    /// Changes the items while the program doesn't have the route open.
    void Edit(const std::function<void(ProjectAnalyser& project)>& change) const {
        ProjectAnalyser project;
        ASSERT_EQ(project.Open(folder, "1"), kovra::Ret::NoError);
        change(project);
        ASSERT_EQ(project.Save(), kovra::Ret::NoError);
    }

    void Start() {
        Measuring::Start([] {
            return std::make_unique<device::Formula>([](double time) {  // without a tacho
                const double value = 100 * std::sin(2 * M_PI * 25 * time);
                return std::array{value, value, value, value};
            });
        });
        Open(route);
    }

    /// Whether the question has a line that parts it from the name of an item.
    bool NamesWhatItIsAbout() const {
        for (int y = 120; y < 200; y++) {
            int x = 20;
            while (x < 220 && session->Pixel(x, y) == 0xFFFFFF)
                x++;
            if (x == 220) return true;
        }
        return false;
    }

    static std::string DataFile(int cell) {
        return "disk/rxb/route/1/data/Data_0000" + std::to_string(cell) + ".bin";
    }

    const std::string folder = device.folder.Path("disk/rxb/route");
};

/// The machine may run at another speed each time.
TEST_F(Route, AMachineOfVariableSpeedIsAskedForItAtEachVisit) {
    Edit([](ProjectAnalyser& project) {
        project.GetItem(fan)->data.machine.variableSpeed = kovra::variableSpeed_Entered;
    });
    Start();
    session->Press({key::F3});
    for (const uint16_t digit : {KEY_2, KEY_3}) {
        ASSERT_TRUE(session->Logs("Actual Item: 1"));
        session->Press({key::F3, key::F3});
        ASSERT_TRUE(session->Logs("Speed Detection: speed entry"));
        ASSERT_TRUE(session->IsReady());
        session->Press({digit, KEY_0, key::F3});
        ASSERT_TRUE(session->Logs("set stopped"));
        AwaitItem(menu::Trigger);  // the result is saved
        session->Press({key::F1});
        ASSERT_TRUE(session->Logs("Actual Item: 1/Fan"));
        session->Press({key::F1});
    }
    ASSERT_TRUE(session->Logs("Actual Item: 1"));

    const auto results = ReadResults(device.folder.Path(DataFile(cells[0])), cells[0]);
    ASSERT_EQ(results.size(), 2);
    EXPECT_EQ(results[0].head.speed, 20);
    EXPECT_EQ(results[1].head.speed, 30);
}

/// Checks are the marks of what is measured, data the results on the disk.
TEST_F(Route, ClearsWhatItSays) {
    using Cells = std::set<int>;
    const auto fill = [this] {
        Edit([this](ProjectAnalyser& project) {
            for (const int cell : cells) {
                project.GetItem(cell)->data.datacell.datacell_flags = kovra::DataCellParam::FLAG_MEASURED;
                device.folder.Write(DataFile(cell), "results");
            }
        });
    };
    const struct {
        Keys way;
        int item;
        Cells marked, stored;
    } cases[] = {
        {{}, menu::ClearRouteChecks, {}, {3, 5}},
        {{}, menu::ClearRouteData, {}, {}},
        {{key::F3, key::Enter}, menu::ClearPointChecks, {5}, {3, 5}},
        {{}, menu::ClearPointData, {5}, {5}},
        {{key::F1}, menu::ClearMachineChecks, {}, {5}},
        {{}, menu::ClearMachineData, {}, {}},
    };
    fill();
    Start();
    for (const auto& [way, item, marked, stored] : cases) {
        SCOPED_TRACE(item);
        if (item == menu::ClearPointChecks) fill();  // while the route is closed
        session->Press(way);
        Do(item);
        ASSERT_TRUE(session->ShowsBox(Session::question));
        EXPECT_TRUE(NamesWhatItIsAbout());
        ASSERT_NO_FATAL_FAILURE(Answer(*session, Session::question, key::F3));
        AwaitItem(menu::Trigger);

        ProjectAnalyser project;
        ASSERT_EQ(project.Open(folder, "1"), kovra::Ret::NoError);
        Cells isMarked, isStored;
        for (const int cell : cells) {
            if (project.GetDatacellFlag(cell)) isMarked.insert(cell);
            if (fs::exists(device.folder.Path(DataFile(cell)))) isStored.insert(cell);
        }
        EXPECT_EQ(isMarked, marked);
        EXPECT_EQ(isStored, stored);
    }
}

/// The PC has planned all places with 100 mV/g, and the certificate of the sensor says something else.
TEST_F(Route, GoesOnWithATypedSensitivity) {
    Edit([](ProjectAnalyser& project) {
        for (const int cell : cells)
            project.GetItem(cell - 1)->originId1 = 7;
    });
    Start();
    session->Press({key::F3, key::F3, key::F3});
    ASSERT_NO_FATAL_FAILURE(Answer(*session, Session::question, key::F3));  // the message "Used Sensor"
    Do(menu::Sensors);
    session->Choose(menu::SensorAc);
    session->Press(
        {key::Down, key::Enter, key::Down, key::Enter, KEY_9, KEY_5, KEY_DOT, KEY_3, key::F3, key::F3});
    ASSERT_TRUE(session->Logs("menu:"));
    session->Press({key::F1, key::F3});
    ASSERT_NO_FATAL_FAILURE(AwaitJob());
    session->Press({key::F1, key::F3});  // F3 measures at the next place, which is selected by itself
    ASSERT_NO_FATAL_FAILURE(AwaitJob());
    for (const int cell : cells) {
        const auto results = ReadResults(device.folder.Path(DataFile(cell)), cell);
        ASSERT_EQ(results.size(), 1);
        EXPECT_EQ(results[0].setup->sensors.ac[0].sensitivity, 95.3f) << cell;
    }
}

TEST_F(Route, KeepsWhatThePcHasPlanned) {
    const auto read = [this] {
        ProjectAnalyser project;
        EXPECT_EQ(project.Open(folder, "1"), kovra::Ret::NoError);
        std::string items;
        for (const kovra::kovra_item* item : project.GetTree())
            items += item->GetName() + "\n";
        return items;
    };
    Edit([](ProjectAnalyser& project) {
        project.GetItem(fan)->originId1 = project.GetItem(cells[0])->originId1 = 7;
    });
    const std::string before = read();
    Start();
    session->Press({key::F3});
    for (const int item : {menu::RenameMachine, menu::DeleteMachine}) {
        Do(item);
        ASSERT_NO_FATAL_FAILURE(Answer(*session, Session::question, key::F3));
    }
    session->Press({key::F3, key::Enter});
    ASSERT_TRUE(session->Logs("Actual Item: 1/Fan/DE"));
    Do(menu::DeleteMeas);
    ASSERT_NO_FATAL_FAILURE(AgreeWithError("Items created in PQS cannot be deleted"));
    session->Press({key::F1, key::F1, key::F1});
    Press(key::F1, "Modul");
    EXPECT_EQ(read(), before);
}

}  // namespace
