#include <algorithm>
#include <cfloat>

#include "graph/curves.h"
#include "graph/plot.h"
#include "graphic/fonts.h"
#include "instrument/global.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace graph {

using graphic::Region;
namespace color = graphic::color;
namespace fonts = graphic::fonts;

std::string OrderText(uint32_t order) {
    return order == 0 ? "1/2" : std::to_string(order);
}

CellObjectsForOrders::CellObjectsForOrders() : CellObjectsWithOrdinate(m_ordinateOrders) {
    m_ordinateOrders.m_fit = OrdinateCommon::Fit::FromZero;
}

int CellObjectsForOrders::FirstOrder() const {
    const kovra::OrdersParam* orders = m_store ? m_store->m_param.GetOrdersAddr() : nullptr;
    return orders && orders->half ? 0 : 1;
}

int CellObjectsForOrders::LastOrder() const {
    constexpr int highest = 10;  // results have room for no more orders
    const kovra::OrdersParam* orders = m_store ? m_store->m_param.GetOrdersAddr() : nullptr;
    return orders ? std::clamp<int>(orders->highest, 1, highest) : highest;
}

/// The amplitude of the order under the cursor, or else of order 1. The next channel is its phase.
uint32_t CellObjectsForOrders::GetTrendChannel() const {
    return 2 * (m_cursor < 0 ? 1 : m_cursor);
}

bool CellObjectsForOrders::IsCursorLeft() const {
    return m_showCursor && HasResult() && m_cursor > FirstOrder();
}

bool CellObjectsForOrders::IsCursorRight() const {
    return m_showCursor && HasResult() && m_cursor >= 0 && m_cursor < LastOrder();
}

void CellObjectsForOrders::CursorLeft(int step) {
    if (IsCursorLeft()) m_cursor = std::max(m_cursor - step, FirstOrder());
}

void CellObjectsForOrders::CursorRight(int step) {
    if (IsCursorRight()) m_cursor = std::min(m_cursor + step, LastOrder());
}

void CellObjectsForOrders::Draw(graphic::Painter& painter) {
    if (!m_store) return;
    FollowUnit();
    const auto type = m_properties.GetValType(instrument::GetValType());
    m_ordinateOrders.SetValueTypes(kovra::ValueTypes::Rms, type);

    const int first = FirstOrder();
    const int count = LastOrder() - first + 1;
    const containers::Signal<float>* amplitudes = GetSignal(0);
    const containers::Signal<float>* phases = GetSignal(1);
    const auto at = [](const containers::Signal<float>* signal, int order) {
        return signal && static_cast<uint32_t>(order) < signal->Len() ? signal->Element(order) : FLT_MAX;
    };
    const auto amplitude = [&](int order) {
        double value = at(amplitudes, order);
        if (value < FLT_MAX) m_ordinateOrders.Recalc(value, value);
        return value;
    };

    Extremes extremes;
    int highest = -1;
    for (int order = first; order < first + count; ++order) {
        if (!(amplitude(order) < FLT_MAX)) continue;
        extremes.Add(amplitude(order));
        if (highest < 0 || amplitude(order) > amplitude(highest)) highest = order;
    }
    m_ordinateOrders.SetSignal(extremes);
    if (m_cursor < 0) m_cursor = highest;
    if (m_cursor >= 0) m_cursor = std::clamp(m_cursor, first, first + count - 1);

    painter.SetColor(color::graphBckg);
    painter.FillRegion(m_region);
    Region plot = GetPlotRegion(m_region, 0);
    const std::vector<AxeItem> values = m_ordinateOrders.GetLabels(plot.y2, plot.y1);
    plot.x1 += GetAxeYWidth(values);
    if (plot.Width() < 2 * count || plot.Height() < 2) return;

    painter.SetColor(color::graphFrg);
    painter.Line(plot.x1 - 1, plot.y1, plot.x1 - 1, plot.y2);
    painter.Line(plot.x1 - 1, plot.y2 + 1, plot.x2, plot.y2 + 1);
    DrawAxeValuesY(painter, color::graphFrg, plot.x1 - 1, values);

    const Rows rows = m_ordinateOrders.GetRows(plot.y2, plot.y1);
    std::vector<AxeItem> labels;
    painter.Clip(plot);
    for (int i = 0; i < count; ++i) {
        const int x1 = plot.x1 + plot.Width() * i / count;
        const int x2 = plot.x1 + plot.Width() * (i + 1) / count - 1;
        const int gap = (x2 - x1 + 1) / 5;
        const int order = first + i;
        const int center = (x1 + x2) / 2;
        labels.push_back({center, OrderText(order), center});
        if (!(amplitude(order) < FLT_MAX)) continue;
        const bool marked = m_showCursor && order == m_cursor;
        painter.SetColor(marked ? color::graphCursor : color::graphSignal);
        painter.FillRegion(x1 + gap, std::max(rows(amplitude(order)), plot.y1), x2 - gap, plot.y2);
    }
    painter.Unclip();
    DrawAxeValuesX(painter, color::graphFrg, plot.y2 + 1, labels);

    text::formaterex unit(64);
    unit.AddStr(m_ordinateOrders.GetViewUnitText() + " ");
    wrapper::valuetype2str(type, unit);
    const std::string unitText = unit.Finish();
    std::string cursor;
    if (m_showCursor && m_cursor >= 0 && amplitude(m_cursor) < FLT_MAX) {
        text::formaterex out(128);
        out.AddStr(OrderText(m_cursor) + ":  ");
        wrapper::cursor2str(amplitude(m_cursor), out);
        out.AddStr(" " + unitText);
        if (at(phases, m_cursor) < FLT_MAX) {
            out.AddStr("  ");
            wrapper::phase2str(at(phases, m_cursor), out);
            out.AddStr("°");
        }
        cursor = out.Finish();
    }
    DrawGraphHeader(painter, m_region, plot, unitText, cursor);
}

}  // namespace graph
