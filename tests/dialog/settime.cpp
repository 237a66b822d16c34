#include "dialog/settime.h"

#include <cerrno>
#include <gtest/gtest.h>
#include <utility>

#include "dialog/user.h"
#include "host/host.h"

namespace {

using kovra::TimeInfo;

/// The machine whose clock is set.
class SetTime : public testing::Test, protected host::Host {
protected:
    SetTime() {
        host::current = this;
        kovra::setSystemClock = [this](const timeval& time) {
            tm calendar;
            kovra::t2tm(time.tv_sec, calendar);
            kovra::tm2tinfo(calendar, m_clock);
            errno = EPERM;
            return m_refuses ? -1 : 0;
        };
    }
    ~SetTime() override {
        kovra::setSystemClock = m_setSystemClock;
        host::current = m_host;
    }

    int Run(const std::vector<std::string>& argv, const std::string&) override {
        m_commands.push_back(argv);
        return 0;
    }

    TimeInfo m_clock;
    bool m_refuses = false;
    std::vector<std::vector<std::string>> m_commands;

private:
    const std::function<int(const timeval&)> m_setSystemClock = kovra::setSystemClock;
    host::Host* const m_host = host::current;
};

TEST_F(SetTime, KeepsToTheCalendar) {
    enum { Year, Month, Day, Hour, Minute, Second };
    const struct {
        int row;
        const char* typed;
        TimeInfo time;
        TimeInfo date = {2027, 2, 10};
    } cases[] = {
        {Year, "2028", {2028, 2, 10, 12, 59, 30}},
        {Year, "2100", {2037, 2, 10, 12, 59, 30}},
        {Year, "1900", {1970, 2, 10, 12, 59, 30}},
        {Month, "13", {2028, 1, 10, 12, 59, 30}},
        {Month, "0", {2026, 12, 10, 12, 59, 30}},
        {Day, "30", {2027, 3, 2, 12, 59, 30}},
        {Hour, "-1", {2027, 2, 9, 23, 59, 30}},
        {Minute, "5", {2027, 2, 10, 12, 5, 30}},
        {Second, "60", {2027, 2, 10, 13, 0, 0}},
        {Second, "30", {2027, 2, 10, 12, 59, 30}},  // the value that is shown already
        {Day, "100001", {}},                        // refused as a slip of the finger
        {Year, "-99999999999", {}},
        // Another month may be shorter.
        {Month, "2", {2028, 2, 29, 12, 59, 30}, {2028, 1, 31}},
        {Month, "14", {2029, 2, 28, 12, 59, 30}, {2028, 1, 31}},
        {Year, "2096", {2037, 2, 28, 12, 59, 30}, {2028, 2, 29}},
    };
    for (const auto& [row, typed, time, date] : cases) {
        SCOPED_TRACE(typed);
        tm now = {.tm_sec = 30, .tm_min = 59, .tm_hour = 12};
        now.tm_mday = date.day;
        now.tm_mon = date.month - 1;
        now.tm_year = date.year - 1900;
        kovra::SetProgramClock({.tv_sec = timegm(&now), .tv_usec = 0});
        dialog::SetTime dialog;
        dialog.Set();
        Keys keys = Typing(typed);
        keys.insert(keys.begin(), gui::key::Enter);
        EXPECT_EQ(Use(dialog, row, keys), time == TimeInfo());
        dialog.Get();
        EXPECT_EQ(std::exchange(m_clock, {}), time);
        std::vector<std::vector<std::string>> commands;
        if (time != TimeInfo()) commands = {{"hwclock", "-w"}};
        EXPECT_EQ(std::exchange(m_commands, {}), commands);
    }
    timeval machine;
    gettimeofday(&machine, nullptr);
    kovra::SetProgramClock(machine);
}

TEST_F(SetTime, LeavesTheClockWithoutAChange) {
    dialog::SetTime dialog;
    dialog.Set();
    dialog.Get();
    EXPECT_EQ(m_clock, TimeInfo());
    EXPECT_TRUE(m_commands.empty());
}

TEST_F(SetTime, TellsWhenTheClockStays) {
    m_refuses = true;
    dialog::SetTime dialog;
    dialog.Set();
    Use(dialog, 0, {gui::key::Enter, KEY_3, gui::key::F3});
    EXPECT_TRUE(Use([&dialog] { dialog.Get(); }, 0, {}));
    EXPECT_TRUE(m_commands.empty());
}

}  // namespace
