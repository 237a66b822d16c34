#pragma once

#include <functional>
#include <gtest/gtest.h>
#include <vector>

#include "device/link.h"
#include "instrument/instrument.h"
#include "instrument/sensors.h"
#include "mathm/iircoefreader.h"
#include "shipped.h"
#include "wrapper/run/runstart.h"

inline float Value(const engine::Meas& meas, int signal = 0, int index = 0) {
    return meas.m_sampleSignals.at(signal).signal.Element(index);
}

/// Measures through the simulated board.
class Measuring : public Link {
protected:
    /// A second of the simulated machine takes `secondsPerSecond` real ones.
    explicit Measuring(double secondsPerSecond = 0.1) {
        device::timeScale = secondsPerSecond;
        mathm::SetIirCoefPaths(Shipped("iir/lp.txt"), Shipped("iir/hp.txt"), Shipped("iir/ihp.txt"),
                               Shipped("iir/iihp.txt"));
        instrument::init();
        for (int i = 0; i < instrument::GetAcCnt(); ++i)
            instrument::GetAc(i)->icp = false;
        EXPECT_TRUE(device::Start() && Await([] { return device::isInitialized(); }));
    }
    ~Measuring() override { wrapper::DestroyEngine(); }

    static engine::Setup MakeSetup(int fs) {
        engine::Setup setup = wrapper::GetRunSetup();
        setup.trig.mode = kovra::TrigModeEnum::Single;
        setup.stream.fsc = fs;
        return setup;
    }

    /// Ends the run when it goes out of scope. To be declared after the results that the run fills, so that
    /// they outlive the run.
    struct RunEnd {
        ~RunEnd() { wrapper::DestroyEngine(); }
    };

    using Join = std::function<bool(engine::Engine&)>;

    /// Begins to measure all results in one run. `join` may add something to it.
    static void Start(
        engine::Setup& setup, std::vector<engine::Meas>& meases,
        const Join& join = [](engine::Engine&) { return true; }) {
        const auto show = [](const std::string& title, const wrapper::Lines& lines) {
            ADD_FAILURE() << title << testing::PrintToString(lines);
        };
        wrapper::RunStart start(setup, show);
        ASSERT_TRUE(start.Check());
        for (engine::Meas& meas : meases)
            ASSERT_TRUE(start.Prepare(meas));
        ASSERT_TRUE(start.Create());
        for (engine::Meas& meas : meases)
            ASSERT_TRUE(start.Register(meas));
        ASSERT_TRUE(join(start.GetEngine()));
        ASSERT_TRUE(start.Launch());
    }

    /// Measures until all results are complete. The trigger key is pressed all the time.
    static void Measure(engine::Setup setup, std::vector<engine::Meas>& meases) {
        const RunEnd end;
        ASSERT_NO_FATAL_FAILURE(Start(setup, meases));
        ASSERT_TRUE(Await([] {
            engine::Engine::getInstance()->ManualTrig();
            return !engine::Engine::getInstance()->m_exec;
        }));
        engine::Engine::destroyInstance();
        for (const engine::Meas& meas : meases)
            ASSERT_EQ(meas.m_status, engine::Meas::Done);
    }
};
