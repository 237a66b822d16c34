#include <gtest/gtest.h>

#include "base/instrument.h"
#include "instrument/instrument.h"
#include "instrument/sensors.h"
#include "kovra/measure/definitions.h"
#include "wrapper/run/datacell.h"
#include "wrapper/run/meas.h"

namespace {

using device::Channels;
using engine::Meas;
using kovra::DataCellTypeParam;
using kovra::DataType;
using kovra::TrigEnum;

DataCellTypeParam Definition(DataType type, uint8_t channel = 0) {
    DataCellTypeParam definition = kovra::Define(type);
    if (uint8_t* const first = definition.GetChannel1Addr()) *first = channel;
    return definition;
}

/// How the setup of a run grows, until the engine takes it.
class Prepare : public Instrument {
protected:
    Prepare() { instrument::init(); }

    bool Pre() { return wrapper::preMeases(setup, title, lines); }
    bool Meases(const DataCellTypeParam& definition) {
        Meas meas(definition);
        lines.clear();
        return wrapper::prepareMeas(meas, setup, lines);
    }
    bool Post() { return wrapper::postMeases(setup, title, lines); }

    engine::Setup setup;
    std::string title;
    Lines lines;
};

TEST_F(Prepare, TakesTriggerAndTacho) {
    instrument::SetSettlingProlongation(7);
    setup.tacho.threshold = 3;
    ASSERT_TRUE(Pre());
    EXPECT_EQ(setup.acs, instrument::GetAcs());
    EXPECT_EQ(setup.dcs, instrument::GetDcs());
    EXPECT_EQ(setup.tachos, instrument::GetTachos());
    EXPECT_EQ(setup.prolongation, 7);
    EXPECT_EQ(setup.stream.th1, 3);
    EXPECT_EQ(setup.stream.edge, device::TH_EDGE_1);

    setup.trig.source = TrigEnum::External;
    setup.trig.externalLevel = 4.5;
    ASSERT_TRUE(Pre());
    EXPECT_EQ(setup.stream.th1, 4.5);
    EXPECT_EQ(setup.stream.edge, device::TH_EDGE_0);
    EXPECT_EQ(setup.stream.chon, Channels{});

    setup.trig.source = TrigEnum::Amplitude;
    setup.trig.amplChannel = 2;
    ASSERT_TRUE(Pre() && Meases(Definition(DataType::Stat)));
    EXPECT_EQ(setup.stream.th1, 3);
    EXPECT_EQ(setup.stream.chon, (Channels{true, false, true}));

    setup.trig.source = TrigEnum::Freerun;
    setup.trig.useAmplTacho = true;
    setup.trig.amplChannel = 1;
    ASSERT_TRUE(Pre());
    EXPECT_EQ(setup.stream.chon, (Channels{true, true, true}));
}

TEST_F(Prepare, SaysWhatIsWrongWithThem) {
    setup.trig.source = TrigEnum::Tacho;
    setup.tacho.pulsesPerRotation = 2;
    EXPECT_FALSE(Pre());
    EXPECT_EQ(title, "Trigger Error");
    EXPECT_EQ(lines, Lines{"Tacho pulses per rotation not equal 1. Tacho trigger is not available."});
    setup.tacho.threshold = 11;
    EXPECT_FALSE(Pre());
    EXPECT_EQ(title, "Tacho Error");
    setup.trig.pretrig = 200;
    EXPECT_FALSE(Pre());
    EXPECT_EQ(title, "Trigger Error");
    EXPECT_EQ(lines, Lines{"Pretrig [%]: must be less or equal to 100"});
}

TEST_F(Prepare, ServesWhatIsMeasured) {
    ASSERT_TRUE(Pre());
    ASSERT_TRUE(Meases(Definition(DataType::Stat, 1)));
    EXPECT_EQ(setup.stream.chon, (Channels{false, true}));
    ASSERT_TRUE(Meases(Definition(DataType::EnvSpec)));
    EXPECT_EQ(setup.stream.fsc, 65536);
    ASSERT_TRUE(Meases(Definition(DataType::Dc, 2)));
    EXPECT_EQ(setup.stream.chon, (Channels{true, true})) << "DC values always come";
    ASSERT_TRUE(Meases(Definition(DataType::Speed)));
    EXPECT_EQ(setup.stream.fsc, 65536) << "it is never lowered";

    // What cannot be measured changes nothing.
    const device::StreamSetup before = setup.stream;
    setup.trig.source = TrigEnum::External;
    EXPECT_FALSE(Meases(Definition(DataType::Orda, 2)));
    EXPECT_EQ(lines, Lines{"Measurement is not allowed with external trigger"});
    EXPECT_FALSE(Meases(Definition(DataType::Stat, 4)));
    EXPECT_EQ(lines, Lines{"Channel: must be less or equal to 3"});
    DataCellTypeParam record = Definition(DataType::Record);
    record.record.signalSettings.acUsed[3] = 1;
    record.record.signalSettings.dcUsed[3] = 1;
    EXPECT_FALSE(Meases(record));
    EXPECT_EQ(setup.stream, before);
}

TEST_F(Prepare, RefusesWhatOnlyThePcSoftwareKnows) {
    DataCellTypeParam full = Definition(DataType::Spec), zoom = full;
    full.spec.spec_fullSpec = true;
    zoom.spec.spec_trueZoom = true;
    DataCellTypeParam second = Definition(DataType::Aps), fixed = second;
    second.aps.aps_order = 2;
    fixed.aps.aps_freq = 50;
    DataCellTypeParam shift = Definition(DataType::PhaseShift), fixedShift = shift;
    shift.pshift.pshift_order = fixedShift.pshift.pshift_order = 2;
    fixedShift.pshift.pshift_freq = 50;
    setup.trig.source = TrigEnum::Tacho;
    for (const DataCellTypeParam& definition : {full, zoom, second, fixed, shift}) {
        EXPECT_FALSE(Meases(definition));
        EXPECT_EQ(lines, Lines{"Unsupported meas type"});
    }
    EXPECT_TRUE(Meases(fixedShift)) << "the order has no meaning then";
}

TEST_F(Prepare, RaisesTheHighPassOfWhatIsIntegrated) {
    Meas meas(Definition(DataType::Stat));
    meas.m_param.stat.stat_highpass = 0.5;
    ASSERT_TRUE(wrapper::prepareMeas(meas, setup, lines));
    EXPECT_EQ(meas.m_param.stat.stat_highpass, 1);
}

TEST_F(Prepare, CompletesTheStream) {
    instrument::GetAc(1)->icp = false;
    std::strcpy(instrument::GetAc(2)->name, "bent");
    setup.linFiles = {"a", "b", "c", "d"};
    folder.Write("data/sensors/bent.lin", "");
    setup.stream.fsc = 1024;
    ASSERT_TRUE(Post());
    EXPECT_EQ(setup.stream.fsc, 32768);
    EXPECT_EQ(setup.stream.icp, (Channels{true, false, true}));
    EXPECT_EQ(setup.linFiles,
              (std::array<std::string, 4>{"a", "b", folder.Path("data/sensors/bent.lin"), "d"}));

    instrument::GetAc(0)->unit = kovra::Unit::Pascal;
    ASSERT_TRUE(Meases(Definition(DataType::Ultrasound)));
    EXPECT_TRUE(Post());
    ASSERT_TRUE(Meases(Definition(DataType::Stat, 1)));
    EXPECT_FALSE(Post());
    EXPECT_EQ(title, "Error");
    EXPECT_EQ(lines, Lines{"No more than one channel can be used with fast sampling frequency."});
}

}  // namespace
