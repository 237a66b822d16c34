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

    /// How many results the only recording has of its first cell.
    size_t Stored() {
        const std::vector<std::string> names = Recordings();
        kovra::ProjectAnalyser recording;
        if (names.size() != 1 || recording.Open(folder.Path("Mill"), names[0]) != kovra::Ret_OK) return 0;
        wrapper::Set stored;
        if (!stored.Load(&recording, recording.GetRootItem()->id)) return 0;
        wrapper::DataLoader loader(stored);
        loader.Start();
        Await([&] { return !loader.m_exec; });
        const kovra::Trend* const records = stored.GetCells().at(0)->m_trend.GetRecords();
        return records ? records->Items().size() : 0;
    }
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

/// The power may fail before the user leaves.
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
    ASSERT_TRUE(set.StartMeas(nullptr));
    Finish();
    Save();
    const auto old = std::filesystem::file_size(folder.Path("Mill/data/Data_00003.bin"));

    project.GetItem(id)->data.measplace->runup = 1;
    Run(2);
    set.StopMeas();
    EXPECT_EQ(Agree([this] { Finish(); }), "");
    EXPECT_GT(std::filesystem::file_size(folder.Path("Mill/data/Data_00003.bin")), old);
    EXPECT_FALSE(project.IsModified()) << "the power may fail now";
    LoadTrend();
    EXPECT_GE(set.GetCells()[0]->m_trend.GetRecords()->Items().size(), 3);
    ASSERT_TRUE(set.SetActual());

    // A file that cannot be opened ends the start, and costs nothing that was there.
    ASSERT_TRUE(set.Add(DataCellTypeParam::def, {}));
    std::filesystem::create_directories(folder.Path("Mill/data/Data_00004.bin"));
    EXPECT_EQ(Agree([this] { EXPECT_FALSE(set.StartMeas(nullptr)); }),
              "Error while starting continual saving; File could not be opened\n");
    EXPECT_FALSE(Engine::getInstance());
    EXPECT_GT(std::filesystem::file_size(folder.Path("Mill/data/Data_00003.bin")), old);
}

/// In a process of its own, where no file grows large.
TEST(ContinualSavingOnAFullDisk, KeepsWhatFits) {
    const auto run = [] {
        RunUp runUp;
        DataCellTypeParam signal = Definition(DataType::Time);
        runUp.Load({signal});
        runUp.StartBoard();
        if (!runUp.set.StartMeas(nullptr)) return 1;
        const std::string shown = runUp.Agree([&] { runUp.Finish(); });
        if (!shown.starts_with("Error while saving runup; Writing error")) return 2;
        return runUp.Stored() > 0 ? 0 : 3;
    };
    EXPECT_EQ(WithFullDisk(200'000, run), 0);
}

}  // namespace
