#include "graph/plot.h"

#include <algorithm>

#include "graphic/fonts.h"

namespace graph {

namespace fonts = graphic::fonts;

int GetAxeYWidth(const std::vector<AxeItem>& labels) {
    int width = fonts::getwidth(0, "-0.05");
    for (const AxeItem& label : labels)
        width = std::max(width, fonts::getwidth(0, label.text.c_str()));
    return width + 4;
}

graphic::Region GetPlotRegion(const graphic::Region& region, int axeYWidth, bool drawX) {
    graphic::Region plot = region;
    plot.x1 += axeYWidth;
    plot.x2 -= 2;
    if (drawX) plot.y2 -= GetAxeXHeight();
    const int line = fonts::getheight(0) + 1;
    if (plot.Height() >= SMALLEST_PLOT + line) plot.y1 += line;
    return plot;
}

void DrawGraphHeader(graphic::Painter& painter, const graphic::Region& region, const graphic::Region& plot,
                     const std::string& left, const std::string& right) {
    if (plot.y1 == region.y1) return;
    painter.SetFont(fonts::get(0));
    painter.SetColor(graphic::color::graphFrg);
    if (!right.empty()) painter.TextRT(plot.x2 + 1, region.y1, right.c_str());
    const int taken = right.empty() ? 0 : fonts::getwidth(0, (right + "  ").c_str());
    if (fonts::getwidth(0, left.c_str()) + taken <= plot.Width())
        painter.TextLT(plot.x1, region.y1, left.c_str());
}

}  // namespace graph
