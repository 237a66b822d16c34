#include "kovra/extra/limitschecks.h"

#include <gtest/gtest.h>

#include "kovra/measure/definitions.h"
#include "kovra/measure/records.h"

namespace kovra {

void PrintTo(const ParamError& error, std::ostream* out) {
    *out << int(error.finding) << " " << int(error.param) << " " << int(error.other);
}

namespace {

using enum DataType;
using Param = DataCellTypeParam;
using Errors = std::vector<ParamError>;

Errors Check(Param param, const Limits::Units& sensors = {}) {
    Errors errors;
    CheckSetup setup{&errors, false, ImperialMetric::Metric, sensors, false};
    const bool good = param.Check(&setup, &Limits::def);
    EXPECT_EQ(good, errors.empty());
    return errors;
}

void Repair(Param& param, const Limits::Units& sensors = {}) {
    Errors errors;
    CheckSetup setup{&errors, true, ImperialMetric::Metric, sensors, false};
    EXPECT_TRUE(param.Check(&setup, &Limits::def));
    EXPECT_EQ(errors, Errors());
}

TEST(LimitsChecks, DefaultsAreGood) {
    for (int kind = 1; kind <= 33; ++kind)
        EXPECT_EQ(Check(Define(DataType{kind})), Errors()) << kind;
    EXPECT_EQ(Check(Define(Density)), Errors());
    EXPECT_EQ(Check(Define(MinMax, Spec)), Errors());
}

TEST(LimitsChecks, BadSettingsAreFoundAndRepaired) {
    const struct {
        DataType type;
        void (*spoil)(Param&);
        Errors errors;
    } cases[] = {
        {Stat, [](Param& p) { p.stat.stat_highpass = 0.5f; }, {{Findings::BelowMin, Params::Highpass}}},
        {Stat, [](Param& p) { p.stat.stat_highpass = 0; }, {}},
        {Stat,
         [](Param& p) { p.stat.stat_highpass = 1000; },
         {{Findings::BandEmpty, Params::Highpass, Params::Lowpass}}},
        {Stat,
         [](Param& p) {
             p.stat.stat_channel = 4;
             p.stat.stat_ns = 0;
             p.stat.stat_unit = Unit::newton;
         },
         {{Findings::NotAllowed, Params::Channel1},
          {Findings::BelowMin, Params::Ns},
          {Findings::NotAllowed, Params::Unit}}},
        {Time, [](Param& p) { p.time.time_speedControled = true; }, {{Findings::AboveMax, Params::Ns}}},
        {Time, [](Param& p) { p.time.time_ns = 1000; }, {{Findings::NotAllowed, Params::Ns}}},
        {Orbit,
         [](Param& p) { p.orbit.orbit_channel2 = 0; },
         {{Findings::ChannelsEqual, Params::Channel1, Params::Channel2}}},
        {Spec, [](Param& p) { p.spec.spec_lowpass = 80000; }, {}},
        {Spec, [](Param& p) { p.spec.spec_lowpass = 30000; }, {{Findings::NotAllowed, Params::Lowpass}}},
        {Spec,
         [](Param& p) {
             p.spec.spec_trueZoom = true;
             p.spec.spec_lowpass = 25600;
             p.spec.spec_freqCenter = 26000;
         },
         {{Findings::NotAllowed, Params::Lowpass}, {Findings::AboveMax, Params::FreqCenter}}},
        {Spec,
         [](Param& p) { p.spec.spec_window = {.type = SpecWindows::Exponential, .length = 0}; },
         {{Findings::NotAboveMin, Params::Window1LenMs}}},
        {OrdSpec,
         [](Param& p) { p.ordspec.ordspec_window.type = SpecWindows::Exponential; },
         {{Findings::NotAllowed, Params::Window1Type}}},
        {OrdSpec,
         [](Param& p) { p.ordspec.ordspec_lines = 50; },
         {{Findings::TooFewLines, Params::Ords, Params::Lines}}},
        {EnvSpec,
         [](Param& p) { p.espec.espec_preEnvLowpass = 1000; },
         {{Findings::PreEnvBelowPostEnv, Params::PreEnvLowpass, Params::PostEnvLowpass}}},
        {Aps, [](Param& p) { p.aps.aps_order = 0; }, {{Findings::NotAboveMin, Params::Order}}},
        {PhaseShift,
         [](Param& p) { p.pshift.pshift_freq = -1; },
         {{Findings::BelowMin, Params::PhaseShiftFreq}}},
        {Vesko,
         [](Param& p) { p.vesko.vesko_accLimitCoef = 0; },
         {{Findings::CoefNotPositive, Params::AccLimitCoef}}},
        {Density, [](Param& p) { p.innerType = Binary; }, {{Findings::NotAllowed, Params::InnerType}}},
        {Density, [](Param& p) { p.density.density_duration = 0; }, {{Findings::BelowMin, Params::Duration}}},
        {Mca, [](Param& p) { p.type = DataType{36}; }, {{Findings::NotAllowed, Params::Type}}},
        {DataType::Record,
         [](Param& p) {
             p.record.signalSettings.fs = 1000;
             p.record.recordSettings.length = -1;
             p.record.recordSettings.pretrigger = 11;
             p.record.recordSettings.trigger = RXC_RecorderTrigger::Amplitude;
             p.record.recordSettings.triggerLevel = 0;
         },
         {{Findings::NotAllowed, Params::RecordingFs},
          {Findings::Negative, Params::RecordingLength},
          {Findings::AboveMax, Params::RecordingPretrigger},
          {Findings::Zero, Params::RecordingTriggerLevel}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        Param param = Define(c.type);
        c.spoil(param);
        EXPECT_EQ(Check(param, {&Unit::g}), c.errors);
        Repair(param, {&Unit::g});
        EXPECT_EQ(Check(param, {&Unit::g}), Errors());
    }
}

TEST(LimitsChecks, WhateverAFileHoldsCanBeRepaired) {
    for (int kind = 1; kind <= 35; ++kind) {
        SCOPED_TRACE(kind);
        ReadDamaged(Define(DataType{kind}, kind == 35 ? Spec : Stat), [](Param& param) {
            Repair(param);
            EXPECT_EQ(Check(param), Errors());
        });
    }
}

TEST(LimitsChecks, WhatIsAskedForAndWhatIsNot) {
    Param param = DefineManualEntry(Stat);
    param.stat.stat_ns = 0;
    EXPECT_TRUE(param.Check(nullptr, nullptr));
    param.subtype = RXC_Subtype::General;
    EXPECT_FALSE(param.Check(nullptr, &Limits::def));

    Errors errors;
    CheckSetup setup{&errors, false, ImperialMetric::Metric, {&Unit::newton}, false};
    EXPECT_FALSE(param.Check(&setup, nullptr));
    EXPECT_FALSE(param.CheckUnit(&setup, nullptr));
    EXPECT_EQ(errors, Errors({{Findings::NoLimits}, {Findings::NoLimits}}));
    EXPECT_FALSE(param.CheckUnit(&setup, &Limits::def));
    setup.repair = true;
    EXPECT_TRUE(param.CheckUnit(&setup, &Limits::def));
    EXPECT_TRUE(param.stat.stat_unit == Unit::newton);
    EXPECT_TRUE(Define(Vesko).CheckUnit(nullptr, nullptr));
}

}  // namespace
}  // namespace kovra
