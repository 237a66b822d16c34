#include "kovra/measure/limits.h"

#include <gtest/gtest.h>

namespace kovra {
namespace {

using enum DataType;
using Kinds = std::set<int>;

/// The kinds for which a function answers something.
template <class Get>
Kinds Which(Get get) {
    Kinds kinds;
    for (int kind = -1; kind <= 37; ++kind) {
        if (get(DataType{kind})) kinds.insert(kind);
    }
    return kinds;
}

template <class T>
Kinds Which(const T* (Limits::*get)(DataType) const) {
    return Which([&](DataType type) { return (Limits::def.*get)(type) != nullptr; });
}

TEST(Limits, SortsOfKinds) {
    EXPECT_EQ(Which(&Limits::IsIntegrableType),
              Kinds({1, 2, 3, 4, 5, 9, 10, 11, 17, 19, 20, 21, 22, 28, 29, 33}));
    EXPECT_EQ(Which(&Limits::IsDeriveableType), Kinds({9, 10, 28, 29}));
    EXPECT_EQ(Which(&Limits::IsViewIntegrableType), Kinds({4, 9, 10, 28, 29}));
    EXPECT_EQ(Which([](DataType type) { return !Limits::IsAcType(type); }), Kinds({6, 15, 16, 18, 26}));
    EXPECT_EQ(Which(&Limits::IsDensityAble), Kinds({1, 6, 12, 15, 17, 20, 21, 26}));
    EXPECT_EQ(Which(&Limits::IsMinMaxAble), Kinds({4, 9, 13, 29}));
}

TEST(Limits, SettingsOfKinds) {
    EXPECT_EQ(Which(&Limits::GetChannelCnt), Kinds({1,  2,  3,  4,  5,  7,  8,  9,  10, 11, 12, 13,
                                                    14, 15, 16, 17, 18, 22, 23, 24, 28, 29, 32, 33}));
    EXPECT_EQ(*Limits::def.GetChannelCnt(Binary), 8);
    EXPECT_EQ(*Limits::def.GetChannelCnt(Gaps), 4);
    EXPECT_EQ(Which(&Limits::GetHipassVals), Kinds({1, 2, 3, 4, 17, 22, 33}));
    EXPECT_EQ(Which(&Limits::GetMaxLopass), Kinds({1, 2, 3, 17, 33}));
    EXPECT_EQ(Which(&Limits::GetLopassVals), Kinds({1, 2, 3, 4, 5, 11, 17, 22, 29, 33}));
    EXPECT_EQ(Limits::def.GetLopassVals(Spec2)->front(), 25600);
    EXPECT_EQ(Which(&Limits::GetMaxOverlap), Kinds({4, 5, 11, 22}));
    EXPECT_EQ(Which(&Limits::GetNsVals), Kinds({2, 3, 7, 8, 14, 17, 33}));
    EXPECT_EQ(Which(&Limits::GetLinesVals), Kinds({4, 5, 11, 13, 22, 29}));
    EXPECT_EQ(Which(&Limits::GetUnitTypes), Kinds({12, 13, 14, 20, 21}));
}

TEST(Limits, DefaultUnits) {
    EXPECT_EQ(Which([](DataType type) {
                  return Limits::GetDefaultUnit(type, {}, ImperialMetric::Metric) == Unit::micron;
              }),
              Kinds({3, 16, 17, 33}));
    const Unit *g = &Unit::g, *newton = &Unit::newton, *celsius = &Unit::celsius;
    constexpr auto metric = ImperialMetric::Metric, imperial = ImperialMetric::Imperial,
                   both = ImperialMetric::Both;
    const struct {
        DataType type;
        Limits::Units sensors;
        ImperialMetric system;
        Unit unit;
    } cases[] = {
        {Speed, {newton}, imperial, Unit::RPM},
        {EnvSpec, {newton}, metric, Unit::g},
        {SoundLevel, {}, metric, Unit::Pascal},
        {Orbit, {}, imperial, Unit::mil},
        {Orbit, {}, both, Unit::micron},
        {Stat, {g}, imperial, Unit::inch_in_sec},
        {Stat, {g, g}, metric, Unit::mm_in_sec},
        {Stat, {newton}, metric, Unit::newton},
        {Stat, {g, newton}, metric, Unit::mV},
        {Stat, {nullptr, newton}, metric, Unit::mV},
        {IrTemperature, {celsius}, metric, Unit::celsius},
        {IrTemperature, {celsius, newton}, metric, Unit::mm_in_sec},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Limits::GetDefaultUnit(c.type, c.sensors, c.system).GetTextA(), c.unit.GetTextA())
            << &c - cases;
    }
}

TEST(Limits, UnitsThatCanBeMeasured) {
    const Unit *g = &Unit::g, *mA = &Unit::mA;
    const struct {
        DataType type;
        bool mA;
        Limits::Units sensors;
        const Unit* unit;
        bool valid;
    } cases[] = {
        {Stat, false, {g}, &Unit::mm_in_sec, true},
        {Stat, false, {g}, &Unit::newton, false},
        {Stat, false, {g}, &Unit::V, true},
        {Stat, false, {g}, nullptr, true},
        {EnvStat, false, {}, &Unit::mm_in_sec, false},
        {EnvStat, false, {g}, &Unit::g, true},
        {Oct, false, {&Unit::Pascal}, &Unit::Pascal, true},
        {Speed, false, {g}, &Unit::V, false},
        {Dc, false, {g}, mA, false},
        {Dc, true, {g}, mA, true},
        {Stat, true, {g}, mA, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Limits::def.IsMeasUnitValid(c.type, c.mA, c.sensors, c.unit), c.valid) << &c - cases;
    }
}

TEST(Limits, IntegratingNeedsAHighpass) {
    const auto fit = [](DataType type, float hipass, const Limits::Units& sensors) {
        Limits::def.FitIntegrationHipass(type, &hipass, &Unit::mm_in_sec, sensors);
        return hipass;
    };
    EXPECT_EQ(fit(Stat, 0.5f, {&Unit::m_in_sec, &Unit::g}), 1);
    EXPECT_EQ(fit(Stat, 20000, {&Unit::g}), 12800);
    EXPECT_EQ(fit(Stat, 0.5f, {&Unit::m_in_sec}), 0.5f);
    EXPECT_EQ(fit(Dorn, 0.5f, {&Unit::g}), 0.5f);
    EXPECT_EQ(fit(Stat, 0.5f, {}), 0.5f);
}

TEST(Limits, BalancerBounds) {
    const auto check = [](const LimitsBalancer::Extremes& bounds, double value) {
        for (const auto& bound : bounds) {
            if (const int code = bound->Check(value)) return code;
        }
        return 0;
    };
    const LimitsBalancer& limits = LimitsBalancer::def;
    EXPECT_EQ(check(limits.GetAmplitudeExtremes(), 0), 1);
    EXPECT_EQ(check(limits.GetPhaseExtremes(), -360), 0);
    EXPECT_EQ(check(limits.GetPhaseExtremes(), -361), 2);
    EXPECT_EQ(check(limits.GetPhaseExtremes(), 361), 4);
    EXPECT_EQ(check(limits.GetSpeedExtremes(Unit::RPM), 299999), 0);
    EXPECT_EQ(check(limits.GetSpeedExtremes(Unit::RPM), 300000), 3);
    EXPECT_EQ(check(limits.GetTrialExtremes(Unit::kilo_gram), 999), 0);
    EXPECT_EQ(check(limits.GetTrialExtremes(Unit::kilo_gram), 1000), 3);
    EXPECT_EQ(WeakMin<int>(1).Check(0), 2);
}

}  // namespace
}  // namespace kovra
