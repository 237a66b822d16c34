#include "graphic/polar.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "graphic/fonts.h"
#include "text/formater.h"

namespace graphic {

std::function<double(double)> Polar::phaseByRange = [](double angle) { return angle; };

static constexpr int gap = 2;  // between circle and label

static bool Meets(const std::vector<Region>& taken, const Region& region) {
    return std::ranges::any_of(taken, [&](const Region& other) { return IsIntersect(region, other); });
}

static double Radians(double degrees) {
    return degrees * std::numbers::pi / 180;
}

int Polar::X(double r, double angle) const {
    return std::lround(m_circle.X(r, Radians(angle)));
}
int Polar::Y(double r, double angle) const {
    return std::lround(m_circle.Y(r, Radians(angle)));
}

void Polar::FillTriangle(double r1, double a1, double r2, double a2, double r3, double a3) {
    const int x[] = {X(r1, a1), X(r2, a2), X(r3, a3)};
    const int y[] = {Y(r1, a1), Y(r2, a2), Y(r3, a3)};
    m_painter.fillTriangle(x[0], y[0], x[1], y[1], x[2], y[2]);
    m_marks.push_back({std::ranges::min(x), std::ranges::min(y), std::ranges::max(x), std::ranges::max(y)});
}

void Polar::DrawArrow(double r, double from, double to, int head) {
    const double length = head / Radians(1) / r;
    const double neck = from < to ? to - length : to + length;
    m_painter.drawCircle(m_circle, r, Radians(from), Radians(neck));
    // No label may hide where the arrow begins.
    m_marks.push_back(Region::FromCenterPoint(X(r, from), Y(r, from), head));
    FillTriangle(r, to, r - head, neck, r + head, neck);
}

void Polar::DrawAngleLabels(double r, int step) {
    if (step <= 0) return;
    for (int angle = 0; angle < 360; angle += step) {
        char buffer[16];
        text::formater label(buffer, sizeof(buffer));
        label.Add("%.0f°", phaseByRange(angle > 180 ? angle - 360 : angle));
        DrawLabel(r, angle, label.Finish());
    }
}

void Polar::DrawBladeLabels(double r, double step, int first) {
    constexpr double NARROWEST = 0.1;  // far more labels than anybody could read
    if (!(step >= NARROWEST)) return;
    const int count = std::lround(360 / step);
    for (int i = 0; i < count; i++) {
        char buffer[16];
        text::formater label(buffer, sizeof(buffer));
        label.Add("%d", first + i);
        DrawLabel(r, i * step, label.Finish());
    }
}

void Polar::DrawLabel(double r, double angle, const char* text) {
    // The nearest edge of the text keeps clear of the circle.
    const Region size = TextRegion(0, 0, text);
    const double half = (size.Width() * std::abs(std::sin(Radians(angle))) +
                         size.Height() * std::abs(std::cos(Radians(angle)))) /
                        2;
    const double beside = r + gap + half;
    double distance = beside;
    while (Meets(m_marks, TextRegion(distance, angle, text)))
        ++distance;
    // Beside a mark a text needs a gap; above and below one, the blank rows of its letters are enough.
    if (distance > beside) distance += gap * std::abs(std::sin(Radians(angle)));
    const Region region = TextRegion(distance, angle, text);
    if (Meets(m_labels, region)) return;

    m_labels.push_back(region);
    // A label that had to move can lie on an arrow's line, so it covers what is there.
    drawOpaqueRightTop(m_painter, text, region.x2 + 1, region.y1, m_painter.GetFont(), color::graphBckg,
                       color::graphFrg);
}

Region Polar::CalculateInnerLabelRegion(double r, double angle, const char* text) const {
    const Region size = TextRegion(0, 0, text);
    return TextRegion(r - gap - std::hypot(size.Width(), size.Height()) / 2, angle, text);
}

Region Polar::TextRegion(double r, double angle, const char* text) const {
    Font* font = m_painter.GetFont();
    const int width = fonts::getfontwidth(font, text);
    const int height = fonts::getfontheight(font);
    const int x = X(r, angle) - width / 2;
    const int y = Y(r, angle) - height / 2;
    return {x, y, x + width - 1, y + height - 1};
}

}  // namespace graphic
