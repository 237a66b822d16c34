#pragma once

#include <functional>
#include <vector>

#include "graphic/painter.h"

namespace graphic {

/// Draws around a circle. Angles are in degrees.
class Polar {
public:
    Polar(Painter& painter, const mathm::CircleTransform& circle) : m_painter(painter), m_circle(circle) {}

    void FillTriangle(double r1, double a1, double r2, double a2, double r3, double a3);
    /// An arc with a head of `head` pixels at its end.
    void DrawArrow(double r, double from, double to, int head);

    // Labels around the outside of the circle. One that would lie on a triangle or an end of the arrow goes
    // beyond it, one that would lie on another label is left out.
    void DrawAngleLabels(double r, int step);
    void DrawBladeLabels(double r, double step, int first);
    void Take(const Region& region) { m_labels.push_back(region); }  // no label may lie there

    /// Where a text lies that stands just inside the circle.
    Region CalculateInnerLabelRegion(double r, double angle, const char* text) const;

    /// Shows an angle from -180 to 180 in the range that the user wants.
    static std::function<double(double)> phaseByRange;

private:
    int X(double r, double angle) const;
    int Y(double r, double angle) const;
    /// The box of a text whose centre lies at r and angle.
    Region TextRegion(double r, double angle, const char* text) const;
    void DrawLabel(double r, double angle, const char* text);

    Painter& m_painter;
    mathm::CircleTransform m_circle;
    std::vector<Region> m_marks;   // triangles and ends of arrows: labels move away from them
    std::vector<Region> m_labels;  // a new label that would lie on one of these is left out
};

}  // namespace graphic
