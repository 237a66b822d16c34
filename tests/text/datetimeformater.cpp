#include "text/datetimeformater.h"

#include <gtest/gtest.h>

#include "kovra/core/time.h"

namespace {

using text::DateFormats;
using text::DateTimeFormater;
using text::DateTimeWhats;

// 2021-03-05 14:07:09.042999 UTC
const kovra::_FILETIME afternoon = kovra::_FILETIME::FromTicks(132594268290429990);

std::string Show(DateFormats format, DateTimeWhats what, const kovra::_FILETIME& time = afternoon) {
    text::formaterex out(64);
    DateTimeFormater(format, what).ft2str(time, out);
    return out.Finish();
}

TEST(DateTimeFormater, ShowsTheFieldsInEveryOrder) {
    const char* const cases[][3] = {
        {"05.03.2021 14:07:09.042", "2021/03/05 14:07:09.042", "03/05/2021 02:07:09.042 PM"},
        {"05.03.2021", "2021/03/05", "03/05/2021"},
        {"2021", "2021", "2021"},
        {"05.03.", "03/05", "03/05"},
        {"05.03. 14:07", "03/05 14:07", "03/05 02:07 PM"},
        {"05.03.2021 14:07", "2021/03/05 14:07", "03/05/2021 02:07 PM"},
        {"05.03.2021 14:07:09", "2021/03/05 14:07:09", "03/05/2021 02:07:09 PM"},
        {"14:07", "14:07", "02:07 PM"},
        {"14:07:09", "14:07:09", "02:07:09 PM"},
        {"07:09", "07:09", "07:09"},
        {"07:09.042", "07:09.042", "07:09.042"},
        {"09.042", "09.042", "09.042"},
        {"042", "042", "042"},
    };
    for (int what = 0; what < 13; ++what) {
        for (int format = 0; format < 3; ++format)
            EXPECT_EQ(Show(DateFormats(format), DateTimeWhats(what)), cases[what][format]);
    }
}

TEST(DateTimeFormater, ShowsMidnightAndTheEndOfASecond) {
    const auto midnight = afternoon - (14 * 3600 + 2 * 60 + 9) * kovra::INTERVAL_SEC;
    EXPECT_EQ(Show(DateFormats::MonthDayYear, DateTimeWhats::HourMinute, midnight), "12:05 AM");
    EXPECT_EQ(Show(DateFormats::DayMonthYear, DateTimeWhats::HourMinute, midnight), "00:05");

    const auto nextSecond = afternoon + (kovra::INTERVAL_SEC - 429990);
    EXPECT_EQ(Show(DateFormats::DayMonthYear, DateTimeWhats::SecondMs, nextSecond - 10), "09.999");
    EXPECT_EQ(Show(DateFormats::DayMonthYear, DateTimeWhats::SecondMs, nextSecond), "10.000");
}

TEST(DateTimeFormater, ShowsOnlyWhatDoesNotDependOnAnUnknownOrder) {
    EXPECT_EQ(Show(DateFormats(3), DateTimeWhats::Date), "");
    EXPECT_EQ(Show(DateFormats(-1), DateTimeWhats::DateTimeMs), "042");
    EXPECT_EQ(Show(DateFormats(3), DateTimeWhats::MinuteSecond), "07:09");
    EXPECT_EQ(Show(DateFormats::DayMonthYear, DateTimeWhats(13)), "");
}

TEST(DateTimeFormater, LeavesOutWhatDoesNotFit) {
    char buffer[10];
    text::formater out(buffer, sizeof buffer);
    const DateTimeFormater formater(DateFormats::DayMonthYear, DateTimeWhats::DateTime);
    out.AddStr("at ");
    EXPECT_TRUE(formater.ft2str(afternoon, out));
    EXPECT_STREQ(buffer, "at ");
    EXPECT_TRUE(out.AddStr("noon"));
    EXPECT_STREQ(buffer, "at noon");

    EXPECT_FALSE(out.AddStr("..."));
    EXPECT_FALSE(formater.ft2str(afternoon, out));
    EXPECT_STREQ(buffer, "at noon..");
}

TEST(DateTimeFormater, ShowsACalendarTimeInParts) {
    tm time;
    kovra::ft2tm(afternoon, time);
    const DateTimeFormater formater(DateFormats::MonthDayYear, DateTimeWhats::DateTimeMs);
    text::formaterex out(64);

    formater.tm2str(time, out);
    EXPECT_STREQ(out.Finish(), "03/05/2021 02:07:09 PM");
    formater.tm2str(time, 7, out);
    EXPECT_STREQ(out.Finish(), "03/05/2021 02:07:09.007 PM");
    formater.fmt1(time, out);
    EXPECT_STREQ(out.Finish(), "03/05/2021 02:07:09");
    EXPECT_TRUE(formater.fmt2(time, out));
    EXPECT_STREQ(out.Finish(), " PM");
    EXPECT_FALSE(DateTimeFormater(DateFormats::MonthDayYear, DateTimeWhats::Date).fmt2(time, out));
    EXPECT_EQ(out.Length(), 0);
}

}  // namespace
