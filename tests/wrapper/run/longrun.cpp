#include <cstdlib>
#include <malloc.h>

#include "engine/continual.h"
#include "kovra/project/interface.h"
#include "wrapper/run/definitions.h"
#include "wrapper/run/measuring.h"

// An instrument that measures everything at once. The environment variable MINUTES says for how long, in the
// time of the machine, which then runs thirty times as fast. Without MINUTES the test takes some seconds.

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
#define SANITIZED
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

namespace {

using namespace definitions;
using engine::Engine;
using engine::Meas;
using kovra::Unit;

size_t AllocatedBytes() {
#ifdef SANITIZED
    return __sanitizer_get_current_allocated_bytes();
#else
    return mallinfo2().uordblks;
#endif
}

kovra::RecordParam OneSlowChannel() {
    kovra::RecordParam param;
    param.signalSettings.fs = 4096;
    param.signalSettings.tachoUsed = 1;
    param.recordSettings.length = 0;  // until it is stopped
    return param;
}

class LongRun : public Measuring {
protected:
    LongRun() : Measuring(minutes ? 1 / 30. : pace) {}

    static inline const char* const minutes = std::getenv("MINUTES");
#ifdef __SANITIZE_THREAD__
    static constexpr double pace = 1;
#else
    static constexpr double pace = 0.2;
#endif
};

TEST_F(LongRun, LosesNeitherFramesNorMemory) {
    const double seconds = minutes ? 60 * std::atof(minutes) : 4 / device::timeScale;

    instrument::GetAc(0)->angle = 0;
    instrument::GetAc(1)->angle = 90;  // for the orbit
    std::vector<Meas> meases;
    for (const auto& definition : {
             speeds({}),
             overall({}),
             overall({.stat_lowpass = 12800, .stat_channel = 1, .stat_unit = Unit::g, .stat_avg = 4}),
             waveform({.time_channel = 2}),
             orbit({}),
             spectrum({.spec_overlap = 50, .spec_avg = 4}),
             spectrum({.spec_lowpass = 25600, .spec_lines = 25600, .spec_unit = Unit::g}),
             envelopeOverall({}),
             envelopeSpectrum({}),
             dorn({}),
             orders({}),
             vector({.aps_channel = 1}),
             phaseShift({}),
             diagnosis({}),
             dc({}),
             temperature({}),
             recording(OneSlowChannel()),
         })
        meases.emplace_back(definition);
    meases.back().m_recordPath = folder.Path("recording");
    std::filesystem::create_directory(meases.back().m_recordPath);

    engine::Setup setup = MakeSetup(65536);
    setup.trig.mode = kovra::TrigModeEnum::Retrig;
    setup.stream.chon = {true, true, true, true};
    engine::Continual continual;
    kovra::kovra_item item;
    const RunEnd end;
    ASSERT_TRUE(continual.start(&meases[1], folder.Path("results"), &item));
    ASSERT_NO_FATAL_FAILURE(
        Start(setup, meases, [&](Engine& engine) { return engine.JoinContinual(&continual); }));

    Engine& engine = *Engine::getInstance();
    const auto copy = [&](Meas& speed) {  // as the screen does
        const auto lock = engine.LockEndpoints();
        speed = meases[0];
        return engine.m_status;
    };
    Meas speed;
    ASSERT_TRUE(Await([&] { return copy(speed).continualCount > 2 && speed.m_status == Meas::Done; }));
    const kovra::_FILETIME begin = speed.m_head.time;
    const size_t before = AllocatedBytes();
    const auto start = std::chrono::steady_clock::now();
    const auto passed = [&] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() /
               device::timeScale;
    };
    while (passed() < seconds && engine.m_exec) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        ASSERT_FALSE(copy(speed).settling) << "the engine was late, and dropped frames";
    }

    // A result's time is counted in frames, so it would lack those that were lost.
    const double measured = static_cast<double>(speed.m_head.time - begin) / kovra::INTERVAL_SEC;
    EXPECT_NEAR(measured, passed(), 2);
    EXPECT_TRUE(engine.m_exec);
    EXPECT_NEAR(static_cast<double>(AllocatedBytes()), static_cast<double>(before), 1e6);

    const auto report = [&] {
        const auto lock = engine.LockEndpoints();
        return meases.back().m_recorderReports.at(0);
    }();
    EXPECT_EQ(report.status, engine::RecorderStat::Ok);
    EXPECT_GT(report.framesWritten, measured * 8);
    EXPECT_GT(copy(speed).continualCount, measured / 2);
    engine.WaitForFinish();
    EXPECT_TRUE(continual.stop());
}

}  // namespace
