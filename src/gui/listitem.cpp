#include "gui/listitem.h"

#include <algorithm>

#include "graphic/fonts.h"
#include "gui/lines.h"

namespace gui {

namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

constexpr int FONT = 1;
constexpr int NOTE_FONT = 0;
constexpr int GAP = 6;       // between a caption and its value
constexpr int NOTE_GAP = 8;  // between a value and its note
constexpr int LINE = 1;      // the height of the line below a setting

/// The height of the lines with the distance to what stands below them.
int HeightOf(const std::vector<std::string>& lines, int slot) {
    return lines.empty() ? 0 : GetLinesHeight(lines.size(), fonts::get(slot)) + LEADING;
}

}  // namespace

graphic::Color ListItem::DrawGround(graphic::Painter& painter, bool selected, bool shadowed,
                                    const graphic::Rectangle& rectangle) const {
    const bool marked = selected && m_enabled;
    painter.SetColor(marked ? color::listBckgSel : shadowed ? color::listBckgShadow : color::listBckg);
    painter.FillRectangle(rectangle);
    if (marked) return color::listTextSel;
    return m_enabled ? color::listText : shadowed ? color::listTextDisabledShadow : color::listTextDisabled;
}

void ListItemText::Measure(int& width, int& height) {
    m_lines = SplitLines(m_text, width - 2 * MARGIN_X, fonts::get(FONT));
    MeasureLines(m_lines, fonts::get(FONT), width, height);
    width += 2 * MARGIN_X;
    height += MARGIN_TOP + MARGIN_BOTTOM;
}

void ListItemText::Draw(graphic::Painter& painter, bool selected, bool shadowed,
                        const graphic::Rectangle& r) {
    const graphic::Color text = DrawGround(painter, selected, shadowed, r);
    DrawLines(painter, m_lines, fonts::get(FONT), text, {r.x + MARGIN_X, r.y + MARGIN_TOP, 0, 0});
}

std::unique_ptr<ListItem> createListItemText(const std::string& text) {
    return std::make_unique<ListItemText>(text);
}

void ListItemTextEx::Measure(int& width, int& height) {
    const int room = width - 2 * MARGIN_X;
    const int captionWidth = fonts::getwidth(FONT, m_caption.c_str());
    const int valueWidth = fonts::getwidth(FONT, m_value.c_str());
    const int noteWidth = fonts::getwidth(NOTE_FONT, m_note.c_str());
    m_valueBeside = captionWidth + GAP + valueWidth <= room;
    const int left = room - valueWidth - (m_valueBeside ? captionWidth + GAP : 0);
    m_noteBeside = !m_note.empty() && NOTE_GAP + noteWidth <= left;

    m_captionLines = SplitLines(m_caption, room, fonts::get(FONT));
    m_valueLines = SplitLines(m_value, room, fonts::get(FONT));
    m_noteLines.clear();
    if (!m_note.empty()) m_noteLines = SplitLines(m_note, room, fonts::get(NOTE_FONT));

    height = HeightOf(m_valueLines, FONT) - LEADING + MARGIN_TOP + MARGIN_BOTTOM + LINE;
    if (!m_valueBeside) height += HeightOf(m_captionLines, FONT);
    if (!m_noteBeside) height += HeightOf(m_noteLines, NOTE_FONT);
}

void ListItemTextEx::Draw(graphic::Painter& painter, bool selected, bool shadowed,
                          const graphic::Rectangle& r) {
    const graphic::Color text = DrawGround(painter, selected, shadowed, r);
    if (!selected) {
        painter.SetColor(shadowed ? color::listTextDisabled : color::listBckgShadow);
        painter.FillRectangle(r.x, r.y + r.h - LINE, r.w, LINE);
    }
    graphic::Rectangle place = {r.x + MARGIN_X, r.y + MARGIN_TOP, r.w - 2 * MARGIN_X, 0};
    DrawLines(painter, m_captionLines, fonts::get(FONT), text, place);
    if (!m_valueBeside) place.y += HeightOf(m_captionLines, FONT);

    graphic::Rectangle notePlace = place;
    if (m_noteBeside) {
        notePlace.y += (fonts::getheight(FONT) - fonts::getheight(NOTE_FONT)) / 2;  // on the same base line
        place.w -= NOTE_GAP + fonts::getwidth(NOTE_FONT, m_note.c_str());
    } else {
        notePlace.y += HeightOf(m_valueLines, FONT);
    }
    DrawLines(painter, m_valueLines, fonts::get(FONT), text, place, Align::Right);
    DrawLines(painter, m_noteLines, fonts::get(NOTE_FONT), text, notePlace, Align::Right);
}

}  // namespace gui
