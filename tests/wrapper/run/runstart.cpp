#include "wrapper/run/runstart.h"

#include <gtest/gtest.h>

#include "base/instrument.h"
#include "instrument/instrument.h"
#include "instrument/sensors.h"
#include "kovra/measure/definitions.h"
#include "mathm/iircoefreader.h"
#include "shipped.h"

namespace {

using engine::Engine;
using engine::Meas;
using kovra::DataCellTypeParam;
using kovra::DataType;
using kovra::Define;

class Start : public Instrument {
protected:
    Start() {
        mathm::SetIirCoefPaths(Shipped("iir/lp.txt"), Shipped("iir/hp.txt"), Shipped("iir/ihp.txt"),
                               Shipped("iir/iihp.txt"));
        instrument::init();
        Logged();
    }

    wrapper::ShowFailure Note() {
        return [this](const std::string& title, const Lines& lines) {
            shown = title;
            for (const std::string& line : lines)
                shown += "; " + line;
        };
    }

    /// The filters that the chains of these definitions go through.
    Lines Filters(int fs, std::vector<Meas*> meases) {
        engine::Setup setup = wrapper::GetRunSetup();
        setup.stream.fsc = fs;
        wrapper::RunStart start(setup, Note());
        bool joined = start.Check();
        for (Meas* meas : meases)
            joined = joined && start.Prepare(*meas);
        joined = joined && start.Create();
        Logged();
        for (Meas* meas : meases)
            joined = joined && start.Register(*meas);
        EXPECT_TRUE(joined && start.End()) << shown;
        Lines filters;
        for (const std::string& line : Logged())
            if (const size_t end = line.find(": "); line.find("pinIn") != std::string::npos)
                filters.push_back(line.substr(2, end - 2));
        return filters;
    }

    std::string shown;
};

TEST_F(Start, LeavesNoEngineWhenItFails) {
    engine::Setup setup = wrapper::GetRunSetup();
    Meas good(DataCellTypeParam::def), bad(DataCellTypeParam::def);
    {
        wrapper::RunStart start(setup, Note());
        ASSERT_TRUE(start.Check() && start.Prepare(good) && start.Create());
        {
            wrapper::RunStart second(setup, Note());
            EXPECT_FALSE(second.Create()) << "one engine at a time";
            EXPECT_EQ(shown, "");
        }
        EXPECT_EQ(Engine::getInstance(), &start.GetEngine());
        EXPECT_TRUE(wrapper::LockResults().owns_lock());
        EXPECT_TRUE(start.Register(good));
        bad.m_param.stat.stat_channel = 2;  // not prepared
        EXPECT_FALSE(start.Register(bad, "register bad"));
        EXPECT_EQ(shown, "; register bad");
    }
    EXPECT_FALSE(Engine::getInstance());
    EXPECT_FALSE(wrapper::LockResults().owns_lock());

    bad.m_param.stat.stat_highpass = 2000;
    wrapper::RunStart start(setup, Note());
    EXPECT_FALSE(start.Prepare(bad));
    EXPECT_EQ(shown, "; Fmin [Hz]: must be less than Fmax [Hz]");
    setup.trig.pretrig = 200;
    EXPECT_FALSE(start.Check());
    EXPECT_EQ(shown, "Trigger Error; Pretrig [%]: must be less or equal to 100");
}

TEST_F(Start, JoinsWhatADefinitionNeeds) {
    Meas first(DataCellTypeParam::def), second(DataCellTypeParam::def);
    const Lines once = Filters(32768, {&first});
    EXPECT_FALSE(once.empty());
    EXPECT_EQ(Filters(32768, {&first, &second}), once) << "equal chains are one";
    EXPECT_EQ(first.m_acsensors.at(0), *instrument::GetAc(0));

    Meas dorn(Define(DataType::Dorn));
    EXPECT_EQ(Filters(65536, {&dorn}), (Lines{"LP", "HP"})) << "never decimated";
    EXPECT_EQ(Filters(196608, {&dorn}), (Lines{"HP"}));

    // What a sensor of displacement cannot tell is left out.
    instrument::GetAc(0)->unit = kovra::Unit::micron;
    Meas diagnosis(Define(DataType::Vesko));
    engine::Setup setup = wrapper::GetRunSetup();
    setup.stream.chon = {true};
    wrapper::RunStart start(setup, Note());
    ASSERT_TRUE(start.Create());
    Logged();
    EXPECT_TRUE(start.Register(diagnosis) && start.End());
    EXPECT_EQ(Logged(), Lines{"0 Engine: filters"});
    EXPECT_FALSE(start.Register(first)) << "nothing differentiates";

    // A kind that the instrument cannot measure is passed over. A sensor that it lacks is an error.
    Meas cepstrum(Define(DataType::Ceps));
    EXPECT_TRUE(start.Register(cepstrum));
    Meas orbit(Define(DataType::Orbit));
    orbit.m_param.orbit.orbit_channel2 = 3;
    Logged();
    EXPECT_FALSE(start.Register(orbit));
    EXPECT_NE(Logged().at(0).find("ERROR NULLPTR sensor2"), std::string::npos);
}

}  // namespace
