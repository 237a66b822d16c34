#pragma once

#include <string>
#include <vector>

#include "graphic/painter.h"

namespace gui {

/// Rows of a small label with its value, or of one small text. A table is as wide as the region that it is
/// drawn in, and ends with a line on which the next table can begin.
class TextTable {
public:
    // Add a row.
    void Set(const std::string& label, const std::string& value) {
        m_rows.push_back({{label, SMALL}, {value, LARGE}});
    }
    void Set(const std::string& text) { m_rows.push_back({{text, SMALL}}); }

    /// Changes a cell. One that does not exist is passed over.
    void Set(int row, int column, const std::string& text, int font, bool visible);

    /// Colours the value of the last row; null for the usual colour. The colour must outlive the table:
    /// each drawing reads it.
    void SetColorLastItem(const graphic::Color* color);

    int GetRows() const { return m_rows.size(); }

    void DrawEx(graphic::Painter& painter, const graphic::Region& region);
    int GetBottom() const { return m_region.y2; }  // where the last drawing ends

    /// What to do with columns of a table that is too wide. The rules are used one by one until it fits.
    using ShrinkRule = void (*)(TextTable& table, int column);
    void AddShrink(ShrinkRule rule, const std::vector<int>& columns);
    static void DecreaseFont(TextTable& table, int column) { table.m_smaller[column]++; }

    /// Gives the columns of all tables the same widths, so that they shrink alike.
    template <class Tables>
    static void AlignWidths(Tables& tables) {
        std::vector<Row> all;
        for (const TextTable& table : tables)
            all.insert(all.end(), table.m_rows.begin(), table.m_rows.end());
        for (TextTable& table : tables)
            table.m_aligned = all;
    }

protected:
    // Font slots.
    static constexpr int SMALL = 0;
    static constexpr int LARGE = 1;  // the rows are as high as its lines

    graphic::Region m_region;  // where the last drawing is

private:
    static constexpr int COLUMNS = 2;

    struct Cell {
        std::string text;
        int font;
        bool visible = true;
        const graphic::Color* color = nullptr;
    };
    using Row = std::vector<Cell>;

    graphic::Font* GetFont(const Cell& cell, int column) const;
    int GetWidth(int column) const;
    void Shrink(int width);

    std::vector<Row> m_rows;
    std::vector<Row> m_aligned;  // the rows of all tables that have the same widths
    std::vector<std::pair<ShrinkRule, int>> m_shrink;
    int m_smaller[COLUMNS] = {};  // how much the fonts of a column are decreased
};

/// A table with a title in its frame. Draw the rows first.
class TextTableWithCaption : public TextTable {
public:
    void SetCaption(const std::string& caption) { m_title = caption; }

    void DrawCaption(graphic::Painter& painter) const;
    void DrawFrame(graphic::Painter& painter, const graphic::Color& color) const;

private:
    std::string m_title;
};

}  // namespace gui
