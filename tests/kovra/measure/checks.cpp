#include "kovra/measure/checks.h"

#include <cmath>
#include <gtest/gtest.h>
#include <sstream>

#include "kovra/measure/definitions.h"

using namespace kovra;

namespace pelta {

namespace {

/// What a setting must be, with the number of the setting: "11 <= 12800", "11 < #12" for another setting.
std::string Text(const Error& error) {
    constexpr const char* signs[] = {"invalid", "<", "<=", ">", ">=", "!="};
    std::ostringstream text;
    text << error.id << " " << signs[static_cast<int>(error.code) - 1];
    std::visit(
        [&]<class Detail>(const Detail& detail) {
            constexpr bool isSetting = std::is_same_v<Detail, ErrorDetailOtherParam>;
            if constexpr (requires { detail.value; }) text << (isSetting ? " #" : " ") << detail.value;
        },
        error.detail);
    return text.str();
}

std::string Text(const ErrorList& list) {
    std::string text;
    for (const Error& error : list)
        text += (text.empty() ? "" : ", ") + Text(error);
    return text;
}

TEST(PeltaLimitsTest, Checkers) {
    const auto check = [](const auto& checker, auto value) {
        ErrorList list;
        const bool passed = checker.Check(9, value, list);
        EXPECT_EQ(passed, list.empty());
        return Text(list);
    };
    const float nan = std::nanf("");

    EXPECT_EQ(check(limits::angle, -180), "");
    EXPECT_EQ(check(limits::angle, 360), "");
    EXPECT_EQ(check(limits::angle, FLT_MAX), "");
    EXPECT_EQ(check(limits::angle, 360.5), "9 <= 360");
    EXPECT_EQ(check(limits::angle, nan), "9 >= -180");
    EXPECT_EQ(check(limits::sensitivity, -0.0f), "9 != 0");
    EXPECT_EQ(check(limits::sensitivity, nan), "");
    EXPECT_EQ(check(limits::thlevel, 0), "9 > 0");
    EXPECT_EQ(check(limits::thlevel, 10), "");
    EXPECT_EQ(check(limits::thlevel, 11), "9 <= 10");
    EXPECT_EQ(check(limits::pulses, 1e6), "9 < 1e+06");
    EXPECT_EQ(check(limits::pulses, nan), "9 > 0");
    EXPECT_EQ(check(limits::fpshift, 0), "");
    EXPECT_EQ(check(limits::fpshift, 0.5), "");
    EXPECT_EQ(check(limits::fpshift, 0.25), "9 >= 0.5");
    EXPECT_EQ(check(limits::channelAc, 2), "");
    EXPECT_EQ(check(limits::channelAc, 3), "9 <= 2");
    EXPECT_EQ(check(limits::type, DataType::Spec2), "9 invalid");
    EXPECT_EQ(check(limits::ords, OrdersParam{.half = true, .highest = 10}), "");
    EXPECT_EQ(check(limits::ords, OrdersParam{.half = true, .highest = 9}), "9 invalid");
}

TEST(PeltaLimitsTest, WiderFrequenciesEndWithTheirScope) {
    const auto passes = [](float fmin, float fmax) {
        DataCellTypeParam definition;
        definition.stat.stat_highpass = fmin;
        definition.stat.stat_lowpass = fmax;
        ErrorList list;
        return CheckDatacell(definition, list);
    };
    EXPECT_FALSE(passes(25000, 50000));
    try {
        const WiderFrequencies wider({0, 30000}, {25, 50000});
        EXPECT_TRUE(passes(25000, 50000));
        EXPECT_FALSE(passes(25000, 60000));
        throw std::runtime_error("");
    } catch (const std::runtime_error&) {
    }
    EXPECT_FALSE(passes(25000, 50000));
    EXPECT_TRUE(passes(100, 60000));
}

TEST(PeltaExtensionsTest, DefaultsOfMeasuredKindsAreValid) {
    for (int type = 0; type <= 36; ++type) {
        DataCellTypeParam definition = Define(DataType(type));
        const bool measured = std::ranges::find(menu::types, definition.type) != menu::types.end();
        ErrorList list;
        EXPECT_EQ(CheckDatacell(definition, list), measured) << type;
        EXPECT_EQ(Text(list), measured ? "" : "0 invalid") << type;
    }
}

/// The errors of a definition, which must have none any more after a repair.
template <class Record>
std::string ErrorsOf(DataType type, Record DataCellTypeParam::*place, const Record& record) {
    DataCellTypeParam definition = Define(type);
    definition.*place = record;
    ErrorList list;
    EXPECT_FALSE(CheckDatacell(definition, list));

    RepairDatacell(definition);
    ErrorList left;
    EXPECT_TRUE(CheckDatacell(definition, left)) << static_cast<int>(type) << ": " << Text(left);
    return Text(list);
}

TEST(PeltaExtensionsTest, EachFieldOfEachKind) {
    using D = DataCellTypeParam;
    const SpecWindow window{.type = SpecWindows(5)};
    const auto avgType = StatAveragingTypes(4);
    const auto specAvgType = SpecAveragingTypes::Exponential;

    EXPECT_EQ(ErrorsOf(DataType::Stat, &D::stat,
                       {.stat_detect = DetectTypes(8),
                        .stat_highpass = -1,
                        .stat_lowpass = 1e6,
                        .stat_channel = 3,
                        .stat_ns = 100,
                        .stat_avgType = avgType}),
              "4 <= 2, 2 invalid, 11 >= 0, 12 <= 90000, 14 invalid, 41 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Time, &D::time,
                       {.time_highpass = 13000, .time_lowpass = 24, .time_channel = 3, .time_ns = 0}),
              "4 <= 2, 11 <= 12800, 12 >= 25, 11 < #12, 14 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Orbit, &D::orbit,
                       {.orbit_lowpass = 24, .orbit_channel1 = 3, .orbit_channel2 = 4, .orbit_ns = 1}),
              "5 <= 2, 6 <= 2, 12 >= 25, 14 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Spec, &D::spec,
                       {.spec_highpass = 1000,
                        .spec_lowpass = 1000,
                        .spec_channel = 3,
                        .spec_lines = 30,
                        .spec_overlap = 76,
                        .spec_window = window,
                        .spec_avgType = SpecAveragingTypesEx::Exponential}),
              "4 <= 2, 47 invalid, 13 invalid, 11 < #13, 15 invalid, 17 <= 75, 40 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Speed, &D::speed, {.speed_unit = Unit::g, .speed_avgType = avgType}),
              "10 invalid, 41 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Dorn, &D::dorn,
                       {.dorn_highpass = -1, .dorn_fs = 65536, .dorn_channel = 3, .dorn_ns = 3}),
              "4 <= 2, 22 >= 0, 23 invalid, 14 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Orda, &D::orda,
                       {.orda_channel = 3, .orda_orders = {.highest = 7}, .orda_avgType = specAvgType}),
              "4 <= 2, 24 invalid, 39 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Aps, &D::aps,
                       {.aps_channel = 3, .aps_avgType = specAvgType, .aps_revolutions = 5}),
              "4 <= 2, 25 invalid, 39 invalid");
    EXPECT_EQ(ErrorsOf(DataType::EnvStat, &D::estat,
                       {.estat_detect = DetectTypes(-1),
                        .estat_preEnvHighpass = 4,
                        .estat_preEnvLowpass = 3,
                        .estat_channel = 3,
                        .estat_ns = 3,
                        .estat_unit = Unit::mm_in_sec,
                        .estat_avgType = avgType}),
              "4 <= 2, 10 invalid, 2 invalid, 18 >= 5, 19 >= 25, 18 < #19, 14 invalid, 41 invalid");
    EXPECT_EQ(
        ErrorsOf(DataType::EnvSpec, &D::espec,
                 {.espec_preEnvHighpass = 1600,
                  .espec_preEnvLowpass = 1600,
                  .espec_postEnvLowpass = 3201,
                  .espec_channel = 3,
                  .espec_lines = 3,
                  .espec_window = window,
                  .espec_unit = Unit::mm,
                  .espec_overlap = 80,
                  .espec_avgType = specAvgType}),
        "4 <= 2, 47 invalid, 10 invalid, 18 < #19, 21 <= #19, 21 invalid, 15 invalid, 17 <= 75, 39 invalid");
    EXPECT_EQ(ErrorsOf(DataType::EnvTime, &D::etime,
                       {.etime_preEnvHighpass = 13000,
                        .etime_preEnvLowpass = 13000,
                        .etime_channel = 3,
                        .etime_ns = 3,
                        .etime_unit = Unit::mm}),
              "4 <= 2, 10 invalid, 18 <= 12800, 18 < #19, 14 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Dc, &D::dc, {.dc_channel = 3, .dc_avgType = avgType}), "7 <= 2, 41 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Gaps, &D::gaps, {.gaps_channel1 = 3, .gaps_channel2 = 3}),
              "8 <= 2, 9 <= 2, 8 != #9");
    EXPECT_EQ(ErrorsOf(DataType::Smax, &D::smax,
                       {.smax_lowpass = 25,
                        .smax_channel1 = 2,
                        .smax_channel2 = 2,
                        .smax_ns = 3,
                        .smax_avgTypeMask = 4,
                        .smax_highpass = 25}),
              "5 != #6, 11 < #12, 14 invalid, 41 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Vesko, &D::vesko,
                       {.vesko_channel = 3,
                        .vesko_alarms = Alarms(6),
                        .vesko_velHighpass = 20,
                        .vesko_velLimitCoef = 0,
                        .vesko_accHighpass = 12801,
                        .vesko_accLimitCoef = -1}),
              "4 <= 2, 29 invalid, 43 <= 10, 45 > 0, 44 <= 12800, 46 > 0");
    EXPECT_EQ(ErrorsOf(DataType::PhaseShift, &D::pshift,
                       {.pshift_channel1 = 1, .pshift_channel2 = 1, .pshift_revolutions = 3}),
              "5 != #6, 25 invalid");
    EXPECT_EQ(ErrorsOf(DataType::PhaseShift, &D::pshift, {.pshift_freq = 10, .pshift_revolutions = 3}),
              "26 invalid");
    EXPECT_EQ(ErrorsOf(DataType::Record, &D::record,
                       {.signalSettings = {.fs = 100},
                        .recordSettings = {.length = -1,
                                           .trigger = RXC_RecorderTrigger(3),
                                           .triggerChannel = 3,
                                           .pretrigger = 11}}),
              "28 invalid, 30 >= 0, 33 invalid, 36 <= 10, 34 <= 2");

    // Through a window without a length a spectrum sees nothing.
    for (const SpecWindows type : {SpecWindows::Transient, SpecWindows::Exponential}) {
        EXPECT_EQ(ErrorsOf(DataType::Spec, &D::spec, {.spec_window = {.type = type, .length = 0}}), "49 > 0");
        EXPECT_EQ(ErrorsOf(DataType::EnvSpec, &D::espec, {.espec_window = {.type = type, .length = -1}}),
                  "49 > 0");
    }
    DataCellTypeParam hanning = Define(DataType::Spec);
    hanning.spec.spec_window.length = 0;
    ErrorList list;
    EXPECT_TRUE(CheckDatacell(hanning, list)) << "it has none to set";
}

TEST(PeltaExtensionsTest, RepairTakesNoMoreThanItMust) {
    DataCellTypeParam definition = Define(DataType::Orbit);
    definition.orbit.orbit_channel1 = definition.orbit.orbit_channel2 = 1;
    RepairDatacell(definition);
    EXPECT_EQ(definition, Define(DataType::Orbit));

    // The default of the first channel is the other one's value.
    definition.orbit.orbit_channel2 = 0;
    RepairDatacell(definition);
    EXPECT_EQ(definition, Define(DataType::Orbit));

    definition = Define(DataType::EnvStat);
    definition.estat.estat_preEnvHighpass = 600;
    definition.estat.estat_preEnvLowpass = 550;
    RepairDatacell(definition);
    EXPECT_EQ(definition.estat.estat_preEnvHighpass, 500);
    EXPECT_EQ(definition.estat.estat_preEnvLowpass, 550);
    definition.estat.estat_preEnvLowpass = 400;
    RepairDatacell(definition);
    EXPECT_EQ(definition, Define(DataType::EnvStat));

    definition = Define(DataType::Spec2);
    definition.spec2.spec2_channel1 = 100;
    const DataCellTypeParam unknown = definition;
    RepairDatacell(definition);
    EXPECT_EQ(definition, unknown) << "a kind that is not measured stays";
}

TEST(PeltaExtensionsTest, RepairedFrequenciesGoTogether) {
    const float values[] = {-1, 5, 30, 40, 400, 600, 1600, 3200, 12800, 25600, 100000, std::nanf("")};
    DataCellTypeParam definition = Define(DataType::EnvSpec);
    for (float low : values) {
        for (float high : values) {
            for (float post : values) {
                definition.espec.espec_preEnvHighpass = low;
                definition.espec.espec_preEnvLowpass = high;
                definition.espec.espec_postEnvLowpass = post;
                RepairDatacell(definition);
                ErrorList list;
                EXPECT_TRUE(CheckDatacell(definition, list)) << low << " " << high << " " << post;
            }
        }
    }
}

TEST(PeltaExtensionsTest, OnlyTheDefinitionStartsAnew) {
    ErrorList list;
    list.add({0, Errors::InvalidValue, {}});
    EXPECT_FALSE(CheckVesko(VeskoParam::def, list));
    EXPECT_TRUE(CheckDatacell(DataCellTypeParam::def, list));
}

/// The errors of a record, which must have none any more after a repair.
template <class Record>
std::string ErrorsOf(bool check(const Record&, ErrorList&), void repair(Record&), Record record) {
    ErrorList list, left;
    check(record, list);
    repair(record);
    EXPECT_TRUE(check(record, left)) << Text(left);
    return Text(list);
}

TEST(PeltaExtensionsTest, SensorsAndTrigger) {
    EXPECT_EQ(ErrorsOf(CheckAcSensor, RepairAcSensor, {.sensitivity = 0, .angle = -181}),
              "3 != 0, 5 >= -180");
    EXPECT_EQ(ErrorsOf(CheckDcSensor, RepairDcSensor, {.sensitivity = 0, .angle = 361}), "3 != 0, 5 <= 360");
    EXPECT_EQ(ErrorsOf(CheckTachoSensor, RepairTachoSensor,
                       {.threshold = 0, .pulsesPerRotation = 0, .minSpeed = 0}),
              "0 > 0, 1 > 0, 2 >= 0.01");
    EXPECT_EQ(
        ErrorsOf(CheckTrigger, RepairTrigger,
                 {.mode = TrigModeEnum(2),
                  .source = TrigEnum(6),
                  .pretrig = 101,
                  .amplChannel = 3,
                  .runupMode = RunupModeEnum(6),
                  .speedChange = 0,
                  .timeChange = 1e9,
                  .externalEdge = Edges(2),
                  .externalLevel = 10.5,
                  .amplTachoHysteresis = 0}),
        "0 invalid, 1 invalid, 2 > 0, 3 < 1e+09, 4 invalid, 5 <= 100, 7 <= 2, 8 invalid, 9 <= 10, 11 > 0");

    // Choices are compared as signed numbers.
    EXPECT_EQ(ErrorsOf(CheckTrigger, RepairTrigger, {.mode = TrigModeEnum(-1)}), "");
    EXPECT_EQ(ErrorsOf(CheckRecord, RepairRecord, {.recordSettings = {.trigger = RXC_RecorderTrigger(-1)}}),
              "");
}

TEST(PeltaExtensionsTest, UnitMeasurability) {
    const auto check = [](const Unit& from, const Unit& to, DataType kind) {
        return CheckUnitMeasurability(&from, &to, kind);
    };
    EXPECT_TRUE(check(Unit::g, Unit::mm_in_sec, DataType::Stat));
    EXPECT_FALSE(check(Unit::mm_in_sec, Unit::g, DataType::Stat));
    EXPECT_TRUE(check(Unit::mm_in_sec, Unit::g, DataType::Aps));
    EXPECT_FALSE(check(Unit::g, Unit::mm_in_sec, DataType::EnvStat));
}

}  // namespace

}  // namespace pelta
