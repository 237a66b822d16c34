#include "wrapper/run/limitschecker.h"

#include <cfloat>
#include <gtest/gtest.h>

#include "kovra/project/projectanalyser.h"
#include "parsejson.h"
#include "text/strings.h"

namespace {

using kovra::DataCellTypeParam;
using kovra::DetectTypes;
using kovra::Unit;
using wrapper::Alarm;
using wrapper::AlarmEx;

constexpr Alarm OK = {0, 0x99, 0}, WARNING = {255, 240, 0}, ALERT = {255, 0x99, 0}, DANGER = {255, 0, 0};

Json::Value Parse(std::string text) {
    std::replace(text.begin(), text.end(), '\'', '"');
    return ParseJson(text);
}

/// A velocity, from 10 Hz to 1 kHz.
DataCellTypeParam Velocity(const Unit& unit = Unit::mm_in_sec, DetectTypes detect = DetectTypes::Rms) {
    DataCellTypeParam definition;
    definition.SetType(kovra::DataType::Stat, kovra::ImperialMetric::Both, true);
    definition.stat.stat_unit = unit;
    definition.stat.stat_detect = detect;
    definition.stat.stat_highpass = 10;
    definition.stat.stat_lowpass = 1000;
    return definition;
}

class Limits : public testing::Test {
protected:
    Limits() { extras["limits"]["alarms"] = kovra::ProjectAnalyser::GetDefaultAlarms(); }

    std::unique_ptr<wrapper::LimitsChecker> Make(const std::string& limits,
                                                 const DataCellTypeParam& definition = Velocity()) {
        extras["limits"]["7"] = Parse(limits);
        return wrapper::LimitsChecker::CreateFromExtras(&extras, 7, definition, nullptr, pool);
    }

    bool IsNone(const std::string& limits, const DataCellTypeParam& definition = Velocity()) {
        const auto checker = Make(limits, definition);
        return !checker->Check(1000, 50).alarm && checker->GetLimitsBorders().empty();
    }

    Json::Value extras;
    wrapper::AlarmsPool pool;
};

void ExpectZone(const AlarmEx& zone, const Alarm& alarm, const std::string& range, char letter = ' ') {
    ASSERT_TRUE(zone.alarm);
    EXPECT_EQ(*zone.alarm, alarm) << range;
    EXPECT_EQ(zone.range, range);
    EXPECT_EQ(zone.letter, letter);
}

std::vector<double> Values(const wrapper::LimitsChecker& checker) {
    std::vector<double> values;
    for (const wrapper::LimitsBorder& border : checker.GetLimitsBorders())
        values.push_back(border.value);
    return values;
}

TEST_F(Limits, OfTheUserJudgeAValue) {
    const auto checker = Make("{'type': 'user', 'lim_vals': [2, 5], 'alarm_ids': [1, 2, 4]}");
    ExpectZone(checker->Check(1.9, 0), OK, "< 2");
    ExpectZone(checker->Check(2, 0), WARNING, "> 2, < 5");
    ExpectZone(checker->Check(5, 0), DANGER, "> 5");
    EXPECT_FALSE(checker->Check(DBL_MAX, 0).alarm) << "a missing value is no danger";
    EXPECT_FALSE(checker->Check(FLT_MAX, 0).alarm);
    const auto borders = checker->GetLimitsBorders();
    ASSERT_EQ(borders.size(), 2);
    EXPECT_EQ(borders[0].value, 2);
    EXPECT_EQ(*borders[0].alarm, WARNING);
    EXPECT_EQ(*borders[1].alarm, DANGER);

    extras["limits"]["7"]["lim_unit"] = Unit::m_in_sec.ToJson();
    const auto converted = wrapper::LimitsChecker::CreateFromExtras(&extras, 7, Velocity(), nullptr, pool);
    EXPECT_EQ(Values(*converted), (std::vector<double>{2000, 5000}));
}

/// Crest factor and kurtosis have no unit, whatever older programs have stored beside their limits.
TEST_F(Limits, OfAFactorArePlainNumbers) {
    const std::string limits = "{'type': 'user', 'lim_vals': [4], 'alarm_ids': [1, 4]";
    for (const DetectTypes factor : {DetectTypes::Crest, DetectTypes::Kurtosis}) {
        for (const Unit& unit : {Unit::no_unit, Unit::mm_in_sec, Unit::inch_in_sec, Unit::g}) {
            std::string text;
            Json::ValueAsString(unit.ToJson(), text);
            const auto checker =
                Make(limits + ", 'lim_unit': " + text + "}", Velocity(Unit::mm_in_sec, factor));
            EXPECT_EQ(Values(*checker), std::vector<double>{4}) << text;
        }
        EXPECT_EQ(Values(*Make(limits + "}", Velocity(Unit::inch_in_sec, factor))), std::vector<double>{4});
    }
}

TEST_F(Limits, OfAMachineHaveLetters) {
    const std::string limits = "{'type': 'iso10816', 'mach_grp': 2, 'mach_fnd': 'rigid'}";
    const auto checker = Make(limits);
    EXPECT_EQ(Values(*checker), (std::vector<double>{1.4, 2.8, 4.5}));
    ExpectZone(checker->Check(0, 0), OK, "< 1.4", 'A');
    ExpectZone(checker->Check(2.8F, 0), ALERT, "> 2.8, < 4.5", 'C');
    ExpectZone(checker->Check(99, 0), DANGER, "> 4.5", 'D');

    ExpectZone(Make("{'type': 'iso10816', 'lim_vals': [3], 'alarm_ids': [1, 4]}")->Check(3, 0), DANGER, "> 3",
               'B');

    // With fewer alarms the worst one holds for all zones above.
    extras["limits"]["alarms"] = Parse(
        "[{'id': 9, 'severity': 3, 'color': '#0000FF'}, "
        "{'id': 8, 'severity': 1, 'color': '#009900'}]");
    pool.Clear();
    const auto few = Make(limits);
    ExpectZone(few->Check(0, 0), OK, "< 1.4", 'A');
    ExpectZone(few->Check(2, 0), DANGER, "> 1.4, < 2.8", 'B');
    ExpectZone(few->Check(9, 0), DANGER, "> 4.5", 'D');
}

TEST_F(Limits, OfTheMakerDependOnTheSpeed) {
    const auto checker = Make("{'type': 'lumbo', 'coef': 2}");
    ExpectZone(checker->Check(4.99, 50), OK, "< 5");
    ExpectZone(checker->Check(5, 50), WARNING, "> 5, < 10");
    ExpectZone(checker->Check(10, 50), DANGER, "> 10");
    ExpectZone(checker->Check(0.3, 1), WARNING, "> 0.3, < 0.6");
    EXPECT_TRUE(checker->GetLimitsBorders().empty());

    ExpectZone(Make("{'type': 'lumbo', 'alarm_ids': [4, 3, 2]}")->Check(0, 50), DANGER, "< 2.5");

    DataCellTypeParam acceleration = Velocity(Unit::g, DetectTypes::ScaledPeakPeak);
    acceleration.stat.stat_highpass = 500;
    acceleration.stat.stat_lowpass = 16000;
    const auto peaks = Make("{'type': 'lumbo'}", acceleration);
    EXPECT_EQ(*peaks->Check(1.5 * 2 * M_SQRT2 - 0.01, 200).alarm, OK);
    EXPECT_EQ(*peaks->Check(1.5 * 2 * M_SQRT2 + 0.01, 200).alarm, WARNING);
}

TEST_F(Limits, OfTheMakerNeedASpeed) {
    const auto checker = Make("{'type': 'lumbo'}");
    const auto running = wrapper::LimitsChecker::CreateFromExtras(&extras, 7, Velocity(), nullptr, pool, 50);
    for (const double unknown : {0.0, -1.0, DBL_MAX, double{FLT_MAX}}) {
        EXPECT_FALSE(checker->Check(10, unknown).alarm) << unknown;
        EXPECT_EQ(checker->Check(10, unknown).obstacle, text::MeasError.NoSpeed) << unknown;
        ExpectZone(running->Check(0.998, unknown), OK, "< 2.5");
    }
    ExpectZone(running->Check(0.998, 1), DANGER, "> 0.3");
    EXPECT_EQ(running->Check(0.998, 1).obstacle, "");
    EXPECT_EQ(Make("{'type': 'none'}")->Check(10, 0).obstacle, "");
}

/// A velocity that begins at 10 Hz lacks the vibration at a lower running speed, so a small value proves
/// nothing.
TEST_F(Limits, CallNoSlowMachineSound) {
    const std::string iso = "{'type': 'iso10816', 'mach_grp': 2, 'mach_fnd': 'rigid'}";
    DataCellTypeParam acceleration = Velocity(Unit::g);
    acceleration.stat.stat_highpass = 500;
    acceleration.stat.stat_lowpass = 16000;
    constexpr Alarm NONE = {};
    const struct {
        std::string limits;
        DataCellTypeParam definition;
        double value, speed;
        Alarm alarm;
    } cases[] = {
        {iso, Velocity(), 0.1, 5, NONE},
        {iso, Velocity(), 0.1, 10, OK},
        {iso, Velocity(), 0.1, 0, OK},
        {iso, Velocity(), 9, 5, DANGER},
        {"{'type': 'lumbo'}", Velocity(), 0.1, 5, NONE},
        {"{'type': 'lumbo'}", Velocity(), 9, 5, DANGER},
        {"{'type': 'lumbo'}", acceleration, 0.1, 5, OK},
        {"{'type': 'iso10816', 'lim_vals': [2], 'alarm_ids': [1, 4]}", acceleration, 0.1, 5, OK},
        {"{'type': 'user', 'lim_vals': [2], 'alarm_ids': [1, 4]}", Velocity(), 0.1, 5, OK},
    };
    for (const auto& c : cases) {
        const AlarmEx zone = Make(c.limits, c.definition)->Check(c.value, c.speed);
        EXPECT_EQ(zone.alarm ? *zone.alarm : NONE, c.alarm) << &c - cases;
        EXPECT_EQ(zone.obstacle, c.alarm == NONE ? text::MeasError.LowSpeed : "") << &c - cases;
    }
}

TEST_F(Limits, ThatMakeNoSenseAreNone) {
    for (const char* limits : {
             "null",
             "[1]",
             "'user'",
             "{'type': 'none'}",
             "{'type': ['user']}",
             "{'type': 'user', 'lim_vals': [2, 5], 'alarm_ids': [1, 2]}",
             "{'type': 'user', 'lim_vals': [], 'alarm_ids': [1]}",
             "{'type': 'user', 'lim_vals': [2], 'alarm_ids': [1, 5]}",
             "{'type': 'user', 'lim_vals': [2], 'alarm_ids': [1, 'x']}",
             "{'type': 'iso10816', 'mach_grp': 2, 'mach_fnd': 'soft'}",
             "{'type': 'iso10816', 'mach_fnd': 'rigid'}",
             "{'type': 'iso10816', 'mach_grp': 7, 'mach_fnd': 'rigid'}",
             "{'type': 'iso10816', 'mach_grp': 258, 'mach_fnd': 'rigid'}",
         })
        EXPECT_TRUE(IsNone(limits)) << limits;
    EXPECT_TRUE(IsNone("{'type': 'lumbo'}", Velocity(Unit::mm_in_sec, DetectTypes::TrueZeroPeak)));
    for (const Unit& unit : {Unit::g, Unit::micron}) {
        std::string text;
        Json::ValueAsString(unit.ToJson(), text);
        const std::string limits =
            "{'type': 'user', 'lim_vals': [2], 'alarm_ids': [1, 2], 'lim_unit': " + text + "}";
        EXPECT_TRUE(IsNone(limits)) << "of another quantity";
        EXPECT_FALSE(IsNone(limits, Velocity(unit)));
    }

    for (const char* file :
         {"null", "7", "{}", "{'limits': 7}", "{'limits': ['7']}", "{'limits': {'7': 7}}",
          "{'limits': {'7': {'type': 'lumbo'}}}", "{'limits': {'alarms': {}, '7': {'type': 'lumbo'}}}"}) {
        const Json::Value broken = Parse(file);
        const auto checker = wrapper::LimitsChecker::CreateFromExtras(&broken, 7, Velocity(), nullptr, pool);
        EXPECT_FALSE(checker->Check(1000, 50).alarm) << file;
    }
    EXPECT_TRUE(wrapper::LimitsChecker::CreateFromExtras(nullptr, 7, Velocity(), nullptr, pool));
}

TEST_F(Limits, ShareTheirColours) {
    const std::string limits = "{'type': 'user', 'lim_vals': [2], 'alarm_ids': [1, 2]}";
    const auto old = Make(limits);
    EXPECT_EQ(Make(limits)->Check(0, 0).alarm, old->Check(0, 0).alarm);

    // A changed colour shows when the list of alarms is read again. Older checkers keep the old colour.
    extras["limits"]["alarms"][0]["color"] = "#0000FF";
    EXPECT_EQ(*Make(limits)->Check(0, 0).alarm, OK);
    EXPECT_THROW(pool.GetAlarm(99, extras["limits"]["alarms"]), std::out_of_range);
    EXPECT_EQ(*Make(limits)->Check(0, 0).alarm, DANGER);
    EXPECT_EQ(*old->Check(0, 0).alarm, OK);
}

}  // namespace
