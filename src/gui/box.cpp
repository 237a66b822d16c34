#include "gui/box.h"

#include <algorithm>

#include "gui/desktop.h"

namespace gui {

int Box::GetMaxInnerHeight() {
    return desktop::clientheight() - 2 * MARGIN;
}

void Box::CreateBox(int innerHeight, bool visible) {
    const int height = innerHeight + 2 * MARGIN;
    CreateCanvas(desktop::clientleft() + (desktop::clientwidth() - WIDTH) / 2,
                 desktop::clienttop() + (desktop::clientheight() - height) / 2, WIDTH, height, visible);
}

void DrawBox(graphic::Painter& painter, const graphic::Region& region, const graphic::Color& frame,
             const graphic::Color& ground) {
    painter.SetColor(ground);
    painter.FillRegion(region);
    painter.SetColor(frame);
    painter.FrameRegion(region, FRAME);
}

graphic::Color Blend(const graphic::Color& from, const graphic::Color& to, int percent) {
    const auto mix = [percent](int a, int b) { return static_cast<uint8_t>(a + (b - a) * percent / 100); };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b)};
}

void DrawScrollMark(graphic::Painter& painter, const graphic::Region& region, int total, int first,
                    int seen) {
    if (seen >= total) return;
    const int height = std::max(region.Height() * seen / total, 8);
    const int top = region.y1 + (region.Height() - height) * first / (total - seen);
    painter.FillRegion(region.x1, top, region.x2, top + height - 1);
}

}  // namespace gui
