#include "gui/texttable.h"

#include <algorithm>

#include "graphic/fonts.h"
#include "gui/box.h"
#include "gui/lines.h"

namespace gui {

namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

constexpr int GAP = 6;  // between a label and its value

}  // namespace

void TextTable::Set(int row, int column, const std::string& text, int font, bool visible) {
    if (row < 0 || row >= GetRows()) return;
    Row& cells = m_rows[row];
    if (column < 0 || column >= int(cells.size())) return;
    cells[column].text = text;
    cells[column].font = font;
    cells[column].visible = visible;
}

void TextTable::SetColorLastItem(const graphic::Color* color) {
    m_rows.back().back().color = color;
}

void TextTable::AddShrink(ShrinkRule rule, const std::vector<int>& columns) {
    for (const int column : columns)
        m_shrink.emplace_back(rule, column);
}

graphic::Font* TextTable::GetFont(const Cell& cell, int column) const {
    return fonts::get(std::max(cell.font - m_smaller[column], 0));
}

int TextTable::GetWidth(int column) const {
    int width = 0;
    for (const std::vector<Row>* rows : {&m_rows, &m_aligned}) {
        for (const Row& row : *rows) {
            if (row.size() < COLUMNS) continue;  // a text on its own may take the whole width
            const Cell& cell = row[column];
            width = std::max(width, fonts::getfontwidth(GetFont(cell, column), cell.text.c_str()));
        }
    }
    return width;
}

/// Makes the columns as narrow as needed and allowed.
void TextTable::Shrink(int width) {
    std::fill_n(m_smaller, COLUMNS, 0);
    for (const auto& [rule, column] : m_shrink) {
        if (GetWidth(0) + GAP + GetWidth(1) <= width) return;
        rule(*this, column);
    }
}

void TextTable::DrawEx(graphic::Painter& painter, const graphic::Region& region) {
    const int line = fonts::getheight(LARGE);
    m_region = {region.x1, region.y1, region.x2, region.y1 + (GetRows() + 1) * line};

    const graphic::Color labelColor = Blend(color::graphFrg, color::graphBckg, 25);
    const int left = region.x1 + BORDER;
    const int right = region.x2 + 1 - BORDER;
    Shrink(right - left);
    int y = region.y1 + line - 1;  // below the caption's row
    for (const Row& row : m_rows) {
        int room = right - left;
        // From the right, since a label gets the room that its value leaves.
        for (int column = row.size() - 1; column >= 0; column--) {
            const Cell& cell = row[column];
            const bool isLabel = column + 1 < int(row.size());
            graphic::Font* font = GetFont(cell, column);
            const std::string text = CutText(cell.text, room, font);
            room -= fonts::getfontwidth(font, text.c_str()) + GAP;
            if (!cell.visible) continue;

            painter.SetFont(font);
            painter.SetColor(isLabel ? labelColor : cell.color ? *cell.color : color::graphFrg);
            // Puts all texts on the same base line.
            const int top = y + (line - fonts::getfontheight(font)) / 2;
            column == 0 ? painter.TextLT(left, top, text.c_str()) : painter.TextRT(right, top, text.c_str());
        }
        y += line;
    }
}

void TextTableWithCaption::DrawCaption(graphic::Painter& painter) const {
    painter.SetFont(fonts::get(SMALL));
    painter.SetColor(color::graphFrg);
    painter.TextLT(m_region.x1 + BORDER, m_region.y1 + 1, m_title.c_str());
}

void TextTableWithCaption::DrawFrame(graphic::Painter& painter, const graphic::Color& color) const {
    painter.SetColor(color);
    painter.FrameRegion(m_region, 1);
}

}  // namespace gui
