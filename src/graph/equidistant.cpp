#include "graph/equidistant.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <numeric>

#include "graph/plot.h"
#include "graphic/fonts.h"
#include "wrapper/texts/values.h"

namespace graph {

using graphic::Region;
namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

constexpr int FONT = 0;
constexpr size_t PEAKS = 5;
constexpr int PEAK_ROWS = 2;  // rows of text for the list of peaks, at most

std::string Number(double value) {
    text::formaterex out(32);
    wrapper::cursor2str(value, out);
    return out.Finish();
}

/// Writes a place on the x axis with so many digits that places one step apart differ.
std::string PlaceText(double place, double step) {
    const auto exponent = [](double number) {
        return static_cast<int>(std::floor(std::log10(number) + 1e-9));
    };
    const int digits = place == 0 ? 0 : exponent(std::abs(place)) - exponent(step) + 1;
    text::formaterex out(32);
    wrapper::double2str(place, std::max(digits, 4), true, true, true, out);
    return out.Finish();
}

std::string Joined(const std::string& a, const std::string& b) {
    return a.empty() || b.empty() ? a + b : a + " " + b;
}

int Width(const std::string& text) {
    return fonts::getwidth(FONT, text.c_str());
}

}  // namespace

void Abscissa::Repair() {
    if (!(step > 1e-15 && step < 1e15)) step = 1;
    // Values so far out can't be told apart, and a logarithmic axis can't begin so close to 0.
    const double steps = std::abs(first / step);
    if (!(steps > 1e-9 && steps < 1e9)) first = 0;
}

int GraphEquidistant::Columns::GetIndex(const Abscissa& abscissa, int length, int pixel) const {
    const double edge = pixel - 0.5;
    const double index = abscissa.IndexOf(logarithmic ? log.GetX(edge) : lin.GetX(edge));
    return static_cast<int>(std::clamp(std::ceil(index), 0.0, static_cast<double>(length)));
}

void GraphEquidistant::Columns::Fill(const Abscissa& abscissa, const float* values, int length,
                                     std::vector<Column>& columns) const {
    columns.resize(std::max(plot.Width(), 0));
    int from = GetIndex(abscissa, length, plot.x1);
    for (size_t i = 0; i < columns.size(); ++i) {
        const int to = std::max(from, GetIndex(abscissa, length, plot.x1 + static_cast<int>(i) + 1));
        columns[i] = GetColumn(values + from, to - from);
        from = to;
    }
}

void GraphEquidistant::SetSignal(const containers::Signal<float>* values, const Abscissa& abscissa,
                                 const containers::Signal<float>* phases) {
    m_values = values;
    m_phases = phases;
    m_abscissa = abscissa;
    m_abscissa.Repair();
}

void GraphEquidistant::SetReference(const std::vector<float>* values, const Abscissa& abscissa,
                                    const Scale& scale) {
    m_reference = values;
    m_referenceAbscissa = abscissa;
    m_referenceAbscissa.Repair();
    m_referenceScale = scale;
}

int GraphEquidistant::Len() const {
    return m_values ? static_cast<int>(m_values->Len()) : m_abscissa.count;
}

int GraphEquidistant::First() const {
    if (!m_abscissa.logarithmic) return 0;
    const double zero = std::floor(m_abscissa.IndexOf(0)) + 1;
    return static_cast<int>(std::clamp(zero, 0.0, static_cast<double>(std::max(Len() - 1, 0))));
}

GraphEquidistant::Part GraphEquidistant::Shown() const {
    const int first = First();
    const int all = Len() - first;
    if (m_count == 0 || m_count >= all) return {first, all};
    return {std::clamp(m_first, first, Len() - m_count), m_count};
}

void GraphEquidistant::Show(int first, int count) {
    m_first = first;
    m_count = count;
    const Part part = Shown();
    m_first = part.first;
    if (part.count == Len() - First()) m_count = 0;
}

void GraphEquidistant::ZoomIn() {
    if (!IsZoomIn()) return;
    const Part part = Shown();
    const int count = std::max((part.count + 1) / 2, SMALLEST);
    const bool visible = m_showCursor && m_cursor >= part.first && m_cursor < part.End();
    Show((visible ? m_cursor : part.first + part.count / 2) - count / 2, count);
}

void GraphEquidistant::ZoomOut() {
    const Part part = Shown();
    if (IsZoomOut()) Show(part.first - part.count / 2, part.count * 2);
}

void GraphEquidistant::MoveLeft() {
    const Part part = Shown();
    if (IsMoveLeft()) Show(part.first - std::max(part.count / 4, 1), part.count);
}

void GraphEquidistant::MoveRight() {
    const Part part = Shown();
    if (IsMoveRight()) Show(part.first + std::max(part.count / 4, 1), part.count);
}

void GraphEquidistant::Follow(const GraphEquidistant& other) {
    m_first = other.m_first;
    m_count = other.m_count;
    m_cursor = other.m_cursor;
}

Region GraphEquidistant::GetPlot() const {
    Region plot = GetPlotRegion(m_region, m_axeYWidth, m_drawX);
    const int line = fonts::getheight(FONT) + 1;
    for (int row = 0; m_showPeaks && row < PEAK_ROWS && plot.Height() >= SMALLEST_PLOT + line; ++row)
        plot.y1 += line;
    return plot;
}

GraphEquidistant::Columns GraphEquidistant::GetColumnsOf(const Region& plot) const {
    const Part part = Shown();
    const double from = m_abscissa.At(part.first);
    const double to = m_abscissa.At(part.first + std::max(part.count - 1, 1));
    Columns columns{plot, m_abscissa.logarithmic && from > 0};
    if (columns.logarithmic)
        columns.log = mathm::TransformationLogLin<double>::Through(from, plot.x1, to, plot.x2);
    else
        columns.lin = mathm::TransformationLin<double>::Through(from, plot.x1, to, plot.x2);
    return columns;
}

int GraphEquidistant::GetHighest(int from, int to) const {
    int highest = -1;
    float height = -1;
    for (int i = from; i < to; ++i) {
        const float value = std::abs(m_values->Data()[i]);
        if (!(value < FLT_MAX) || value <= height) continue;
        highest = i;
        height = value;
    }
    return highest;
}

int GraphEquidistant::FindNext(int direction) const {
    const Columns columns = GetColumnsOf(GetPlot());
    if (!m_showCursor || !m_values || columns.plot.Width() < 2) return -1;
    if (m_cursor < 0) return GetHighest(First(), Len());  // where the cursor appears when it is drawn

    // From outside the shown part the cursor comes to its edge.
    const Part part = Shown();
    const int cursor = std::clamp(m_cursor, part.first, part.End() - 1);
    if (cursor != m_cursor) return cursor;

    // By rounding, the column beside this one can hold the cursor's own value.
    int pixel = columns.GetPixel(m_abscissa.At(cursor));
    if (columns.GetIndex(m_abscissa, Len(), pixel + 1) <= cursor) ++pixel;
    if (columns.GetIndex(m_abscissa, Len(), pixel) > cursor) --pixel;
    for (;;) {
        pixel += direction;
        const int from = columns.GetIndex(m_abscissa, Len(), pixel);
        const int to = columns.GetIndex(m_abscissa, Len(), pixel + 1);
        if (direction > 0 ? from >= Len() : to <= First()) return -1;
        const int next = GetHighest(std::max(from, First()), to);
        if (next >= 0) return next;
    }
}

void GraphEquidistant::MoveCursor(int step) {
    for (int left = std::abs(step); left > 0; --left) {
        const int next = FindNext(step < 0 ? -1 : 1);
        if (next < 0) return;
        m_cursor = next;
        // The shown part follows the cursor.
        const Part part = Shown();
        if (next < part.first) Show(next - part.count / 4, part.count);
        if (next >= part.End()) Show(next - part.count * 3 / 4, part.count);
    }
}

void GraphEquidistant::Prepare(const Columns& columns) {
    m_scale = m_ordinate.GetViewScale();
    Extremes extremes;
    const auto add = [&extremes](const Column& column, const Scale& scale) {
        if (column.Empty()) return;
        extremes.Add(scale(column.min));
        extremes.Add(scale(column.max));
    };
    m_columns.clear();
    if (m_values) {
        columns.Fill(m_abscissa, m_values->Data(), Len(), m_columns);
        for (const Column& column : m_columns)
            add(column, m_scale);
        if (Shown().count < Len() - First()) add(GetColumn(m_values->Data(), Len()), m_scale);
    }
    m_referenceColumns.clear();
    if (m_reference) {
        columns.Fill(m_referenceAbscissa, m_reference->data(), static_cast<int>(m_reference->size()),
                     m_referenceColumns);
        for (const Column& column : m_referenceColumns)
            add(column, m_referenceScale);
    }
    if (m_fitOrdinate) m_ordinate.SetSignal(extremes);
}

void GraphEquidistant::Draw(graphic::Painter& painter) {
    painter.SetColor(color::graphBckg);
    painter.FillRegion(m_region);
    if (m_values && m_values->Len() == 0) m_values = nullptr;

    Columns columns;
    std::vector<AxeItem> labels;
    for (int width = -1; width != m_axeYWidth;) {
        width = m_axeYWidth;
        columns = GetColumnsOf(GetPlot());
        if (columns.plot.Width() < 2 || columns.plot.Height() < 2) return;
        Prepare(columns);
        if (m_drawY) labels = m_ordinate.GetLabels(columns.plot.y2, columns.plot.y1);
        m_axeYWidth = m_drawY ? GetAxeYWidth(labels) : 0;
    }
    if (m_values)
        m_cursor = m_cursor < 0 ? GetHighest(First(), Len()) : std::clamp(m_cursor, First(), Len() - 1);

    const Region& plot = columns.plot;
    DrawAxes(painter, columns, labels);
    painter.Clip(plot);
    painter.SetColor(color::borderNoSel);
    DrawCurve(painter, plot, m_referenceColumns, m_referenceScale);
    // A spectrum is drawn over the cursor, which would hide its peaks. Where a peak reaches the top, a mark
    // tells where the cursor is. A waveform may fill the graph, so the cursor is drawn over it.
    const bool isCursorBehind = m_ordinate.m_fit == OrdinateCommon::Fit::FromZero;
    if (isCursorBehind) DrawCursor(painter, columns, 1, plot.Height());
    painter.SetColor(color::graphSignal);
    DrawCurve(painter, plot, m_columns, m_scale);
    isCursorBehind ? DrawCursor(painter, columns, 3, 4) : DrawCursor(painter, columns, 1, plot.Height());
    painter.Unclip();

    // On a decibel scale only the labels are in decibels. The cursor's value is not, and names its unit.
    const bool isInDecibels = m_ordinate.IsInDecibels();
    const std::string cursor = GetCursorText(plot.Width() - (isInDecibels ? Width("dB  ") : 0));
    std::string unit = Joined(m_ordinate.GetViewUnitText(), m_valueType);
    if (isInDecibels) unit = cursor.empty() ? "dB (" + unit + ")" : "dB";
    DrawGraphHeader(painter, m_region, plot, cursor.empty() ? Joined(m_name, unit) : unit, cursor);
    if (m_values && m_showPeaks) DrawPeaks(painter, plot);
}

void GraphEquidistant::DrawAxes(graphic::Painter& painter, const Columns& columns,
                                const std::vector<AxeItem>& labels) {
    const Region& plot = columns.plot;
    painter.SetColor(color::borderNoSel);
    if (m_ordinate.m_min < 0 && m_ordinate.m_max > 0) {
        const int zero = m_ordinate.GetRows(plot.y2, plot.y1)(0);
        painter.Line(plot.x1, zero, plot.x2, zero);
    }
    painter.SetColor(color::graphFrg);
    if (m_drawY) {
        painter.Line(plot.x1 - 1, plot.y1, plot.x1 - 1, plot.y2);
        DrawAxeValuesY(painter, color::graphFrg, plot.x1 - 1, labels);
    }
    if (!m_drawX) return;

    const int y = plot.y2 + 1;
    painter.Line(plot.x1 - 1, y, plot.x2, y);
    painter.SetFont(fonts::get(FONT));
    painter.TextRT(m_region.x2, y + GetAxeXHeight() - fonts::getheight(FONT), m_abscissa.unit.c_str());
    const int last = m_region.x2 - Width(Joined(" ", m_abscissa.unit));
    const Part part = Shown();
    const double from = m_abscissa.At(part.first);
    const double to = m_abscissa.At(part.first + std::max(part.count - 1, 1));
    if (columns.logarithmic) {
        DrawAxeValuesX(painter, color::graphFrg, y,
                       GetLogLabels(columns.log, from, to, AxeDirection::Horizontal, plot.x1 - 2, last));
        return;
    }
    static constexpr double steps[] = {1, 2, 5, 10};
    AxeValuesCommon<double> axis;
    axis.Create(plot.x1, plot.x2, plot.x1 - 2, last, from, to, from, to, steps, std::size(steps));
    DrawAxeValuesX(painter, color::graphFrg, y, axis.GetItems());
}

void GraphEquidistant::DrawCurve(graphic::Painter& painter, const Region& plot,
                                 const std::vector<Column>& columns, const Scale& scale) const {
    const Rows rows = m_ordinate.GetRows(plot.y2, plot.y1);
    const auto row = [&](float value) { return rows(scale(value)); };
    if (!m_discrete) return DrawColumns(painter, plot.x1, columns, row);
    for (size_t i = 0; i < columns.size(); ++i) {
        const int x = plot.x1 + static_cast<int>(i);
        if (!columns[i].Empty()) painter.Line(x, row(columns[i].max), x, plot.y2);
    }
}

void GraphEquidistant::DrawCursor(graphic::Painter& painter, const Columns& columns, int width, int height) {
    if (!m_values || !m_showCursor) return;
    const Part part = Shown();
    if (m_cursor < part.first || m_cursor >= part.End()) return;
    const int x = columns.GetPixel(m_abscissa.At(m_cursor));
    painter.SetColor(color::graphCursor);
    painter.FillRectangle(x - width / 2, columns.plot.y1, width, height);
}

std::string GraphEquidistant::GetCursorText(int width) const {
    if (!m_showCursor || !m_values || m_cursor < 0 || m_cursor >= Len()) return {};
    double value = m_values->Element(m_cursor);
    const bool known = value < FLT_MAX;
    if (known) m_ordinate.Recalc(value, value);
    const std::string number = known ? Number(value) : wrapper::UNDEF;
    std::string phase;
    if (m_phases && m_cursor < static_cast<int>(m_phases->Len()) && m_phases->Element(m_cursor) < FLT_MAX) {
        text::formaterex out(32);
        wrapper::phase2str(m_phases->Element(m_cursor), out);
        phase = out.Finish() + std::string("°");
    }
    const std::string name = m_name.empty() ? "" : m_name + ":  ";
    const std::string place =
        name + Joined(PlaceText(m_abscissa.At(m_cursor), m_abscissa.step), m_abscissa.unit) + "  ";
    const std::string& unit = m_ordinate.GetViewUnitText();
    std::string text;
    for (const std::string& with : {Joined(unit, m_valueType), unit, std::string()}) {
        text = place + Joined(Joined(number, with), phase);
        if (Width(text) <= width) break;
    }
    return text;
}

std::vector<std::string> GraphEquidistant::GetPeaks() const {
    const float* values = m_values->Data();
    std::vector<int> peaks;
    for (int i = std::max(First(), 1); i + 1 < Len(); ++i) {
        const bool isPeak = values[i] > values[i - 1] && values[i] >= values[i + 1] && values[i] < FLT_MAX;
        if (!isPeak || (peaks.size() == PEAKS && values[i] <= values[peaks.back()])) continue;
        if (peaks.size() == PEAKS) peaks.pop_back();
        const auto lower = std::ranges::find_if(peaks, [&](int peak) { return values[peak] < values[i]; });
        peaks.insert(lower, i);
    }
    std::vector<std::string> texts;
    for (const int peak : peaks) {
        double value = values[peak];
        m_ordinate.Recalc(value, value);
        text::formaterex out(64);
        out.AddStr(PlaceText(m_abscissa.At(peak), m_abscissa.step) + ": ");
        wrapper::double2str(value, out);
        texts.push_back(out.Finish());
    }
    return texts;
}

void GraphEquidistant::DrawPeaks(graphic::Painter& painter, const Region& plot) const {
    const int height = fonts::getheight(FONT) + 1;
    const int rows = (plot.y1 - m_region.y1) / height - 1;
    if (rows < 1) return;

    // From left to right and from the top down, in as many columns as fit.
    std::vector<std::string> peaks = GetPeaks();
    const int gap = Width("    ");
    std::vector<int> widths;
    for (size_t columns = (PEAKS + rows - 1) / rows; columns > 0; --columns) {
        widths.assign(columns, 0);
        peaks.resize(std::min(peaks.size(), rows * columns));
        for (size_t i = 0; i < peaks.size(); ++i)
            widths[i % columns] = std::max(widths[i % columns], Width(peaks[i]) + gap);
        if (std::accumulate(widths.begin(), widths.end(), -gap) <= plot.Width()) break;
    }
    painter.SetColor(color::graphFrg);
    for (size_t i = 0; i < peaks.size(); ++i) {
        const auto column = widths.begin() + i % widths.size();
        const int row = static_cast<int>(i / widths.size());
        painter.TextLT(std::accumulate(widths.begin(), column, plot.x1), m_region.y1 + height * (row + 1),
                       peaks[i].c_str());
    }
}

}  // namespace graph
