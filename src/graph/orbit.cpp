#include <algorithm>
#include <cfloat>
#include <cmath>

#include "graph/curves.h"
#include "graphic/fonts.h"
#include "wrapper/texts/values.h"

namespace graph {

using containers::Signal;
using graphic::Region;
namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

constexpr int GAP = 4;

/// Collects the pixels of many short lines before they are drawn: a call of the display library for each line
/// would take much longer.
class Raster {
public:
    explicit Raster(const Region& region)
        : m_region(region), m_pixels(static_cast<size_t>(region.Width()) * region.Height()) {}

    void Line(double x1, double y1, double x2, double y2) {
        // Draws only the part that the picture shows.
        double from = 0;
        double to = 1;
        const auto cut = [&](double start, double delta, double low, double high) {
            if (delta == 0) return start >= low && start <= high;
            const double a = (low - start) / delta;
            const double b = (high - start) / delta;
            from = std::max(from, std::min(a, b));
            to = std::min(to, std::max(a, b));
            return from <= to;
        };
        const double dx = x2 - x1;
        const double dy = y2 - y1;
        if (!cut(x1, dx, m_region.x1, m_region.x2) || !cut(y1, dy, m_region.y1, m_region.y2)) return;

        const int steps = static_cast<int>(std::ceil((to - from) * std::max(std::abs(dx), std::abs(dy))));
        for (int i = 0; i <= steps; ++i) {
            const double t = from + (to - from) * i / std::max(steps, 1);
            Set(std::lround(x1 + dx * t), std::lround(y1 + dy * t));
        }
    }

    void Draw(graphic::Painter& painter) const {
        for (int y = 0; y < m_region.Height(); ++y) {
            const uint8_t* row = m_pixels.data() + static_cast<size_t>(y) * m_region.Width();
            const uint8_t* end = row + m_region.Width();
            for (const uint8_t* x = std::find(row, end, 1); x != end;) {
                const uint8_t* last = std::find(x, end, 0);
                painter.FillRectangle(m_region.x1 + static_cast<int>(x - row), m_region.y1 + y,
                                      static_cast<int>(last - x), 1);
                x = std::find(last, end, 1);
            }
        }
    }

private:
    void Set(long x, long y) {
        if (x < m_region.x1 || x > m_region.x2 || y < m_region.y1 || y > m_region.y2) return;
        m_pixels[(y - m_region.y1) * m_region.Width() + x - m_region.x1] = 1;
    }

    Region m_region;
    std::vector<uint8_t> m_pixels;
};

bool IsKnown(float value) {
    return std::abs(value) < FLT_MAX;
}

}  // namespace

CellObjectsForOrbit::CellObjectsForOrbit()
    : CellObjectsWithCurve(m_ordinateOrbit, m_first), m_first(m_ordinateOrbit), m_second(m_ordinateOrbit) {
    m_ordinateOrbit.m_fit = OrdinateCommon::Fit::Symmetric;
    m_first.m_fitOrdinate = false;
    m_second.m_fitOrdinate = false;
    m_first.m_drawX = false;
}

bool CellObjectsForOrbit::SetProperties(const kovra::GraphProperties& properties) {
    if (!CellObjectsWithCurve::SetProperties(properties)) return false;
    Split(m_region);
    return true;
}

void CellObjectsForOrbit::Split(const Region& region) {
    CellObjectsWithCurve::Split(region);
    // Both signals share the time axis below the second one.
    const int height = (region.Height() - GetAxeXHeight() - GAP) / 2;
    m_first.SetRegion({region.x1, region.y1, region.x2, region.y1 + height - 1});
    m_second.SetRegion({region.x1, region.y1 + height + GAP, region.x2, region.y2});
}

void CellObjectsForOrbit::Bind() const {
    const Signal<float>* samples = GetSignal(0);
    m_graph.SetSignal(samples, GetTimeAbscissa(*m_store, samples));
}

/// Turns the signals from the directions of their sensors to the axes X and Y. False when a
/// signal is missing, or when the directions are unknown or too close to one line.
bool CellObjectsForOrbit::TurnToXY() {
    const Signal<float>* a = GetSignal(0);
    const Signal<float>* b = GetSignal(1);
    if (!a || !b) return false;
    const mathm::ShaftSensors sensors = m_store->GetShaftSensors();
    if (!sensors.SeePlace()) return false;

    const uint32_t length = std::min(a->Len(), b->Len());
    m_x.SetLen(length);
    m_y.SetLen(length);
    for (uint32_t i = 0; i < length; ++i) {
        const auto [x, y] = sensors.GetPlace(a->Data()[i], b->Data()[i]);
        m_x.Data()[i] = x;
        m_y.Data()[i] = y;
    }
    return true;
}

void CellObjectsForOrbit::Draw(graphic::Painter& painter) {
    if (!m_store) return;
    FollowUnit();
    const Signal<float>* signals[] = {GetSignal(0), GetSignal(1)};
    const bool turned = m_properties.orbitView == kovra::GraphViewOrbit::XY && TurnToXY();
    if (turned) {
        signals[0] = &m_x;
        signals[1] = &m_y;
    }

    const Scale scale = m_ordinateOrbit.GetViewScale();
    Extremes extremes;
    for (const Signal<float>* signal : signals) {
        if (!signal) continue;
        const Column all = GetColumn(signal->Data(), signal->Len());
        if (all.Empty()) continue;
        extremes.Add(scale(all.min));
        extremes.Add(scale(all.max));
    }
    m_ordinateOrbit.SetSignal(extremes);
    if (IsOrbit()) return DrawOrbit(painter);

    m_first.m_name = turned ? "X" : "A";
    m_second.m_name = turned ? "Y" : "B";
    m_first.SetSignal(signals[0], GetTimeAbscissa(*m_store, signals[0]));
    m_first.Draw(painter);
    m_second.m_showCursor = m_first.m_showCursor;
    m_second.Follow(m_first);
    m_second.SetSignal(signals[1], GetTimeAbscissa(*m_store, signals[1]));
    m_second.Draw(painter);
}

void CellObjectsForOrbit::DrawOrbit(graphic::Painter& painter) {
    painter.SetColor(color::graphBckg);
    painter.FillRegion(m_region);

    text::formaterex out(64);
    out.AddStr("±");
    wrapper::range2str(m_ordinateOrbit.m_max, out);
    out.AddStr(" " + m_ordinateOrbit.GetViewUnitText());
    const std::string range = out.Finish();
    const int row = fonts::getheight(0) + 1;

    // The range stands beside the square, or above it where there is no room beside it.
    int side = std::min(m_region.Width(), m_region.Height());
    int top = m_region.y1;
    if ((m_region.Width() - side) / 2 < fonts::getwidth(0, range.c_str()) + GAP) {
        top += row;
        side = std::min(m_region.Width(), m_region.Height() - row);
    }
    side -= 1 - side % 2;  // odd, with a pixel in the middle
    if (side < 3) return;
    const int left = m_region.x1 + (m_region.Width() - side) / 2;
    const Region square{left, top, left + side - 1, top + side - 1};
    const int x0 = left + side / 2;
    const int y0 = top + side / 2;

    painter.SetFont(fonts::get(0));
    painter.SetColor(color::graphFrg);
    painter.TextLT(m_region.x1, m_region.y1, range.c_str());
    painter.SetColor(color::borderNoSel);
    painter.FrameRegion(square, 1);
    painter.Line(square.x1, y0, square.x2, y0);
    painter.Line(x0, square.y1, x0, square.y2);
    // The axes have their names in corners, where an orbit rarely comes.
    painter.TextRB(square.x2 - 2, square.y2 - 1, "A");
    painter.TextLT(square.x1 + 3, square.y1 + 2, "B");

    const Signal<float>* a = GetSignal(0);
    const Signal<float>* b = GetSignal(1);
    if (!a || !b) return;

    const Scale scale = m_ordinateOrbit.GetViewScale();
    const double pixelsPerUnit = (side / 2) / m_ordinateOrbit.m_max;
    const auto pixels = [&](float value) { return scale(value) * pixelsPerUnit; };

    const Region inside{square.x1 + 1, square.y1 + 1, square.x2 - 1, square.y2 - 1};
    Raster raster(inside);
    const uint32_t length = std::min(a->Len(), b->Len());
    bool joins = false;
    double lastX = 0;
    double lastY = 0;
    for (uint32_t i = 0; i < length; ++i) {
        const float valueA = a->Data()[i];
        const float valueB = b->Data()[i];
        const bool known = IsKnown(valueA) && IsKnown(valueB);
        const double x = known ? x0 + pixels(valueA) : 0;
        const double y = known ? y0 - pixels(valueB) : 0;
        if (known && joins) raster.Line(lastX, lastY, x, y);
        joins = known;
        lastX = x;
        lastY = y;
    }
    painter.SetColor(color::graphSignal);
    raster.Draw(painter);

    if (m_store->GetTrigSignalsSize() == 0 || !m_store->m_trigs.at(0).valid) return;
    const Signal<uint8_t>& trigs = m_store->m_trigs.at(0).signal;
    painter.SetColor(color::graphFrg);
    painter.Clip(inside);
    for (uint32_t i = 0; i < std::min(length, trigs.Len()); ++i) {
        if (!trigs.Data()[i] || !IsKnown(a->Data()[i]) || !IsKnown(b->Data()[i])) continue;
        const double x = x0 + pixels(a->Data()[i]);
        const double y = y0 - pixels(b->Data()[i]);
        if (x > inside.x1 - 3 && x < inside.x2 + 3 && y > inside.y1 - 3 && y < inside.y2 + 3)
            painter.fillCircle(std::lround(x), std::lround(y), 2);
    }
    painter.Unclip();
}

}  // namespace graph
