#include "kovra/core/time.h"

#include <algorithm>
#include <atomic>
#include <json/value.h>
#include <tuple>

namespace kovra {

static_assert(sizeof(time_t) == 8, "32-bit seconds end in 2038");

namespace {

constexpr int64_t epoch = 116'444'736'000'000'000;  // 1970-01-01
constexpr int64_t microsecond = 10;
constexpr int64_t millisecond = 10'000;

/// What the program's time is ahead of the machine's, in microseconds.
std::atomic<int64_t> programClockAhead = 0;

int64_t MachineMicroseconds() {
    timeval now;
    gettimeofday(&now, nullptr);
    return int64_t{now.tv_sec} * 1'000'000 + now.tv_usec;
}

timeval Now() {
    const int64_t now = MachineMicroseconds() + programClockAhead;
    return {.tv_sec = now / 1'000'000, .tv_usec = now % 1'000'000};
}

timespec MonotonicNow() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return now;
}

/// The ticks of a time, at most INT64_MAX: a damaged time can have more.
int64_t BoundedTicks(const _FILETIME& time) {
    return static_cast<int64_t>(std::min<uint64_t>(time.Ticks(), INT64_MAX));
}

int MicrosecondsOf(const _FILETIME& time) {
    return static_cast<int>(BoundedTicks(time) / microsecond % 1'000'000);
}

}  // namespace

bool isSameDate(const TimeInfo& a, const TimeInfo& b) {
    return std::tie(a.year, a.month, a.day) == std::tie(b.year, b.month, b.day);
}

void DateStruct::FromJson(const Json::Value& json) {
    if (!json.isObject()) return;
    if (json["year"].isInt()) year = json["year"].asInt();
    if (json["month"].isInt()) month = json["month"].asInt();
    if (json["day"].isInt()) day = json["day"].asInt();
}

Json::Value DateStruct::ToJson() const {
    Json::Value json;
    json["year"] = year;
    json["month"] = month;
    json["day"] = day;
    return json;
}

int CompareFileTime(const _FILETIME* a, const _FILETIME* b) {
    return *a < *b ? -1 : *a > *b ? 1 : 0;
}

_FILETIME FiletimePlusSpan(const _FILETIME& time, int64_t span) {
    return time + span;
}

_FILETIME FiletimeMinusSpan(const _FILETIME& time, int64_t span) {
    return time - span;
}

void AddSpanToFiletime(_FILETIME& time, int64_t span) {
    time = time + span;
}

void SubSpanFromFiletime(_FILETIME& time, int64_t span) {
    time = time - span;
}

void FloorFiletime(_FILETIME& time, int64_t span) {
    time = ll2ft(ft2ll(time) / span * span);
}

void InitFiletime(_FILETIME& time, uint64_t ticks) {
    time = _FILETIME::FromTicks(ticks);
}

bool IsZeroTime(const _FILETIME& time) {
    return time.Ticks() == 0;
}

int64_t ft2ll(const _FILETIME& time) {
    return static_cast<int64_t>(time.Ticks());
}

_FILETIME ll2ft(int64_t ticks) {
    return _FILETIME::FromTicks(static_cast<uint64_t>(ticks));
}

double FiletimeToDouble(const _FILETIME& time, const _FILETIME& reference) {
    return GetFiletimeIntervalSeconds(time - reference);
}

_FILETIME DoubleToFiletime(double seconds, const _FILETIME& reference) {
    return reference + static_cast<int64_t>(seconds * INTERVAL_SEC);
}

double GetFiletimeIntervalSeconds(int64_t span) {
    return static_cast<double>(span) / INTERVAL_SEC;
}

void ConvertFiletimeInterval(int64_t span, int& hours, int& minutes, int& seconds) {
    hours = static_cast<int>(span / (3600 * INTERVAL_SEC));
    minutes = static_cast<int>(span / (60 * INTERVAL_SEC) % 60);
    seconds = static_cast<int>(span / INTERVAL_SEC % 60);
}

void ConvertFiletimeInterval(int64_t span, int& hours, int& minutes, int& seconds, int& milliseconds) {
    ConvertFiletimeInterval(span, hours, minutes, seconds);
    milliseconds = static_cast<int>(span / millisecond % 1000);
}

int64_t GetFiletimeReserve(const _FILETIME& from, const _FILETIME& to) {
    return to > from ? (to - from) / 20 : 0;
}

void RepairFiletimeInterval(const _FILETIME& from, const _FILETIME& to, _FILETIME& newFrom,
                            _FILETIME& newTo) {
    const int64_t reserve = GetFiletimeReserve(from, to);
    newFrom = from - reserve;
    newTo = to + reserve;
}

void GetActualFiletime(_FILETIME& time) {
    tv2ft(Now(), time);
}

void GetActualFiletime(_FILETIME& time, int& zero) {
    GetActualFiletime(time);
    zero = 0;
}

void GetActualSystemFiletime(_FILETIME& time) {
    GetActualFiletime(time);
}

void gettime(tm& time) {
    int microseconds;
    gettime(time, microseconds);
}

void gettime(tm& time, int& microseconds) {
    tv2tm(Now(), time, microseconds);
}

std::function<int(const timeval&)> setSystemClock = [](const timeval& time) {
    return settimeofday(&time, nullptr);
};

int settime(const tm& time) {
    tm calendar = time;  // timegm normalises it
    return setSystemClock({.tv_sec = timegm(&calendar), .tv_usec = 0});
}

int SetProgramClock(const timeval& time) {
    programClockAhead = int64_t{time.tv_sec} * 1'000'000 + time.tv_usec - MachineMicroseconds();
    return 0;
}

void ft2t(const _FILETIME& time, int64_t& seconds) {
    seconds = (BoundedTicks(time) - epoch) / INTERVAL_SEC;
}

void t2ft(int64_t seconds, _FILETIME& time) {
    time = ll2ft(seconds * INTERVAL_SEC + epoch);
}

void ft2tv(const _FILETIME& time, timeval& tv) {
    int64_t seconds;
    ft2t(time, seconds);
    tv = {.tv_sec = seconds, .tv_usec = MicrosecondsOf(time)};
}

void tv2ft(const timeval& tv, _FILETIME& time) {
    t2ft(tv.tv_sec, time);
    time = time + tv.tv_usec * microsecond;
}

void t2tm(int64_t seconds, tm& calendar) {
    const time_t time = seconds;
    gmtime_r(&time, &calendar);
}

void ft2tm(const _FILETIME& time, tm& calendar) {
    int64_t seconds;
    ft2t(time, seconds);
    t2tm(seconds, calendar);
}

void ft2tm(const _FILETIME& time, tm& calendar, int& microseconds) {
    ft2tm(time, calendar);
    microseconds = MicrosecondsOf(time);
}

void tv2tm(const timeval& tv, tm& calendar, int& microseconds) {
    t2tm(tv.tv_sec, calendar);
    microseconds = static_cast<int>(tv.tv_usec);
}

void tm2tinfo(const tm& calendar, TimeInfo& info) {
    info = {.year = calendar.tm_year + 1900,
            .month = calendar.tm_mon + 1,
            .day = calendar.tm_mday,
            .hour = calendar.tm_hour,
            .minute = calendar.tm_min,
            .second = calendar.tm_sec};
}

void tinfo2tm(const TimeInfo& info, tm& calendar) {
    calendar.tm_year = info.year - 1900;
    calendar.tm_mon = info.month - 1;
    calendar.tm_mday = info.day;
    calendar.tm_hour = info.hour;
    calendar.tm_min = info.minute;
    calendar.tm_sec = info.second;
    calendar.tm_isdst = -1;
}

void ft2tinfo(const _FILETIME& time, TimeInfo& info) {
    int microseconds;
    ft2tinfo(time, info, microseconds);
}

void ft2tinfo(const _FILETIME& time, TimeInfo& info, int& microseconds) {
    tm calendar;
    ft2tm(time, calendar, microseconds);
    tm2tinfo(calendar, info);
}

void timespecdiff(const timespec& a, const timespec& b, timespec& difference) {
    difference = {.tv_sec = a.tv_sec - b.tv_sec, .tv_nsec = a.tv_nsec - b.tv_nsec};
    if (difference.tv_nsec < 0) {
        difference.tv_sec -= 1;
        difference.tv_nsec += 1'000'000'000;
    }
}

int timespecdiffMs(const timespec& a, const timespec& b) {
    timespec difference;
    timespecdiff(a, b, difference);
    return static_cast<int>(difference.tv_sec * 1000 + difference.tv_nsec / 1'000'000);
}

bool operator<(const timespec& a, const timespec& b) {
    return std::tie(a.tv_sec, a.tv_nsec) < std::tie(b.tv_sec, b.tv_nsec);
}

bool operator>(const timespec& a, const timespec& b) {
    return b < a;
}

void Clock::Start() {
    m_start = MonotonicNow();
    m_lap = m_start;
}

int Clock::Elapsedms() const {
    return timespecdiffMs(MonotonicNow(), m_start);
}

int Clock::Difms() {
    const timespec now = MonotonicNow();
    const int elapsed = timespecdiffMs(now, m_lap);
    m_lap = now;
    return elapsed;
}

}  // namespace kovra
