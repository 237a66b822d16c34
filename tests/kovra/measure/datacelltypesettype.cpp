#include <gtest/gtest.h>

#include "kovra/measure/definitions.h"

namespace kovra {
namespace {

using enum DataType;
using Param = DataCellTypeParam;

Param Changed(Param param, DataType type, ImperialMetric system = ImperialMetric::Both) {
    param.SetType(type, system, true);
    return param;
}

/// Sets a value in each kind that has the setting, and changes the kind into every other one. The value must
/// stay, but not in the kinds of `lost`.
template <class T>
void ExpectKept(const char* name, bool (Param::*set)(const T*), bool (Param::*get)(T&) const,
                std::type_identity_t<T> value, const std::set<int>& lost = {}) {
    for (int from = 1; from <= 33; ++from) {
        Param old = Define(DataType{from});
        if (!(old.*set)(&value)) continue;
        for (int to = 1; to <= 33; ++to) {
            T found;
            if (to == from || !(Changed(old, DataType{to}).*get)(found)) continue;
            EXPECT_EQ(found == value, !lost.contains(to)) << name << " from " << from << " to " << to;
        }
    }
}

#define EXPECT_KEPT(Name, ...) ExpectKept(#Name, &Param::Set##Name, &Param::Get##Name, __VA_ARGS__)

TEST(DataCellTypeSetType, WhatBothKindsHaveIsKept) {
    EXPECT_KEPT(FullSpec, true, {29});
    EXPECT_KEPT(Detect, DetectTypes::Crest);
    EXPECT_KEPT(Unit, Unit::newton, {3, 6, 12, 13, 14, 16, 17, 20, 21, 33});
    EXPECT_KEPT(SpeedControled, true);
    EXPECT_KEPT(SpecAvgType, SpecAveragingTypes::PeakHold);
    EXPECT_KEPT(StatAvgType, StatAveragingTypes::Median);
    EXPECT_KEPT(Avg, 7);
    EXPECT_KEPT(Ns, 64);
    EXPECT_KEPT(Lines, 50, {29});
    EXPECT_KEPT(Channel1, 3, {6, 18, 32});
    EXPECT_KEPT(Channel2, 2, {32});
    EXPECT_KEPT(Highpass, 3);
    EXPECT_KEPT(DornHighpass, 3);
    EXPECT_KEPT(PreEnvHighpass, 3);
    EXPECT_KEPT(Lowpass, 300, {29});
    EXPECT_KEPT(PreEnvLowpass, 300);
    EXPECT_KEPT(Overlap, 75, {13});
    EXPECT_KEPT(Window1, {.type = SpecWindows::FlatTop}, {29});
    EXPECT_KEPT(DornFs, 64);
    EXPECT_KEPT(Orders, {.half = true});
    EXPECT_KEPT(PhaseShiftFreq, 50);
    EXPECT_KEPT(OctWeighting, OctWeightings{3});

    Param aps = Define(Aps);
    aps.aps.aps_order = 2;
    aps.aps.aps_revolutions = 64;
    EXPECT_EQ(Changed(aps, PhaseShift).pshift.pshift_order, 2);
    EXPECT_EQ(Changed(aps, PhaseShift).pshift.pshift_revolutions, 64u);
    EXPECT_EQ(Changed(Changed(aps, Orda), Aps).aps.aps_revolutions, 64u);
}

TEST(DataCellTypeSetType, WhatTheNextKindStartsWith) {
    Param overall = Define(Stat);
    overall.stat.stat_channel = 2;
    overall.stat.stat_avg = 8;
    overall.stat.stat_unit = Unit::g;
    EXPECT_TRUE(Changed(overall, Stat) == overall);

    Param expected = Define(Spec);
    expected.spec.spec_channel = 2;
    expected.spec.spec_avg = 8;
    expected.spec.spec_unit = Unit::g;
    expected.spec.spec_lowpass = 1000;
    EXPECT_TRUE(Changed(overall, Spec) == expected);

    EXPECT_TRUE(Changed(overall, DataType::Record) == Define(DataType::Record));
    EXPECT_TRUE(Changed(overall, IrTemperature) == Define(IrTemperature));
    EXPECT_TRUE(Changed(overall, Binary) == Define(Binary));
    EXPECT_TRUE(Changed(overall, Mca) == Define(Mca));

    Param speed = Define(Speed);
    speed.speed.speed_avg = 8;
    EXPECT_TRUE(Changed(overall, Speed) == speed);  // the unit and the input of `overall` are not taken over
    SpeedParam::unitOfNew = Unit::CPS;
    EXPECT_TRUE(Changed(overall, Speed).speed.speed_unit == Unit::CPS);
    EXPECT_TRUE(Define(Speed).speed.speed_unit == Unit::RPM);  // files are read with this default
    SpeedParam::unitOfNew = Unit::RPM;

    EXPECT_TRUE(Changed(speed, Stat).stat.stat_unit == Unit::RPM);  // the dialog repairs such a unit

    // A kind that is changed back has its old settings.
    EXPECT_TRUE(Changed(Changed(overall, Time), Stat) == overall);
}

TEST(DataCellTypeSetType, FullSpectrum) {
    Param full = Define(Spec);
    full.spec.spec_fullSpec = true;
    full.spec.spec_channel = 1;
    full.spec.spec_channel2 = 2;
    full.spec.spec_lines = 800;
    full.spec.spec_window2.type = SpecWindows::FlatTop;
    full.spec.spec_avgType = SpecAveragingTypesEx::PeakHold;

    EXPECT_EQ(Changed(full, Time).time.time_ns, 2048);
    EXPECT_EQ(Changed(full, Stat).stat.stat_channel, 1);
    const Param orbit = Changed(full, Orbit);
    EXPECT_EQ(orbit.orbit.orbit_channel1, 1);
    EXPECT_EQ(orbit.orbit.orbit_channel2, 2);
    EXPECT_TRUE(orbit.orbit.orbit_unit == Unit::micron);
    EXPECT_TRUE(Changed(full, Orbit, ImperialMetric::Imperial).orbit.orbit_unit == Unit::mil);
    EXPECT_TRUE(Changed(full, Fresp).fresp.fresp_window2 == full.spec.spec_window2);
    EXPECT_EQ(Changed(full, Orda).orda.orda_avgType, SpecAveragingTypes::PeakHold);
    EXPECT_EQ(Changed(full, Aps).aps.aps_avgType, SpecAveragingTypes::Linear);

    // A full spectrum comes back whole out of a min/max definition.
    EXPECT_TRUE(Changed(Changed(full, MinMax), Spec) == full);
    Param orders = Define(OrdSpec);
    orders.ordspec.ordspec_fullSpec = true;
    orders.ordspec.ordspec_channel2 = 3;
    EXPECT_TRUE(Changed(orders, Spec).spec.spec_fullSpec);
    EXPECT_EQ(Changed(orders, Spec).spec.spec_channel2, 3);
}

TEST(DataCellTypeSetType, DensitiesAndExtremes) {
    Param overall = Define(Stat);
    overall.stat.stat_detect = DetectTypes::Crest;
    Param density = Changed(overall, Density);
    EXPECT_EQ(density.innerType, Stat);
    EXPECT_TRUE(density.stat == overall.stat);
    EXPECT_TRUE(density.density == DensityParam::def);

    // A spectrum has no density, but the overall value of its signal has.
    Param spec = Define(Spec);
    spec.spec.spec_channel = 2;
    spec.spec.spec_highpass = 2;
    spec.spec.spec_unit = Unit::g;
    density = Changed(spec, Density);
    EXPECT_EQ(density.innerType, Stat);
    EXPECT_EQ(density.stat.stat_channel, 2);
    EXPECT_EQ(density.stat.stat_highpass, 2);
    EXPECT_EQ(density.stat.stat_lowpass, 1600);
    EXPECT_TRUE(density.stat.stat_unit == Unit::g);

    density.density.density_duration = 600;
    density.density.density_bands = 9;
    const Param extremes = Changed(density, MinMax);
    EXPECT_EQ(extremes.innerType, Spec);
    EXPECT_EQ(extremes.spec.spec_channel, 2);
    EXPECT_EQ(extremes.minmax.minmax_duration, 600u);
    density = Changed(extremes, Density);
    EXPECT_EQ(density.innerType, Stat);
    EXPECT_EQ(density.density.density_duration, 600u);
    EXPECT_EQ(density.density.density_bands, 5u);
}

TEST(DataCellTypeSetType, WhateverIsWrappedMayBeWrapped) {
    for (int kind = 0; kind <= 33; ++kind) {
        for (const DataType meta : {Density, MinMax}) {
            const Param param = Changed(Define(DataType{kind}), meta);
            EXPECT_TRUE(param.IsPermissibleType2(param.innerType)) << kind;
        }
    }
}

TEST(DataCellTypeSetType, DefaultUnit) {
    Param param = Define(Stat);
    param.SetDefaultUnit({&Unit::newton}, ImperialMetric::Metric);
    EXPECT_TRUE(param.stat.stat_unit == Unit::newton);
    param.SetDefaultUnit({}, ImperialMetric::Imperial);
    EXPECT_TRUE(param.stat.stat_unit == Unit::inch_in_sec);
    param = Define(Fresp);
    param.SetDefaultUnit({}, ImperialMetric::Metric);
    EXPECT_TRUE(param == Define(Fresp));
}

}  // namespace
}  // namespace kovra
