#include "screen/balresult.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <utility>

#include "graphic/fonts.h"
#include "graphic/polar.h"
#include "gui/lines.h"
#include "gui/window.h"
#include "kovra/core/recalculate.h"
#include "text/strings.h"
#include "wrapper/texts/captions.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace screen {

namespace color = graphic::color;
using graphic::Painter;
using graphic::Region;
using kovra::BalancerRotation;
using kovra::IsDefinedValue;
using kovra::ProjectBalancer;
using Result = ProjectBalancer::Result;

Region GetResultRegion(const Region& screen) {
    Region region = screen;
    region.y1 += 7 * graphic::fonts::getheight(1) + 1;
    region.y2 -= graphic::fonts::getheight(0);
    return region;
}

void DrawNextPage(Painter& painter, const Region& screen, const char* title) {
    const int height = graphic::fonts::getheight(0);
    const int size = height / 2;
    const int right = screen.x2 - gui::BORDER;
    const int y = screen.y2 + 1 - height / 2;
    painter.SetColor(color::borderSel);
    painter.SetFont(graphic::fonts::get(0));
    painter.fillTriangle(right, y, right - size, y - size, right - size, y + size);
    painter.TextRC(right - 2 * size, y, title);
}

// --- The table ---

void createResultTable(gui::TextTable& table, const Result& result, int plane,
                       const ProjectBalancer& project) {
    const auto& texts = text::Balancer;
    const kovra::BalancerHead& head = project.GetHead();
    TableRows rows(table);
    const auto addMass = [&](double mass) {
        wrapper::caption2str(text::Common.Mass, 0, head.massUnit, rows.label);
        wrapper::double2str(mass, rows.value);
        rows.Push();
    };
    // A weight of 0 has no place.
    const auto addAngle = [&](double mass, double angle) {
        wrapper::caption2str(texts.Angle, 0, "°", rows.label);
        wrapper::phase2str(mass == 0 ? kovra::GetUndefinedValue() : angle, rows.value);
        rows.Push();
    };
    const auto addBlade = [&](double mass, int blade) {
        rows.label.AddStr(texts.Component);
        mass == 0 ? rows.value.AddStr(wrapper::UNDEF) : wrapper::int2str(blade, rows.value);
        rows.Push();
    };

    if (head.GetPlanesCnt() > 1) {
        wrapper::balPlane2str(plane, rows.label);
        rows.label.AddStr(", ");
    }
    wrapper::balangles2str(head.againstRotation, rows.label);
    table.Set(rows.label.Finish());
    if (project.WasTrialMounted(plane))
        table.Set(project.KeepTrialFinally(plane) ? texts.TrialWeightKept : texts.TrialWeightRemoved);

    switch (result.kind) {
        case Result::Angles:
            addMass(result.firstMass);
            addAngle(result.firstMass, result.firstAngle);
            addMass(result.secondMass);
            addAngle(result.secondMass, result.secondAngle);
            return;
        case Result::Blades:
            addMass(result.firstMass);
            addBlade(result.firstMass, result.firstBlade);
            addMass(result.secondMass);
            addBlade(result.secondMass, result.secondBlade);
            return;
        case Result::Mass:
            addMass(result.mass);
            addAngle(result.mass, result.angle);
    }
    const double radius = head.GetRadius(plane);  // mm
    if (!(IsDefinedValue(radius) && radius > 0)) return;
    double arc = kovra::GetUndefinedValue();
    if (IsDefinedValue(result.angle) && result.mass != 0) {
        const double angle = std::abs(kovra::ValidatePhase(result.angle)) * std::numbers::pi / 180;
        arc = kovra::RecalculateVal(angle * radius, kovra::Unit::mm, head.radiusUnit);
    }
    wrapper::caption2str(texts.Arc, 0, head.radiusUnit, rows.label);
    wrapper::double2str(arc, rows.value);
    rows.Push();
}

// --- The place of a trial weight ---

namespace {

bool AddAngleCaption(text::formater& out) {
    return wrapper::caption2str(text::Balancer.Angle, 0, "°", out);
}

/// The component at an angle, from 1; 0 when there is none.
int GetBlade(const ProjectBalancer& project, int plane, double angle) {
    constexpr double SHOWN = 0.05;  // degrees: angles that read the same are the same place
    if (!IsDefinedValue(angle)) return 0;
    const int count = project.GetHead().GetBlades(plane);
    const long blade = std::lround(angle * count / 360);
    if (std::abs(angle - blade * 360. / count) > SHOWN) return 0;
    return static_cast<int>((blade % count + count) % count) + 1;
}

}  // namespace

void TrialAngleCaption(const ProjectBalancer& project, int plane, text::formater& out) {
    project.IsBladesUsed(plane) ? out.AddStr(text::Balancer.Component) : AddAngleCaption(out);
}

void TrialAngleToText(const ProjectBalancer& project, int plane, double angle, text::formater& out) {
    if (!project.IsBladesUsed(plane)) {
        wrapper::phase2str(angle, out);
    } else if (const int blade = GetBlade(project, plane, angle); blade > 0) {
        wrapper::int2str(blade, out);
    } else {
        out.AddStr(wrapper::UNDEF);
    }
}

void TrialPlaceToText(const ProjectBalancer& project, int plane, double angle, text::formater& caption,
                      text::formater& place) {
    if (project.IsBladesUsed(plane) && GetBlade(project, plane, angle) == 0) {
        AddAngleCaption(caption);
        wrapper::phase2str(angle, place);
    } else {
        TrialAngleCaption(project, plane, caption);
        TrialAngleToText(project, plane, angle, place);
    }
}

double TextToTrialAngle(const ProjectBalancer& project, int plane, const char* text) {
    double angle;
    if (!project.IsBladesUsed(plane))
        return std::sscanf(text, "%lf", &angle) == 1 ? kovra::ValidatePhase(angle)
                                                     : kovra::GetUndefinedValue();
    const int count = project.GetHead().GetBlades(plane);
    int blade;
    if (std::sscanf(text, "%d", &blade) != 1 || blade < 1 || blade > count) return kovra::GetUndefinedValue();
    return kovra::ValidatePhase(360. / count * (blade - 1));
}

// --- The picture ---

namespace {

/// The rotor's plane, in which weights lie near the rim.
class Rotor {
public:
    Rotor(Painter& painter, const Region& region, bool clockwise)
        : m_painter(painter),
          m_height(graphic::fonts::getheight(0)),
          m_outer(std::min(region.Width(), region.Height()) / 2),
          m_radius(m_outer - 2 * m_height),
          m_circle{static_cast<double>(region.x1 + region.Width() / 2),
                   static_cast<double>(region.y1 + region.Height() / 2), clockwise},
          m_polar(painter, m_circle) {}

    void DrawTrial(double angle) {
        const double base = m_radius + 0.75 * m_height;
        m_polar.FillTriangle(m_radius + 1, angle, base, angle - 5, base, angle + 5);
    }

    /// Explains the trial weight's mark, in the top corner away from the mark and the number beside it.
    void DrawLegend(const Region& region, double trialAngle) {
        const bool isRight = m_circle.X(m_radius, Radians(trialAngle)) < m_circle.cx - 1;
        graphic::Font* const font = m_painter.GetFont();
        const int size = 3 * m_height / 4 - 1;
        const auto lines = gui::SplitLines(": " + text::Balancer.TrialPosition, region.Width() / 3, font);
        int top = region.y1 + m_height / 2 - size / 2;
        for (const std::string& line : lines) {
            const int width = graphic::fonts::getfontwidth(font, line.c_str());
            const int x = isRight ? region.x2 - 1 - width : region.x1 + 2 + size;
            if (&line == &lines.front())
                m_painter.fillTriangle(x - size, top + 2, x, top + 2, x - size + size / 2, top + 2 + size);
            m_painter.TextLT(x, top, line.c_str());
            m_polar.Take({x, top, x + width, top + m_height});
            top += m_height + gui::LEADING;
        }
    }

    /// Draws an arrow at the bottom: the rotor turns with the angles, or against them. Where angles are
    /// written the arrow ends between their labels. When the trial weight's mark pushes the label "180°" onto
    /// the arrow, the arrow begins behind that label: a piece of line before it would read as a minus.
    void DrawRotation(bool against, bool hasAngles, double trialAngle) {
        const double end = hasAngles ? 17 : 30;
        const bool isCovered = hasAngles && std::cos(Radians(trialAngle)) < -0.97;
        const double begin = isCovered ? 10 : -end;
        const int way = against ? -1 : 1;
        m_polar.DrawArrow(m_outer - m_height / 2., 180 + way * begin, 180 + way * end, 4);
    }

    void DrawWeight(double angle) const {
        const Region place = GetWeightPlace(angle);
        m_painter.drawWeight((place.x1 + place.x2) / 2, (place.y1 + place.y2) / 2, m_height, m_height);
    }

    /// Draws a part of a correction. A part that goes against the whole, such as a weight to remove where
    /// others are mounted, has its sign beside it.
    void DrawPart(double angle, double part, double whole) const {
        constexpr double ROUNDING = 1e-9;
        if (part == 0) return;
        DrawWeight(angle);
        if (!IsDefinedValue(part) || !(part / whole < -ROUNDING)) return;
        const Region sign = GetPlace(GetWeightRadius() - 1.5 * m_height, angle);
        const int bar = m_height / 5;
        const int middle = m_height / 2 - bar / 2;
        m_painter.FillRectangle(sign.x1, sign.y1 + middle, m_height, bar);
        if (part > 0) m_painter.FillRectangle(sign.x1 + middle, sign.y1, bar, m_height);
    }

    void DrawRim() const { m_painter.drawCircle(m_circle, m_radius, 0, 2 * std::numbers::pi); }

    /// Marks the way along the rim from the zero to a weight.
    void DrawArc(double angle) const {
        const double end = kovra::ValidatePhase(angle);
        end < 0 ? DrawRim(0, end + 360) : DrawRim(end, 360);
        m_painter.SetColor(color::red);
        DrawRim(0, end);

        // The label lies in the middle of the arc, or as near to it as the weight allows.
        const char* const label = text::Balancer.ArcShortcut.c_str();
        const auto place = [&](double at) { return m_polar.CalculateInnerLabelRegion(m_radius, at, label); };
        const Region weight = GetWeightPlace(angle);
        const double step = end < 0 ? 5 : -5;
        double middle = end / 2;
        for (int i = 0; i < 72 && IsIntersect(place(middle - step), weight); ++i)
            middle += step;
        m_painter.TextLT(place(middle).x1, place(middle).y1, label);
        m_painter.SetColor(color::graphFrg);
    }

    void DrawAngles() { m_polar.DrawAngleLabels(m_radius, 30); }

    void DrawBlades(int count) {
        const double step = 360. / count;
        for (int blade = 0; blade < count; ++blade) {
            const double angle = blade * step;
            m_painter.drawPie(m_circle, m_radius, Radians(angle - step / 4), Radians(angle + step / 4));
        }
        m_polar.DrawBladeLabels(m_radius, step, 1);
    }

    void DrawHub() const {
        const int x = static_cast<int>(m_circle.cx);
        const int y = static_cast<int>(m_circle.cy);
        m_painter.SetColor(color::graphBckg);
        m_painter.fillCircle(x, y, m_height / 2);
        m_painter.SetColor(color::graphFrg);
        m_painter.drawCircle(x, y, m_height / 2);
    }

private:
    static double Radians(double degrees) { return degrees * std::numbers::pi / 180; }

    void DrawRim(double from, double to) const {
        m_painter.drawCircle(m_circle, m_radius, Radians(from), Radians(to));
    }

    int GetWeightRadius() const { return m_radius - static_cast<int>(std::hypot(m_height, m_height) / 2); }

    Region GetWeightPlace(double angle) const { return GetPlace(GetWeightRadius(), angle); }

    /// A square as large as a weight.
    Region GetPlace(double radius, double angle) const {
        return Region::FromCenterPoint(std::lround(m_circle.X(radius, Radians(angle))),
                                       std::lround(m_circle.Y(radius, Radians(angle))), m_height);
    }

    Painter& m_painter;
    const int m_height;  // the height of a text line, by which everything is measured
    const int m_outer;
    const int m_radius;  // up to the rim
    const mathm::CircleTransform m_circle;
    graphic::Polar m_polar;
};

}  // namespace

void DrawResult(Painter& painter, const Region& region, const Result& result, int plane,
                const ProjectBalancer& project) {
    const kovra::BalancerHead& head = project.GetHead();
    const BalancerRotation rotation = project.GetResultRotation(plane);
    const bool against = head.againstRotation;
    const auto forward = against ? BalancerRotation::Ccw : BalancerRotation::Cw;

    painter.Clip(region);
    painter.SetColor(color::graphBckg);
    painter.FillRegion(region);
    painter.SetColor(color::graphFrg);
    painter.SetFont(graphic::fonts::get(0));

    Rotor rotor(painter, region, rotation == forward);
    rotor.DrawTrial(project.GetTrialAngle(plane));
    rotor.DrawLegend(region, project.GetTrialAngle(plane));
    // Where the rotation is unknown, the picture is for the side from which the rotor turns like the arrow.
    rotor.DrawRotation(against, result.kind != Result::Blades, project.GetTrialAngle(plane));

    switch (result.kind) {
        case Result::Angles:
            rotor.DrawRim();
            rotor.DrawPart(result.firstAngle, result.firstMass, result.mass);
            rotor.DrawPart(result.secondAngle, result.secondMass, result.mass);
            rotor.DrawAngles();
            break;
        case Result::Blades:
            rotor.DrawBlades(head.GetBlades(plane));
            for (const auto& [blade, mass] : {std::pair(result.firstBlade, result.firstMass),
                                              std::pair(result.secondBlade, result.secondMass)})
                rotor.DrawPart((blade - 1) * 360. / head.GetBlades(plane), mass, result.mass);
            break;
        case Result::Mass:
            if (!IsDefinedValue(result.angle) || result.mass == 0) {
                rotor.DrawRim();
            } else {
                const double radius = head.GetRadius(plane);
                const bool hasArc = IsDefinedValue(radius) && radius > 0 && std::abs(result.angle) >= 10;
                hasArc ? rotor.DrawArc(result.angle) : rotor.DrawRim();
                rotor.DrawWeight(result.angle);
            }
            rotor.DrawAngles();
    }
    rotor.DrawHub();
    painter.Unclip();
}

}  // namespace screen
