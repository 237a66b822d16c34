#include <cmath>
#include <gtest/gtest.h>
#include <map>

#include "kovra/measure/definitions.h"
#include "kovra/measure/records.h"

namespace kovra {
namespace {

using enum DataType;
using Param = DataCellTypeParam;
using Kinds = std::set<int>;
using Channels = std::vector<uint8_t>;

/// The kinds whose default definition passes a test.
template <class Test>
Kinds Which(Test test) {
    Kinds kinds;
    for (int kind = 0; kind <= 36; ++kind) {
        if (test(Define(DataType{kind}))) kinds.insert(kind);
    }
    return kinds;
}

TEST(DataCellTypeQueries, RatesTimesAndLengths) {
    const struct {
        int kind, fs, checkFs;
        double deltaX;
        int length;
        double baseTime;
        int channels;
    } cases[] = {
        {0, 65536, 0, 1, 1, 0, 0},
        {1, 4096, 4096, 1, 1, 1, 1},
        {2, 4096, 4096, 1. / 4096, 4096, 1, 1},
        {3, 4096, 4096, 1. / 4096, 4096, 1, 2},
        {4, 4096, 4096, 1, 1601, 1, 1},
        {5, 16384, 16384, 4, 1601, 0.25, 2},
        {6, 65536, 0, 1, 1, 0, 1},
        {7, 65536, 1024, 1. / 1024, 4096, 4, 1},
        {8, 65536, 1024, 1. / 1024, 4096, 4, 2},
        {9, 65536, 0, 1, 11, 0, 1},
        {10, 65536, 0, 1, 1, 0, 1},
        {11, 2048, 2048, 1, 801, 1, 2},
        {12, 65536, 65536, 1, 1, 0.0625, 1},
        {13, 65536, 4096, 1, 1601, 1, 1},
        {14, 65536, 65536, 1. / 65536, 4096, 0.0625, 1},
        {15, 65536, 0, 1, 1, 0, 1},
        {16, 65536, 0, 1, 1, 0, 2},
        {17, 4096, 4096, 1, 1, 1, 2},
        {18, 65536, 0, 1, 1, 0, 1},
        {19, 65536, 65536, 1, 11, 0.125, 1},
        {20, 65536, 65536, 1, 1, 1, 1},
        {21, 65536, 65536, 1, 1, 1, 1},
        {22, 4096, 4096, 1. / 4096, 2048, 1, 1},
        {23, 65536, 65536, 1, 1, 0, 1},
        {24, 65536, 0, 1, 1, 0, 2},
        {25, 65536, 65536, 1. / 65536, 1, 0, 0},
        {26, 65536, 0, 1, 1, 0, 0},
        {27, 196608, 196608, 1, 1, 0, 1},
        {28, 65536, 0, 1, 11, 0, 2},
        {29, 0, 0, 1. / 16, 401, 0, 1},
        {30, 65536, 0, 1, 1, 0, 0},
        {31, 65536, 0, 1, 1, 0, 0},
        {32, 65536, 65536, 1, 1, 0, 3},
        {33, 4096, 4096, 1, 1, 1, 2},
    };
    // The lowest rate that would do, for the kinds where it is not the rate of the signal.
    const std::map<int, int> minimalFs = {{6, 0},  {7, 4096}, {8, 4096},  {9, 1024},  {10, 1024},
                                          {15, 0}, {16, 0},   {24, 1024}, {28, 1024}, {29, 8192}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.kind);
        const Param param = Define(DataType{c.kind});
        EXPECT_EQ(param.GetFsFromRow(), c.fs);
        EXPECT_EQ(param.GetMinimalFsc(), minimalFs.contains(c.kind) ? minimalFs.at(c.kind) : c.fs);
        EXPECT_EQ(param.GetCheckFs(), c.checkFs);
        EXPECT_DOUBLE_EQ(param.GetDeltaT(), c.checkFs ? 1. / c.checkFs : c.fs ? 1. / c.fs : 1);
        EXPECT_DOUBLE_EQ(param.GetDeltaX(), c.deltaX);
        EXPECT_EQ(param.GetOutDataLen(), c.length);
        EXPECT_DOUBLE_EQ(param.GetBaseTime(), c.baseTime);
        EXPECT_EQ(param.GetChCnt(), c.channels);

        EXPECT_EQ(Define(MinMax, DataType{c.kind}).GetOutDataLen(), c.length);
        EXPECT_EQ(Define(Density, DataType{c.kind}).GetOutDataLen(), 1);
        EXPECT_EQ(Define(Density, DataType{c.kind}).GetFsFromRow(), c.fs);
    }
}

TEST(DataCellTypeQueries, Zoom) {
    const struct {
        float center;
        double start, repaired;
        int fs;
    } cases[] = {{100, 0, 800, 4096}, {25000, 24000, 24800, 65536}, {6400, 5600, 6400, 32768}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.center);
        Param param = Define(Spec);
        param.spec.spec_trueZoom = true;
        param.spec.spec_freqCenter = c.center;
        param.spec.spec_highpass = 0;
        EXPECT_EQ(param.GetX1(), c.start);
        EXPECT_EQ(param.GetRepairedFreqCenter(), c.repaired);
        EXPECT_EQ(param.GetFsFromRow(), c.fs);
        EXPECT_EQ(param.GetCheckFs(), 2048);
        EXPECT_EQ(param.GetFilterF1(), 0);
        EXPECT_EQ(param.GetFilterF2(), GetBandByFsc(c.fs));
        EXPECT_FALSE(param.IsTurnOffCodecHighpassNeeded());

        param.spec.spec_fullSpec = true;
        EXPECT_EQ(param.GetX1(), -1600);
        EXPECT_EQ(param.GetRepairedFreqCenter(), 0);
        EXPECT_EQ(param.GetOutDataLen(), 3201);
    }
}

TEST(DataCellTypeQueries, FastInputs) {
    Param param = Define(Stat);
    param.stat.stat_lowpass = 30000;
    EXPECT_EQ(param.GetFsFromRow(), 196608);
    EXPECT_EQ(param.GetFilterF2(), 30000);
    EXPECT_TRUE(param.IsFast() && param.CanBeFast());
    EXPECT_TRUE(param.CanBeFast(0, false));
    EXPECT_FALSE(param.CanBeFast(1, false));
    EXPECT_TRUE(param.CanBeFast(1, true));
    param.subtype = RXC_Subtype::ManualEntry;
    EXPECT_FALSE(param.IsFast());
    EXPECT_TRUE(param.CanBeFast());
    EXPECT_EQ(param.GetTotalTime(TrigEnum::Freerun), 0);

    // The lines lie where the fast rate puts them, 3 Hz apart.
    param = Define(Spec);
    param.spec.spec_lowpass = 90000;
    param.spec.spec_lines = 25600;
    EXPECT_EQ(param.GetDeltaX(), 3);
    EXPECT_EQ(param.GetOutDataLen(), 30001);
    EXPECT_DOUBLE_EQ(param.GetBaseTime(), 1. / 3);
    param.spec.spec_lowpass = 90001;  // no input reaches it
    EXPECT_EQ(param.GetFsFromRow(), 65536);

    param = Define(DataType::Record);
    param.record.signalSettings.fs = 196608;
    EXPECT_TRUE(param.IsFast() && param.CanBeFast() && param.CanBeFast(0, false));
    EXPECT_FALSE(param.CanBeFast(1, false) || param.CanBeFast(4, false));
    param.record.recordSettings.trigger = RXC_RecorderTrigger::Amplitude;
    param.record.recordSettings.triggerChannel = 2;
    EXPECT_FALSE(param.CanBeFast(0, false));
    param.record.signalSettings.fs = 100000;
    EXPECT_EQ(param.GetFsFromRow(), 65536);

    EXPECT_EQ(Which([](const Param& p) { return p.CanBeFast(); }), Kinds({6, 7, 8, 15, 16, 18, 27}));
    EXPECT_EQ(Which([](const Param& p) { return p.IsFast(); }), Kinds({27}));
    param = Define(EnvTime);
    param.etime.etime_preEnvLowpass = 90000;
    EXPECT_TRUE(param.IsFast() && param.CanBeFast(0, false));
    EXPECT_FALSE(param.CanBeFast() || param.CanBeFast(1, false));
}

TEST(DataCellTypeQueries, TotalTime) {
    Param time = Define(Time);
    time.time.time_avg = 10;
    EXPECT_EQ(time.GetTotalTime(TriggerParam::def), 10);

    Param spec = Define(Spec);
    spec.spec.spec_lines = 400;
    spec.spec.spec_lowpass = 1000;
    spec.spec.spec_avg = 4;
    spec.spec.spec_overlap = 50;
    EXPECT_DOUBLE_EQ(spec.GetTotalTime(TrigEnum::Freerun), 1);
    EXPECT_DOUBLE_EQ(spec.GetTotalTime(TrigEnum::Amplitude), 1.6);
    EXPECT_DOUBLE_EQ(spec.GetSecondAvgTime(TrigEnum::Freerun), 0.2);
    spec.spec.spec_overlap = 250;  // as in a damaged file
    EXPECT_DOUBLE_EQ(spec.GetTotalTime(TrigEnum::Freerun), 0.4);
    spec.spec.spec_overlap = 50;
    spec.spec.spec_avg = 0;
    EXPECT_DOUBLE_EQ(spec.GetTotalTime(TrigEnum::Freerun), 0.4);

    spec.spec.spec_avgType = SpecAveragingTypesEx::TimeSynchro;
    EXPECT_TRUE(spec.NeedsTachoIfAveraged());
    EXPECT_FALSE(spec.IsOverlapEnabled(TrigEnum::Freerun));
    EXPECT_EQ(spec.GetUsedSpecAvgType(), SpecAveragingTypes::Linear);
    spec.spec.spec_trueZoom = true;
    EXPECT_FALSE(spec.NeedsTachoIfAveraged());
    EXPECT_EQ(spec.GetUsedOverlap(TrigEnum::Freerun), 50);

    Param sound = Define(EquivalentSoundLevel);
    sound.eqsound.eqsound_time = 100000;
    EXPECT_EQ(sound.GetBaseTime(), 100000);
}

TEST(DataCellTypeQueries, SpeedControledSignals) {
    Param param = Define(Time);
    param.time.time_speedControled = true;
    param.time.time_ns = 4;
    param.time.time_avg = 5;
    EXPECT_EQ(param.GetOutDataLen(), 4 * 4096 * 2);
    EXPECT_EQ(param.GetBaseTime(), 0);
    EXPECT_FALSE(param.IsAveragged());
    param.time.time_ns = 65536;  // the product needs more than 32 bits
    param.time.time_lowpass = 25600;
    EXPECT_EQ(param.GetOutDataLen(), 819200);
    EXPECT_EQ(Param::GetSpeedControledAllocLen(65536, 65536, Limits::def), 819200);
    param.time.time_speedControled = false;
    EXPECT_EQ(param.GetOutDataLen(), 65536);
    EXPECT_TRUE(param.IsAveragged());
}

TEST(DataCellTypeQueries, DamagedDefinitionsHaveSaneLengths) {
    for (int kind = 1; kind <= 35; ++kind) {
        SCOPED_TRACE(kind);
        ReadDamaged(Define(DataType{kind}, kind == 35 ? Spec : Stat), [](const Param& param) {
            EXPECT_GE(param.GetOutDataLen(), 0);
            EXPECT_GE(param.GetFsFromRow(), 0);
            EXPECT_TRUE(param.GetBaseTime() >= 0 && std::isfinite(param.GetBaseTime()));
            EXPECT_TRUE(param.GetDeltaX() > 0 && std::isfinite(param.GetDeltaX()));
            EXPECT_TRUE(param.GetDeltaT() > 0 && std::isfinite(param.GetDeltaT()));
            param.GetRepairedRevolutions();
        });
    }
}

TEST(DataCellTypeQueries, SamplesAndLines) {
    Param time = Define(Time), spec = Define(Spec);
    spec.spec.spec_lines = 3000;
    EXPECT_TRUE(time.SetNsEquivalent(spec));
    EXPECT_EQ(time.time.time_ns, 8192);
    spec.spec.spec_lines = 30000;
    EXPECT_FALSE(time.SetNsEquivalent(spec) || time.SetNsEquivalent(Define(Speed)));
    EXPECT_EQ(time.time.time_ns, 8192);

    EXPECT_TRUE(spec.SetLinesEquivalent(time));
    EXPECT_EQ(spec.spec.spec_lines, 3200);
    time.time.time_ns = 100000;
    EXPECT_TRUE(spec.SetLinesEquivalent(time));
    EXPECT_EQ(spec.spec.spec_lines, 25600);
    EXPECT_FALSE(spec.SetLinesEquivalent(Define(Speed)) || time.SetLinesEquivalent(spec));
}

TEST(DataCellTypeQueries, Orders) {
    Param param = Define(PhaseShift);
    param.pshift.pshift_order = 0.3f;
    EXPECT_EQ(param.GetMinOrder(), 0.3f);
    EXPECT_EQ(param.GetRepairedRevolutions(), 20u);
    param.pshift.pshift_freq = 50;
    EXPECT_EQ(param.GetMinOrder(), 1);
    EXPECT_EQ(param.GetRepairedRevolutions(), 4u);

    param = Define(Orda);
    param.orda.orda_orders.half = true;
    EXPECT_EQ(param.GetRepairedRevolutions(), 8u);
    param.orda.orda_revolutions = 100;
    EXPECT_EQ(param.GetRepairedRevolutions(), 100u);
    EXPECT_EQ(Define(FOrbit).GetRepairedRevolutions(), 0u);
}

TEST(DataCellTypeQueries, Channels) {
    EXPECT_EQ(DefineManualEntry(Stat).GetChCnt(), 0);
    EXPECT_EQ(DefineManualEntry(Speed).GetChCnt(), 1);
    EXPECT_EQ(DefineManualEntry(Speed).GetTachoChannels(), Channels({0}));
    EXPECT_EQ(Define(Orbit).GetAcChannels(), Channels({0, 1}));
    EXPECT_EQ(Define(Ultrasound).GetAcChannels(), Channels({0}));
    EXPECT_EQ(Define(Gaps).GetDcChannels(), Channels({0, 1}));
    EXPECT_EQ(Define(Gaps).GetAcChannels(), Channels());
    EXPECT_EQ(Define(Orbit).GetDcChannels(), Channels());

    Param mca = Define(Mca);
    EXPECT_EQ(mca.GetAcChannels(), Channels({0, 1, 2}));
    mca.mca.mca_threeChannels = 0;
    EXPECT_EQ(mca.GetAcChannels(), Channels({0}));
    EXPECT_EQ(mca.GetChCnt(), 3);

    Param recording = Define(DataType::Record);
    recording.record.signalSettings.acUsed[0] = 0;
    for (const int i : {1, 3})
        recording.record.signalSettings.acUsed[i] = recording.record.signalSettings.dcUsed[i] = 1;
    recording.record.signalSettings.bank = 1;
    recording.record.recordSettings.trigger = RXC_RecorderTrigger::Amplitude;
    recording.record.recordSettings.triggerChannel = 1;
    EXPECT_EQ(recording.GetAcChannels(), Channels({5, 7, 5}));
    EXPECT_EQ(recording.GetDcChannels(), Channels({5, 7}));
    std::set<uint8_t> all = {1};
    recording.GetAcChannels(all);
    EXPECT_EQ(all, std::set<uint8_t>({1, 5, 7}));
    Channels used = {9};
    recording.GetUsedAcChannels(used);
    EXPECT_EQ(used, Channels({1, 3}));
}

TEST(DataCellTypeQueries, WhatKindsNeedAndAllow) {
    EXPECT_EQ(Which([](const Param& p) { return p.NeedsSensorAngles(); }), Kinds({3, 16, 17, 28, 33}));
    EXPECT_EQ(Which([](const Param& p) { return p.NeedsTacho(); }), Kinds({9, 10, 24, 28, 29}));
    EXPECT_EQ(Which([](const Param& p) { return p.NeedsTachoIfAveraged(); }), Kinds({2, 3}));
    EXPECT_EQ(Which([](const Param& p) { return p.IsTurnOffCodecHighpassNeeded(); }), Kinds({3, 17, 33}));
    EXPECT_EQ(Which([](const Param& p) { return p.IsSpeedFscBetter(); }),
              Kinds({6, 7, 8, 9, 10, 12, 13, 14, 15, 16, 23, 24, 28, 29, 32}));
    EXPECT_EQ(Which([](const Param& p) { return p.IsUserHipassAllowed(); }),
              Kinds({1, 2, 3, 4, 7, 8, 12, 13, 14, 17, 22, 33, 34, 35}));
    EXPECT_EQ(Which([](const Param& p) { return !p.IsIntegrableHipass(&Limits::def); }),
              Kinds({0, 6, 7, 8, 12, 13, 14, 15, 16, 18, 25, 26, 27, 30, 31, 36}));
    EXPECT_EQ(Which([](const Param& p) { return !p.IsUserLopassAllowed(); }), Kinds({4, 5, 11, 22, 29}));
    EXPECT_EQ(Which([](const Param& p) { return p.IsOctWeightingAllowed(); }), Kinds({19, 20, 21}));
    EXPECT_EQ(Which([](const Param& p) { return p.IsSpeedTachoNeeded(); }), Kinds({32}));
    EXPECT_EQ(Which([](const Param& p) { return p.IsRelayAble(); }), Kinds({1, 6, 12, 15, 17, 18, 20, 21}));
    EXPECT_EQ(Which([](const Param& p) { return p.LimitsEnabled(); }), Kinds({1, 6, 12, 15, 17, 20, 21}));

    Param param = Define(Spec);
    param.spec.spec_fullSpec = true;
    EXPECT_TRUE(param.NeedsSensorAngles());
    EXPECT_EQ(param.GetChCnt(), 2);
    param = Define(Aps);
    param.aps.aps_freq = 25;
    EXPECT_TRUE(param.IsPhaseShiftFreqUser());
    EXPECT_FALSE(param.NeedsTacho() || param.NeedsOnePulsePerRotation());

    EXPECT_TRUE(Define(Density).IsPermissibleType2(IrTemperature));
    EXPECT_FALSE(Define(Density).IsPermissibleType2(Spec));
    EXPECT_TRUE(Define(MinMax).IsPermissibleType2(Spec));
    EXPECT_FALSE(Define(Stat).IsPermissibleType2(Stat));
}

TEST(DataCellTypeQueries, SortsOfAlarmLimits) {
    const struct {
        DetectTypes detect;
        float highpass, lowpass;
        Unit unit;
        bool iso, maker;
    } cases[] = {
        {DetectTypes::Rms, 10, 1000, Unit::mm_in_sec, true, true},
        {DetectTypes::ScaledPeakPeak, 10, 1000, Unit::inch_in_sec, true, true},
        {DetectTypes::Rms, 2, 1000, Unit::mm_in_sec, false, true},
        {DetectTypes::Rms, 10, 1600, Unit::mm_in_sec, false, false},
        {DetectTypes::Rms, 500, 16000, Unit::g, false, true},
        {DetectTypes::Rms, 10, 1000, Unit::g, false, false},
        {DetectTypes::TruePeakPeak, 10, 1000, Unit::mm_in_sec, false, false},
        {DetectTypes::TruePeakPeak, 500, 16000, Unit::g, false, false},
    };
    for (const auto& c : cases) {
        Param param = Define(Stat);
        param.stat.stat_detect = c.detect;
        param.stat.stat_highpass = c.highpass;
        param.stat.stat_lowpass = c.lowpass;
        param.stat.stat_unit = c.unit;
        EXPECT_EQ(param.IsoLimitsEnabled(), c.iso) << &c - cases;
        EXPECT_EQ(param.LumboLimitsEnabled(), c.maker) << &c - cases;
    }
    EXPECT_FALSE(Define(Density).IsoLimitsEnabled() || Define(Density).LumboLimitsEnabled());
}

TEST(DataCellTypeQueries, Menus) {
    using Menu = std::vector<float>;
    const auto fmin = [](DataType type, int integrations) {
        const float* values = nullptr;
        uint32_t count = 0;
        Define(type).GetMenuFmin(integrations, values, count);
        return Menu(values, values + count);
    };
    const auto fmax = [](const Param& param) {
        const float* values = nullptr;
        uint32_t count = 0;
        param.GetMenuFmax(values, count);
        return Menu(values, values + count);
    };
    EXPECT_EQ(fmin(Stat, 0), Menu({0, 1, 2, 10}));
    EXPECT_EQ(fmin(Stat, 2), Menu({1, 2, 10}));
    EXPECT_EQ(fmin(Dorn2, 0), Menu({500}));
    EXPECT_EQ(fmin(EnvSpec, 0), Menu({500, 5000}));
    EXPECT_EQ(fmax(Define(Spec2)), Menu({25600, 12800, 6400, 3200, 1600, 1000, 800, 400, 200, 100, 50, 25}));
    EXPECT_EQ(Which([&](const Param& p) { return fmax(p).front() == 90000; }),
              Kinds({1, 2, 3, 4, 11, 12, 13, 14, 17, 22, 29, 33, 34, 35}));
    EXPECT_EQ(fmax(Define(Spec)).size(), 12u);
    EXPECT_EQ(fmax(Define(EnvStat)), Menu({90000, 25600, 16000}));
    Param zoom = Define(Spec);
    zoom.spec.spec_trueZoom = true;
    EXPECT_EQ(fmax(zoom).front(), 12800);
}

}  // namespace
}  // namespace kovra
