#include "dialog/settime.h"

#include <algorithm>
#include <chrono>

#include "base/lg.h"
#include "gui/messagebox.h"
#include "host/host.h"
#include "text/strings.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace dialog {

namespace {

const struct {
    const std::string& caption;
    int32_t kovra::TimeInfo::*field;
} rows[] = {
    {text::SetTimeDlg.Year, &kovra::TimeInfo::year},     {text::SetTimeDlg.Month, &kovra::TimeInfo::month},
    {text::SetTimeDlg.Day, &kovra::TimeInfo::day},       {text::SetTimeDlg.Hour, &kovra::TimeInfo::hour},
    {text::SetTimeDlg.Minute, &kovra::TimeInfo::minute}, {text::SetTimeDlg.Second, &kovra::TimeInfo::second},
};

int GetLastDay(int year, int month) {
    using namespace std::chrono;
    const auto last = std::chrono::year(year) / month / std::chrono::last;
    return static_cast<int>(unsigned(last.day()));
}

}  // namespace

void SetTime::Set() {
    tm now;
    kovra::gettime(now);
    kovra::tm2tinfo(now, m_time);
}

void SetTime::Get() const {
    if (!m_changed) return;  // or the clock would go back to when the dialog opened
    tm time = {};
    kovra::tinfo2tm(m_time, time);
    if (kovra::settime(time) != 0) {
        base::lg::FailedCall("kovra::settime(time)");
        gui::ShowError(text::Common.Error, {wrapper::GetReason(kovra::Ret::SystError)});
        return;
    }
    // The hardware clock keeps the time while the instrument is off.
    base::lg::text(base::lg::trace, "hwclock result: %d", host::current->Run({"hwclock", "-w"}));
}

void SetTime::DoMenu() {
    for (const auto& [caption, field] : rows) {
        m_caption.AddStr(caption);
        wrapper::int2str(m_time.*field, m_value);
        Add(GetCount() + 1, &(m_time.*field));
    }
}

void SetTime::DoSubmenu(const MenuItem&) {
    AddSubEntry("", UserEntryTypes::SignedInteger);
}

bool SetTime::ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) {
    const kovra::TimeInfo before = m_time;
    if (!Dialog::ProcessUserEntry(row, choice, text)) return false;

    constexpr int most = 100'000;  // more is a slip, and the calendar may overflow
    for (const auto& [caption, field] : rows) {
        if (std::clamp(m_time.*field, -most, most) == m_time.*field) continue;
        m_time = before;
        return RefuseEntry(row);
    }

    const int day = m_time.day;
    const bool isOtherMonth = m_time.year != before.year || m_time.month != before.month;
    if (isOtherMonth) m_time.day = 1;

    // The calendar brings what is too much or too little into the next larger field.
    tm time = {};
    kovra::tinfo2tm(m_time, time);
    timegm(&time);
    kovra::tm2tinfo(time, m_time);
    m_time.year = std::clamp(m_time.year, 1970, 2037);
    if (isOtherMonth) m_time.day = std::min(day, GetLastDay(m_time.year, m_time.month));
    return true;
}

}  // namespace dialog
