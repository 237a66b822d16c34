#include "engine/engine.h"

#include <cmath>
#include <gtest/gtest.h>

#include "device/link.h"
#include "engine/buffertime.h"
#include "engine/bufferwideband.h"
#include "engine/continual.h"
#include "engine/filter.h"
#include "engine/meas.h"
#include "engine/recorder.h"
#include "kovra/project/interface.h"
#include "kovra/project/trend.h"
#include "mathm/iircoefreader.h"
#include "shipped.h"

namespace {

using namespace engine;
using kovra::DetectTypes;
using kovra::TrigEnum;
using kovra::TrigModeEnum;

/// Runs of the engine with the simulated board, which measures 100 mV RMS at 100 Hz, and a shaft at 10 Hz.
class EngineTest : public Link {
protected:
    EngineTest() {
        mathm::SetIirCoefPaths(Shipped("iir/lp.txt"), Shipped("iir/hp.txt"), Shipped("iir/ihp.txt"),
                               Shipped("iir/iihp.txt"));
        setup.acs.resize(4);
        setup.stream.chon = {true, true};
        setup.trig.mode = TrigModeEnum::Single;
        sim.Play(std::make_unique<device::Formula>(
            [](double time) {
                const double value = 100 * std::sqrt(2) * std::sin(2 * M_PI * 100 * time);
                return std::array{value, value / 2, 0., 0.};
            },
            [](double time) { return 10 * time; }));
        EXPECT_TRUE(device::Start() && Await(device::isInitialized));
    }
    ~EngineTest() override {
        if (Engine::getInstance()) Engine::destroyInstance();
    }

    bool Begin() {
        engine = Engine::createInstance();
        return engine && engine->BeginInitialization(setup);
    }

    /// An RMS value of blocks of half a second.
    bool JoinRms(Meas& result, int channel = 0, int avgs = 1) {
        const PinSignal* signal;
        const PinTrig* trig;
        BufferWideband* buffer;
        return engine->JoinStartPointSignal(channel, signal) && engine->JoinStartPointTrig(trig) &&
               engine->JoinWidebandBuffer(channel, 16384, avgs, kovra::StatAveragingTypes::Linear, 1, signal,
                                          trig, buffer) &&
               engine->JoinWidebandEndpoint(buffer, DetectTypes::Rms, &result);
    }

    bool Start() { return engine->EndInitialization() && engine->Start(); }

    Engine::Status Status() {
        const auto lock = engine->LockEndpoints();
        return engine->m_status;
    }

    /// 1 for a new result, 0 for none since the last call.
    int Take(Meas& result) {
        const auto lock = engine->LockEndpoints();
        return std::exchange(result.m_newData, false);
    }

    bool Ends() {
        return Await([this] { return !engine->m_exec; });
    }

    static float Value(const Meas& result) { return result.m_sampleSignals.at(0).signal.Element(0); }

    engine::Setup setup;
    Engine* engine = nullptr;
    Meas rms{kovra::DataCellTypeParam::def};
};

TEST_F(EngineTest, MeasuresOnceAndEnds) {
    setup.prolongation = 1;
    Meas other{kovra::DataCellTypeParam::def};
    ASSERT_TRUE(Begin());
    EXPECT_FALSE(Engine::createInstance()) << "there is one";
    EXPECT_EQ(Engine::getInstance(), engine);
    ASSERT_TRUE(JoinRms(rms) && JoinRms(other, 1));
    EXPECT_TRUE(Engine::waiting);
    EXPECT_TRUE(engine->m_status.settling);
    ASSERT_TRUE(Start());
    ASSERT_TRUE(Await([&] { return Status().settleSeconds == 2; }));
    EXPECT_FALSE(Engine::waiting);
    EXPECT_TRUE(device::isCaptured());

    ASSERT_TRUE(Ends());
    EXPECT_FALSE(Status().settling);
    EXPECT_NEAR(Value(rms), 100, 0.1);
    EXPECT_NEAR(Value(other), 50, 0.1);
    EXPECT_EQ(rms.m_status, Meas::Done);
    EXPECT_TRUE(rms.m_newData);
    EXPECT_NEAR(rms.GetHead().speed, 10, 0.01);
    Engine::destroyInstance();
    EXPECT_FALSE(device::isCaptured());
    EXPECT_TRUE(device::isInitialized());
    Engine::destroyInstance();  // does nothing
}

TEST_F(EngineTest, TakesAnotherSpeedUntilTheTachoGivesOne) {
    sim.Play(
        std::make_unique<device::Formula>([](double) { return std::array<double, 4>{}; },
                                          [](double time) { return 10 * std::clamp(time - 3, 0., 5.); }));
    setup.trig.mode = TrigModeEnum::Retrig;
    ASSERT_TRUE(Begin());
    engine->m_defaultSpeed = 25;
    ASSERT_TRUE(JoinRms(rms) && Start());
    for (const double speed : {25, 10, 0}) {  // at 0 the machine has stopped
        EXPECT_TRUE(Await([&] {
            const auto lock = engine->LockEndpoints();
            return rms.m_status == Meas::Done && std::abs(rms.GetHead().speed - speed) < 0.1;
        })) << speed;
    }
}

/// An overload marks a result as long as the result's high-pass filter remembers it. In a result without such
/// a filter only the DC blocker (`highPassOff`) does. While a sensor's supply settles an overload means
/// nothing.
TEST_F(EngineTest, MarksWhatTheFiltersRemember) {
    const struct {
        bool highPassOff, icp;
        unsigned settling;
        double knock;  // s since the beginning
        bool isBad, isFilteredBad;
    } cases[] = {
        {false, false, 3, 2.6, true, true},  {false, false, 3, 1.1, false, true},
        {true, false, 7, 3.9, true, true},   {true, false, 7, 1.9, true, false},
        {false, true, 8, 4.6, false, false},
    };
    for (const auto& c : cases) {
        setup.stream.highPassOff = c.highPassOff;
        setup.stream.icp[0] = c.icp;
        sim.Set({.openIcp = {c.icp}});  // the sensor's supply has just been switched on
        sim.Play(std::make_unique<device::Formula>([knock = c.knock](double time) {
            const double value = time > knock && time < knock + 0.01 ? 14000 : 1;
            return std::array{value, 0., 0., 0.};
        }));
        Meas filtered{kovra::DataCellTypeParam::def};
        ASSERT_TRUE(Begin() && JoinRms(rms));
        const PinSignal* signal;
        const PinTrig* trig;
        const PinTrig* noTacho;
        BufferWideband* buffer;
        ASSERT_TRUE(engine->JoinStartPointSignal(0, signal) && engine->JoinStartPointTrig(trig) &&
                    engine->JoinHp(32768, 1, signal, signal) &&
                    engine->JoinDecimation(32768, 256, signal, trig, nullptr, signal, trig, noTacho) &&
                    engine->JoinWidebandBuffer(0, 128, 1, kovra::StatAveragingTypes::Linear, 1, signal, trig,
                                               buffer) &&
                    engine->JoinWidebandEndpoint(buffer, DetectTypes::Rms, &filtered));
        ASSERT_TRUE(Start());
        ASSERT_TRUE(Await([&] { return Status().settleSeconds == c.settling; }));
        ASSERT_TRUE(Ends());
        EXPECT_EQ(kovra::DataHead::IsOverload(rms.GetHead().status), c.isBad) << c.knock;
        EXPECT_EQ(kovra::DataHead::IsOverload(filtered.GetHead().status), c.isFilteredBad) << c.knock;
        Engine::destroyInstance();
    }
}

TEST_F(EngineTest, EndsOnceSettledWithoutBuffers) {
    ASSERT_TRUE(Begin() && Start() && Ends());
    EXPECT_FALSE(Status().settling);
}

TEST_F(EngineTest, PlaysAGenerator) {
    setup.inputPath = folder.Path("signal");
    setup.stream.unpaced = true;
    ASSERT_TRUE(Begin() && JoinRms(rms) && Start() && Ends());
    EXPECT_EQ(rms.m_status, Meas::Nothing) << "there is no such file";
    Engine::destroyInstance();

    folder.Write("signal", "10 100");
    ASSERT_TRUE(Begin() && JoinRms(rms) && Start() && Ends());
    EXPECT_EQ(rms.m_status, Meas::Nothing) << "a number is missing";
    Engine::destroyInstance();

    folder.Write("signal", "10 70 0");
    ASSERT_TRUE(Begin() && JoinRms(rms) && Start() && Ends());
    EXPECT_NEAR(Value(rms), 70, 0.1);
    EXPECT_NEAR(rms.GetHead().speed, 10, 0.01);
}

TEST_F(EngineTest, SurvivesABoardThatVanishes) {
    setup.trig.mode = TrigModeEnum::Retrig;
    ASSERT_TRUE(Begin() && JoinRms(rms) && Start());
    ASSERT_TRUE(Await([this] { return Take(rms) > 0; }));
    sim.Plug(false);
    ASSERT_TRUE(Ends());
    EXPECT_NEAR(Value(rms), 100, 0.1) << "the last result stays";
    Engine::destroyInstance();
    EXPECT_FALSE(device::isCaptured());
    sim.Plug(true);
    ASSERT_TRUE(Await(device::isInitialized));

    auto settings = sim.Get();
    settings.losesFrames = true;
    sim.Set(settings);
    ASSERT_TRUE(Begin() && JoinRms(rms) && Start());
    EXPECT_TRUE(Ends()) << "a gap in the stream";
}

TEST_F(EngineTest, TellsWhatAnExceptionSaid) {
    setup.linFiles[0] = folder.Path("missing.lin");
    ASSERT_TRUE(Begin() && JoinRms(rms) && Start() && Ends());
    { const auto lock = engine->LockEndpoints(); }  // the exception has not left it locked
    try {
        Engine::destroyInstance();
        FAIL() << "no exception";
    } catch (const std::runtime_error& error) {
        EXPECT_STREQ(error.what(), "Error while initializing filter");
    }
    EXPECT_FALSE(Engine::getInstance());
    EXPECT_FALSE(device::isCaptured());
}

TEST_F(EngineTest, WaitsForTriggers) {
    setup.trig.source = TrigEnum::Manual;
    setup.trig.mode = TrigModeEnum::Retrig;
    ASSERT_TRUE(Begin() && JoinRms(rms) && Start());
    ASSERT_TRUE(Await([this] { return Status().waitTrig; }));
    EXPECT_TRUE(Status().manualTrigSource);
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(Take(rms));
        engine->ManualTrig();
        ASSERT_TRUE(Await([this] { return Take(rms) > 0; }));
        EXPECT_FALSE(Status().waitTrig);
        ASSERT_TRUE(Await([this] { return Status().waitTrig; }));
    }
    engine->Stop();
    EXPECT_TRUE(Ends());
}

TEST_F(EngineTest, MeasuresARunUpAgainWhenItsModeSaysSo) {
    using kovra::RunupModeEnum;
    setup.runup = true;
    setup.trig.speedChange = 5;
    sim.Play(std::make_unique<device::Formula>(
        [](double) {
            return std::array{100., 0., 0., 0.};
        },
        [](double time) { return 20 * time + time * time; }));
    const struct {
        RunupModeEnum mode;
        float timeChange;
        double least, most;  // s between results
    } cases[] = {
        {RunupModeEnum::Asap, 0, 0.5, 0.76},         {RunupModeEnum::AsapAll, 0, 0.5, 0.76},
        {RunupModeEnum::Time, 2, 2, 2.26},           {RunupModeEnum::Speed, 0, 2.25, 2.76},
        {RunupModeEnum::TimeOrSpeed, 1.5, 1.5, 1.6},
    };
    for (const auto& [mode, timeChange, least, most] : cases) {
        SCOPED_TRACE(static_cast<int>(mode));
        setup.trig.runupMode = mode;
        setup.trig.timeChange = timeChange;
        ASSERT_TRUE(Begin() && JoinRms(rms) && Start());
        std::vector<kovra::_FILETIME> times;
        ASSERT_TRUE(Await([&] {
            const auto lock = engine->LockEndpoints();
            if (std::exchange(rms.m_newData, false)) times.push_back(rms.GetHead().time);
            return times.size() == 4;
        }));
        for (int i = 1; i < 4; ++i) {
            const double span = (times[i].Ticks() - times[i - 1].Ticks()) / 1e7;
            EXPECT_GE(span, least - 0.001);
            EXPECT_LE(span, most);
        }
        Engine::destroyInstance();
    }

    setup.trig.runupMode = RunupModeEnum::Manual;
    ASSERT_TRUE(Begin() && JoinRms(rms) && Start());
    ASSERT_TRUE(Await([this] { return Take(rms) && Status().manualRunup; }));
    ASSERT_TRUE(Await([this] { return Status().waitRetrig; }));
    EXPECT_FALSE(Take(rms));
    engine->ManualTrig();
    EXPECT_TRUE(Await([this] { return Take(rms) > 0; }));
}

TEST_F(EngineTest, DropsItsBacklog) {
    setup.trig.mode = TrigModeEnum::Retrig;
    ASSERT_TRUE(Begin() && JoinRms(rms) && Start());
    ASSERT_TRUE(Await([this] { return Take(rms) > 0; }));
    {
        const auto lock = engine->LockEndpoints();
        std::this_thread::sleep_for(std::chrono::milliseconds(300));  // 3 s of the board
    }
    ASSERT_TRUE(Await([this] { return Status().settling; })) << "it begins anew";
    ASSERT_TRUE(Await([this] { return Take(rms) > 0; }));
    EXPECT_EQ(Status().lagSeconds, 0);
}

TEST_F(EngineTest, SavesARunUp) {
    setup.runup = true;
    setup.trig.runupMode = kovra::RunupModeEnum::Asap;
    kovra::kovra_item item;
    Continual continual;
    ASSERT_TRUE(continual.start(&rms, folder.Path("results.bin"), &item));
    ASSERT_TRUE(Begin() && JoinRms(rms, 0, 3) && engine->JoinContinual(&continual));
    EXPECT_EQ(engine->m_status.continualState, Engine::Status::SAVING);
    ASSERT_TRUE(Start());
    ASSERT_TRUE(Await([this] { return Status().continualCount >= 3; })) << Status().continualState;
    EXPECT_LT(Status().continualAvail, Continual::spaceMax);
    engine->Stop();
    ASSERT_TRUE(Ends());
    EXPECT_TRUE(continual.stop());

    kovra::StreamFileBuffered file;
    kovra::Trend trend;
    ASSERT_TRUE(file.OpenForReading(folder.Path("results.bin").c_str()));
    ASSERT_TRUE(trend.ReadTrend(file, rms.m_param, {}, rms.m_head.id));
    EXPECT_EQ(trend.Items().size(), Status().continualCount);
    for (const kovra::TrendItem& item : trend.Items()) {
        kovra::DataHead head;
        ASSERT_TRUE(item.ReadHead(file, head));
        EXPECT_EQ(head.avg, 3) << "all averages of a series";
    }
}

TEST_F(EngineTest, SavesWhatARunUpHasBegun) {
    setup.runup = true;
    setup.trig.runupMode = kovra::RunupModeEnum::Asap;
    kovra::kovra_item item;
    Continual continual;
    ASSERT_TRUE(continual.start(&rms, folder.Path("results.bin"), &item));
    ASSERT_TRUE(Begin() && JoinRms(rms, 0, 1000) && engine->JoinContinual(&continual) && Start());
    ASSERT_TRUE(Await([this] {
        const auto lock = engine->LockEndpoints();
        return rms.m_head.avg >= 3;
    }));
    EXPECT_EQ(Status().continualCount, 0);
    engine->Stop();
    ASSERT_TRUE(Ends());
    EXPECT_EQ(Status().continualCount, 1);
    EXPECT_TRUE(continual.stop());
}

TEST_F(EngineTest, FillsTheFileOfARunUp) {
    setup.runup = true;
    kovra::kovra_item item;
    Continual continual;
    Meas other{kovra::DataCellTypeParam::def};
    ASSERT_TRUE(continual.start(&rms, folder.Path("other.bin"), &item));
    ASSERT_TRUE(Begin() && JoinRms(rms) && JoinRms(other, 1, 1000) && engine->JoinContinual(&continual) &&
                Start());
    ASSERT_TRUE(Await([this] { return Status().continualCount == 1; }));
    EXPECT_TRUE(engine->fullfill(25)) << "another cell has no result yet";
    Engine::destroyInstance();

    setup.trig.runupMode = kovra::RunupModeEnum::Manual;
    setup.trig.source = TrigEnum::Manual;
    ASSERT_TRUE(continual.start(&rms, folder.Path("results.bin"), &item));
    ASSERT_TRUE(Begin() && JoinRms(rms) && engine->JoinContinual(&continual) && Start());
    ASSERT_TRUE(Await([this] { return Status().waitTrig; }));
    EXPECT_TRUE(engine->fullfill(25)) << "there is no result";
    EXPECT_EQ(Status().continualState, Engine::Status::SAVING);

    engine->ManualTrig();
    ASSERT_TRUE(Await([this] { return Status().continualCount == 1; }));
    testing::internal::CaptureStdout();
    EXPECT_FALSE(engine->fullfill(25));
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "fullfill cnt = 10\nfullfill cnt = 20\n");
    ASSERT_TRUE(Ends());
    EXPECT_EQ(Status().continualState, Engine::Status::TOO_MANY);
    EXPECT_TRUE(continual.stop());
    EXPECT_FALSE(rms.m_newData) << "nobody is asked to save it";

    kovra::StreamFileBuffered file;
    kovra::Trend trend;
    ASSERT_TRUE(file.OpenForReading(folder.Path("results.bin").c_str()));
    ASSERT_TRUE(trend.ReadTrend(file, rms.m_param, {}, rms.m_head.id));
    ASSERT_EQ(trend.Items().size(), 25);
    for (int i = 0; i < 25; ++i) {
        const kovra::TrendItem& result = trend.Items()[i];
        EXPECT_EQ(result.head.time - trend.Items()[0].head.time, i * kovra::INTERVAL_SEC);
        EXPECT_EQ(result.values[0], Value(rms));
    }
}

TEST_F(EngineTest, Records) {
    kovra::RecordParam param;
    param.signalSettings.fs = 16384;
    param.signalSettings.dcUsed[1] = 1;
    param.signalSettings.tachoUsed = 1;
    param.recordSettings.length = 1. / 60;
    ASSERT_TRUE(Begin());
    Recorder* recorder;
    const std::string path = folder.Path("record");
    std::filesystem::create_directory(path);
    kovra::RecordParam silent = param;
    silent.signalSettings.acUsed[3] = 1;
    EXPECT_FALSE(engine->JoinRecorder(path, silent, recorder)) << "this channel is off";
    ASSERT_TRUE(engine->JoinRecorder(path, param, recorder) && Start() && Ends())
        << "it ends with the recording";
    EXPECT_TRUE(recorder->GetReport().finished);
    EXPECT_EQ(folder.Read("record/data").size(), 4 * (512 * 25 + 16));
}

TEST_F(EngineTest, SharesWhatChainsHaveInCommon) {
    setup.stream.fsc = 65536;
    ASSERT_TRUE(Begin());
    const PinSignal* signal;
    const PinTrig* trig;
    ASSERT_TRUE(engine->JoinStartPointSignal(0, signal) && engine->JoinStartPointTrig(trig));
    const PinSignal* const start = signal;
    EXPECT_EQ(start->id, 0) << "counted anew for each run";

    const PinSignal* a = nullptr;
    const PinSignal* b = nullptr;
    EXPECT_TRUE(engine->JoinLp(65536, 0, start, a) && engine->JoinLp(65536, 26214.4, start, b));
    EXPECT_TRUE(a == start && b == start) << "nothing to filter";
    EXPECT_TRUE(engine->JoinHpAndI(65536, 0, 0, start, a) && a == start);
    EXPECT_TRUE(engine->JoinHpAndI(65536, 10, 1, start, a) && engine->JoinHpAndI(65536, 10, 1, start, b));
    EXPECT_TRUE(a == b && a != start);
    EXPECT_TRUE(engine->JoinHpAndI(65536, 10, 2, start, b) && a != b);
    EXPECT_TRUE(engine->JoinHpii(65536, 1, start, a) && engine->JoinHpii(65536, 0.5, start, b) && a == b);
    EXPECT_TRUE(engine->JoinHpi(65536, 1, start, a) && engine->JoinHpi(65536, 0, start, b) && a == b);
    EXPECT_TRUE(engine->JoinHpi(65536, 0.5, start, b) && a != b);

    // Marks keep in step with what the filters do to the signal.
    const PinTrig* tacho;
    const PinTrig* none;
    EXPECT_TRUE(engine->JoinDecimation(65536, 8192, start, trig, nullptr, a, tacho, none));
    EXPECT_EQ(a->datalen, 1024);
    EXPECT_EQ(tacho->datalen, 1024);
    EXPECT_EQ(tacho->delay, 43 + 86 + 172);
    EXPECT_EQ(none, nullptr);
    EXPECT_TRUE(engine->JoinDecimation(65536, 8192, start, nullptr, trig, b, none, tacho) && a == b);
    EXPECT_TRUE(engine->JoinDecimationInterpolation(65536, 8192, start, trig, nullptr, a, tacho, none));
    EXPECT_EQ(a->datalen, 8192);
    EXPECT_EQ(tacho->delay, 602);
    EXPECT_TRUE(engine->JoinDecimationInterpolation(65536, 65536, start, trig, nullptr, a, tacho, none));
    EXPECT_TRUE(a == start && tacho == trig);

    using kovra::StatAveragingTypes;
    BufferWideband *first, *second;
    EXPECT_TRUE(engine->JoinWidebandBuffer(0, 1000, 1, StatAveragingTypes::Linear, 1, start, trig, first) &&
                engine->JoinWidebandBuffer(0, 1000, 1, StatAveragingTypes::Linear, 1, start, trig, second));
    EXPECT_EQ(first, second);
    EXPECT_TRUE(engine->JoinWidebandBuffer(0, 1000, 2, StatAveragingTypes::Linear, 1, start, trig, second));
    EXPECT_NE(first, second);

    BufferTime* time;
    EXPECT_FALSE(engine->JoinStartPointSignal(2, signal)) << "it is off";
    EXPECT_FALSE(engine->JoinStartPointSignal(4, signal));
    EXPECT_FALSE(engine->JoinStartPointSignal(-1, signal));
    EXPECT_FALSE(engine->JoinHpAndI(65536, 10, 3, start, a));
    EXPECT_FALSE(engine->JoinLp(0, 10, start, a));
    EXPECT_FALSE(engine->JoinLp(65536, 10, nullptr, a));
    EXPECT_FALSE(engine->JoinDecimation(65536, 10000, start, nullptr, nullptr, a, none, none));
    EXPECT_FALSE(engine->JoinTimeBuffer(0, 0, 1, 1, start, trig, trig, time));
    EXPECT_FALSE(engine->JoinTimeEndpoint(nullptr, &rms));
    EXPECT_FALSE(engine->JoinWidebandEndpoint(first, DetectTypes::Rms, nullptr));
}

}  // namespace
