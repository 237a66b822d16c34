#include "wrapper/texts/times.h"

#include <algorithm>
#include <cinttypes>
#include <iterator>

#include "instrument/global.h"
#include "text/datetimeformater.h"
#include "text/strings.h"
#include "wrapper/texts/values.h"

namespace wrapper {

using text::DateTimeWhats;
using text::formater;

namespace {

bool Calendar(const tm& time, DateTimeWhats what, formater& out) {
    return text::DateTimeFormater(instrument::GetGlobal().dateFormat, what).tm2str(time, out);
}

bool Calendar(const kovra::TimeInfo& info, DateTimeWhats what, formater& out) {
    tm time = {};
    kovra::tinfo2tm(info, time);
    return Calendar(time, what, out);
}

}  // namespace

bool date2str(int year, int month, int day, formater& out) {
    return date2str({.year = year, .month = month, .day = day}, out);
}

bool date2str(const kovra::TimeInfo& date, formater& out) {
    return Calendar(date, DateTimeWhats::Date, out);
}

bool time2str(int hour, int minute, int second, formater& out) {
    return tm2str_time({.tm_sec = second, .tm_min = minute, .tm_hour = hour}, out);
}

bool datetime2str(int year, int month, int day, int hour, int minute, int second, formater& out) {
    return datetime2str({year, month, day, hour, minute, second}, out);
}

bool datetime2str(const kovra::TimeInfo& time, formater& out) {
    return Calendar(time, DateTimeWhats::DateTime, out);
}

bool tm2str(const tm& time, formater& out) {
    return Calendar(time, DateTimeWhats::DateTime, out);
}

bool tm2str_date(const tm& time, formater& out) {
    return Calendar(time, DateTimeWhats::Date, out);
}

bool tm2str_time(const tm& time, formater& out) {
    return Calendar(time, DateTimeWhats::Time, out);
}

bool t2str(int64_t seconds, formater& out) {
    tm time = {};
    kovra::t2tm(seconds, time);
    return tm2str(time, out);
}

bool ft2str(const kovra::_FILETIME& stamp, formater& out) {
    tm time = {};
    kovra::ft2tm(stamp, time);
    return tm2str(time, out);
}

bool ft2str_ms(const kovra::_FILETIME& stamp, formater& out) {
    tm time = {};
    int microseconds = 0;
    kovra::ft2tm(stamp, time, microseconds);
    tm2str(time, out);
    return out.Add(".%03d", microseconds / 1000);
}

bool interval2str(int64_t span, formater& out) {
    int hours = 0;
    int minutes = 0;
    int seconds = 0;
    kovra::ConvertFiletimeInterval(span, hours, minutes, seconds);
    return out.Add("%02d:%02d:%02d", hours, minutes, seconds);
}

bool seconds2str(double seconds, formater& out) {
    const struct {
        double seconds;
        const std::string& name;
    } units[] = {
        {31'536'000, text::Common.Years}, {86'400, text::Common.Days}, {3'600, text::Common.Hours},
        {60, text::Common.Minutes},       {1, text::Common.Seconds},
    };
    const auto* unit = std::find_if(units, std::end(units) - 1,
                                    [&](const auto& larger) { return seconds > larger.seconds; });
    out.Add("%s: ", unit->name.c_str());
    return double2str(seconds / unit->seconds, 1, out);
}

bool avail2str(uint64_t bytes, int64_t span, formater& out) {
    out.Add("%" PRIu64 " MB / ", bytes / 1'000'000);
    return interval2str(span, out);
}

}  // namespace wrapper
