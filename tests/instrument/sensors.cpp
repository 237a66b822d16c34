#include "instrument/sensors.h"

#include <algorithm>

#include "base/instrument.h"
#include "device/link.h"
#include "instrument/instrument.h"
#include "kovra/measure/ids.h"

namespace {

using namespace instrument;
using base::EqFlag;
using kovra::ACSensorParam;
using kovra::DCSensorParam;

class Sensors : public Instrument {
protected:
    Sensors() { instrument::init(); }
};

std::vector<EqFlag> List(const base::EqFlags& flags, uint32_t count) {
    std::vector<EqFlag> list;
    for (uint32_t i = 0; i < count; ++i)
        list.push_back(flags.Get(i));
    return list;
}

TEST_F(Sensors, BelongToTheInputs) {
    EXPECT_TRUE(GetAcCnt() == 3 && GetDcCnt() == 3 && GetTachoCnt() == 1);
    EXPECT_TRUE(GetAcs().size() == 3 && GetDcs().size() == 3 && GetTachos().size() == 1);
    for (const int channel : {-1, 3, 4}) {
        EXPECT_FALSE(GetAc(channel) || GetDc(channel));
        SetAc(channel, {.sensitivity = 5});
        SetDc(channel, {.sensitivity = 5});
    }
    EXPECT_EQ(GetMp(), kovra::MeasPlaceParam::def);
    EXPECT_EQ(folder.Read("data/rxb.cfg").find("sensitivity=5\n"), std::string::npos);
}

TEST_F(Sensors, HaveThresholdsThatTheBoardTakes) {
    const float threshold = GetTacho()->threshold;
    folder.Write("data/rxb.cfg", "[Tacho1]\ntrig th=12\n");
    Logged();
    instrument::init();
    instrument::init();  // has nothing to repair any more
    EXPECT_EQ(std::ranges::count(Logged(), "3 [Tacho1] had values out of their limits"), 1);
    EXPECT_EQ(GetTacho()->threshold, threshold);
    EXPECT_EQ(folder.Read("data/rxb.cfg").find("trig th=12"), std::string::npos);
}

TEST_F(Sensors, OfLentChannelsAreNotKept) {
    SetAc(0, {.sensitivity = 50});
    const std::string settings = folder.Read("data/rxb.cfg");
    {
        const LentAc lent(0);
        SetAc(0, {.sensitivity = 200});
        EXPECT_EQ(GetAc(0)->sensitivity, 200);
        EXPECT_EQ(folder.Read("data/rxb.cfg"), settings);
        base::EqFlags flags;
        GetAcEq(flags);
        flags.SetEntered(static_cast<uint32_t>(pelta::ParamsAc::Sensitivity));
        SetAllAc({.sensitivity = 20}, flags);
    }
    EXPECT_EQ(GetAc(0)->sensitivity, 50);
    EXPECT_EQ(GetAc(1)->sensitivity, 20);
    instrument::init();
    EXPECT_EQ(GetAc(0)->sensitivity, 50);
    EXPECT_EQ(GetAc(1)->sensitivity, 20);
    SetAc(0, {.sensitivity = 10});
    EXPECT_NE(folder.Read("data/rxb.cfg").find("sensitivity=10\n"), std::string::npos);
}

TEST_F(Sensors, AreEditedTogether) {
    using enum EqFlag;
    SetAc(2, {.sensitivity = 50, .angle = 90});
    SetDc(0, {.offset = 1, .name = "proximity"});
    base::EqFlags ac, dc;
    GetAcEq(ac);
    GetDcEq(dc);
    EXPECT_EQ(List(ac, 7), (std::vector{Equal, NotUsed, Equal, Hidden, Equal, NotUsed, NotUsed}));
    EXPECT_EQ(List(dc, 6), (std::vector{Hidden, NotUsed, Equal, Equal, Hidden, NotUsed}));

    ac.SetEntered(static_cast<uint32_t>(pelta::ParamsAc::Sensitivity));
    SetAllAc({.icp = false, .sensitivity = 20, .unit = kovra::Unit::V, .name = "x"}, ac);
    EXPECT_EQ(GetAcs(), (std::vector<ACSensorParam>{
                            {.sensitivity = 20}, {.sensitivity = 20}, {.sensitivity = 20, .angle = 90}}));
    dc.SetAllEntered();
    const DCSensorParam sensor = {.sensitivity = 2, .offset = 3, .unit = kovra::Unit::V, .name = "y"};
    SetAllDc(sensor, dc);
    EXPECT_EQ(GetDcs(), std::vector(3, sensor));

    instrument::init();
    EXPECT_TRUE(GetAc(1)->sensitivity == 20 && GetAc(2)->angle == 90 && *GetDc(2) == sensor);
}

TEST_F(Sensors, ForgetWhereTheyWereCompared) {
    GetAcChecks()[3] = GetDcChecks()[0] = true;
    GetAc(0)->flags = GetDc(1)->flags = kovra::SensorFlags::X;
    SetAc(1, {.name = "stays"});
    resetSensorsNames();
    EXPECT_TRUE(GetAcChecks() == SensorChecks{} && GetDcChecks() == SensorChecks{});
    EXPECT_EQ(GetAcs(), (std::vector<ACSensorParam>{{}, {.name = "stays"}, {}}));
    EXPECT_EQ(*GetDc(1), DCSensorParam::def);
}

TEST_F(Sensors, KeepAnUnchangedProlongationQuietly) {
    std::filesystem::remove(base::paths::cfgfile);
    Logged();
    SetSettlingProlongation(0);
    EXPECT_EQ(folder.Read("data/rxb.cfg"), "-");
    EXPECT_EQ(Logged(), Lines{});
}

TEST_F(Link, SuppliesTheSensors) {
    instrument::init();
    GetAc(1)->icp = false;
    GetTacho()->threshold = 5;
    device::Start();
    ASSERT_TRUE(Await([] { return device::GetBattery() != 0xFFFF; }));
    sim.Commands();

    setupHw();
    SpiedBoard::Command setup;
    EXPECT_TRUE(Await([&] {
        for (const auto& command : sim.Commands())
            if (command[0] == device::CMD_SETUP) setup = command;
        return !setup.empty();
    }));
    device::Message expected{};
    device::SetChannels(expected, {true, false, true}, {true, false, true});
    device::SetTh1(expected, 5, device::TH_EDGE_1);
    EXPECT_TRUE(setup[4] == expected[4] && setup[7] == expected[7]);
}

}  // namespace
