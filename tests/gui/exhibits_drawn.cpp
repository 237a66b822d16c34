#include <cmath>
#include <numbers>

#include "base/paths.h"
#include "graphic/fonts.h"
#include "graphic/polar.h"
#include "gui/animation.h"
#include "gui/desktop.h"
#include "gui/drawvalue.h"
#include "gui/gallery.h"
#include "gui/icon.h"
#include "gui/table.h"
#include "gui/texttable.h"
#include "gui/window.h"
#include "text/strings.h"

// What screens draw on their canvas.
namespace {

namespace color = graphic::color;
namespace fonts = graphic::fonts;

class Sheet : public gui::Window {
public:
    using Draw = std::function<void(graphic::Painter&, graphic::Surface*)>;

    Sheet(const graphic::Color& ground, Draw draw) : m_ground(ground), m_draw(std::move(draw)) {}

    void OnBegin() override {
        const graphic::Region client = gui::desktop::Client();
        CreateCanvas(client.x1, client.y1, client.Width(), client.Height(), true);
        graphic::Painter painter(GetCanvas());
        painter.SetColor(m_ground);
        painter.FillRectangle(0, 0, client.Width(), client.Height());
        painter.SetColor(color::graphFrg);
        m_draw(painter, GetCanvas());
    }

private:
    const graphic::Color& m_ground;
    const Draw m_draw;
};

graphic::Region ClientRegion() {
    return {0, 0, gui::desktop::clientwidth() - 1, gui::desktop::clientheight() - 1};
}

const Exhibit info("table", [] {
    Sheet(color::graphBckg, [](graphic::Painter& painter, graphic::Surface*) {
        gui::Table table;
        table.PushWithSemicolon(text::Info.Date, "25.12.2026");
        table.PushWithSemicolon(text::Info.Time, "13:09:17");
        table.PushWithSemicolon(text::Info.Version, "4.12.3");
        table.PushWithSemicolon(text::Info.Memory, "31.9 GB");
        table.PushWithSemicolon(text::Info.UsedMemory, "12.3 GB (38.6 %)");
        table.PushWithSemicolon(text::Info.FreeMemory, "19.6 GB (61.4 %)");
        table.PushWithSemicolon(text::Info.Battery, "7.41 V (70%)");
        table.PushWithSemicolon(text::Info.CalibrationDate, "01.02.2026");
        table.PushWithSemicolon(text::Info.CalibrationExp, "01.02.2028");
        table.Draw(painter, fonts::get(1), fonts::get(1), 5, 5);

        gui::Table dump;
        for (int i = 0; i < 3; i++)
            dump.Push("", "52 58 43 00 ff 17 2a 0c 9e");
        dump.Push({"AC1:", text::MeasError.IcpError, true, color::graphFrg, color::err});
        dump.Push("AC2:", text::Common.On);
        dump.Draw(painter, fonts::get(1), fonts::get(1), 5, table.m_region.y2 + 5);
    }).DoModal();
});

/// Draws tables under one another, as the balancing screen does; the last one is selected.
void DrawTables(graphic::Painter& painter, std::vector<gui::TextTableWithCaption>& tables) {
    for (gui::TextTableWithCaption& table : tables) {
        table.AddShrink(gui::TextTable::DecreaseFont, {0});
        table.AddShrink(gui::TextTable::DecreaseFont, {1});
    }
    gui::TextTable::AlignWidths(tables);
    graphic::Region region = ClientRegion();
    for (gui::TextTableWithCaption& table : tables) {
        table.DrawEx(painter, region);
        table.DrawCaption(painter);
        table.DrawFrame(painter, &table == &tables.back() ? color::borderSel : color::borderNoSel);
        region.y1 = table.GetBottom();
    }
}

const Exhibit tables("texttable", [] {
    Sheet(color::graphBckg, [](graphic::Painter& painter, graphic::Surface*) {
        std::vector<gui::TextTableWithCaption> tables(3);
        tables[0].SetCaption(text::Balancer.TrialWeight);
        tables[0].Set(text::Common.Mass + " [g]", "12.5");
        tables[0].Set(text::Balancer.Angle + " [°]", "+45.0");
        for (int point : {1, 2}) {
            tables[point].SetCaption(text::Balancer.TrialRun + " 1");
            tables[point].Set(text::Balancer.Point + (point == 1 ? " A" : " B"));
            tables[point].Set(text::Common.Amplitude + " [mm/s RMS]", "1.83");
            tables[point].Set(text::Common.Phase + " [°]", "-112.4");
            tables[point].SetColorLastItem(&color::err);
            tables[point].Set(text::Common.Speed + " [RPM]", "1487");
        }
        DrawTables(painter, tables);
    }).DoModal();
});

const Exhibit result("texttable_result", [] {
    Sheet(color::graphBckg, [](graphic::Painter& painter, graphic::Surface*) {
        std::vector<gui::TextTableWithCaption> tables(1);
        tables[0].SetCaption(text::Balancer.CorrectionWeight + " 1");
        tables[0].Set(text::Balancer.Plane + " 1");
        tables[0].Set(text::Balancer.TrialWeightRemoved);
        tables[0].Set(text::Common.Mass + " [g]", "8.21");
        tables[0].Set(text::Balancer.Angle + " [°]", "+30.0");
        tables[0].Set(text::Balancer.InitUnbalance + " [g·m]", "4.6");
        tables[0].Set(text::Balancer.PermUnbalance + " [g·m]", "0.1");
        DrawTables(painter, tables);
    }).DoModal();
});

/// Where a correction weight belongs, as the balancing screen shows it below a table.
const Exhibit weight("polar", [] {
    Sheet(color::graphBckg, [](graphic::Painter& painter, graphic::Surface*) {
        constexpr double degree = std::numbers::pi / 180;
        constexpr int trial = 0;
        constexpr int angle = 130;
        const int h = fonts::getheight(0);
        const graphic::Region all = ClientRegion();
        const int centreX = all.Width() / 2;
        const int centreY = 85 + (all.Height() - 85) / 2;
        const int r = (all.Height() - 85) / 2 - 2 * h;
        const mathm::CircleTransform circle = {double(centreX), double(centreY), true};
        graphic::Polar polar(painter, circle);
        painter.SetFont(fonts::get(0));
        polar.FillTriangle(r + 1, trial, r + 3 * h / 4, trial - 5, r + 3 * h / 4, trial + 5);
        polar.DrawArrow(r + 2 * h - h / 2, 150, 210, 4);
        painter.drawCircle(circle, r, angle * degree, 360 * degree);
        const double weightRadius = r - int(std::hypot(h, h) / 2);
        painter.drawWeight(circle.X(weightRadius, angle * degree), circle.Y(weightRadius, angle * degree), h,
                           h);
        polar.DrawAngleLabels(r, 30);
        painter.SetColor(color::red);
        painter.drawCircle(circle, r, 0, angle * degree);
        const graphic::Region arc = polar.CalculateInnerLabelRegion(r, angle / 2, "Arc");
        painter.TextLT(arc.x1, arc.y1, "Arc");
        painter.SetColor(color::graphFrg);
        painter.drawCircle(centreX, centreY, h / 2);
    }).DoModal();
});

const Exhibit values("drawvalue", [] {
    Sheet(color::graphBckg, [](graphic::Painter& painter, graphic::Surface*) {
        painter.SetColor(color::graphSignal);
        gui::DrawValue level;
        level.setLabel(text::Ultrasound.Level + ": ");
        level.setUnit(" dB");
        level.setValueMax("999");
        level.draw(painter, 27, 60, "38");
        painter.FrameRegion(27, 60, 206, 79, 1);

        gui::DrawValue shock;
        shock.setLabel(text::Ultrasound.ShockFactor + ": ");
        shock.setValueMax("9999");
        shock.draw(painter, 27, 120, "12.4");
        painter.FrameRegion(27, 120, 206, 139, 1);
    }).DoModal();
});

const Exhibit icons("icons", [] {
    Sheet(color::bckgMain, [](graphic::Painter& painter, graphic::Surface*) {
        const std::pair<const char*, std::string> moduls[] = {
            {"analyzer", text::Moduls.Analyzer}, {"route", text::Moduls.Route},
            {"runup", text::Moduls.Runup},       {"vesko", text::Moduls.Vesko},
            {"strobo", text::Moduls.Strobo},     {"balancer", text::Moduls.Balancer},
            {"none", text::Moduls.Meter},        {"recorder", text::Moduls.Recorder},
            {"none", text::Moduls.Ultrasound},
        };
        graphic::Splitter grid(ClientRegion());
        grid.Split(3, 3, 0, 0);
        for (int i = 0; i < 9; i++) {
            const std::string picture = base::paths::picturedir + "/icons/icon_" + moduls[i].first;
            graphic::Region cell;
            grid.GetRegion(i / 3, i % 3, cell);
            gui::Icon icon;
            icon.Create(picture + "_active.png", picture + ".png", cell, moduls[i].second, true);
            icon.Draw(painter, i == 1 || i == 6);
        }
    }).DoModal();
});

const Exhibit animation("animation", [] {
    Sheet(color::graphBckg, [](graphic::Painter&, graphic::Surface* canvas) {
        const std::string folder = base::paths::picturedir + "/icons";
        gui::Animation({20, 20, 119, 119}, folder, false).refresh(canvas);
        gui::Animation({20, 140, 219, 179}, folder, true).refresh(canvas);  // too low for the frames
    }).DoModal();
});

}  // namespace
