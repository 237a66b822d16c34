#include "text/datetimeformater.h"

#include <cstring>
#include <iterator>

#include "kovra/core/time.h"

namespace text {

namespace {

struct Selection {
    const char* patterns[3];  // by DateFormats; a single pattern is for all formats
    bool milliseconds = false;
};

constexpr Selection selections[] = {
    // by DateTimeWhats
    {{"%d.%m.%Y %H:%M:%S", "%Y/%m/%d %H:%M:%S", "%m/%d/%Y %I:%M:%S"}, true},
    {{"%d.%m.%Y", "%Y/%m/%d", "%m/%d/%Y"}},
    {{"%Y"}},
    {{"%d.%m.", "%m/%d", "%m/%d"}},
    {{"%d.%m. %H:%M", "%m/%d %H:%M", "%m/%d %I:%M"}},
    {{"%d.%m.%Y %H:%M", "%Y/%m/%d %H:%M", "%m/%d/%Y %I:%M"}},
    {{"%d.%m.%Y %H:%M:%S", "%Y/%m/%d %H:%M:%S", "%m/%d/%Y %I:%M:%S"}},
    {{"%H:%M", "%H:%M", "%I:%M"}},
    {{"%H:%M:%S", "%H:%M:%S", "%I:%M:%S"}},
    {{"%M:%S"}},
    {{"%M:%S"}, true},
    {{"%S"}, true},
    {{""}, true},
};

bool Append(const char* pattern, const tm& time, formater& out) {
    char* position = out.Position();
    if (!position) return false;
    const size_t count = std::strftime(position, out.Remaining(), pattern, &time);
    if (count == 0) *position = '\0';  // strftime may have written a part of what does not fit
    return out.Seek(static_cast<int>(count));
}

}  // namespace

DateTimeFormater::DateTimeFormater(DateFormats format, DateTimeWhats what) {
    const auto row = static_cast<size_t>(what);
    const auto column = static_cast<size_t>(format);
    if (row >= std::size(selections)) return;
    const Selection& selection = selections[row];
    if (!selection.patterns[1]) {
        m_pattern = selection.patterns[0];
    } else if (column < std::size(selection.patterns)) {
        m_pattern = selection.patterns[column];
    }
    m_milliseconds = selection.milliseconds;
    m_12hour = std::strstr(m_pattern, "%I");
}

bool DateTimeFormater::ft2str(const kovra::_FILETIME& time, formater& out) const {
    tm calendar;
    int microseconds;
    kovra::ft2tm(time, calendar, microseconds);
    return tm2str(calendar, microseconds / 1000, out);
}

bool DateTimeFormater::tm2str(const tm& time, formater& out) const {
    const bool fits = fmt1(time, out);
    return m_12hour ? fmt2(time, out) : fits;
}

bool DateTimeFormater::tm2str(const tm& time, int milliseconds, formater& out) const {
    if (!m_milliseconds) return tm2str(time, out);
    if (*m_pattern) {
        fmt1(time, out);
        out.AddC('.');
    }
    const bool fits = out.Add("%03d", milliseconds);
    return m_12hour ? fmt2(time, out) : fits;
}

bool DateTimeFormater::fmt1(const tm& time, formater& out) const {
    return Append(m_pattern, time, out);
}

bool DateTimeFormater::fmt2(const tm& time, formater& out) const {
    return m_12hour && Append(" %p", time, out);
}

}  // namespace text
