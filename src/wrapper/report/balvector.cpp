#include "wrapper/report/balvector.h"

#include <algorithm>

#include "graphic/fonts.h"
#include "instrument/global.h"
#include "mathm/nice.h"
#include "text/formater.h"
#include "wrapper/texts/texts.h"

namespace wrapper {

using graphic::Painter;

namespace {

constexpr int MARK = 3;  // how far a point's cross reaches, and how far its label stands off

/// The amplitude at the end of the axes, which leaves room for labels.
double GetRange(double max) {
    double range = mathm::nice::getupper(max);
    while (range < 1.5 * max)
        range = mathm::nice::getupper(range * 1.1);
    return range;
}

struct Diagram {
    Diagram(const graphic::Rectangle& place, double range) {
        const int height = graphic::fonts::getheight(0);
        radius = std::min(place.w - 2, place.h - height - 2) / 2;
        x = place.x + place.w / 2;
        y = place.y + height + radius - 1;
        scale = range > 0 ? radius / range : 0;
    }

    int X(std::complex<double> value) const { return x + static_cast<int>(0.5 + scale * value.real()); }
    int Y(std::complex<double> value) const { return y - static_cast<int>(0.5 + scale * value.imag()); }
    int Left() const { return x - radius + 1; }
    int Right() const { return x + radius - 1; }
    int Top() const { return y - radius + 1; }
    int Bottom() const { return y + radius - 1; }

    int radius;
    int x, y;      // the centre
    double scale;  // pixels for each unit
};

void DrawAxes(Painter& painter, const Diagram& diagram, double range, const kovra::BalancingVector& data) {
    painter.Line(diagram.Left(), diagram.y, diagram.Right(), diagram.y);
    painter.Line(diagram.x, diagram.Top(), diagram.x, diagram.Bottom());

    text::formaterex text(64);
    double2str(range, 3, false, true, true, text);
    text.AddC(' ');
    unit2str(data.unit, text);
    text.AddC(' ');
    valuetype2str(data.valueType, text);
    painter.TextCB(diagram.x, diagram.Top(), text.Finish());

    const bool positive = instrument::GetPhaseRange() == instrument::PhaseRanges::From0To360;
    painter.TextRB(diagram.Right(), diagram.y, "0°");
    painter.TextRT(diagram.x, diagram.Top(), "90°");
    painter.TextLB(diagram.Left(), diagram.y, "180°");
    painter.TextRB(diagram.x, diagram.Bottom(), positive ? "270°" : "-90°");
}

/// Names a run by its kind and number: initial, trial or correction run.
void AddName(int run, int planes, const kovra::ProjectBalancer& project, text::formater& out) {
    if (run == 0) {
        out.AddStr("IR");
    } else if (run > planes) {
        out.Add("CR%d", run - planes);
    } else if (planes == 1) {
        out.AddStr("TR");
    } else {
        out.Add("TR%d", project.GetTrialPlaneByRun(run) + 1);
    }
}

/// Lines lead from the initial run to the trial runs and the first correction, and on from correction to
/// correction.
void DrawRuns(Painter& painter, const Diagram& diagram, const std::vector<std::complex<double>>& runs,
              const kovra::ProjectBalancer& project) {
    const int planes = project.GetHead().GetPlanesCnt();
    for (int run = 0; run < static_cast<int>(runs.size()); run++) {
        const int x = diagram.X(runs[run]);
        const int y = diagram.Y(runs[run]);
        if (run > 0) {
            const auto& from = runs[run > planes + 1 ? run - 1 : 0];
            painter.Line(diagram.X(from), diagram.Y(from), x, y);
        }
        text::formaterex name(8);
        AddName(run, planes, project, name);
        painter.TextRB(x - MARK, y - MARK, name.Finish());
        painter.Cross(x, y, MARK);
    }
}

}  // namespace

void balvector(Painter& painter, const graphic::Rectangle& place, const graphic::Color& axesColor,
               const graphic::Color& vectorsColor, const kovra::BalancingVector& data, int plane,
               const kovra::ProjectBalancer& project) {
    const double range = GetRange(data.GetAmplMax());
    const Diagram diagram(place, range);

    painter.SetFont(graphic::fonts::get(0));
    painter.SetColor(axesColor);
    DrawAxes(painter, diagram, range, data);
    if (plane < 0 || plane >= static_cast<int>(data.planes.size())) return;

    painter.SetFont(graphic::fonts::get(1));
    painter.SetColor(vectorsColor);
    DrawRuns(painter, diagram, data.planes[plane], project);
    painter.SetColor(axesColor);
    painter.FrameRegion(diagram.Left(), diagram.Top(), diagram.Right(), diagram.Bottom(), 1);
}

}  // namespace wrapper
