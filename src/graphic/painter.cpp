#include "graphic/painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "base/exception.h"
#include "graphic/fonts.h"
#include "graphic/library.h"

namespace graphic {

namespace {

constexpr double turn = 2 * std::numbers::pi;

/// Pieces of pixel rows, filled many at a time.
class Rows {
public:
    explicit Rows(Surface* surface) : m_surface(surface) {}
    ~Rows() { Flush(); }

    void Add(int x1, int x2, int y) {
        const int width = x2 - x1 + 1;
        if (m_count) {
            DFBRectangle& last = m_rows[m_count - 1];
            if (last.y == y && last.x + last.w == x1) {
                last.w += width;
                return;
            }
        }
        if (m_count == m_rows.size()) Flush();
        m_rows[m_count++] = DFBRectangle(x1, y, width, 1);
    }

private:
    void Flush() {
        if (m_count) check(m_surface->FillRectangles(m_surface, m_rows.data(), m_count));
        m_count = 0;
    }

    Surface* m_surface;
    std::array<DFBRectangle, 64> m_rows;
    size_t m_count = 0;
};

/// How far a disc reaches to either side of its centre column in the row `y` from its centre; -1 outside.
int Reach(int r, int y) {
    const int square = r * r + r - y * y;  // the disc ends half a pixel behind its radius
    return std::abs(y) > r ? -1 : static_cast<int>(std::sqrt(square));
}

}  // namespace

Painter::Painter(Surface* surface) : m_surface(surface) {
    if (!surface) throw base::ExceptionArgument("surface");
}

void Painter::SetColor(const Color& color) {
    m_surface->SetColor(m_surface, color.r, color.g, color.b, 255);
}

void Painter::SetFont(Font* font) {
    m_font = font;
    check(m_surface->SetFont(m_surface, font));
}

void Painter::Clip(const Region& region) {
    const Rectangle all = Area(m_surface);
    m_hidden =
        region.Width() <= 0 || region.Height() <= 0 || !IsIntersect(region, {0, 0, all.w - 1, all.h - 1});

    const DFBRegion clip(region.x1, region.y1, region.x2, region.y2);
    if (!m_hidden) check(m_surface->SetClip(m_surface, &clip));
}

void Painter::Unclip() {
    m_hidden = false;
    m_surface->SetClip(m_surface, nullptr);
}

void Painter::FillRectangle(int x, int y, int w, int h) {
    if (!m_hidden && w > 0 && h > 0) check(m_surface->FillRectangle(m_surface, x, y, w, h));
}

void Painter::FrameRegion(const Region& r, int width) {
    FillRegion(r.x1, r.y1, r.x2, r.y1 + width - 1);
    FillRegion(r.x1, r.y2 - width + 1, r.x2, r.y2);
    FillRegion(r.x1, r.y1 + width, r.x1 + width - 1, r.y2 - width);
    FillRegion(r.x2 - width + 1, r.y1 + width, r.x2, r.y2 - width);
}

void Painter::Line(int x0, int y0, int x1, int y1) {
    if (!m_hidden) check(m_surface->DrawLine(m_surface, x0, y0, x1, y1));
}

void Painter::MoveTo(int x, int y) {
    m_penX = x;
    m_penY = y;
}

void Painter::LineTo(int x, int y) {
    Line(m_penX, m_penY, x, y);
    MoveTo(x, y);
}

void Painter::Cross(int x, int y, int c) {
    Line(x - c, y - c, x + c, y + c);
    Line(x - c, y + c, x + c, y - c);
}

void Painter::fillTriangle(int x1, int y1, int x2, int y2, int x3, int y3) {
    if (!m_hidden) check(m_surface->FillTriangle(m_surface, x1, y1, x2, y2, x3, y3));
}

void Painter::fillCircle(int x, int y, int r) {
    if (m_hidden) return;
    Rows rows(m_surface);
    for (int dy = -r; dy <= r; dy++)
        rows.Add(x - Reach(r, dy), x + Reach(r, dy), y + dy);
}

void Painter::drawCircle(int x, int y, int r) {
    drawCircle({double(x), double(y)}, r, 0, turn);
}

void Painter::drawCircle(const mathm::CircleTransform& circle, double radius, double from, double to) {
    if (m_hidden) return;
    const int x = std::lround(circle.cx);
    const int y = std::lround(circle.cy);
    const int r = std::lround(radius);
    const double begin = std::min(from, to);
    const double length = std::abs(to - from);

    Rows rows(m_surface);
    const auto add = [&](int dx, int dy) {
        if (length < turn) {
            const double angle = std::atan2(circle.clockwise ? dx : -dx, -dy) - begin;
            if (angle - turn * std::floor(angle / turn) > length) return;
        }
        rows.Add(x + dx, x + dx, y + dy);
    };
    // The pixels of the disc that lie at its edge.
    for (int dy = -r; dy <= r; dy++) {
        const int outer = Reach(r, dy);
        const int inner = std::min(Reach(r, std::abs(dy) + 1) + 1, outer);
        for (int dx = -outer; dx <= -inner; dx++)
            add(dx, dy);
        for (int dx = inner; dx <= outer; dx++)
            add(dx, dy);
    }
}

void Painter::drawPie(const mathm::CircleTransform& circle, double r, double from, double to) {
    for (const double angle : {from, to}) {
        Line(std::lround(circle.cx), std::lround(circle.cy), std::lround(circle.X(r, angle)),
             std::lround(circle.Y(r, angle)));
    }
    drawCircle(circle, r, from, to);
}

void Painter::drawWeight(int x, int y, int w, int h) {
    if (m_hidden) return;
    const int ring = std::max(1, h / 8);
    const int top = y - h / 2;
    drawCircle(x, top + ring, ring);

    Rows rows(m_surface);
    const int first = 2 * ring + 1;
    const int last = h - 1;
    const int foot = (w - 1) / 2;
    for (int row = first; row <= last; row++) {
        const int half = foot - foot * (last - row) / (2 * std::max(last - first, 1));
        rows.Add(x - half, x + half, top + row);
    }
}

void Painter::DrawPicture(int x, int y, const Picture& picture, const Rectangle* source) {
    if (!SetSource(picture)) return;
    const Rectangle r = source ? *source : Area(picture.GetSurface());
    const DFBRectangle part(r.x, r.y, r.w, r.h);
    const DFBResult result = m_surface->Blit(m_surface, picture.GetSurface(), &part, x, y);
    if (result != DFB_INVAREA) check(result);  // outside the picture there is nothing to draw
}

void Painter::DrawPicture(const Rectangle& r, const Picture& picture) {
    if (!SetSource(picture)) return;
    const DFBRectangle target(r.x, r.y, r.w, r.h);
    check(m_surface->StretchBlit(m_surface, picture.GetSurface(), nullptr, &target));
}

bool Painter::SetSource(const Picture& picture) {
    Surface* source = picture.GetSurface();
    if (m_hidden || !source) return false;
    DFBSurfacePixelFormat format;
    source->GetPixelFormat(source, &format);
    if (format != DSPF_ARGB) return check(m_surface->SetBlittingFlags(m_surface, DSBLIT_NOFX));

    // The library's default way of blending darkens what lies behind transparent pixels a little.
    const auto blend = DFBSurfaceBlittingFlags(DSBLIT_BLEND_ALPHACHANNEL | DSBLIT_SRC_PREMULTIPLY);
    return check(m_surface->SetPorterDuff(m_surface, DSPD_SRC_OVER)) &&
           check(m_surface->SetBlittingFlags(m_surface, blend));
}

bool Painter::Text(int x, int y, Anchor column, Anchor row, const char* text, int len) {
    if (m_hidden || !*text || !len) return false;
    const int width = column == Begin ? 0 : fonts::getfontwidth(m_font, text, len);
    const int left[] = {x, x - width / 2, x - width};

    // The library's own anchors leave room for accents above the letters; our lines are as high as the font.
    const int height = fonts::getfontheight(m_font);
    const int letter = std::lround(0.76 * height);  // from the base line to the top of the line
    const int capital = std::lround(0.73 * height);
    const int base[] = {y + letter, y + capital / 2, y - height + letter};
    return check(m_surface->DrawString(m_surface, text, len, left[column], base[row], DSTF_LEFT));
}

bool drawOpaqueRightTop(Painter& painter, const char* text, int x, int y, Font* font, const Color& box,
                        const Color& textColor) {
    const int width = fonts::getfontwidth(font, text);
    painter.SetColor(box);
    painter.FillRectangle(x - width, y, width, fonts::getfontheight(font));
    painter.SetColor(textColor);
    painter.SetFont(font);
    return painter.TextRT(x, y, text);
}

}  // namespace graphic
