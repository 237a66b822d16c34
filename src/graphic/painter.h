#pragma once

#include "graphic/color.h"
#include "graphic/geometry.h"
#include "graphic/picture.h"
#include "graphic/surface.h"
#include "mathm/circletransform.h"

namespace graphic {

/// Draws on one surface. Made on the stack for one drawing; the surface itself keeps colour, font and clip,
/// so two painters on one surface must take turns.
class Painter {
public:
    explicit Painter(Surface* surface);
    ~Painter() { Unclip(); }
    Painter(const Painter&) = delete;
    Painter& operator=(const Painter&) = delete;

    void SetColor(const Color& color);
    void SetFont(Font* font);
    Font* GetFont() const { return m_font; }

    /// Later drawing stays inside the region.
    void Clip(const Region& region);
    void Unclip();

    void FillRegion(const Region& region) {
        FillRectangle(region.x1, region.y1, region.Width(), region.Height());
    }
    void FillRegion(int x1, int y1, int x2, int y2) { FillRegion(Region{x1, y1, x2, y2}); }
    void FillRectangle(const Rectangle& r) { FillRectangle(r.x, r.y, r.w, r.h); }
    void FillRectangle(int x, int y, int w, int h);

    // Frames lie inside the given region.
    void FrameRegion(const Region& region, int width);
    void FrameRegion(int x1, int y1, int x2, int y2, int width) {
        FrameRegion(Region{x1, y1, x2, y2}, width);
    }
    void FrameRectangle(const Rectangle& r, int width) {
        FrameRegion(r.x, r.y, r.x + r.w - 1, r.y + r.h - 1, width);
    }

    void Line(int x0, int y0, int x1, int y1);
    void MoveTo(int x, int y);
    void LineTo(int x, int y);
    /// Two diagonals that reach `c` pixels from the point.
    void Cross(int x, int y, int c);

    void fillTriangle(int x1, int y1, int x2, int y2, int x3, int y3);
    void fillCircle(int x, int y, int r);
    void drawCircle(int x, int y, int r);
    /// The arc between two angles.
    void drawCircle(const mathm::CircleTransform& circle, double r, double from, double to);
    /// The outline of a sector.
    void drawPie(const mathm::CircleTransform& circle, double r, double from, double to);
    /// A balancing weight: a trapezium with a ring on top.
    void drawWeight(int x, int y, int w, int h);

    void DrawPicture(int x, int y, const Picture& picture, const Rectangle* source = nullptr);
    /// The whole picture, stretched or shrunk.
    void DrawPicture(const Rectangle& target, const Picture& picture);

    // These draw a text. The last two letters of their names tell which column of the text lies at x (Left,
    // Centre, Right) and which row lies at y (Top, Centre, Bottom). Right and bottom name the first pixel
    // behind the text, the centre row is the one below the middle of its capitals and digits. An empty text
    // gives false.
    bool TextLT(int x, int y, const char* text, int len = -1) { return Text(x, y, Begin, Begin, text, len); }
    bool TextLC(int x, int y, const char* text, int len = -1) { return Text(x, y, Begin, Middle, text, len); }
    bool TextLB(int x, int y, const char* text, int len = -1) { return Text(x, y, Begin, End, text, len); }
    bool TextCT(int x, int y, const char* text, int len = -1) { return Text(x, y, Middle, Begin, text, len); }
    bool TextCC(int x, int y, const char* text, int len = -1) {
        return Text(x, y, Middle, Middle, text, len);
    }
    bool TextCB(int x, int y, const char* text, int len = -1) { return Text(x, y, Middle, End, text, len); }
    bool TextRT(int x, int y, const char* text, int len = -1) { return Text(x, y, End, Begin, text, len); }
    bool TextRC(int x, int y, const char* text, int len = -1) { return Text(x, y, End, Middle, text, len); }
    bool TextRB(int x, int y, const char* text, int len = -1) { return Text(x, y, End, End, text, len); }

private:
    bool SetSource(const Picture& picture);

    enum Anchor { Begin, Middle, End };
    bool Text(int x, int y, Anchor column, Anchor row, const char* text, int len);

    Surface* m_surface;
    bool m_hidden = false;  // the clip leaves nothing to draw on
    Font* m_font = nullptr;
    int m_penX = 0;
    int m_penY = 0;
};

/// Draws a text in a box of its own size, which ends just before column x and begins in row y.
bool drawOpaqueRightTop(Painter& painter, const char* text, int x, int y, Font* font, const Color& box,
                        const Color& textColor);

}  // namespace graphic
