#pragma once

#include <compare>
#include <cstdint>
#include <ctime>
#include <functional>
#include <json/forwards.h>
#include <sys/time.h>

#include "kovra/core/filetime.h"

// Time stamps, calendar times and clocks. Calendar times are UTC throughout; a span is a signed count of
// 100 ns ticks; POSIX seconds have 64 bits.
namespace kovra {

inline constexpr int64_t INTERVAL_SEC = 10'000'000;

inline constexpr _FILETIME MAX_FTIME = _FILETIME::FromTicks(UINT64_MAX);
inline constexpr _FILETIME MIN_FTIME = _FILETIME::FromTicks(0);

struct TimeInfo {
    int32_t year = 0;
    int32_t month = 0;  // 1-12
    int32_t day = 0;
    int32_t hour = 0;
    int32_t minute = 0;
    int32_t second = 0;

    auto operator<=>(const TimeInfo&) const = default;
};

bool isSameDate(const TimeInfo& a, const TimeInfo& b);

struct DateStruct {
    int32_t year = 0;
    int32_t month = 0;  // 1-12
    int32_t day = 0;

    bool operator==(const DateStruct&) const = default;

    void FromJson(const Json::Value& json);  // a member that is missing there stays as it is
    Json::Value ToJson() const;
};

// Arithmetic of time stamps.

constexpr int64_t operator-(const _FILETIME& a, const _FILETIME& b) {
    return static_cast<int64_t>(a.Ticks() - b.Ticks());
}
constexpr _FILETIME operator+(const _FILETIME& time, int64_t span) {
    return _FILETIME::FromTicks(time.Ticks() + static_cast<uint64_t>(span));
}
constexpr _FILETIME operator-(const _FILETIME& time, int64_t span) {
    return _FILETIME::FromTicks(time.Ticks() - static_cast<uint64_t>(span));
}

int CompareFileTime(const _FILETIME* a, const _FILETIME* b);  // -1, 0 or 1
_FILETIME FiletimePlusSpan(const _FILETIME& time, int64_t span);
_FILETIME FiletimeMinusSpan(const _FILETIME& time, int64_t span);
void AddSpanToFiletime(_FILETIME& time, int64_t span);
void SubSpanFromFiletime(_FILETIME& time, int64_t span);
void FloorFiletime(_FILETIME& time, int64_t span);  // rounds down to a whole multiple of the span
void InitFiletime(_FILETIME& time, uint64_t ticks);
bool IsZeroTime(const _FILETIME& time);
int64_t ft2ll(const _FILETIME& time);
_FILETIME ll2ft(int64_t ticks);

double FiletimeToDouble(const _FILETIME& time, const _FILETIME& reference);  // seconds since the reference
_FILETIME DoubleToFiletime(double seconds, const _FILETIME& reference);

double GetFiletimeIntervalSeconds(int64_t span);
void ConvertFiletimeInterval(int64_t span, int& hours, int& minutes, int& seconds);
void ConvertFiletimeInterval(int64_t span, int& hours, int& minutes, int& seconds, int& milliseconds);

/// 5 % of the interval; 0 for one that is empty or reversed.
int64_t GetFiletimeReserve(const _FILETIME& from, const _FILETIME& to);
/// Widens an interval by its reserve on both sides.
void RepairFiletimeInterval(const _FILETIME& from, const _FILETIME& to, _FILETIME& newFrom, _FILETIME& newTo);

// The time of day.

void GetActualFiletime(_FILETIME& time);
void GetActualFiletime(_FILETIME& time, int& zero);
void GetActualSystemFiletime(_FILETIME& time);
void gettime(tm& time);
void gettime(tm& time, int& microseconds);
int settime(const tm& time);  // answers 0, or -1 and errno

/// What settime sets the clock with: settimeofday, unless replaced.
extern std::function<int(const timeval&)> setSystemClock;

/// Takes the place of settimeofday where the clock of the machine is not ours: it only moves the time that
/// this program reads.
int SetProgramClock(const timeval& time);

// Conversions: ft a time stamp, t and tv POSIX times, tm and tinfo calendar times.

void ft2t(const _FILETIME& time, int64_t& seconds);
void t2ft(int64_t seconds, _FILETIME& time);
void ft2tv(const _FILETIME& time, timeval& tv);
void tv2ft(const timeval& tv, _FILETIME& time);
void t2tm(int64_t seconds, tm& calendar);
void ft2tm(const _FILETIME& time, tm& calendar);
void ft2tm(const _FILETIME& time, tm& calendar, int& microseconds);
void tv2tm(const timeval& tv, tm& calendar, int& microseconds);
void tm2tinfo(const tm& calendar, TimeInfo& info);
void tinfo2tm(const TimeInfo& info, tm& calendar);
void ft2tinfo(const _FILETIME& time, TimeInfo& info);
void ft2tinfo(const _FILETIME& time, TimeInfo& info, int& microseconds);

// Readings of the monotonic clock.

void timespecdiff(const timespec& a, const timespec& b, timespec& difference);  // a - b
int timespecdiffMs(const timespec& a, const timespec& b);
bool operator<(const timespec& a, const timespec& b);
bool operator>(const timespec& a, const timespec& b);

/// A stopwatch.
class Clock {
public:
    Clock() { Start(); }

    void Start();
    int Elapsedms() const;  // since the start
    int Difms();            // since the last call of Difms, or the start

private:
    timespec m_start;
    timespec m_lap;
};

}  // namespace kovra
