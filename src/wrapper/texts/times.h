#pragma once

#include <cstdint>
#include <ctime>

#include "kovra/core/time.h"
#include "text/formater.h"

// Dates and times, in the order of the global settings, and spans of time.
namespace wrapper {

bool date2str(int year, int month, int day, text::formater& out);
bool date2str(const kovra::TimeInfo& date, text::formater& out);
bool time2str(int hour, int minute, int second, text::formater& out);
bool datetime2str(int year, int month, int day, int hour, int minute, int second, text::formater& out);
bool datetime2str(const kovra::TimeInfo& time, text::formater& out);

bool tm2str(const tm& time, text::formater& out);  // date and time
bool tm2str_date(const tm& time, text::formater& out);
bool tm2str_time(const tm& time, text::formater& out);
bool t2str(int64_t seconds, text::formater& out);  // POSIX time, as date and time
bool ft2str(const kovra::_FILETIME& time, text::formater& out);
bool ft2str_ms(const kovra::_FILETIME& time, text::formater& out);  // with milliseconds

bool interval2str(int64_t span, text::formater& out);   // 100 ns ticks, as hours:minutes:seconds
bool seconds2str(double seconds, text::formater& out);  // in the largest unit that the time exceeds

/// The room for a recording: free bytes, and the span that they last.
bool avail2str(uint64_t bytes, int64_t span, text::formater& out);

}  // namespace wrapper
