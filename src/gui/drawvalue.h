#pragma once

#include <string>

#include "graphic/painter.h"

namespace gui {

/// A value in large digits between its label and its unit.
class DrawValue {
public:
    void setLabel(const std::string& text) { m_label = text; }
    void setUnit(const std::string& text) { m_unit = text; }
    void setValueMax(const std::string& widest) { m_widest = widest; }  // keeps the unit in its place

    /// Draws in the painter's colour, above y.
    void draw(graphic::Painter& painter, int x, int y, const std::string& value) const;

private:
    std::string m_label;
    std::string m_unit;
    std::string m_widest;
};

}  // namespace gui
