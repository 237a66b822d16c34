#pragma once

#include "graphic/color.h"
#include "graphic/painter.h"
#include "gui/window.h"

namespace gui {

/// A framed box in the middle of the client area, for messages and entries.
class Box : public Window {
public:
    Box() { m_kind = Kind::Box; }

    static constexpr int MARGIN = FRAME + BORDER;
    static constexpr int WIDTH = 224;
    static constexpr int INNER_WIDTH = WIDTH - 2 * MARGIN;

protected:
    static int GetMaxInnerHeight();

    /// Makes the canvas. The content lies MARGIN pixels from its edges.
    void CreateBox(int innerHeight, bool visible = true);
};

/// Draws the ground of a box, with a frame along the inside of its edges.
void DrawBox(graphic::Painter& painter, const graphic::Region& region, const graphic::Color& frame,
             const graphic::Color& ground);

/// The colour that lies `percent` of the way from one to another.
graphic::Color Blend(const graphic::Color& from, const graphic::Color& to, int percent);

/// Draws a bar that shows which part of a text or list is seen. Draws nothing when all of it is.
void DrawScrollMark(graphic::Painter& painter, const graphic::Region& region, int total, int first, int seen);

}  // namespace gui
