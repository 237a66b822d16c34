#include "wrapper/set/place.h"

namespace {

using engine::Engine;
using kovra::DataCellTypeParam;
using kovra::DataType;

/// A machine that runs up, measured again and again.
class RunUp : public Place {
public:
    RunUp() {
        instrument::SetModul(instrument::Modules::Runup);
        instrument::GetTrig()->mode = kovra::TrigModeEnum::Retrig;
        instrument::GetTrig()->runupMode = kovra::RunupModeEnum::Asap;
    }
    void TestBody() override {}
    using Place::folder;

    int Results() {
        const auto lock = Engine::getInstance()->LockEndpoints();
        return static_cast<int>(Engine::getInstance()->m_status.continualCount);
    }

    void Run(int results) {
        ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
        EXPECT_TRUE(Await([&] { return Results() >= results; }));
    }

    /// The folders of the recordings.
    std::vector<std::string> Recordings() const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder.Path("Mill")))
            if (const std::string name = entry.path().filename(); kovra::IsTrendName(name))
                names.push_back(name);
        return names;
    }

    /// The times of the results that the only recording has of a cell.
    std::vector<kovra::_FILETIME> Times(int cell) {
        const std::vector<std::string> names = Recordings();
        kovra::ProjectAnalyser recording;
        if (names.size() != 1 || recording.Open(folder.Path("Mill"), names[0]) != kovra::Ret_OK) return {};
        wrapper::Set stored;
        if (!stored.Load(&recording, recording.GetRootItem()->id)) return {};
        wrapper::DataLoader loader(stored);
        loader.Start();
        Await([&] { return !loader.m_exec; });
        std::vector<kovra::_FILETIME> times;
        if (const kovra::Trend* const records = stored.GetCells().at(cell)->m_trend.GetRecords())
            for (const kovra::TrendItem& item : records->Items())
                times.push_back(item.head.initial_time);
        return times;
    }
    size_t Stored() { return Times(0).size(); }
};

using ContinualSaving = RunUp;

TEST_F(ContinualSaving, MakesAProjectOfEachRunUp) {
    Load({DataCellTypeParam::def, Definition(DataType::Spec)});
    StartBoard();
    Run(6);
    set.StopMeas();
    EXPECT_EQ(Agree([this] { Finish(); }), "");
    EXPECT_GE(Stored(), 3);
    EXPECT_FALSE(set.IsSaveDataAble());

    // A run that was stopped before there was anything leaves nothing behind.
    std::filesystem::remove_all(folder.Path("Mill/" + Recordings().at(0)));
    ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
    EXPECT_EQ(Recordings().size(), 1);
    set.StopMeas();
    Agree([this] { Finish(); });
    EXPECT_EQ(Recordings().size(), 0);
}

/// A measurement that is left out of a run must not show its value from the run before.
TEST_F(ContinualSaving, HasOnlyTheValuesOfItsRun) {
    Load({DataCellTypeParam::def, DataCellTypeParam::def});
    StartBoard();
    Run(4);
    set.StopMeas();
    EXPECT_EQ(Agree([this] { Finish(); }), "");
    const auto countValues = [this] {
        kovra::ProjectAnalyser recording;
        EXPECT_EQ(recording.Open(folder.Path("Mill"), Recordings().at(0)), kovra::Ret_OK);
        return std::ranges::count_if(recording.GetChildren(id), [](const kovra::kovra_item* item) {
            const kovra::DataCellParam& cell = item->data.datacell;
            return cell.datacell_flags && cell.preview.state == kovra::DataPreview::Values;
        });
    };
    EXPECT_EQ(countValues(), 2);

    std::filesystem::remove_all(folder.Path("Mill/" + Recordings().at(0)));
    DataCellTypeParam wrong = DataCellTypeParam::def;
    wrong.stat.stat_highpass = 2000;  // above the low-pass, so it is left out
    set.GetCells()[1]->m_item.data.datacell.definition = wrong;
    ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
    EXPECT_EQ(countValues(), 0);
    EXPECT_TRUE(Await([&] { return Results() >= 2; }));
    set.StopMeas();
    EXPECT_EQ(Agree([this] { Finish(); }), "");
    EXPECT_EQ(countValues(), 1);
}

/// The power may fail before the user leaves, so the start of a run saves what he has added.
TEST_F(ContinualSaving, KnowsThePlaceOnTheDisk) {
    Load({});
    StartBoard();
    ASSERT_TRUE(set.Add(DataCellTypeParam::def, {}));
    Run(1);
    kovra::ProjectAnalyser saved;
    EXPECT_EQ(saved.Open(folder.Path(), "Mill"), kovra::Ret_OK);
    EXPECT_EQ(saved.GetChildren(id).size(), 1);
}

TEST_F(ContinualSaving, HasNothingToSayAboutRecordedSignals) {
    DataCellTypeParam record = Definition(DataType::Record);
    record.record.recordSettings.length = 1.f / 60;
    Load({record});
    StartBoard();
    ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
    EXPECT_EQ(Agree([this] { Finish(); }), "");
    EXPECT_EQ(project.GetDatacellFlag(id), kovra::MeasuredState::ALL);
}

TEST_F(ContinualSaving, KeepsWhatWasMeasuredBeforeTheBoardVanished) {
    Load({DataCellTypeParam::def});
    StartBoard();
    Run(2);
    sim.Plug(false);
    EXPECT_EQ(Agree([this] { Finish(); }),
              "Measurement error; The measurement board has stopped sending. Please start again.\n");
    EXPECT_GE(Stored(), 2);
}

TEST_F(ContinualSaving, IsCompletedWhenThePowerGoesOff) {
    Load({DataCellTypeParam::def});
    StartBoard();
    auto running = std::make_unique<wrapper::Set>();
    ASSERT_TRUE(running->Load(&project, id) && running->StartMeas(nullptr)) << Shown();
    EXPECT_TRUE(Await([&] { return Results() >= 2; }));
    running.reset();
    EXPECT_GE(Stored(), 2);
    EXPECT_FALSE(Engine::getInstance());
}

TEST_F(ContinualSaving, LeavesNothingOfAStartThatFails) {
    Load({DataCellTypeParam::def, DataCellTypeParam::def});
    StartBoard();
    const std::string before = folder.List();

    // The engine cannot end its initialisation with filters that are missing.
    mathm::SetIirCoefPaths("", "", "", "");
    EXPECT_NE(Agree([this] { EXPECT_FALSE(set.StartMeas(nullptr)); }), "");
    EXPECT_EQ(folder.List(), before);
    EXPECT_FALSE(Engine::getInstance());
}

TEST_F(ContinualSaving, AddsToTheResultsOfARoute) {
    Load({DataCellTypeParam::def});
    StartBoard();
    instrument::SetModul(instrument::Modules::Route);
    Measure();
    Save();
    const auto old = std::filesystem::file_size(folder.Path("Mill/data/Data_00003.bin"));

    project.GetItem(id)->data.measplace->runup = 1;
    PlaySine(false);
    Run(2);
    set.StopMeas();
    EXPECT_EQ(Agree([this] { Finish(); }), "");
    const float value = set.GetCells()[0]->m_live.m_sampleSignals.at(0).signal.Element(0);
    EXPECT_NEAR(project.GetItem(3)->data.datacell.preview.values[0], value, value / 100);
    EXPECT_GT(std::filesystem::file_size(folder.Path("Mill/data/Data_00003.bin")), old);
    EXPECT_FALSE(project.IsModified()) << "the power may fail now";
    LoadTrend();
    EXPECT_GE(set.GetCells()[0]->m_trend.GetRecords()->Items().size(), 3);
    ASSERT_TRUE(set.SetActual());

    std::string damaged = folder.Read("Mill/data/Data_00003.bin");
    damaged[0] ^= 0x40;
    folder.Write("Mill/data/Data_00003.bin", damaged);
    Run(2);
    set.StopMeas();
    EXPECT_EQ(Agree([this] { Finish(); }),
              "Saved. An older result was damaged: it and those behind it were put away.; Cell 3\n");
    EXPECT_TRUE(folder.Read("Mill/data/Data_00003.bin.damaged01") == damaged);

    // A file that cannot be opened ends the start, and costs nothing that was there.
    ASSERT_TRUE(set.Add(DataCellTypeParam::def, {}));
    std::filesystem::create_directories(folder.Path("Mill/data/Data_00004.bin"));
    EXPECT_EQ(Agree([this] { EXPECT_FALSE(set.StartMeas(nullptr)); }),
              "Error while starting continual saving; File could not be opened\n");
    std::string log;
    base::lg::GetOpenedPath(log);
    log = folder.Read(std::filesystem::relative(log, folder.Path()));
    EXPECT_NE(log.find("File could not be opened\nSystem Error 21"), std::string::npos) << "the reason";
    EXPECT_FALSE(Engine::getInstance());
    EXPECT_GT(std::filesystem::file_size(folder.Path("Mill/data/Data_00003.bin")), old);
}

/// A limit on the size of files stands for a full disk. What didn't fit is saved once there is room.
TEST(ContinualSavingOnAFullDisk, LosesNothing) {
    std::signal(SIGXFSZ, SIG_IGN);
    const auto fillDisk = [](rlim_t size) {
        const rlimit limit{size, RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &limit);
    };
    const struct {
        int samples;     // 9 bytes each
        bool isAlone;    // else a cell with small results comes first
        bool isDeleted;  // the user deletes the recording to make room
    } cases[] = {{1024, false, false}, {1024, false, true}, {32768, true, false}};
    for (const auto& [samples, isAlone, isDeleted] : cases) {
        SCOPED_TRACE(std::to_string(samples) + (isDeleted ? " deleted" : ""));
        fillDisk(200'000);
        RunUp runUp;
        DataCellTypeParam signal = Definition(DataType::Time);
        signal.time.time_ns = samples;
        if (isAlone)
            runUp.Load({signal});
        else
            runUp.Load({DataCellTypeParam::def, signal});
        const int last = isAlone ? 0 : 1;
        runUp.StartBoard();
        EXPECT_TRUE(runUp.set.StartMeas(nullptr));
        const std::string shown = runUp.Agree([&] { runUp.Finish(); });
        EXPECT_EQ(shown, "Error while saving runup; Writing error\n");
        EXPECT_EQ(runUp.set.GetCells()[0]->m_live.m_newData, isAlone);

        if (isDeleted) std::filesystem::remove_all(runUp.folder.Path("Mill/" + runUp.Recordings().at(0)));
        const std::vector<std::string> recordings = runUp.Recordings();
        const size_t stored = recordings.empty() ? 0 : runUp.Times(last).size();
        EXPECT_EQ(stored > 0, !isAlone && !isDeleted);
        EXPECT_EQ(recordings.size(), stored > 0);
        fillDisk(5'000);
        EXPECT_THROW(runUp.set.SaveData(), std::exception);
        EXPECT_EQ(runUp.Recordings(), recordings);
        fillDisk(RLIM_INFINITY);
        runUp.Save();
        EXPECT_FALSE(runUp.set.IsSaveDataAble());
        const std::vector<kovra::_FILETIME> times = runUp.Times(last);
        EXPECT_EQ(times.size(), stored + 1);
        EXPECT_EQ(times.back(), runUp.set.GetCells()[last]->m_live.m_head.initial_time);
    }
}

}  // namespace
