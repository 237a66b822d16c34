#pragma once

#include <string>
#include <vector>

#include "graphic/painter.h"

// A plain table for a page of information. Tables with a frame and a title are in texttable.h, lists to
// choose from in listbox.h.
namespace gui {

struct TableItem {
    std::string m_name;
    std::string m_value;
    bool m_colored = false;  // in the colours below, else in the painter's
    graphic::Color m_nameColor;
    graphic::Color m_valueColor;
};

/// Names with their values beside them.
class Table {
public:
    void Push(const TableItem& item) { m_items.push_back(item); }
    void Push(const std::string& name, const std::string& value) { Push({name, value}); }
    void PushWithSemicolon(const std::string& name, const std::string& value) { Push(name + ":", value); }
    void Clear() { m_items.clear(); }

    /// Draws from x and y on. At the right of the client area the margin is as wide as at its left.
    void Draw(graphic::Painter& painter, graphic::Font* captionFont, graphic::Font* rowFont, int x, int y);

    graphic::Region m_region;  // where the last drawing is

private:
    std::vector<TableItem> m_items;
};

}  // namespace gui
