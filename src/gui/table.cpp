#include "gui/table.h"

#include <algorithm>

#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/lines.h"

namespace gui {

namespace fonts = graphic::fonts;

void Table::Draw(graphic::Painter& painter, graphic::Font* captionFont, graphic::Font* rowFont, int x,
                 int y) {
    const auto width = [](graphic::Font* font, const std::string& text) {
        return fonts::getfontwidth(font, text.c_str());
    };
    const int blank = width(rowFont, " ");
    const int line = std::max(fonts::getfontheight(captionFont), fonts::getfontheight(rowFont)) + LEADING;
    const int room = desktop::clientwidth() - 2 * x;
    int column = 0;
    for (const TableItem& item : m_items) {
        if (!item.m_name.empty()) column = std::max(column, width(captionFont, item.m_name) + blank);
    }

    struct Text {
        int x;
        int y;
        std::string text;
        graphic::Font* font;
        const graphic::Color* color;  // null: the painter's colour
    };
    std::vector<Text> texts;
    int bottom = y;
    for (const TableItem& item : m_items) {
        const std::string name = CutText(item.m_name, room, captionFont);
        const int nameWidth = name.empty() ? 0 : width(captionFont, name) + blank;
        texts.push_back({x, bottom, name, captionFont, item.m_colored ? &item.m_nameColor : nullptr});

        // A value that is too long for its column begins as far left as it must, or stands below the name.
        int valueWidth = width(rowFont, item.m_value);
        if (nameWidth && nameWidth + valueWidth > room) bottom += line;
        for (const std::string& value : SplitLines(item.m_value, room, rowFont)) {
            valueWidth = width(rowFont, value);
            const int left = std::clamp(room - valueWidth, 0, nameWidth ? column : 0);
            texts.push_back(
                {x + left, bottom, value, rowFont, item.m_colored ? &item.m_valueColor : nullptr});
            bottom += line;
        }
    }

    // The painter's own colour is lost with the first other one.
    std::stable_partition(texts.begin(), texts.end(), [](const Text& text) { return !text.color; });
    int right = x;
    for (const Text& text : texts) {
        if (text.color) painter.SetColor(*text.color);
        painter.SetFont(text.font);
        painter.TextLT(text.x, text.y, text.text.c_str());
        right = std::max(right, text.x + width(text.font, text.text));
    }
    m_region = {x, y, right - 1, bottom - 1};
}

}  // namespace gui
