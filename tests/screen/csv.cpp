#include "screen/csv.h"

#include <cstring>
#include <gtest/gtest.h>
#include <numeric>
#include <set>
#include <sstream>
#include <thread>

#include "files.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/notes.h"

namespace {

using kovra::DataCellTypeParam;
using kovra::DataType;

/// A place whose cells have results, as if they had been measured on 5 March 2024.
class Csv : public testing::Test {
protected:
    Csv() {
        kovra::kovra_item place;
        place.data.level = kovra::LVL_MEASPLACE;
        EXPECT_EQ(kovra::ProjectAnalyser::New(folder.Path(), "Mill", place), kovra::Ret::NoError);
        EXPECT_EQ(project.Open(folder.Path(), "Mill"), kovra::Ret::NoError);
        kovra::t2ft(1'709'629'623, time);
        time = time + 45 * 10'000;
    }

    void AddCell(DataType type, const std::string& name) {
        kovra::kovra_item* cell = nullptr;
        ASSERT_EQ(
            project.AddItem(cell, project.GetRootItem()->id, kovra::ProjectAnalyser::NO_ID, {name}, true),
            kovra::Ret::NoError);
        cell->data.datacell.definition.type = type;
        cell->data.datacell.definition.ResetRecord();
    }

    void Load() { ASSERT_TRUE(set.Load(&project, project.GetRootItem()->id)); }

    engine::Meas& Measure(unsigned cell, const std::vector<std::vector<float>>& signals) {
        engine::Meas& result = set.GetCells().at(cell)->m_shown;
        for (unsigned i = 0; i < signals.size(); i++)
            for (const float value : signals[i])
                result.m_sampleSignals.at(i).signal.push_back(value);
        for (auto& trigger : result.m_trigs)
            trigger.valid = false;
        result.m_status = engine::Meas::Done;
        result.m_head.time = time;
        set.GetCells().at(cell)->m_live.m_head.time = time;
        return result;
    }

    /// Exports one cell or all. Answers the first line of what the user is told.
    std::string Export(bool all, const std::string& route = "Route01/Pump 1") {
        screen::ExportCsvThread job(set, folder.Path(), route, all);
        EXPECT_TRUE(job.Start());
        job.WaitForFinish();
        EXPECT_EQ(job.m_ok, job.m_error.empty());
        details = job.m_details;
        return job.m_error;
    }

    std::string Table(const std::string& name) const { return folder.Read("csv/Route01_Pump 1/" + name); }

    std::string Tables() const {
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder.Path("csv/Route01_Pump 1")))
            names.insert(entry.path().filename().string() + " ");
        return std::accumulate(names.begin(), names.end(), std::string());
    }

    TempFolder folder;
    std::vector<std::string> details;  // what else the user was told
    kovra::ProjectAnalyser project;
    wrapper::Set set;
    kovra::_FILETIME time;
};

TEST_F(Csv, HasAResultAsItWasMeasured) {
    AddCell(DataType::Spec, "not measured");
    AddCell(DataType::Time, "a/b:c");
    project.GetItem(2)->data.datacell.definition.time.time_lowpass = 12800;
    Load();
    engine::Meas& result = Measure(1, {{1.5, -42.5, FLT_MAX}});
    result.m_acsensors.resize(1);
    kovra::SetUndefinedValue(result.m_head.speed);

    EXPECT_EQ(Export(true), "");
    EXPECT_EQ(Table("02_a_b_c_2024_03_05_09_07_03_045.csv"),
              "u:Pelta-;ch:1;n:3;d:3.05176e-05;eu:mm/s;t:2024-03-05 09:07:03.045;s:-;sensor: 100 mV / g;\r\n"
              "0;1.50000;\r\n"
              "30.5176e-06;-42.5000;\r\n"
              "61.0352e-06;-;\r\n");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path("csv/Route01_Pump 1")), {}), 1);
}

TEST_F(Csv, NamesNoSensorForATypedValue) {
    AddCell(DataType::Stat, "typed");
    project.GetItem(1)->data.datacell.definition.subtype = kovra::RXC_Subtype::ManualEntry;
    Load();
    Measure(0, {{7}});
    EXPECT_EQ(Export(true), "");
    EXPECT_EQ(Table("01_typed_2024_03_05_09_07_03_045.csv"),
              "u:Pelta-;ch:;n:1;d:1;eu:mm/s;t:2024-03-05 09:07:03.045;s:0;\r\n0;7.00000;\r\n");
}

/// After the values of both sensors the table has the shaft's X and Y, computed with the sensors' angles.
TEST_F(Csv, HasTheShaftOfAnOrbit) {
    AddCell(DataType::Orbit, "orbit");
    Load();
    engine::Meas& result = Measure(0, {{1}, {2}});
    result.m_acsensors.resize(2);
    const struct {
        float angle1, angle2;
        const char* columns;
    } cases[] = {
        {0, 90, "-2.00000;-1.00000;"},
        {90, 0, "-1.00000;-2.00000;"},
        {30, 0, "1.46410;-2.00000;"},
        {60, 30, "0.267949;-2.46410;"},
        {0, 10, "-;-;"},
        {0, 0, "-;-;"},
        {FLT_MAX, 90, "-;-;"},
    };
    for (const auto& [angle1, angle2, columns] : cases) {
        result.m_acsensors.at(0).angle = angle1;
        result.m_acsensors.at(1).angle = angle2;
        EXPECT_EQ(Export(false), "");
        const std::string table = Table("01_orbit_2024_03_05_09_07_03_045.csv");
        EXPECT_NE(table.find(std::string("\n0;1.00000;2.00000;") + columns), table.npos) << angle1 << table;
    }
}

TEST_F(Csv, NamesTheTimeOfWhatItHolds) {
    AddCell(DataType::Time, "signal");
    AddCell(DataType::Time, "temperature");
    Load();
    Measure(0, {{1}});
    Measure(1, {{2}}).m_head.time = {};  // a typed value has no time of its own
    EXPECT_EQ(Export(true), "");
    set.Sel(1);
    EXPECT_EQ(Export(false), "");
    EXPECT_EQ(Tables(), "01_signal_2024_03_05_09_07_03_045.csv 02_temperature_2024_03_05_09_07_03_045.csv ");

    // A stored result has its own time, whatever is measured now.
    const std::string data = kovra::GetDataDest(project.GetPath());
    std::filesystem::create_directories(data);
    engine::Meas stored(set.GetCells()[0]->m_live.m_param);
    stored.m_sampleSignals.at(0).signal.SetLen(1);
    stored.m_trigs.at(0).signal.SetLen(1);
    stored.m_head.id = set.GetCells()[0]->m_item.id;
    stored.m_newData = true;
    kovra::_FILETIME before;
    kovra::t2ft(1'709'629'000, before);
    ASSERT_TRUE(stored.AppendTo(kovra::GetDataFilePath(stored.m_head.id, data), before));
    wrapper::DataLoader loader(set);
    ASSERT_TRUE(loader.Start());
    while (loader.m_exec)
        std::this_thread::yield();
    std::filesystem::remove_all(folder.Path("csv"));
    EXPECT_EQ(Export(true), "");
    EXPECT_EQ(Tables(), "01_signal_2024_03_05_08_56_40_000.csv ");
}

TEST_F(Csv, IsNamedSoThatEveryDiskTakesIt) {
    AddCell(DataType::Stat, "");
    kovra::kovra_item& cell = *project.GetItem(1);
    cell.SetName({"Lis \xE8.\t1", 1250});
    cell.data.datacell.definition.stat.stat_unit.SetUser("K\xE8", 1250);
    Load();
    Measure(0, {{1}});
    EXPECT_EQ(Export(true, "Route01/Pump 1 "), "");
    const std::string table = folder.Read("csv/Route01_Pump 1_/01_Lis č._1_2024_03_05_09_07_03_045.csv");
    EXPECT_NE(table.find("eu:Kč;"), table.npos) << table;
}

TEST_F(Csv, HasAllStoredResultsOfATrend) {
    AddCell(DataType::Stat, "rms");
    Load();
    engine::Meas& result = Measure(0, {{0}});
    for (const float value : {4.5f, FLT_MAX}) {
        result.m_sampleSignals.at(0).signal.Element(0) = value;
        result.insertToTrend();
        result.m_head.time = result.m_head.time + 10'000'000;
    }
    EXPECT_EQ(Export(false), "");
    const std::string table = Table("01_rms.csv");
    EXPECT_EQ(table.find("yyyy-mm-dd hh:mm:ss.ms ;"), 0) << table;
    EXPECT_EQ(table.substr(table.find('\n') + 1),
              "2024-03-05 09:07:03.045;4.50000;\r\n2024-03-05 09:07:04.045;-;\r\n");
}

/// Scripts read these files: texts aren't quoted, whatever they hold, and values don't depend on how the
/// display shows them.
TEST_F(Csv, HasTextsAsTheyStand) {
    AddCell(DataType::Aps, "aps");
    Load();
    set.GetCells()[0]->m_item.data.datacell.graph.valueType = kovra::ValueTypes::PeakPeak;
    engine::Meas& result = Measure(0, {{0.0005F, 1e7}, {0, 1234.5}});
    result.m_head.speed = 24.5;
    result.m_acsensors.resize(1);
    std::strcpy(result.m_acsensors.at(0).name, "left; \"old\"");
    kovra::Note note{.text = "Hot; \"loud\""};
    kovra::ft2tinfo(time, note.time);
    const std::string notes = kovra::GetNoticesDest(project.GetPath(), project.GetRootItem()->id);
    std::filesystem::create_directories(std::filesystem::path(notes).parent_path());
    ASSERT_TRUE(kovra::NotesWriter().write(notes, {note}));

    EXPECT_EQ(Export(false), "");
    EXPECT_EQ(Table("01_aps_2024_03_05_09_07_03_045.csv"),
              "u:Pelta-;ch:1;n:2;d:1;eu:g;t:2024-03-05 09:07:03.045;s:24.5;"
              "sensor: left; \"old\" (100 mV / g);note: Hot; \"loud\";\r\n"
              "0;500.000e-06;0;\r\n"
              "1;10.0000e+06;1234.50;\r\n");
    result.insertToTrend();
    EXPECT_EQ(Export(false), "");
    const std::string table = Table("01_aps.csv");
    EXPECT_EQ(table.substr(0, table.find('\n') + 1), "yyyy-mm-dd hh:mm:ss.ms ;A [g];P [°];S [Hz];\r\n");
}

TEST(CsvTimes, HaveTheirFullWidth) {
    std::ostringstream out;
    const kovra::TimeInfo time = {2024, 3, 5, 9, 7, 3};
    screen::streamTinfo(out, time, 45'999);
    screen::streamTinfoAsFilename(out << ' ', time);
    EXPECT_EQ(out.str(), "2024-03-05 09:07:03.045 2024_03_05_09_07_03");
}

TEST_F(Csv, SaysWhatCannotBeWritten) {
    AddCell(DataType::Stat, "rms");
    Load();
    Measure(0, {{1}});
    const std::string name = "01_rms_2024_03_05_09_07_03_045.csv";
    const std::string temporary = folder.Path("csv/Route01_Pump 1/" + name + ".tmp");
    std::filesystem::create_directories(temporary);
    EXPECT_EQ(Export(true), "Error while saving file");
    EXPECT_EQ(details.at(1), "Is a directory");
    std::filesystem::remove(temporary);
    std::filesystem::create_symlink("/dev/full", temporary);
    EXPECT_EQ(Export(true), "Error while saving file");
    EXPECT_EQ(details.at(1), "Not enough space");
    std::filesystem::remove_all(folder.Path("csv/Route01_Pump 1"));
    EXPECT_EQ(Export(true), "");
    const std::string table = Table(name);
    EXPECT_EQ(
        WithFullDisk(
            20,
            [&] { return Export(true) == "Error while saving file" && details.at(1) == "File too large"; }),
        1);
    EXPECT_EQ(Table(name), table) << "what was exported before";
    std::filesystem::remove_all(folder.Path("csv"));
    folder.Write("csv", "no folder");
    EXPECT_EQ(Export(true), "Error while creating directory");
    EXPECT_EQ(details.at(1), "File exists");
}

}  // namespace
