#include "graph/recorder.h"

#include <algorithm>
#include <functional>

#include "graphic/fonts.h"
#include "wrapper/texts/values.h"

namespace graph {

namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

/// The columns stand below a line of text.
graphic::Region GetPlot(const graphic::Region& region) {
    return {region.x1 + 2, region.y1 + fonts::getheight(0) + 3, region.x2 - 2, region.y2 - 2};
}

std::string RangeText(const OrdinateCommon& ordinate, const kovra::Unit& unit) {
    text::formaterex out(64);
    if (ordinate.m_min == -ordinate.m_max) {
        out.AddStr("±");
    } else {
        wrapper::range2str(ordinate.m_min, out);
        out.AddStr(" ... ");
    }
    wrapper::range2str(ordinate.m_max, out);
    out.AddStr(" " + unit.GetTextW());
    return out.Finish();
}

/// `shown` turns what the columns hold into what the ordinate shows.
template <class Shown>
void Draw(graphic::Painter& painter, const graphic::Region& region, const std::string& title,
          const std::vector<Column>& columns, const OrdinateCommon& ordinate, Shown shown) {
    const graphic::Region plot = GetPlot(region);
    painter.Clip(region);
    painter.SetColor(color::graphBckg);
    painter.FillRegion(region);
    const Rows rows = ordinate.GetRows(plot.y2, plot.y1);
    if (ordinate.m_min <= 0 && ordinate.m_max >= 0) {
        painter.SetColor(color::borderNoSel);
        painter.FillRegion(plot.x1, rows(0), plot.x2, rows(0));
    }
    painter.SetColor(color::graphSignal);
    DrawColumns(painter, plot.x1, columns, [&](float value) { return rows(shown(value)); });
    painter.SetColor(color::graphFrg);
    painter.SetFont(fonts::get(0));
    painter.TextLT(plot.x1, region.y1 + 1, title.c_str());
    painter.Unclip();
}

}  // namespace

void RecActual::set(const std::vector<float>& samples, const std::string& caption, const kovra::Unit& unit,
                    bool icp) {
    m_samples = samples;
    m_caption = caption;
    m_unit = unit;
    m_icp = icp;
}

void RecActual::redraw(graphic::Painter& painter, const graphic::Region& region) {
    std::vector<Column> columns(std::max(GetPlot(region).Width(), 0));
    GetColumns(m_samples.data(), m_samples.size(), columns);
    Extremes extremes;
    for (const Column& column : columns)
        extremes.Add({column.min, column.max});
    OrdinateCommon ordinate;
    ordinate.m_fit = OrdinateCommon::Fit::Symmetric;
    ordinate.SetSignal(extremes);
    const std::string title = m_caption + " " + RangeText(ordinate, m_unit) + (m_icp ? " ICP" : "");
    Draw(painter, region, title, columns, ordinate, std::identity());
}

void RecPreview::set(const std::string& caption, uint64_t sampleCount) {
    m_caption = caption;
    m_count = sampleCount;
}

void RecPreview::setUnit(const kovra::Unit& unit, double scale, double offset) {
    m_unit = unit;
    m_scale = scale;
    m_offset = offset;
}

void RecPreview::TakeNewPoints(int width) {
    const std::vector<float>& min = m_buffer.m_min;
    const std::vector<float>& max = m_buffer.m_max.size() == min.size() ? m_buffer.m_max : min;
    const uint64_t total = std::max<uint64_t>(m_count, min.size());
    if (static_cast<int>(m_columns.size()) != width || total != m_total) {
        m_columns.assign(std::max(width, 0), {});
        m_total = total;
        m_taken = 0;
    }
    for (uint64_t x = 0; x < m_columns.size() && m_taken < min.size(); ++x) {
        const uint64_t count = std::min<uint64_t>(GetColumnEnd(x, m_columns.size(), total), min.size());
        if (count <= m_taken) continue;
        Column column = GetColumn(min.data() + m_taken, count - m_taken);
        if (&max != &min) column.max = GetColumn(max.data() + m_taken, count - m_taken).max;
        m_columns[x].Add(column);
        m_taken = count;
    }
}

void RecPreview::redraw(graphic::Painter& painter, const graphic::Region& region) {
    TakeNewPoints(GetPlot(region).Width());
    const auto shown = [this](float value) { return (value - m_offset) * m_scale; };
    Extremes extremes;
    for (const Column& column : m_columns) {
        if (column.Empty()) continue;
        extremes.Add(shown(column.min));
        extremes.Add(shown(column.max));
    }
    OrdinateCommon ordinate;
    ordinate.SetSignal(extremes);
    Draw(painter, region, m_caption + " " + RangeText(ordinate, m_unit), m_columns, ordinate, shown);
}

}  // namespace graph
