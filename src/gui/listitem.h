#pragma once

#include <memory>
#include <string>
#include <vector>

#include "graphic/painter.h"

namespace gui {

/// A row of a list.
class ListItem {
public:
    // The margins around the texts of a row. Accents on capitals fill the top one.
    static constexpr int MARGIN_X = 4;
    static constexpr int MARGIN_TOP = 3;
    static constexpr int MARGIN_BOTTOM = 1;

    virtual ~ListItem() = default;

    /// Gets in `width` how wide the row may be, and answers with the size that it needs.
    virtual void Measure(int& width, int& height) = 0;
    /// Fills the rectangle. A list is shadowed while it lies under another window.
    virtual void Draw(graphic::Painter& painter, bool selected, bool shadowed,
                      const graphic::Rectangle& rectangle) = 0;

    bool m_enabled = true;

protected:
    /// Fills the rectangle and returns the colour for what stands on it.
    graphic::Color DrawGround(graphic::Painter& painter, bool selected, bool shadowed,
                              const graphic::Rectangle& rectangle) const;
};

/// One text, in as many lines as it needs.
class ListItemText : public ListItem {
public:
    explicit ListItemText(std::string text = "") : m_text(std::move(text)) {}

    void Measure(int& width, int& height) override;
    void Draw(graphic::Painter& painter, bool selected, bool shadowed,
              const graphic::Rectangle& rectangle) override;

    std::string m_text;

private:
    std::vector<std::string> m_lines;
};

std::unique_ptr<ListItem> createListItemText(const std::string& text);

/// A setting: its caption at the left, value and note at the right. As many as fit stand on one line.
class ListItemTextEx : public ListItem {
public:
    void Measure(int& width, int& height) override;
    void Draw(graphic::Painter& painter, bool selected, bool shadowed,
              const graphic::Rectangle& rectangle) override;

    std::string m_caption;
    std::string m_value;
    std::string m_note;

private:
    std::vector<std::string> m_captionLines;
    std::vector<std::string> m_valueLines;
    std::vector<std::string> m_noteLines;
    bool m_valueBeside = false;  // the value stands beside the caption, else below
    bool m_noteBeside = false;   // the note stands beside the value, else below
};

}  // namespace gui
