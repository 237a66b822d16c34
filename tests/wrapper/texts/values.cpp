#include "wrapper/texts/values.h"

#include <cfloat>
#include <cmath>

#include "shown.h"

namespace {

using kovra::Unit;

TEST(Number, FollowsItsRule) {
    const struct {
        double value;
        std::string standard, trimmed, sensitivity, plain, window, cursor;
    } cases[] = {
        {45.678, "45.7", "45.7", "45.678", "45.7", "46", "45.68"},
        {4567.8, "4568", "4568", "4567.8", "4568", "4568", "4568"},
        {9'999'999, "9999999", "9999999", "9999999", "9999999", "9999999", "9999999"},
        {10'000'000, "10e+06", "10e+06", "10e+06", "10.0e+06", "10e+06", "10e+06"},
        {45678900, "45.7e+06", "45.7e+06", "45.679e+06", "45.7e+06", "46e+06", "45.68e+06"},
        {4567890000, "4.57e+09", "4.57e+09", "4.5679e+09", "4.57e+09", "4.6e+09", "4.568e+09"},
        {999'960'000, "1000e+06", "1000e+06", "999.96e+06", "1000e+06", "1000e+06", "1000e+06"},
        {0.45678, "0.457", "0.457", "0.45678", "0.457", "0.46", "0.4568"},
        {0.045678, "0.0457", "0.046", "0.046", "0.046", "0.046", "0.04568"},
        {0.0045678, "0.00457", "0.005", "0.005", "0.005", "0.005", "0.004568"},
        {0.00045678, "457e-06", "0", "0", "0.000", "0", "456.8e-06"},
        {0.0000045678, "4.57e-06", "0", "0", "0.000", "0", "4.568e-06"},
        {1.5, "1.5", "1.5", "1.5", "1.50", "1.5", "1.5"},
        {9.9996, "10", "10", "9.9996", "10.00", "10", "10"},
        {100, "100", "100", "100", "100", "100", "100"},
        {-0.5, "-0.5", "-0.5", "-0.5", "-0.500", "-0.5", "-0.5"},
        {-45678900, "-45.7e+06", "-45.7e+06", "-45.679e+06", "-45.7e+06", "-46e+06", "-45.68e+06"},
        {1e102, "1e+102", "1e+102", "1e+102", "1.00e+102", "1e+102", "1e+102"},
        {-0.0, "0", "0", "0", "0", "0", "0"},
        {DBL_MIN / 2, "0", "0", "0", "0", "0", "0"},
        {FLT_MAX, "-", "-", "-", "-", "-", "-"},
        {-DBL_MAX, "-", "-", "-", "-", "-", "-"},
        {INFINITY, "-", "-", "-", "-", "-", "-"},
        {NAN, "-", "-", "-", "-", "-", "-"},
    };
    for (const auto& each : cases)
        ExpectShown({
            {SHOWN(double2str, each.value), each.standard},
            {SHOWN(double2str, each.value, 3, true, false, false), each.trimmed},
            {SHOWN(sensitivity2str, each.value), each.sensitivity},
            {SHOWN(double2str, each.value, 0), each.plain},
            {SHOWN(double2str, each.value, 2, true, false, false), each.window},
            {SHOWN(cursor2str, each.value), each.cursor},
        });
}

TEST(Number, ReadsADashWhenNotFinite) {
    for (const double value : {double{NAN}, double{INFINITY}, -double{INFINITY}})
        ExpectShown({
            {SHOWN(double2str, value, 2), "-"},
            {SHOWN(double2str, value, Unit::g), "-"},
            {SHOWN(double2str_fix, value, Unit::celsius), "-"},
            {SHOWN(phase2str, value), "-"},
            {SHOWN(rev2str, value), "-"},
            {SHOWN(freq2str, value), "-"},
        });
    EXPECT_EQ(SHOWN(seconds2str, NAN), "seconds: -");
}

TEST(Number, LeavesTheTextBeforeItAlone) {
    char buffer[8];
    text::formater out(buffer, sizeof buffer);
    out.AddStr("100");
    EXPECT_TRUE(wrapper::double2str(20, out));
    EXPECT_FALSE(wrapper::double2str(0.25, out));
    EXPECT_STREQ(out.Finish(), "100200.");
}

TEST(Number, HasTheDecimalsOfItsUnit) {
    const struct {
        Unit unit;
        std::string shown, fixed;
    } cases[] = {
        {Unit::inch_in_sec, "12.346", "12.346"}, {Unit::g, "12.35", "12.35"},
        {Unit::mil, "12.35", "12.35"},           {Unit::m_in_sec2, "12.3", "12.3"},
        {Unit::mm_in_sec, "12.3", "12.3"},       {Unit::micron, "12.3", "12.3"},
        {Unit::m_in_sec, "12.3", "12"},          {Unit::celsius, "12.3", "12"},
    };
    for (const auto& each : cases)
        ExpectShown({
            {SHOWN(double2str, 12.3456, each.unit), each.shown},
            {SHOWN(double2str_fix, 12.3456, each.unit), each.fixed},
        });
    EXPECT_EQ(SHOWN(double2str, 0.1, Unit::m_in_sec), "0.100");
}

TEST_F(ChosenSettings, SpeedsAndFrequenciesAreShownInTheChosenUnit) {
    ExpectShown({
        {SHOWN(rev2str, 25), "25"},
        {SHOWN(rev2str, 0), "-"},
        {SHOWN(rev2str, -1), "-"},
        {SHOWN(rev2str, DBL_MAX), "-"},
        {SHOWN(freq2str, 0), "none"},
        {SHOWN(freqnum2str, 0), "0"},
        {SHOWN(psfreq2str, 0), "speed"},
        {SHOWN(psfreq2str, 12.5), "12.5"},
    });

    Set({.speedUnit = Unit::RPM.id, .freqUnit = Unit::CPM.id});
    ExpectShown({
        {SHOWN(rev2str, 25), "1500"},
        {SHOWN(freq2str, 0.5), "30"},
        {SHOWN(freq2str, DBL_MAX), "-"},
    });
    EXPECT_DOUBLE_EQ(wrapper::str2rev("1500 rpm"), 25);
    EXPECT_DOUBLE_EQ(wrapper::str2freq("30"), 0.5);
    EXPECT_EQ(wrapper::str2freq("none"), 0);
}

TEST_F(ChosenSettings, PhasesAreShownInTheChosenRange) {
    ExpectShown({
        {SHOWN(phase2str, 90), "+90.0"},
        {SHOWN(phase2str, -90.04), "-90.0"},
        {SHOWN(phase2str, FLT_MAX), "-"},
        {SHOWN(phase2str, DBL_MAX), "-"},
    });
    Set({.phaseRange = instrument::PhaseRanges::From0To360});
    EXPECT_EQ(SHOWN(phase2str, -90), "+270.0");
}

TEST(Values, SettingsHaveWordsForTheirSpecialValues) {
    const uint8_t channels[] = {0, 1};
    ExpectShown({
        {SHOWN(channels2str, &channels[0], nullptr), "1"},
        {SHOWN(channels2str, &channels[0], &channels[1]), "1,2"},
        {SHOWN(avg2str, 1), "off"},
        {SHOWN(avg2str, 2), "2"},
        {SHOWN(avgnum2str, 0), "1"},
        {SHOWN(overlap2str, 75), "75%"},
        {SHOWN(orders2str, {.half = true, .highest = 10}), "1/2,1-10"},
        {SHOWN(orders2str, {.highest = 5}), "1-5"},
        {SHOWN(specwindowshift2str, 1.26f), "1.3"},
        {SHOWN(reclength2str, 2.5f), "2.5"},
        {SHOWN(reclength2str, 0), "manually stopped"},
        {SHOWN(reclengthsec2str, 2.5f), "150"},
        {SHOWN(reclengthsec2str, 0), "manually stopped"},
        {SHOWN(recpretrig2str, 0), "0"},
        {SHOWN(recpretrigsec2str, 0.1f), "6"},
        {SHOWN(angle2str, -45), "-45"},
        {SHOWN(angle2str, FLT_MAX), "undef"},
        {SHOWN(angle2str_short, FLT_MAX), "-"},
        {SHOWN(rotormass2str, 0), "-"},
        {SHOWN(rotorradius2str, -1), "-"},
        {SHOWN(rotorradius22str, 0), "as plane 1"},
        {SHOWN(rotorradius22str, 120), "120"},
        {SHOWN(rotorspeed2str, 0), "same as balancing speed"},
        {SHOWN(qualitygrade2str, 6.3), "G 6.3"},
        {SHOWN(qualitygrade2str, DBL_MAX), "-"},
        {SHOWN(unitid2str, Unit::inch_in_sec.id), "in/s"},
        {SHOWN(unitid2str, 5000), ""},
        {SHOWN(sensitivityunit2str, Unit::mm_in_sec), "mV / mm/s"},
    });
}

TEST(Values, SeparatorsNeedSomethingBeforeThem) {
    char buffer[16];
    text::formater out(buffer, sizeof buffer);
    wrapper::AddSpace(out);
    wrapper::AddCommaSpace(out);
    wrapper::AddDash(out);
    wrapper::AddCommaSpace(out);
    wrapper::AddSpace(out);
    EXPECT_STREQ(out.Finish(), "-,  ");
}

TEST_F(ChosenSettings, DatesHaveTheChosenOrder) {
    const auto stamp = kovra::_FILETIME::FromTicks(132594268290429990);  // 2021-03-05 14:07:09.042999 UTC
    ExpectShown({
        {SHOWN(date2str, 2021, 3, 5), "05.03.2021"},
        {SHOWN(time2str, 14, 7, 9), "14:07:09"},
        {SHOWN(datetime2str, 2021, 3, 5, 14, 7, 9), "05.03.2021 14:07:09"},
        {SHOWN(t2str, 1614953229), "05.03.2021 14:07:09"},
        {SHOWN(ft2str, stamp), "05.03.2021 14:07:09"},
        {SHOWN(ft2str_ms, stamp), "05.03.2021 14:07:09.042"},
    });
    Set({.dateFormat = text::DateFormats::MonthDayYear});
    ExpectShown({
        {SHOWN(date2str, {.year = 2021, .month = 3, .day = 5}), "03/05/2021"},
        {SHOWN(time2str, 14, 7, 9), "02:07:09 PM"},
        {SHOWN(ft2str, stamp), "03/05/2021 02:07:09 PM"},
    });
}

TEST(Values, SpansHaveTheirLargestUnit) {
    ExpectShown({
        {SHOWN(seconds2str, 60), "seconds: 60.0"},
        {SHOWN(seconds2str, 90), "minutes: 1.5"},
        {SHOWN(seconds2str, 9000), "hours: 2.5"},
        {SHOWN(seconds2str, 86400 * 3), "days: 3.0"},
        {SHOWN(seconds2str, 86400 * 730), "years: 2.0"},
        {SHOWN(interval2str, 100 * 3600 * kovra::INTERVAL_SEC), "100:00:00"},
        {SHOWN(avail2str, 2'500'000'000, 90 * kovra::INTERVAL_SEC), "2500 MB / 00:01:30"},
    });
}

}  // namespace
