#include "graph/trendgraph.h"

#include <algorithm>
#include <cfloat>
#include <functional>
#include <ranges>
#include <set>

#include "graph/axis.h"
#include "graph/curves.h"
#include "graph/ordinate.h"
#include "graph/plot.h"
#include "graph/values.h"
#include "graphic/fonts.h"
#include "instrument/global.h"
#include "kovra/core/time.h"
#include "text/strings.h"
#include "wrapper/run/limitschecker.h"
#include "wrapper/run/measstatus.h"

namespace graph {

namespace color = graphic::color;
namespace fonts = graphic::fonts;
using containers::Signal;
using graphic::Painter;
using graphic::Region;
using kovra::DataType;

namespace {

using enum OrdinateCommon::Fit;

constexpr int DOT = 3;

/// A channel of the history that is drawn.
struct Channel {
    DataType type;
    uint32_t index;  // counted from the first channel that is drawn
    OrdinateCommon::Fit fit = FromZero;
    const std::string* name = nullptr;  // null where the kind has one curve only
    bool fromRms = false;               // shown as the value type that the user wants to see
};

constexpr Channel CHANNELS[] = {
    {DataType::Stat, 0},
    {DataType::EnvStat, 0},
    {DataType::Smax, 0},
    {DataType::Speed, 0, MinMax},
    {DataType::Dc, 0, MinMax},
    {DataType::IrTemperature, 0, MinMax},
    {DataType::Aps, 0, FromZero, &text::GraphDlg.PrimaryCursorAmpl, true},
    {DataType::Aps, 1, Phase, &text::GraphDlg.PrimaryCursorPhase},
    {DataType::Gaps, 0, MinMax, &text::GraphDlg.PrimaryCursorA},
    {DataType::Gaps, 1, MinMax, &text::GraphDlg.PrimaryCursorB},
    {DataType::PhaseShift, 0, FromZero, &text::GraphDlg.PrimaryCursorAmpl},
    {DataType::PhaseShift, 1, Phase, &text::GraphDlg.PrimaryCursorPhase},
    {DataType::Ultrasound, 0, MinMax, &text::Ultrasound.Level},
    {DataType::Ultrasound, 1, MinMax, &text::Ultrasound.ShockFactor},
    {DataType::Orda, 0, FromZero, &text::GraphDlg.PrimaryCursorAmpl, true},
    {DataType::Orda, 1, Phase, &text::GraphDlg.PrimaryCursorPhase},
};

/// One of the curves, which stand under one another and share the time axis.
struct Curve {
    const Channel* channel;
    const Signal<float>& measured;
    Region plot;
    Ordinate ordinate;
    Signal<float> values;  // as they are shown
    std::vector<AxeItem> labels;
};

Curve MakeCurve(const Channel& channel, const Signal<float>& measured, const kovra::DataCellParam& cell,
                const std::vector<wrapper::LimitsBorder>& borders) {
    Curve curve{.channel = &channel, .measured = measured};
    Ordinate& ordinate = curve.ordinate;
    ordinate.m_fit = channel.fit;
    ordinate.SetScale(kovra::GraphScale::Auto, 0);
    if (channel.fit != Phase) {
        const kovra::Unit& unit = cell.definition.GetValueUnit();
        ordinate.SetUnits(unit, cell.graph.unit.IsNone() ? unit : cell.graph.unit);
    }
    if (channel.fromRms)
        ordinate.SetValueTypes(kovra::ValueTypes::Rms, cell.graph.GetValType(instrument::GetValType()));
    ordinate.Recalc(&measured, &curve.values);

    Extremes extremes;
    for (float& value : curve.values) {
        if (channel.fit == Phase && value != FLT_MAX)
            value = static_cast<float>(instrument::recalcPhaseByRange(value));
        extremes.Add(value);
    }
    // Limits are shown, too, unless they are so high that they would flatten the curve.
    for (const wrapper::LimitsBorder& border : borders) {
        double shown = 0;
        ordinate.Recalc(border.value, shown);
        if (!extremes.Empty() && shown <= 2 * extremes.max) extremes.Add(shown);
    }
    ordinate.SetSignal(extremes);
    return curve;
}

int GetNameHeight(const Channel& channel) {
    return channel.name ? fonts::getheight(0) : 0;
}

/// Joins the points. Where many fall on one column, only what makes the line there longer is drawn. A piece
/// that is narrower than a dot gets one: a few pixels would not be seen.
void DrawLine(Painter& painter, const AxeTimes& axis, const Signal<double>& seconds, const Curve& curve) {
    const Rows rows = curve.ordinate.GetRows(curve.plot.y2, curve.plot.y1);
    int column = 0;
    int begin = 0;  // where the piece begins
    int top = 0;
    int bottom = 0;
    int last = 0;
    painter.SetColor(color::graphSignal);
    const uint32_t count = curve.values.Len();
    for (uint32_t i = 0; i < count; ++i) {
        if (curve.values.Element(i) == FLT_MAX) continue;
        const int x = axis.GetPixel(seconds.Element(i));
        const int y = rows(curve.values.Element(i));
        const bool isFirst = i == 0 || curve.values.Element(i - 1) == FLT_MAX;
        const bool isLast = i + 1 == count || curve.values.Element(i + 1) == FLT_MAX;
        if (isFirst) begin = x;
        if (isLast && x - begin < 2 * DOT) painter.fillCircle(x, y, DOT);
        if (isFirst || column != x) {
            painter.Line(isFirst ? x : column, isFirst ? y : last, x, y);
            top = bottom = y;
        } else if (y < top || y > bottom) {
            painter.Line(x, last, x, y);
            top = std::min(top, y);
            bottom = std::max(bottom, y);
        }
        column = x;
        last = y;
    }
}

/// The alarm that a point means, null for none.
const wrapper::Alarm* GetAlarm(float value, const TrendPoint& point, const wrapper::LimitsChecker* limits) {
    if (!limits || wrapper::IsSignalBad(point.status)) return nullptr;
    return limits->Check(value, point.speed).alarm;
}

/// Marks each point with the colour of its alarm zone, and in grey where it has none.
void DrawDots(Painter& painter, const AxeTimes& axis, const Signal<double>& seconds, const Curve& curve,
              const std::function<const wrapper::Alarm*(uint32_t)>& judge) {
    const Rows rows = curve.ordinate.GetRows(curve.plot.y2, curve.plot.y1);
    std::set<std::pair<int, int>> drawn;
    for (uint32_t i = 0; i < curve.values.Len(); ++i) {
        if (curve.values.Element(i) == FLT_MAX) continue;
        const int x = axis.GetPixel(seconds.Element(i));
        const int y = rows(curve.values.Element(i));
        if (!drawn.insert({x, y}).second) continue;
        const wrapper::Alarm* const alarm = judge(i);
        const graphic::Color dot = alarm ? *alarm : color::borderNoSel;
        const bool ringed = IsFaint(dot);
        if (ringed) {
            painter.SetColor(color::graphFrg);
            painter.fillCircle(x, y, DOT);
        }
        painter.SetColor(dot);
        painter.fillCircle(x, y, ringed ? DOT - 1 : DOT);
    }
}

}  // namespace

int GetTrendMinHeight(DataType type) {
    constexpr int axis = 25;
    constexpr int curve = 34;
    int height = axis;
    for (const Channel& channel : CHANNELS) {
        if (channel.type == type) height += curve + GetNameHeight(channel);
    }
    return height;
}

void DrawTrend(Painter& painter, const Region& region, const engine::Meas& store, uint32_t channel,
               const std::vector<TrendPoint>& points, const kovra::DataCellParam& cell,
               const wrapper::LimitsChecker* limits) {
    const engine::History& history = store.m_history;
    const auto borders = limits ? limits->GetLimitsBorders() : std::vector<wrapper::LimitsBorder>();

    std::vector<Curve> curves;
    for (const Channel& drawn : CHANNELS) {
        if (drawn.type == store.m_param.type)
            curves.push_back(MakeCurve(drawn, history.m_channels.at(channel + drawn.index), cell, borders));
    }

    // Dots and labels may stick out of their plot.
    const int margin = DOT + 1;
    graphic::Splitter splitter({region.x1, region.y1 + margin, region.x2, region.y2 - GetAxeXHeight()});
    splitter.Split(static_cast<int>(curves.size()), 1, 2 * margin, 0);
    int width = 0;
    for (size_t i = 0; i < curves.size(); ++i) {
        Curve& curve = curves[i];
        splitter.GetRegion(static_cast<int>(i), 0, curve.plot);
        curve.plot.y1 += GetNameHeight(*curve.channel);
        curve.labels = curve.ordinate.GetLabels(curve.plot.y2, curve.plot.y1);
        width = std::max(width, GetAxeYWidth(curve.labels));
    }

    const int left = region.x1 + width;
    const int right = region.x2 - DOT;
    AxeTimes axis;
    axis.Create(left, right, region.x1, region.x2, kovra::FiletimeToDouble(history.m_min, history.m_ref),
                kovra::FiletimeToDouble(history.m_max, history.m_ref), history.m_ref);
    const int bottom = region.y2 - GetAxeXHeight() + 1;
    painter.SetColor(color::graphFrg);
    painter.Line(left - 1, bottom, region.x2, bottom);
    DrawAxeValuesX(painter, color::graphFrg, bottom, axis.GetItems());

    const int actual = axis.GetPixel(kovra::FiletimeToDouble(history.m_actual, history.m_ref));
    // The trend names its order, since the graph above it names the chosen one only when that has a value.
    const std::string order = store.m_param.type == DataType::Orda ? " " + OrderText(channel / 2) : "";
    for (const Curve& curve : curves) {
        const Region& plot = curve.plot;
        painter.SetColor(color::graphFrg);
        painter.Line(left - 1, plot.y1, left - 1, plot.y2);
        DrawAxeValuesY(painter, color::graphFrg, left - 1, curve.labels);
        if (curve.channel->name) {
            painter.SetFont(fonts::get(0));
            painter.TextLT(left + 1, plot.y1 - margin - fonts::getheight(0),
                           (*curve.channel->name + order).c_str());
        }

        const Rows rows = curve.ordinate.GetRows(plot.y2, plot.y1);
        for (const wrapper::LimitsBorder& border : borders) {
            double value = 0;
            curve.ordinate.Recalc(border.value, value);
            if (!border.alarm || value < curve.ordinate.m_min || value > curve.ordinate.m_max) continue;
            painter.SetColor(*border.alarm);
            painter.Line(left, rows(value), region.x2, rows(value));
        }
        painter.SetColor(color::graphFrg);
        painter.Line(actual, plot.y1, actual, plot.y2);

        const auto judge = [&](uint32_t i) { return GetAlarm(curve.measured.Element(i), points[i], limits); };
        if (std::ranges::any_of(std::views::iota(0U, curve.measured.Len()), judge))
            DrawDots(painter, axis, history.m_seconds, curve, judge);
        else
            DrawLine(painter, axis, history.m_seconds, curve);
    }
}

}  // namespace graph
