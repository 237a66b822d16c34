#include "screen/csv.h"

#include <gtest/gtest.h>
#include <numeric>
#include <set>
#include <thread>

#include "files.h"
#include "kovra/project/itempaths.h"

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

    /// Answers the first line of what the user is told.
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
    std::vector<std::string> details;  // what else he was told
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

/// Two sensors see the shaft from their angles. It lies at X and Y.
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
    Measure(1, {{2}}).m_head.time = {};  // only the first one tells when
    EXPECT_EQ(Export(true), "");
    set.Sel(1);
    EXPECT_EQ(Export(false), "");
    EXPECT_EQ(Tables(), "01_signal_2024_03_05_09_07_03_045.csv 02_temperature_2024_03_05_09_07_03_045.csv ");

    // Of a stored result its own time, whatever is measured now.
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

/// What was measured as RMS stays so, whatever type the display makes of it.
TEST_F(Csv, NamesTheTypeOfItsValuesWhereTheDisplayHasAnother) {
    const struct {
        DataType type;
        unsigned signals;
        kovra::ValueTypes shown;
        const char* unit;
    } cases[] = {
        {DataType::Spec, 2, kovra::ValueTypes::ZeroPeak, "mm/s RMS"},
        {DataType::Spec, 2, kovra::ValueTypes::Rms, "mm/s"},
        {DataType::Aps, 2, kovra::ValueTypes::PeakPeak, "g RMS"},
        {DataType::Stat, 1, kovra::ValueTypes::ZeroPeak, "mm/s"},
        {DataType::Time, 1, kovra::ValueTypes::ZeroPeak, "mm/s"},
    };
    for (unsigned i = 0; i < std::size(cases); i++)
        AddCell(cases[i].type, std::to_string(i));
    Load();
    for (unsigned i = 0; i < std::size(cases); i++) {
        const auto& [type, signals, shown, unit] = cases[i];
        set.GetCells()[i]->m_item.data.datacell.graph.valueType = shown;
        engine::Meas& result = Measure(i, std::vector(signals, std::vector{15.4F}));
        set.Sel(i);
        const std::string name = "0" + std::to_string(i + 1) + "_" + std::to_string(i);
        EXPECT_EQ(Export(false), "");
        std::string table = Table(name + "_2024_03_05_09_07_03_045.csv");
        EXPECT_NE(table.find(";eu:" + std::string(unit) + ";"), table.npos) << i << table;
        EXPECT_NE(table.find(";15.4000;"), table.npos) << i << table;
        if (type != DataType::Aps) continue;

        result.insertToTrend();
        EXPECT_EQ(Export(false), "");
        table = Table(name + ".csv");
        EXPECT_NE(table.find(";A [g RMS];P [°];S [Hz];"), table.npos) << table;
        EXPECT_NE(table.find(";15.4000;15.4000;"), table.npos) << table;
    }
}

TEST_F(Csv, KeepsTextsInTheirFields) {
    AddCell(DataType::Stat, "rms");
    project.GetItem(1)->data.datacell.definition.stat.stat_unit.SetUser("a;\"b\"");
    Load();
    Measure(0, {{1}});
    EXPECT_EQ(Export(true), "");
    const std::string table = Table("01_rms_2024_03_05_09_07_03_045.csv");
    EXPECT_NE(table.find(R"(;"eu:a;""b""";t:)"), table.npos) << table;
}

TEST_F(Csv, SaysWhatCannotBeWritten) {
    AddCell(DataType::Stat, "rms");
    Load();
    Measure(0, {{1}});
    const std::string name = "01_rms_2024_03_05_09_07_03_045.csv";
    const std::string temporary = folder.Path("csv/Route01_Pump 1/" + name + ".tmp");
    std::filesystem::create_directories(temporary);
    EXPECT_EQ(Export(true), "Error while saving file");
    EXPECT_EQ(details.at(1), "Writing error");
    std::filesystem::remove(temporary);
    std::filesystem::create_symlink("/dev/full", temporary);
    EXPECT_EQ(Export(true), "Error while saving file");
    EXPECT_EQ(details.at(1), "Not enough space");
    std::filesystem::remove_all(folder.Path("csv/Route01_Pump 1"));
    EXPECT_EQ(Export(true), "");
    const std::string table = Table(name);
    EXPECT_EQ(WithFullDisk(20, [&] { return Export(true) == "Error while saving file"; }), 1);
    EXPECT_EQ(Table(name), table) << "what was exported before";
    std::filesystem::remove_all(folder.Path("csv"));
    folder.Write("csv", "no folder");
    EXPECT_EQ(Export(true), "Error while creating directory");
}

}  // namespace
