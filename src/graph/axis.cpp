#include "graph/axis.h"

#include <algorithm>
#include <cfloat>
#include <climits>
#include <cmath>

#include "graphic/fonts.h"
#include "instrument/global.h"
#include "kovra/core/time.h"
#include "mathm/nice.h"
#include "text/datetimeformater.h"
#include "wrapper/texts/values.h"

namespace graph {
namespace {

constexpr int FONT = 0;
constexpr int TICK = 3;
/// Just above 1: finds the next larger step, and lets a value at the very end of an axis have its label.
constexpr double BEYOND = 1.0001;

int Width(const std::string& text) {
    return graphic::fonts::getwidth(FONT, text.c_str());
}

/// Puts labels along an axis one after the other, each with a blank before the next. Under one another they
/// need more room to be read at a glance.
class Row {
public:
    Row(AxeDirection direction, int first, int last)
        : m_horizontal(direction == AxeDirection::Horizontal),
          m_first(std::min(first, last)),
          m_last(std::max(first, last)) {
        const int height = graphic::fonts::getheight(FONT);
        m_blank = m_horizontal ? Width(" ") : std::max(height / 2, (m_last - m_first) / 8 - height);
    }

    /// False when the text would meet an earlier one. A tick outside the row gets no text.
    bool Add(int pixel, const std::string& text, std::vector<AxeItem>& items) {
        AxeItem item{pixel, text, pixel};
        if (pixel < m_first || pixel > m_last) item.text.clear();
        if (!item.text.empty()) {
            const int size = m_horizontal ? Width(text) : graphic::fonts::getheight(FONT);
            const int low = m_first + size / 2;
            item.center = std::max(low, std::min(pixel, m_last - size + size / 2 + 1));
            const int begin = item.center - size / 2;
            const int end = begin + size;
            const bool meets = m_any && begin < m_end + m_blank && end > m_begin - m_blank;
            if (meets) return false;
            m_begin = m_any ? std::min(m_begin, begin) : begin;
            m_end = m_any ? std::max(m_end, end) : end;
            m_any = true;
        }
        items.push_back(std::move(item));
        return true;
    }

private:
    bool m_horizontal;
    int m_first;
    int m_last;
    int m_blank;
    bool m_any = false;  // there are texts
    int m_begin = 0;     // where the first text begins
    int m_end = 0;       // where the last text ends
};

/// Writes a label with three digits, or with more where neighbouring labels would look the same.
std::string NumberText(double value, double step) {
    const double digits = value == 0 ? 0 : std::log10(std::abs(value) / step);
    text::formaterex out(32);
    wrapper::double2str(value, std::max(3, static_cast<int>(std::floor(digits + 1e-9)) + 2), true, true, true,
                        out);
    return out.Finish();
}

/// Whether the labels tell the scale of an axis: one alone does not.
bool TellScale(const std::vector<AxeItem>& items) {
    return std::ranges::count_if(items, [](const AxeItem& item) { return !item.text.empty(); }) >= 2;
}

/// The room for the labels of an axis, and what it shows.
struct LabelArea {
    AxeDirection direction;
    int first, last;  // where labels may stand
    int pixels;       // from one end of the axis to the other
    double min, max;
};

/// Labels at the multiples of the smallest round step with which they fit, or else at both ends. No multiple
/// is below `firstMultiple`: 1 on a logarithmic axis, which has no place for 0.
std::vector<AxeItem> GetRoundLabels(const LabelArea& area, const double* steps, int stepCount, auto getPixel,
                                    double firstMultiple) {
    std::vector<AxeItem> items;
    const double span = std::abs(area.max - area.min);
    if (!(span > 0) || !std::isfinite(span) || area.pixels == 0) return items;

    const double low = std::min(area.min, area.max);
    const int labelSize =
        area.direction == AxeDirection::Horizontal ? Width("0") : graphic::fonts::getheight(0);
    double step = mathm::nice::getupper(span * labelSize / area.pixels, steps, stepCount);
    for (bool fits = false; !fits && step > 0 && step <= 2 * span;) {
        items.clear();
        Row row(area.direction, area.first, area.last);
        const double first = std::max(std::ceil(low / step - 1e-6), firstMultiple);
        const double last = std::floor((low + span) / step + 1e-6);
        fits = true;
        for (double i = first; fits && i <= last; ++i)
            fits = row.Add(getPixel(i * step), NumberText(i * step, step), items);
        const double next = mathm::nice::getupper(step * BEYOND, steps, stepCount);
        step = next > step ? next : 10 * step;
    }
    if (TellScale(items)) return items;

    items.clear();
    Row row(area.direction, area.first, area.last);
    for (const double end : {area.min, area.max})
        row.Add(getPixel(end), NumberText(end, span), items);
    return items;
}

}  // namespace

void AxeValuesPush::pushx(const std::string& text, int x) {
    const int width = Width(text);
    const int center = std::max(m_min + width / 2, std::min(x, m_max - width + width / 2 + 1));
    m_items.push_back({x, text, text.empty() ? x : center});
}

template <class T>
void AxeValuesCommon<T>::Create(int pixelFirst, int pixelLast, int labelFirst, int labelLast, T valueMin,
                                T valueMax, T viewMin, T viewMax, const T* steps, int stepCount) {
    using Transformation = mathm::TransformationLin<T>;
    m_transformation = Transformation::Through(valueMin, pixelFirst, valueMax, pixelLast);
    const Transformation view = Transformation::Through(viewMin, pixelFirst, viewMax, pixelLast);
    m_items = GetRoundLabels(
        {m_direction, labelFirst, labelLast, std::abs(pixelLast - pixelFirst), viewMin, viewMax}, steps,
        stepCount, [&](double value) { return view.GetYi(static_cast<T>(value)); }, -DBL_MAX);
}

template class AxeValuesCommon<double>;

std::vector<AxeItem> GetLogLabels(const mathm::TransformationLogLin<double>& transformation, double min,
                                  double max, AxeDirection direction, int labelFirst, int labelLast) {
    std::vector<AxeItem> items;
    if (!(min > 0 && max > min) || !std::isfinite(max * BEYOND)) return items;

    const int firstDecade = static_cast<int>(std::floor(std::log10(min)));
    const auto fits = [&](std::initializer_list<double> mantissas, int decadeStep) {
        items.clear();
        Row row(direction, labelFirst, labelLast);
        for (int decade = firstDecade;; decade += decadeStep) {
            for (const double mantissa : mantissas) {
                const double value = mantissa * std::pow(10, decade);
                if (value > max * BEYOND) return true;
                if (value * BEYOND < min) continue;
                if (!row.Add(transformation.GetYi(value), NumberText(value, value), items)) return false;
            }
        }
    };
    if (!fits({1, 2, 3, 4, 5, 6, 7, 8, 9}, 1) && !fits({1, 2, 5}, 1) && !fits({1, 3}, 1)) {
        for (int step = 1; !fits({1}, step);)
            ++step;
    }
    if (TellScale(items)) return items;

    // The axis is zoomed in between two labels.
    static constexpr double steps[] = {1, 2, 5, 10};
    const auto getPixel = [&](double value) { return transformation.GetYi(value); };
    const int pixels = std::abs(getPixel(max) - getPixel(min));
    return GetRoundLabels({direction, labelFirst, labelLast, pixels, min, max}, steps, std::size(steps),
                          getPixel, 1);
}

namespace {

enum class Clock { Span, Months, Years };

/// A step between the labels of a time axis, and what these show.
struct TimeStep {
    Clock clock;
    double count;  // seconds, months or years
    text::DateTimeWhats what;

    double Seconds() const {
        constexpr double day = 86400;
        return clock == Clock::Span ? count : clock == Clock::Months ? 28 * day * count : 365 * day * count;
    }
};

std::vector<TimeStep> MakeTimeSteps() {
    using What = text::DateTimeWhats;
    std::vector<TimeStep> steps;
    for (const double count : {0.001, 0.002, 0.005, 0.01, 0.02, 0.05, 0.1, 0.2, 0.5})
        steps.push_back({Clock::Span, count, What::MinuteSecondMs});
    for (const double count : {1, 2, 5, 10, 15, 30})
        steps.push_back({Clock::Span, count, What::Time});
    for (const double minutes : {1, 2, 5, 10, 15, 30, 60, 120, 180, 360, 720})
        steps.push_back({Clock::Span, 60 * minutes, What::HourMinute});
    for (const double days : {1, 2, 5, 10})
        steps.push_back({Clock::Span, 86400 * days, What::DayMonth});
    for (const double months : {1, 2, 5})
        steps.push_back({Clock::Months, months, What::DayMonth});
    for (const double years : {1, 2, 5, 10, 20, 50, 100, 200, 500})
        steps.push_back({Clock::Years, years, What::Year});
    return steps;
}

/// The first round time that is not before `time`, and later ones.
class RoundTimes {
public:
    RoundTimes(const TimeStep& step, kovra::_FILETIME time) : m_step(step), m_time(time) {
        if (step.clock == Clock::Span) {
            const auto span = static_cast<uint64_t>(std::llround(step.count * kovra::INTERVAL_SEC));
            m_time = kovra::_FILETIME::FromTicks((time.Ticks() + span - 1) / span * span);
            return;
        }
        tm calendar{};
        kovra::ft2tm(time, calendar);
        m_month = calendar.tm_year * 12 + calendar.tm_mon;
        const int months = Months();
        m_month -= m_month % months;
        for (SetMonth(); m_time < time;)
            Next();
    }

    kovra::_FILETIME Get() const { return m_time; }

    void Next() {
        if (m_step.clock == Clock::Span) {
            m_time = m_time + std::llround(m_step.count * kovra::INTERVAL_SEC);
        } else {
            m_month += Months();
            SetMonth();
        }
    }

private:
    int Months() const { return static_cast<int>(m_step.count) * (m_step.clock == Clock::Years ? 12 : 1); }

    void SetMonth() {
        tm calendar{};
        calendar.tm_year = m_month / 12;
        calendar.tm_mon = m_month % 12;
        calendar.tm_mday = 1;
        kovra::t2ft(timegm(&calendar), m_time);
    }

    const TimeStep& m_step;
    kovra::_FILETIME m_time;
    int m_month = 0;  // counted from January 1900
};

std::string TimeText(kovra::_FILETIME time, text::DateTimeWhats what) {
    text::formaterex out(64);
    text::DateTimeFormater(instrument::GetGlobal().dateFormat, what).ft2str(time, out);
    return out.Finish();
}

}  // namespace

void AxeTimes::Create(int pixelFirst, int pixelLast, int labelFirst, int labelLast, double secondsMin,
                      double secondsMax, kovra::_FILETIME reference) {
    using What = text::DateTimeWhats;
    static const std::vector<TimeStep> steps = MakeTimeSteps();

    m_transformation =
        mathm::TransformationLin<double>::Through(secondsMin, pixelFirst, secondsMax, pixelLast);
    m_items.clear();
    const double span = secondsMax - secondsMin;
    const int pixels = pixelLast - pixelFirst;
    if (!(span > 0) || pixels <= 0) return;

    const kovra::_FILETIME begin = kovra::DoubleToFiletime(secondsMin, reference);
    const kovra::_FILETIME end = kovra::DoubleToFiletime(secondsMax, reference);
    for (const TimeStep& step : steps) {
        if (step.Seconds() * pixels < span * Width("0")) continue;
        const bool clockOnly = step.what != What::DayMonth && step.what != What::Year;
        if (clockOnly && span >= 2 * 86400) continue;  // a clock time doesn't tell the day
        m_items.clear();
        Row row(AxeDirection::Horizontal, labelFirst, labelLast);
        // Clock times, and the months of a year or more, stand behind the date of the beginning.
        int free = INT_MIN;
        if (clockOnly || (step.clock == Clock::Months && span >= 365 * 86400)) {
            const std::string date = TimeText(begin, What::Date);
            row.Add(pixelFirst, date, m_items);
            free = m_items.back().center + Width(date) / 2 + Width(" ");
        }
        bool fits = true;
        for (RoundTimes times(step, begin); fits && times.Get() <= end; times.Next()) {
            const int pixel = GetPixel(kovra::FiletimeToDouble(times.Get(), reference));
            const std::string text = TimeText(times.Get(), step.what);
            if (pixel - Width(text) / 2 <= free)
                m_items.push_back({pixel, "", pixel});
            else
                fits = row.Add(pixel, text, m_items);
        }
        if (fits) return;
    }
}

int GetAxeXHeight() {
    return TICK + graphic::fonts::getheight(FONT);
}

void DrawAxeValuesX(graphic::Painter& painter, const graphic::Color& color, int y,
                    const std::vector<AxeItem>& items) {
    painter.SetColor(color);
    painter.SetFont(graphic::fonts::get(FONT));
    for (const AxeItem& item : items) {
        painter.Line(item.pixel, y, item.pixel, y + TICK - 1);
        if (!item.text.empty()) painter.TextCT(item.center, y + TICK, item.text.c_str());
    }
}

void DrawAxeValuesY(graphic::Painter& painter, const graphic::Color& color, int x,
                    const std::vector<AxeItem>& items) {
    painter.SetColor(color);
    painter.SetFont(graphic::fonts::get(FONT));
    for (const AxeItem& item : items) {
        painter.Line(x - TICK + 1, item.pixel, x, item.pixel);
        if (!item.text.empty()) painter.TextRC(x - TICK, item.center, item.text.c_str());
    }
}

}  // namespace graph
