#include "graph/selspeeddlg.h"

#include <utility>

#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/lines.h"

namespace gui {

namespace {

constexpr int TITLE_FONT = 2;

}  // namespace

SelSpeedDlg::SelSpeedDlg(std::string title, const engine::Meas& result) : m_title(std::move(title)) {
    m_kind = Kind::Question;  // its answer starts a run
    kovra::DataCellTypeParam definition = result.m_param;
    m_spectrum.Init(result);
    m_spectrum.SetShowCursor(false);
    m_spectrum.SetParams(definition);
    m_spectrum.SetProperties(kovra::GraphProperties::def);
}

bool SelSpeedDlg::ProcessEvent(const events::Event& event) {
    if (m_list.Event(event)) return true;
    if (const std::optional<int> answer = m_list.GetAnswer(event)) Quit(*answer);
    return event.source == events::SOURCE_KEYBOARD;
}

void SelSpeedDlg::OnBegin() {
    const graphic::Region client = desktop::Client();
    CreateCanvas(client.x1, client.y1, client.Width(), client.Height(), true);
    OnRefresh();
    const int half = client.Height() / 2;
    m_list.precalculatePosition(client.Width(), client.Height() - half);
    m_list.SetPosition(client.x1, client.y1 + half);
    m_list.BeginModeless();
}

void SelSpeedDlg::OnRefresh() {
    const graphic::Region canvas = GetCanvasRegion();
    graphic::Painter painter(GetCanvas());
    painter.SetColor(graphic::color::graphBckg);
    painter.FillRegion(canvas);

    graphic::Font* font = graphic::fonts::get(TITLE_FONT);
    const std::vector<std::string> lines = SplitLines(m_title, canvas.Width() - 2 * BORDER, font);
    int width = 0;
    int height = 0;
    MeasureLines(lines, font, width, height);
    const int top = height + 2 * BORDER;
    painter.SetColor(graphic::color::messageboxBckg);
    painter.FillRegion(0, 0, canvas.x2, top - 1);
    DrawLines(painter, lines, font, graphic::color::messageboxText, {BORDER, BORDER, 0, 0});

    m_spectrum.Split({1, top + 2, canvas.x2 - 1, canvas.Height() / 2 - 3});
    m_spectrum.Draw(painter);
}

}  // namespace gui
