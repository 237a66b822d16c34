#include "gui/icon.h"

#include "graphic/fonts.h"
#include "gui/lines.h"
#include "gui/window.h"

namespace gui {

namespace color = graphic::color;

namespace {

constexpr int FONT = 0;
constexpr int LINES = 2;  // the most that a caption may have
constexpr int GAP = 2;    // around a caption

/// A word that is too long is broken in its middle: one letter on a line of its own looks like a mistake.
std::vector<LineRange> FindCaptionLines(const std::string& text, int width, graphic::Font* font) {
    std::vector<LineRange> lines = FindLines(text, width, font);
    const bool isWord = lines.size() == LINES && lines[0].end == lines[1].begin;
    while (isWord && --width > 0) {
        std::vector<LineRange> narrower = FindLines(text, width, font);
        if (narrower.size() > LINES) break;
        lines = std::move(narrower);
    }
    return lines;
}

}  // namespace

bool Icon::Create(const std::string& selectedPicture, const std::string& unselectedPicture,
                  const graphic::Region& region, const std::string& caption, bool enabled) {
    m_region = region;
    m_caption = caption;
    m_enabled = enabled;
    const bool selected = m_selected.Load(selectedPicture);
    const bool unselected = m_unselected.Load(unselectedPicture);
    return selected && unselected;
}

void Icon::Draw(graphic::Painter& painter, bool selected) const {
    graphic::Font* font = graphic::fonts::get(FONT);
    const int captionTop = m_region.y2 + 1 - GetLinesHeight(LINES, font) - GAP;
    const graphic::Picture& picture = selected && m_selected.GetSurface() ? m_selected : m_unselected;
    painter.DrawPicture(m_region.x1 + (m_region.Width() - picture.GetWidth()) / 2,
                        m_region.y1 + (captionTop - m_region.y1 - picture.GetHeight()) / 2, picture);
    if (selected && !m_selected.GetSurface()) {
        painter.SetColor(color::borderSel);
        painter.FrameRegion(m_region, FRAME);
    }

    const int width = m_region.Width() - 2 * GAP;
    std::vector<std::string> lines;
    for (const auto& [begin, end] : FindCaptionLines(m_caption, width, font)) {
        if (lines.size() == LINES) break;
        const bool isLast = lines.size() == LINES - 1;
        lines.push_back(isLast ? CutText(m_caption.substr(begin), width, font)
                               : m_caption.substr(begin, end - begin));
    }
    const graphic::Color text = color::bckgMain == color::white ? color::listText : color::white;
    DrawLines(painter, lines, font, m_enabled ? text : color::listTextDisabled,
              {m_region.x1 + GAP, captionTop, width, 0}, Align::Centre);
}

}  // namespace gui
