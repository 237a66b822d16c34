#pragma once

#include <cstdint>
#include <ctime>

#include "kovra/core/filetime.h"
#include "text/formater.h"

// Dates and times as texts, in any format. wrapper/texts/times.h writes them as the user has set.
namespace text {

/// The order of a date, as the user chooses it. MonthDayYear goes with the 12-hour clock.
enum class DateFormats : int32_t {
    DayMonthYear = 0,  // 31.12.2026
    YearMonthDay = 1,  // 2026/12/31
    MonthDayYear = 2,  // 12/31/2026
};

/// The fields to show.
enum class DateTimeWhats : int32_t {
    DateTimeMs = 0,
    Date = 1,
    Year = 2,
    DayMonth = 3,
    DayMonthHourMinute = 4,
    DateHourMinute = 5,
    DateTime = 6,
    HourMinute = 7,
    Time = 8,
    MinuteSecond = 9,
    MinuteSecondMs = 10,
    SecondMs = 11,
    Ms = 12,
};

/// Appends dates and times, all in UTC, to a text.
class DateTimeFormater {
public:
    DateTimeFormater() = default;
    DateTimeFormater(DateFormats format, DateTimeWhats what);

    bool ft2str(const kovra::_FILETIME& time, formater& out) const;
    bool tm2str(const tm& time, formater& out) const;  // without milliseconds
    bool tm2str(const tm& time, int milliseconds, formater& out) const;

    bool fmt1(const tm& time, formater& out) const;  // all but milliseconds, AM and PM
    bool fmt2(const tm& time, formater& out) const;  // AM or PM; false when the format has none

private:
    const char* m_pattern = "";  // for strftime
    bool m_milliseconds = false;
    bool m_12hour = false;
};

}  // namespace text
