#include <gtest/gtest.h>

#include "kovra/measure/definitions.h"

namespace kovra {
namespace {

using enum DataType;
using Param = DataCellTypeParam;
using Kinds = std::set<int>;

#define SETTING(Name) #Name, [](const Param& p) -> const void* { return p.Get##Name##Addr(); }

/// Which kinds have a setting by default.
const struct {
    const char* name;
    const void* (*find)(const Param&);
    Kinds kinds;
} settings[] = {
    {SETTING(Duration), {34, 35}},
    {SETTING(DensityInterval), {34}},
    {SETTING(BandsPerInterval), {34}},
    {SETTING(FullSpec), {4, 29}},
    {SETTING(Detect), {1, 12, 34, 35}},
    {SETTING(Unit),
     {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 12, 13, 14, 15, 16, 17, 19, 20, 21, 22, 28, 29, 33, 34, 35}},
    {SETTING(SpeedControled), {1, 2, 3, 17, 33, 34, 35}},
    {SETTING(SpecAvgType), {9, 10, 13, 19, 20, 21, 28, 29, 33}},
    {SETTING(SpecAvgTypeEx), {4}},
    {SETTING(StatAvgType), {1, 6, 12, 15, 17, 34, 35}},
    {SETTING(Avg), {1, 2, 3, 4, 5, 6, 9, 10, 11, 12, 13, 15, 16, 17, 19, 20, 21, 22, 24, 28, 29, 33, 34, 35}},
    {SETTING(Ns), {1, 2, 3, 7, 8, 12, 14, 17, 33, 34, 35}},
    {SETTING(Lines), {4, 5, 11, 13, 22, 29}},
    {SETTING(Mca3Ch), {32}},
    {SETTING(Channel1), {1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 14, 15,
                         16, 17, 18, 19, 20, 21, 22, 23, 24, 28, 29, 32, 33, 34, 35}},
    {SETTING(Channel2), {3, 5, 8, 11, 16, 17, 24, 28, 32, 33}},
    {SETTING(Channel3), {32}},
    {SETTING(TrueZoom), {4}},
    {SETTING(FreqCenter), {4}},
    {SETTING(Highpass), {1, 2, 3, 4, 5, 17, 22, 33, 34, 35}},
    {SETTING(AccHighpass), {23}},
    {SETTING(VelHighpass), {23}},
    {SETTING(DornHighpass), {7, 8}},
    {SETTING(PreEnvHighpass), {12, 13, 14}},
    {SETTING(PostEnvHighpass), {13}},
    {SETTING(Lowpass), {1, 2, 3, 4, 5, 11, 17, 22, 29, 33, 34, 35}},
    {SETTING(PreEnvLowpass), {12, 13, 14}},
    {SETTING(PostEnvLowpass), {13}},
    {SETTING(Overlap), {4, 5, 11, 13, 22}},
    {SETTING(Window1), {4, 5, 11, 13, 22, 29}},
    {SETTING(Window2), {11}},
    {SETTING(DornFs), {7, 8}},
    {SETTING(Orders), {9, 28}},
    {SETTING(FrespResult), {11}},
    {SETTING(ApsResolutionIndex), {}},
    {SETTING(PhaseShiftFreq), {10, 24}},
    {SETTING(OctResolution), {19}},
    {SETTING(OctRange), {19}},
    {SETTING(OctWeighting), {19, 20, 21}},
    {SETTING(EqSoundLevelTime), {21}},
    {SETTING(AutoCorr), {}},
    {SETTING(Ords), {29}},
    {SETTING(Order), {10, 24}},
    {SETTING(Revolutions), {9, 10, 24}},
    {SETTING(Format), {}},
    {SETTING(DornDetect), {7}},
    {SETTING(NumPolePairs), {32}},
    {SETTING(NumRotorBars), {32}},
    {SETTING(LineFreq), {32}},
    {SETTING(SpeedFreq), {32}},
    {SETTING(VelLimitCoef), {23}},
    {SETTING(AccLimitCoef), {23}},
};

TEST(DataCellTypeAccess, EachKindHasItsSettings) {
    std::map<const char*, Kinds> found;
    for (int kind = 0; kind <= 36; ++kind) {
        const Param param = Define(DataType{kind});
        std::map<const void*, const char*> places;
        for (const auto& setting : settings) {
            const void* place = setting.find(param);
            if (!place) continue;
            found[setting.name].insert(kind);
            const auto [other, isNew] = places.emplace(place, setting.name);
            EXPECT_TRUE(isNew) << setting.name << " lies where " << other->second << " is, kind " << kind;
        }
    }
    for (const auto& setting : settings)
        EXPECT_EQ(found[setting.name], setting.kinds) << setting.name;
}

TEST(DataCellTypeAccess, SettersChangeWhatIsThere) {
    Param param = Define(Spec);
    const uint32_t count = 7;
    const float highpass = 3;
    EXPECT_TRUE(param.SetAvg(&count));
    EXPECT_FALSE(param.SetAvg(nullptr));
    EXPECT_FALSE(param.SetAvg(Define(Dorn).GetAvgAddr()));
    EXPECT_FALSE(param.SetDornHighpass(&highpass));
    EXPECT_EQ(param.spec.spec_avg, 7u);

    float value = 1;
    EXPECT_FALSE(param.GetVelLimitCoefAddr(value));
    EXPECT_EQ(value, 1);
    EXPECT_TRUE(param.GetLowpass(value));
    EXPECT_EQ(value, 1600);

    Param vesko = Define(Vesko);
    EXPECT_TRUE(vesko.SetAccLimitCoefAddr(&highpass));
    EXPECT_EQ(vesko.vesko.vesko_accLimitCoef, 3);
}

TEST(DataCellTypeAccess, SecondChannelsAndWindows) {
    const bool on = true;
    Param param = Define(Spec);
    EXPECT_TRUE(param.SetTrueZoom(&on));
    param.spec.spec_fullSpec = true;
    param.spec.spec_trueZoom = false;
    EXPECT_FALSE(param.SetTrueZoom(&on));
    EXPECT_FALSE(param.spec.spec_trueZoom);
    EXPECT_EQ(param.GetChannel2Addr(), &param.spec.spec_channel2);
    EXPECT_EQ(param.GetWindow2Addr(), &param.spec.spec_window2);
    EXPECT_EQ(param.GetWindow2TypeAddr(), &param.spec.spec_window2.type);
    EXPECT_EQ(param.GetWindow2LenMsAddr(), nullptr);
    param.spec.spec_window2.type = SpecWindows::Transient;
    EXPECT_EQ(param.GetWindow2LenMsAddr(), &param.spec.spec_window2.length);
    EXPECT_EQ(param.GetWindow2ShiftMsAddr(), &param.spec.spec_window2.shift);
    EXPECT_EQ(param.GetWindow1ShiftMsAddr(), nullptr);

    param = Define(OrdSpec);
    param.ordspec.ordspec_fullSpec = true;
    EXPECT_EQ(param.GetChannel2Addr(), &param.ordspec.ordspec_channel2);

    param = Define(Mca);
    EXPECT_EQ(param.GetChannelAddr(2), &param.mca.mca_channel3);
    param.mca.mca_threeChannels = 0;
    EXPECT_EQ(param.GetChannelAddr(0), &param.mca.mca_channel1);
    EXPECT_FALSE(param.GetChannelAddr(1) || param.GetChannelAddr(2) || param.GetChannelAddr(-1));
}

TEST(DataCellTypeAccess, ManualEntries) {
    Kinds able, isStatic;
    std::map<int, Kinds> counts;
    for (int kind = 0; kind <= 36; ++kind) {
        const Param param = DefineManualEntry(DataType{kind});
        EXPECT_EQ(param.IsManualEntry(), param.IsManualEntryAble());
        if (param.IsManualEntry()) able.insert(kind);
        if (param.IsStatic()) isStatic.insert(kind);
        counts[param.GetStaticCnt()].insert(kind);
    }
    EXPECT_EQ(able, Kinds({1, 6, 12, 15, 17, 20, 21, 26}));
    EXPECT_EQ(isStatic, Kinds({1, 6, 10, 12, 15, 16, 17, 20, 21, 23, 24, 26, 27, 32, 33}));
    EXPECT_EQ(counts[1], able);
    EXPECT_EQ(counts[2], Kinds({10, 16, 27, 33}));
    EXPECT_EQ(counts[3], Kinds({24}));

    EXPECT_FALSE(DefineManualEntry(Stat).GetDetectAddr());
    EXPECT_FALSE(DefineManualEntry(Stat).GetChannel1Addr());
    EXPECT_FALSE(DefineManualEntry(EnvStat).GetDetectAddr());
    EXPECT_TRUE(DefineManualEntry(EnvStat).GetChannel1Addr());
    EXPECT_TRUE(DefineManualEntry(Density).GetDetectAddr());
}

TEST(DataCellTypeAccess, WrappedKinds) {
    const Param extremes = Define(MinMax, Spec);
    EXPECT_EQ(extremes.GetLinesAddr(), &extremes.spec.spec_lines);
    EXPECT_EQ(extremes.GetDurationAddr(), &extremes.minmax.minmax_duration);
    EXPECT_EQ(extremes.GetDurationInterval(), 36000000000u);
    EXPECT_TRUE(extremes.IsLongTimeAvgUsed());
    EXPECT_EQ(extremes.GetXUnit(), nullptr);
    EXPECT_EQ(extremes.GetYUnit(), &extremes.spec.spec_unit);

    const Param density = Define(Density);
    EXPECT_EQ(density.GetDurationSeconds(), 3600u);
    EXPECT_EQ(density.GetXUnit(), &density.stat.stat_unit);
    EXPECT_EQ(density.GetYUnit(), &Unit::percent);
    EXPECT_EQ(Define(Stat).GetDurationSeconds(), 0u);
}

TEST(DataCellTypeAccess, Units) {
    EXPECT_EQ(&Define(Fresp).GetUnit(), &Unit::no_unit);
    EXPECT_EQ(&Define(DataType{36}).GetUnit(), &Unit::no_unit);

    Param param = Define(Stat);
    EXPECT_TRUE(param.GetUnit() == Unit::mm_in_sec);
    EXPECT_FALSE(param.IsUnitHidden());
    EXPECT_TRUE(param.GetValueUnit() == Unit::mm_in_sec);
    param.stat.stat_detect = DetectTypes::Kurtosis;
    EXPECT_TRUE(param.IsUnitHidden());
    EXPECT_TRUE(param.GetValueUnit().IsNone());
    param.subtype = RXC_Subtype::ManualEntry;
    EXPECT_FALSE(param.IsUnitHidden());
}

TEST(DataCellTypeAccess, AveragingBetweenTheTwoSorts) {
    const struct {
        DataType from;
        int value;
        DataType to;
        int expected;
    } cases[] = {
        {Spec, 1, Orda, 1}, {Spec, 3, Orda, 0},    {Orda, 2, Spec, 2},    {Spec, 3, MinMax, 3},
        {Orda, 2, Aps, 2},  {Stat, 2, Orda, 1000}, {Orda, 2, Stat, 1000}, {ComplexSmax, 1, Spec, 1},
    };
    // Where a kind keeps its type of averaging: a SpecAveragingTypes or its extended form, which are taken
    // over, or a StatAveragingTypes, which isn't.
    const auto place = [](Param& param) {
        if (auto* type = param.GetSpecAvgTypeAddr()) return reinterpret_cast<int32_t*>(type);
        if (auto* type = param.GetSpecAvgTypeExAddr()) return reinterpret_cast<int32_t*>(type);
        return reinterpret_cast<int32_t*>(param.GetStatAvgTypeAddr());
    };
    for (const auto& c : cases) {
        Param from = Define(c.from), to = Define(c.to, Spec);
        *place(from) = c.value;
        *place(to) = 1000;
        to.TakeSpecAvgType(&from);
        EXPECT_EQ(*place(to), c.expected) << int(c.from) << " to " << int(c.to);
    }
}

}  // namespace
}  // namespace kovra
