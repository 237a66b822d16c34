#include <future>
#include <sys/stat.h>

#include "graphic/canvas.h"
#include "graphic/picture.h"
#include "kovra/project/projectrecorder.h"
#include "text/strings.h"
#include "texts.h"
#include "wrapper/run/recorderpreview.h"
#include "wrapper/set/place.h"

namespace {

using engine::Engine;
using kovra::DataCellTypeParam;
using kovra::DataType;
namespace key = gui::key;

class Measuring : public Place {
protected:
    static DataCellTypeParam Manual(DataType type) {
        DataCellTypeParam definition = Definition(type);
        definition.subtype = kovra::RXC_Subtype::ManualEntry;
        return definition;
    }
    static double Value(const graph::Cell* cell) {
        return cell->m_shown.m_sampleSignals.at(0).signal.Element(0);
    }
};

TEST_F(Measuring, SavesAndShowsWhatItHasMeasured) {
    Load({DataCellTypeParam::def, Definition(DataType::Spec)});
    EXPECT_FALSE(set.IsSaveDataAble());
    LoadTrend();
    EXPECT_EQ(set.GetCells()[0]->m_state, graph::Cell::Loaded) << "nothing is stored yet";
    set.SetActual();
    StartBoard();
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
        EXPECT_FALSE(set.StartMeas(nullptr)) << "it runs already";
        Finish();
        EXPECT_TRUE(set.IsAllDone() && set.IsSaveDataAble());
        EXPECT_GT(Value(set.GetCells()[0]), 0);
        Save();
        EXPECT_FALSE(set.IsSaveDataAble());
    }

    // Another day. The power failed in between.
    kovra::ProjectAnalyser again;
    ASSERT_EQ(again.Open(folder.Path(), "Mill"), kovra::Ret_OK);
    EXPECT_EQ(again.GetDatacellFlag(id), kovra::MeasuredState::ALL);
    EXPECT_NEAR(again.GetItem(3)->data.datacell.preview.values[0], Value(set.GetCells()[0]), 1e-3);

    LoadTrend();
    set.SetTrendMode();
    EXPECT_TRUE(set.IsTrendMode() && set.HasRecords());
    const double last = Value(set.GetCells()[0]);
    const auto time = [this] { return set.GetCells()[0]->m_shown.m_head.time; };
    const kovra::_FILETIME newest = time();
    set.Right(0);
    EXPECT_EQ(time(), newest);
    set.Left(0);
    const kovra::_FILETIME middle = time();
    EXPECT_LT(middle, newest);
    set.Left(0);
    EXPECT_LT(time(), middle);
    set.Right(0);
    EXPECT_EQ(time(), middle);

    // The power may fail after each deletion.
    const auto hasOnDisk = [this](uint8_t flag) {
        kovra::ProjectAnalyser stored;
        return stored.Open(folder.Path(), "Mill") == kovra::Ret_OK && stored.IsEqual(project) &&
               stored.GetDatacellFlag(id) == flag;
    };
    set.ClearLastData();
    EXPECT_TRUE(hasOnDisk(kovra::MeasuredState::ALL));
    EXPECT_EQ(time(), middle);
    set.Right(0);
    EXPECT_EQ(time(), middle) << "the newest one is gone";
    ASSERT_TRUE(set.SetActual());
    EXPECT_TRUE(set.HasDeletedData() && !set.IsSaveDataAble()) << "nobody asks for it";
    EXPECT_EQ(Value(set.GetCells()[0]), last);
    EXPECT_TRUE(set.IsLoadDataAble());
    EXPECT_TRUE(set.ClearData());
    EXPECT_FALSE(set.IsLoadDataAble());
    EXPECT_EQ(project.GetDatacellFlag(id), 0);
    EXPECT_TRUE(hasOnDisk(0));
    kovra::GraphProperties properties;
    set.GetGraphProperties(properties);
    EXPECT_TRUE(set.SetGraphProperties(properties));
    EXPECT_EQ(project.GetDatacellFlag(id), 0) << "the cells know it, too";

    Save();
    EXPECT_TRUE(hasOnDisk(0)) << "what was deleted isn't saved again";
    set.TakeBackDeletedData();
    EXPECT_TRUE(set.IsSaveDataAble());
    Save();
    EXPECT_TRUE(hasOnDisk(kovra::MeasuredState::ALL)) << "but when the user wants it";
    EXPECT_TRUE(set.Delete());
    EXPECT_TRUE(hasOnDisk(kovra::MeasuredState::ALL));
    EXPECT_EQ(project.GetChildren(id).size(), 1);
}

/// After the clock was set back, the newest result isn't the last one in the file. When it is deleted, the
/// others are read again, though the loader has gone.
TEST_F(Measuring, DeletesTheLastResultThoughTheClockWasSetBackAfterIt) {
    Load({DataCellTypeParam::def});
    graph::Cell* const cell = set.GetCells()[0];
    std::filesystem::create_directories(folder.Path("Mill/data"));
    engine::Meas result(cell->m_live.m_param);
    result.m_head.id = cell->m_item.id;
    for (auto& channel : result.m_sampleSignals)
        channel.signal.SetLen(1);
    kovra::_FILETIME time;
    for (const int second : {1, 3, 2}) {
        kovra::t2ft(1'709'629'000 + second, time);
        result.m_newData = true;
        ASSERT_TRUE(result.AppendTo(folder.Path("Mill/data/Data_00003.bin"), time));
    }
    LoadTrend();
    set.ClearLastData();
    EXPECT_EQ(cell->m_trend.GetRecords()->Items().size(), 2);
    EXPECT_EQ(cell->m_shown.m_head.time, time);
}

/// Of several results the disk has refused one. That is still to be saved, the deleted one is not.
TEST_F(Measuring, SavesOnlyWhatWasNeverSaved) {
    Load({DataCellTypeParam::def, DataCellTypeParam::def});
    StartBoard();
    Measure();
    std::filesystem::create_directories(folder.Path("Mill/data/Data_00004.bin"));
    EXPECT_THROW(set.SaveData(), std::exception);
    EXPECT_TRUE(set.ClearData());
    EXPECT_TRUE(set.IsSaveDataAble());
    Save();
    EXPECT_FALSE(project.HasDataCellData(3, true));
    EXPECT_TRUE(project.HasDataCellData(4, true));
    EXPECT_FALSE(set.IsSaveDataAble());
}

TEST_F(Measuring, TellsWhenTheProjectIsNotSavedAfterADeletion) {
    Load({DataCellTypeParam::def, DataCellTypeParam::def});
    StartBoard();
    Measure();
    Save();
    // Where the new project file would be written.
    std::filesystem::create_directory(folder.Path("Mill/script.tmp"));
    const std::string error = "Error while saving project";
    EXPECT_EQ(Agree([this] { EXPECT_TRUE(set.Delete()); }).find(error), 0);
    EXPECT_EQ(Cells(), "4");
    LoadTrend();
    const auto told = [](const auto& clear) -> std::string {
        try {
            clear();
        } catch (const std::exception& exception) {
            return exception.what();
        }
        return "";
    };
    EXPECT_EQ(told([this] { set.ClearLastData(); }).find(error), 0);
    EXPECT_FALSE(set.HasRecords());
    set.SetActual();
    EXPECT_EQ(told([this] { set.ClearData(); }).find(error), 0);
    std::filesystem::remove(folder.Path("Mill/script.tmp"));
    EXPECT_EQ(told([this] { wrapper::Set::SaveProject(&project); }), "");
    kovra::ProjectAnalyser stored;
    EXPECT_EQ(stored.Open(folder.Path(), "Mill"), kovra::Ret_OK);
    EXPECT_TRUE(stored.IsEqual(project));
}

TEST_F(Measuring, TellsWhatCannotBeSaved) {
    Load({DataCellTypeParam::def, Manual(DataType::Stat)});
    StartBoard();
    Press({KEY_5, key::F3});
    Measure();
    folder.Write("Mill/data", "no folder");
    wrapper::DataSaver saver(set);
    saver.Start();
    saver.WaitForFinish();
    EXPECT_FALSE(saver.m_ok);
    EXPECT_EQ(saver.m_error, "Error while saving data");
    EXPECT_EQ(saver.m_details.at(0).find("Error while creating directory"), 0);
    EXPECT_TRUE(set.IsSaveDataAble());

    std::filesystem::remove(folder.Path("Mill/data"));
    std::filesystem::create_directories(folder.Path("Mill/data/Data_00004.bin"));
    EXPECT_THROW(set.SaveData(), std::exception);
    EXPECT_TRUE(set.IsSaveDataAble());
    std::filesystem::remove(folder.Path("Mill/data/Data_00004.bin"));
    Save();
    EXPECT_FALSE(set.IsSaveDataAble());
    LoadTrend();
    const auto savedAt = [this](int cell) {
        return set.GetCells()[cell]->m_trend.GetRecords()->Items().back().head.time;
    };
    EXPECT_EQ(savedAt(0), savedAt(1)) << "one measurement has one time";
    EXPECT_THROW(set.SaveData(), std::runtime_error);
}

TEST_F(Measuring, TakesValuesThatAreTypedIn) {
    Load({Manual(DataType::Stat), Manual(DataType::Speed)});
    Press({KEY_5, key::F3, key::F1});
    EXPECT_FALSE(set.StartMeas(nullptr));
    EXPECT_FALSE(Engine::getInstance());
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(set.GetCells()[0]->m_live.m_status, engine::Meas::Done);
    EXPECT_EQ(set.GetCells()[1]->m_live.m_status, engine::Meas::Nothing) << "it was skipped";
    Save();
    EXPECT_EQ(project.GetItem(3)->data.datacell.preview.values[0], Value(set.GetCells()[0]));

    Press({KEY_DOT, key::F3});
    EXPECT_EQ(Agree([this] { set.StartMeas(nullptr); }, key::F1), "invalid value\n");
    EXPECT_EQ(set.GetCells()[0]->m_live.m_status, engine::Meas::Nothing);
}

/// The thermometer is aimed while its box is open.
TEST_F(Measuring, TakesTheTemperatureThatItsBoxShows) {
    Load({Definition(DataType::IrTemperature)});
    graphic::canvas::onFlip = [](graphic::Surface*) { device::SetTemp(0, 14658); };  // 20.01 °C
    events::eventsBuf.push_back({events::SOURCE_TIMER_MAIN});
    Press({key::F3});
    EXPECT_EQ(Agree([this] { EXPECT_FALSE(set.StartMeas(nullptr)); }), "");
    graphic::canvas::onFlip = nullptr;
    EXPECT_NEAR(Value(set.GetCells()[0]), 20.01, 0.01);
    EXPECT_TRUE(set.HasMeasured());

    Press({key::F1});
    EXPECT_FALSE(set.StartMeas(nullptr));
    EXPECT_FALSE(Engine::getInstance());
    EXPECT_FALSE(set.HasMeasured()) << "a route would go on";
    EXPECT_TRUE(set.IsSaveDataAble());
}

TEST_F(Measuring, LeavesOutWhatCannotBeMeasured) {
    DataCellTypeParam wrong = DataCellTypeParam::def;
    wrong.stat.stat_highpass = 2000;  // above the low-pass
    Load({wrong, Manual(DataType::SoundLevel)});
    EXPECT_EQ(Agree([this] { EXPECT_FALSE(set.StartMeas(nullptr)); }), "Nothing to meas\n");

    StartBoard();
    ASSERT_TRUE(set.Add(DataCellTypeParam::def, {}));
    Measure();
    EXPECT_EQ(set.GetSelCell()->m_live.m_status, engine::Meas::Done);
    EXPECT_FALSE(set.IsAllDone());

    gui::Window window;
    window.CreateCanvas(0, 0, 234, 300, false);
    EXPECT_NE(Agree([&] { EXPECT_FALSE(set.StartMeas(&window)); }, key::F1), "") << "who is asked can cancel";
}

TEST_F(Measuring, HasRoomForWordsOfTwoBytesALetter) {
    Load({Definition(DataType::Time)});
    set.SetRegion({0, 0, 399, 299});
    wrapper::speeddetection::variableSpeedType = kovra::variableSpeed_Entered;
    wrapper::speeddetection::variableSpeedVal.value = 25;
    text::SpeedDetection.Speed = "Частота вращения ротора этой машины";
    graphic::Picture picture;
    picture.Create(400, 300);
    const std::vector<std::string> texts = GetTexts(picture.GetSurface(), [&] {
        graphic::Painter painter(picture.GetSurface());
        set.Draw(painter);
    });
    text::SpeedDetection.SetDefaults();
    EXPECT_EQ(texts.back(), "1/1 Частота вращения ротора этой машины: 25 Hz");
}

TEST_F(Measuring, LeavesTheArrowKeysWhatTheyDo) {
    using wrapper::Set;
    graphic::Picture picture;
    picture.Create(234, 300);
    const auto texts = [&] {
        return GetTexts(picture.GetSurface(), [&] {
            graphic::Painter painter(picture.GetSurface());
            set.Draw(painter);
        });
    };
    const auto header = [&] { return texts().back(); };
    const auto start = [this] { ASSERT_TRUE(set.StartMeas(nullptr)) << Shown(); };

    const DataCellTypeParam signal = Definition(DataType::Time);
    Load({signal});
    StartBoard();
    start();
    EXPECT_EQ(header(), "1/1 ");
    Finish();
    EXPECT_EQ(header(), "1/1 cursor");
    set.Right(0);  // from the first value no way leads to the left
    const std::vector<std::string> right = texts();
    set.Left(0);
    EXPECT_NE(texts(), right) << "nobody has to choose it first";
    Save();
    {
        wrapper::DataLoader loader(set);
        EXPECT_EQ(header(), "1/1 ");
        EXPECT_FALSE(set.IsTrendMode()) << "in a route Down would lead to the next place";
        EXPECT_TRUE(loader.Start() && Await([&] { return !loader.m_exec; }));
        EXPECT_EQ(header(), "1/1 cursor");
    }
    set.SetActual();
    Set unmeasured;
    ASSERT_TRUE(unmeasured.Load(&project, id));
    wrapper::DataLoader{unmeasured};
    EXPECT_TRUE(unmeasured.IsTrendMode()) << "who has measured nothing looks through the results";

    for (const std::string mode : {"cursor", "zoom", "move"}) {
        EXPECT_EQ(header(), "1/1 " + mode);
        for (const auto& [there, back] : {std::pair(&Set::Left, &Set::Right), {&Set::Down, &Set::Up}}) {
            (set.*back)(0);  // away from the end
            const std::vector<std::string> before = texts();
            (set.*there)(0);
            EXPECT_EQ(texts() != before, mode != "cursor" || there == &Set::Left) << mode;
            (set.*back)(0);
            EXPECT_EQ(texts(), before) << mode;
        }
        set.Tab();
    }

    // With several measurements there is something to do before the first result.
    ASSERT_TRUE(set.Add(signal, {}));
    for (const auto& [key, before, after] : {std::tuple(&Set::Left, "2/2 select", "2/2 cursor"),
                                             {&Set::Down, "2/2 select", "2/2 cursor"},
                                             {&Set::Up, "1/2 select", "1/2 select"}}) {
        start();
        (set.*key)(0);
        EXPECT_EQ(header(), before);
        Finish();
        EXPECT_EQ(header(), after);
    }
    set.Down(0);
    set.Tab();
    const std::string order = Cells();
    set.Up(0);
    EXPECT_NE(Cells(), order) << "position";
    set.Down(0);
    EXPECT_EQ(Cells(), order);
    set.Tab();
    for (const bool isTrend : {false, true}) {
        LoadTrend();
        if (isTrend) set.SetTrendMode();
        EXPECT_EQ(header(), isTrend ? "2/2 trend" : "2/2 select") << "only the first one has a stored result";
        set.SetActual();
        EXPECT_EQ(header(), "2/2 cursor");
    }
}

TEST_F(Measuring, RecordsIntoAFolderOfItsOwn) {
    DataCellTypeParam record = Definition(DataType::Record);
    record.record.recordSettings.length = 1.f / 60;
    Load({record});
    StartBoard();
    Measure();
    EXPECT_TRUE(std::filesystem::exists(set.GetSelCell()->m_live.m_recordPath + "/header")) << folder.List();
    EXPECT_EQ(project.GetDatacellFlag(id), kovra::MeasuredState::ALL);
    EXPECT_FALSE(project.IsModified()) << "the power may fail now";

    // A run that records nothing, or only finds the speed, doesn't bring a deleted recording back.
    for (const auto speed : {kovra::variableSpeed_None, kovra::variableSpeed_Detected}) {
        wrapper::speeddetection::variableSpeedType = speed;
        EXPECT_TRUE(set.ClearData());
        set.StartMeas(nullptr);
        ASSERT_TRUE(Engine::getInstance()) << Shown();
        set.StopMeas();
        Press({key::F1});
        Finish();
        EXPECT_EQ(project.GetDatacellFlag(id), 0) << speed;
    }
    wrapper::speeddetection::variableSpeedType = kovra::variableSpeed_None;

    ASSERT_TRUE(set.Add(record, {}));
    folder.Write("Mill/records/Records_00004", "no folder");
    const std::string before = folder.List();
    EXPECT_EQ(Agree([this] { EXPECT_FALSE(set.StartMeas(nullptr)); }),
              "Error while creating record directory; Writing error\n");
    EXPECT_FALSE(project.IsStructureModified()) << "the recording would belong to nothing";
    EXPECT_FALSE(Engine::getInstance());
    EXPECT_EQ(folder.List(), before);
}

TEST_F(Measuring, ShowsResultsWhileItGoesOn) {
    Load({DataCellTypeParam::def, DataCellTypeParam::def, DataCellTypeParam::def});
    set.MaxMin();
    ASSERT_TRUE(set.Delete() && set.Delete());
    instrument::GetTrig()->mode = kovra::TrigModeEnum::Retrig;
    StartBoard();
    ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
    EXPECT_TRUE(Await([this] {
        set.RefreshMeas(nullptr);
        return set.GetSelCell()->m_shown.m_status == engine::Meas::Done;
    })) << "fewer cells are left than had been on the screen";
    EXPECT_TRUE(Engine::getInstance());
    set.StopMeas();
    Finish();
}

TEST_F(Measuring, KeepsTheSensorsWithThePlace) {
    Load({DataCellTypeParam::def});
    StartBoard();
    instrument::GetAc(0)->sensitivity = 95;  // even a small correction is kept
    Measure();
    EXPECT_EQ(project.GetItem(id)->data.measplace->ac[0].sensitivity, 95);

    EXPECT_FALSE(set.loadSensors()) << "the settings don't ask for it";
    instrument::GlobalSettings settings = instrument::GetGlobal();
    settings.checkOffRouteSensors = true;
    instrument::SetGlobal(settings, false);
    instrument::GetAc(0)->sensitivity = 100;
    Agree([this] { EXPECT_TRUE(set.loadSensors()); });
    EXPECT_EQ(instrument::GetAc(0)->sensitivity, 95);
}

/// Only the first sensor needs a high-pass, since it has to be integrated.
TEST_F(Measuring, BeginsEachRunWithTheDefinition) {
    DataCellTypeParam shift = DataCellTypeParam::def;
    shift.stat.stat_unit = kovra::Unit::micron;
    shift.stat.stat_highpass = 0;
    Load({shift});
    StartBoard();
    for (const auto& [unit, highpass] : {std::pair(kovra::Unit::g, 1.f), {kovra::Unit::micron, 0.f}}) {
        instrument::GetAc(0)->unit = unit;
        Measure();
        EXPECT_EQ(set.GetSelCell()->m_live.m_param.stat.stat_highpass, highpass);
    }
}

/// A fan at 300 1/min is measured without an error, but its velocity begins at 10 Hz. One of the sensors
/// can't give an acceleration.
TEST_F(Measuring, DiagnosesASlowFan) {
    Load({Definition(DataType::Vesko)});
    sim.Play(std::make_unique<device::Formula>(
        [](double time) {
            const double value = std::sin(2 * M_PI * 50 * time);
            return std::array{value, value, value, value};
        },
        [](double time) { return 5 * time; }));
    StartBoard();
    graphic::Picture picture;
    picture.Create(234, 300);
    const auto expect = [&](const std::string& acceleration) {
        std::string shown;
        for (const std::string& text : GetTexts(picture.GetSurface(), [&] {
                 graphic::Painter painter(picture.GetSurface());
                 set.Draw(painter);
             }))
            shown += text + "|";
        EXPECT_NE(shown.find("|" + acceleration + "|g RMS|"), shown.npos) << shown;
        EXPECT_NE(shown.find(text::MeasError.LowSpeed), shown.npos) << shown;
        EXPECT_EQ(shown.find(text::Vesko.ConditionOk), shown.npos) << shown;
    };
    for (const auto& [sensor, acceleration] :
         {std::pair(kovra::Unit::g, "0.00"), {kovra::Unit::mm_in_sec, "-"}}) {
        instrument::GetAc(0)->unit = sensor;
        Measure();
        expect(acceleration);
        Save();
        EXPECT_EQ(project.GetDatacellFlag(id), kovra::MeasuredState::ALL) << "no problem";
        LoadTrend();
        expect(acceleration);
        set.SetActual();
    }
    const std::string file = folder.Read("Mill/data/Data_00003.bin");
    double acceleration, limit;
    std::memcpy(&acceleration, &file[file.size() - 79], sizeof acceleration);
    std::memcpy(&limit, &file[file.size() - 79 + 30], sizeof limit);
    EXPECT_EQ(acceleration, 0);
    EXPECT_EQ(limit, 0.15);
}

/// In a route the pulses of the place count, also of a copied place that the PC software doesn't know. In the
/// analyser they count only if the place comes from the PC software, and not below 1.
TEST_F(Measuring, CountsThePulsesOfItsPlace) {
    using instrument::Modules;
    Load({Definition(DataType::Speed)});
    StartBoard();
    kovra::kovra_item& place = *project.GetItem(id);
    const struct {
        Modules module;
        bool isFromPqs;
        double pulses;
        double speed;  // 1/min
    } cases[] = {
        {Modules::Route, true, 2, 750},      {Modules::Route, true, 0.5, 3000},
        {Modules::Route, false, 2, 750},     {Modules::Route, false, 0.5, 3000},
        {Modules::Route, false, 1, 1500},    {Modules::Route, false, 0, 1500},
        {Modules::Analyzer, true, 2, 750},   {Modules::Analyzer, true, 0.5, 1500},
        {Modules::Analyzer, false, 2, 1500},
    };
    for (const auto& [module, isFromPqs, pulses, speed] : cases) {
        SCOPED_TRACE(testing::Message() << int(module) << ' ' << isFromPqs << ' ' << pulses);
        instrument::SetModul(module);
        place.originId1 = isFromPqs;
        place.data.measplace->tacho.pulsesPerRotation = pulses;
        Measure();
        EXPECT_NEAR(Value(set.GetCells()[0]), speed, speed / 100);
    }

    // The sensors are not compared, but in a route the user is told of the pulses.
    instrument::GlobalSettings settings = instrument::GetGlobal();
    settings.checkRouteSensors = settings.checkOffRouteSensors = false;
    instrument::SetGlobal(settings, false);
    place.data.measplace->tacho.pulsesPerRotation = 3;
    for (const Modules module : {Modules::Analyzer, Modules::Route}) {
        instrument::SetModul(module);
        Press({key::F3});
        EXPECT_FALSE(set.loadSensors());
        EXPECT_EQ(events::eventsBuf.empty(), module == Modules::Route);
        events::eventsBuf.clear();
    }
}

TEST_F(Measuring, RecordsTheSpeedThatItShows) {
    DataCellTypeParam record = Definition(DataType::Record);
    record.record.signalSettings.tachoUsed = 1;
    record.record.recordSettings.length = 1.f / 60;
    Load({Definition(DataType::Speed), record});
    PlaySine(true);
    instrument::GetTrig()->amplLevel = 0.5;
    StartBoard();
    instrument::SetModul(instrument::Modules::Route);
    const struct {
        double ofInstrument, ofPlace;  // pulses per rotation
        bool isFromLevel;              // a signal's level tells the speed, with one pulse per rotation
        double speed;                  // 1/min
    } cases[] = {{1, 2, false, 750}, {2, 1, false, 750}, {2, 1, true, 1500}, {1, 2, true, 1500}};
    for (const auto& [ofInstrument, ofPlace, isFromLevel, speed] : cases) {
        SCOPED_TRACE(testing::Message() << ofInstrument << ' ' << ofPlace << ' ' << isFromLevel);
        instrument::GetTacho()->pulsesPerRotation = ofInstrument;
        project.GetItem(id)->data.measplace->tacho.pulsesPerRotation = ofPlace;
        instrument::GetTrig()->useAmplTacho = isFromLevel;
        Measure();
        EXPECT_NEAR(Value(set.GetCells()[0]), speed, speed / 100);

        const std::filesystem::path path = set.GetCells()[1]->m_live.m_recordPath;
        kovra::ProjectRecorder recording;
        ASSERT_EQ(recording.Open(path.parent_path(), path.filename()), kovra::Ret_OK);
        wrapper::RecorderPreviewData preview(recording.GetHeader().param, path / kovra::REC_DATA,
                                             recording.GetDataFrameCnt());
        ASSERT_TRUE(preview.Start());
        preview.WaitForFinishNoStop();
        ASSERT_FALSE(preview.m_tacho[0].m_min.empty());
        EXPECT_NEAR(60 * preview.m_tacho[0].m_min.back(), speed, speed / 100);
    }
    Save();
    LoadTrend();
    EXPECT_TRUE(set.IsTrendMode()) << "a recording has no trend, so there is nothing to select any more";
}

TEST_F(Measuring, TellsThatTheBoardIsGone) {
    Load({DataCellTypeParam::def});
    StartBoard();
    instrument::SetSettlingProlongation(60);
    ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
    ASSERT_TRUE(Await([] { return !Engine::waiting; }));
    sim.Plug(false);
    ASSERT_TRUE(Await([] { return !Engine::getInstance()->m_exec; }));
    set.StopMeas();  // before the user could know
    EXPECT_EQ(Agree([this] { Finish(); }),
              "Measurement error; The measurement board has stopped sending. Please start again.\n");
    EXPECT_FALSE(set.IsAllDone());

    sim.Plug(true);
    ASSERT_TRUE(Await(device::isInitialized));
    ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
    set.StopMeas();
    EXPECT_EQ(Agree([this] { Finish(); }), "") << "the user knows that he has stopped it";
}

TEST_F(Measuring, TellsWhatToDoAboutASensor) {
    Load({DataCellTypeParam::def});
    StartBoard();
    const device::SimBoard::Settings good = sim.Get();
    device::SimBoard::Settings open = good, strong = good;
    open.openIcp[0] = true;
    strong.machine.unbalance = {500, 500};
    const std::pair<device::SimBoard::Settings, std::string> cases[] = {
        {open, "ICP Error 1; Check the sensor and its cable, then measure again.\n"},
        {strong, "Overload 1; The signal is too strong. Use a less sensitive sensor, then measure again.\n"},
        {good, ""},
    };
    for (const auto& [settings, message] : cases) {
        sim.Set(settings);
        ASSERT_TRUE(set.StartMeas(nullptr)) << Shown();
        EXPECT_EQ(Agree([this] { Finish(); }), message);
        EXPECT_TRUE(set.IsSaveDataAble()) << "the result stays";
    }
}

/// Where there is no tacho, the cells judge by the speed that the place has.
TEST_F(Measuring, TellsTheSpeedOfTheMachine) {
    Load({DataCellTypeParam::def});
    project.GetItem(id)->data.measplace->defaultSpeed = 50;
    for (const auto& [variable, speed] :
         {std::pair{kovra::variableSpeed_None, 50}, {kovra::variableSpeed_Entered, 0}}) {
        wrapper::speeddetection::variableSpeedType = variable;
        wrapper::Set again;
        ASSERT_TRUE(again.Load(&project, id));
        EXPECT_EQ(again.GetCells()[0]->m_runningSpeed, speed);
    }
}

TEST_F(Measuring, ListensToTheUserWhileResultsAreLoaded) {
    const DataCellTypeParam spectrum = Definition(DataType::Spec);
    Load({DataCellTypeParam::def, spectrum, spectrum});
    StartBoard();
    Measure();
    Save();
    for (const int cell : {4, 5}) {
        const std::string name = "Mill/data/Data_0000" + std::to_string(cell) + ".bin";
        const std::string result = folder.Read(name);
        std::string results;
        for (int i = 0; i < 1000; ++i)
            results += result;
        folder.Write(name, results);
    }
    // The first file is a pipe: the loader cannot open it before the other end is open.
    const std::string pipe = folder.Path("Mill/data/Data_00003.bin");
    std::filesystem::remove(pipe);
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);

    graphic::Picture picture;
    picture.Create(234, 300);
    graphic::Painter painter(picture.GetSurface());
    wrapper::DataLoader loader(set);
    set.SetTrendMode();
    set.Draw(painter);
    EXPECT_TRUE(graphic::Filter(picture.GetSurface()).IsSingleColor({117, 0, 117, 10})) << "no data";
    const auto press = [&] {
        set.Left(0);
        set.Draw(painter);
    };
    ASSERT_TRUE(loader.Start());
    const auto user = std::async(std::launch::async, [&] {
        Await([&] {
            const auto lock = set.Lock();
            return set.GetCells()[0]->m_state != graph::Cell::Waiting;
        });
        press();
    });
    EXPECT_EQ(user.wait_for(std::chrono::seconds(10)), std::future_status::ready)
        << "a key waits for the disk";
    std::ofstream(pipe).close();

    double longest = 0;
    while (loader.m_exec) {
        longest = std::max(longest, Seconds(press));
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_LT(longest, 0.5) << "s that a key takes";
    for (const int cell : {1, 2})
        EXPECT_EQ(set.GetCells()[cell]->m_trend.GetRecords()->Items().size(), 1000);
}

}  // namespace
