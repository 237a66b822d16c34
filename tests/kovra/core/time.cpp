#include "kovra/core/time.h"

#include <gtest/gtest.h>
#include <json/value.h>
#include <thread>

namespace kovra {
namespace {

constexpr int64_t epoch = 116'444'736'000'000'000;

_FILETIME At(const TimeInfo& info) {
    tm calendar{};
    tinfo2tm(info, calendar);
    _FILETIME time;
    t2ft(timegm(&calendar), time);
    return time;
}

TEST(Time, CalendarTimesAreUtcInAnyYear) {
    const std::pair<int64_t, TimeInfo> cases[] = {
        {-11'644'473'600, {1601, 1, 1, 0, 0, 0}},  // a time that is not set
        {0, {1970, 1, 1, 0, 0, 0}},
        {1'782'864'000, {2026, 7, 1, 0, 0, 0}},  // a day with summer time
        {2'208'988'800, {2040, 1, 1, 0, 0, 0}},  // more than a signed number of 32 bits
    };
    for (const auto& [seconds, info] : cases) {
        const _FILETIME time = ll2ft(epoch + seconds * INTERVAL_SEC);
        int64_t back;
        ft2t(time, back);
        EXPECT_EQ(back, seconds);
        TimeInfo read;
        ft2tinfo(time, read);
        EXPECT_EQ(read, info) << seconds;
        EXPECT_EQ(At(info), time) << seconds;
    }
}

TEST(Time, DamagedTimesCanBeShown) {
    for (const uint64_t ticks : {uint64_t{1} << 63, (uint64_t{1} << 63) + epoch - 1, UINT64_MAX}) {
        TimeInfo info;
        int microseconds;
        ft2tinfo(_FILETIME::FromTicks(ticks), info, microseconds);
        EXPECT_EQ(info.year, 30828) << ticks;
        EXPECT_GE(microseconds, 0);
    }
}

TEST(Time, ConversionsKeepMicroseconds) {
    const _FILETIME time = ll2ft(epoch + 5 * INTERVAL_SEC + 7'654'321);
    TimeInfo info;
    int microseconds;
    ft2tinfo(time, info, microseconds);
    EXPECT_EQ(info.second, 5);
    EXPECT_EQ(microseconds, 765'432);

    timeval tv;
    ft2tv(time, tv);
    _FILETIME back;
    tv2ft(tv, back);
    EXPECT_EQ(time - back, 1);
}

TEST(Time, OrderGoesByTheHighHalfFirst) {
    const _FILETIME later = {0, 1};
    const _FILETIME earlier = {UINT32_MAX, 0};
    EXPECT_TRUE(later > earlier && later >= earlier && earlier < later && later != earlier);
    EXPECT_EQ(CompareFileTime(&later, &earlier), 1);
    EXPECT_EQ(CompareFileTime(&earlier, &later), -1);
    EXPECT_EQ(CompareFileTime(&later, &later), 0);
    EXPECT_EQ(earlier - later, -1);
    EXPECT_TRUE(MIN_FTIME < earlier && later < MAX_FTIME);
    EXPECT_LT((TimeInfo{2026, 1, 31, 0, 0, 0}), (TimeInfo{2026, 2, 1, 0, 0, 0}));
}

TEST(Time, SpansAreSplitAndFloored) {
    int hours, minutes, seconds, milliseconds;
    ConvertFiletimeInterval(37'230'040'000, hours, minutes, seconds, milliseconds);
    EXPECT_EQ(std::tie(hours, minutes, seconds, milliseconds), std::make_tuple(1, 2, 3, 4));
    ConvertFiletimeInterval(-37'230'040'000, hours, minutes, seconds);
    EXPECT_EQ(std::tie(hours, minutes, seconds), std::make_tuple(-1, -2, -3));

    _FILETIME time = At({2026, 12, 24, 18, 30, 15}) + 7;
    FloorFiletime(time, INTERVAL_SEC);
    EXPECT_EQ(time, At({2026, 12, 24, 18, 30, 15}));
    FloorFiletime(time, 86'400 * INTERVAL_SEC);
    EXPECT_EQ(time, At({2026, 12, 24, 0, 0, 0}));

    EXPECT_EQ(FiletimeToDouble(time - 15'000'000, time), -1.5);
    EXPECT_EQ(DoubleToFiletime(-1.5, time), time - 15'000'000);
}

TEST(Time, AnIntervalIsWidenedByItsReserve) {
    const _FILETIME ten = At({2026, 1, 1, 10, 0, 0});
    const _FILETIME eleven = At({2026, 1, 1, 11, 0, 0});
    _FILETIME from, to;
    RepairFiletimeInterval(ten, eleven, from, to);
    EXPECT_EQ(from, At({2026, 1, 1, 9, 57, 0}));
    EXPECT_EQ(to, At({2026, 1, 1, 11, 3, 0}));
    RepairFiletimeInterval(eleven, ten, from, to);
    EXPECT_EQ(from, eleven);
    EXPECT_EQ(to, ten);
}

TEST(Time, SettingTheClockCanSpareTheMachine) {
    const time_t machine = time(nullptr);
    const auto replaced = std::exchange(setSystemClock, SetProgramClock);
    tm wanted{};
    tinfo2tm({2040, 2, 29, 23, 59, 50}, wanted);
    EXPECT_EQ(settime(wanted), 0);
    tm now;
    gettime(now);
    TimeInfo info;
    tm2tinfo(now, info);
    EXPECT_TRUE(isSameDate(info, {2040, 2, 29, 0, 0, 0}));
    _FILETIME actual;
    GetActualFiletime(actual);
    EXPECT_NEAR(FiletimeToDouble(actual, At({2040, 2, 29, 23, 59, 50})), 0, 5);
    EXPECT_NEAR(time(nullptr), machine, 5);

    SetProgramClock({.tv_sec = time(nullptr), .tv_usec = 0});
    setSystemClock = [](const timeval&) { return -1; };
    EXPECT_EQ(settime(wanted), -1);
    setSystemClock = replaced;
}

TEST(Time, ADateTakesWhatJsonHas) {
    DateStruct date = {2026, 3, 4};
    Json::Value json;
    json["year"] = 2027;
    json["month"] = "May";
    date.FromJson(json);
    EXPECT_EQ(date, (DateStruct{2027, 3, 4}));
    date.FromJson(Json::Value("text"));
    DateStruct copy;
    copy.FromJson(date.ToJson());
    EXPECT_EQ(copy, date);
}

TEST(Clock, LapsAndTotals) {
    const auto pause = [] { std::this_thread::sleep_for(std::chrono::milliseconds(30)); };
    Clock clock;
    pause();
    EXPECT_GE(clock.Difms(), 30);
    const int total = clock.Elapsedms();
    EXPECT_LT(clock.Difms(), total);
    pause();
    EXPECT_GE(clock.Elapsedms(), 60);

    timespec difference;
    timespecdiff({.tv_sec = 5, .tv_nsec = 1'000'000}, {.tv_sec = 3, .tv_nsec = 999'000'000}, difference);
    EXPECT_EQ(difference.tv_sec, 1);
    EXPECT_EQ(difference.tv_nsec, 2'000'000);
    EXPECT_EQ(timespecdiffMs({.tv_sec = 3, .tv_nsec = 999'000'000}, {.tv_sec = 5, .tv_nsec = 1'000'000}),
              -1002);
}

}  // namespace
}  // namespace kovra
