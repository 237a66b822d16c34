#include "gui/drawvalue.h"

#include "graphic/fonts.h"

namespace gui {

namespace fonts = graphic::fonts;

void DrawValue::draw(graphic::Painter& painter, int x, int y, const std::string& value) const {
    constexpr int LABEL_FONT = 2;
    constexpr int VALUE_FONT = 3;

    // All three stand on the same base line.
    painter.SetFont(fonts::get(LABEL_FONT));
    painter.TextLB(x, y - 1, m_label.c_str());
    x += fonts::getwidth(LABEL_FONT, m_label.c_str()) + fonts::getwidth(VALUE_FONT, m_widest.c_str());
    painter.TextLB(x, y - 1, m_unit.c_str());
    painter.SetFont(fonts::get(VALUE_FONT));
    painter.TextRB(x, y, value.c_str());
}

}  // namespace gui
