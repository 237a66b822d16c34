#include "gui/lines.h"

#include <algorithm>

#include "graphic/fonts.h"
#include "kovra/core/string.h"

namespace gui {

namespace fonts = graphic::fonts;

namespace {

/// The length of the longest beginning of `text` that is not wider than `width`; one character at least.
int FittingLength(const char* text, int length, int width, graphic::Font* font) {
    constexpr int LONG = 500;  // more than any line holds
    if (length < LONG && fonts::getfontwidth(font, text, length) <= width) return length;
    int fitting = kovra::NextCharIndex(text, length, 0);
    while (fitting < length) {
        const int next = kovra::NextCharIndex(text, length, fitting);
        if (fonts::getfontwidth(font, text, next) > width) break;
        fitting = next;
    }
    return fitting;
}

/// The line that begins at `begin`.
LineRange FindLine(const std::string& text, int begin, int width, graphic::Font* font) {
    const int end = std::min(text.find('\n', begin), text.size());
    const int fitting = begin + FittingLength(text.c_str() + begin, end - begin, width, font);
    if (fitting == end) return {begin, end};
    const int blank = text.rfind(' ', fitting);  // perhaps the first one behind the width; -1 for none
    if (blank < begin) return {begin, fitting};
    const size_t last = text.find_last_not_of(' ', blank);
    return {begin, last == text.npos ? begin : std::max<int>(last + 1, begin)};
}

/// Where the next line begins after one that ends at `end`; -1 when that was the last one.
int FindNextLine(const std::string& text, int end) {
    const size_t next = std::min(text.find_first_not_of(' ', end), text.size());
    if (next == text.size()) return -1;
    return text[next] == '\n' ? next + 1 : next;
}

}  // namespace

std::vector<std::string> SplitTextToLines(const std::string& text) {
    std::vector<std::string> lines;
    size_t begin = 0;
    for (size_t end; (end = text.find('\n', begin)) != text.npos; begin = end + 1)
        lines.push_back(text.substr(begin, end - begin));
    lines.push_back(text.substr(begin));
    return lines;
}

std::vector<LineRange> FindLines(const std::string& text, int width, graphic::Font* font) {
    std::vector<LineRange> lines;
    for (int begin = 0; begin >= 0; begin = FindNextLine(text, lines.back().end))
        lines.push_back(FindLine(text, begin, width, font));
    return lines;
}

const std::vector<LineRange>& EditedLines::Find(const std::string& text, int width, graphic::Font* font) {
    if (width != m_width || font != m_font) m_lines.clear();
    m_width = width;
    m_font = font;
    if (!m_lines.empty() && text == m_text) return m_lines;

    // How much of the text is the same before and behind the change.
    const int common = std::min(text.size(), m_text.size());
    const int before =
        std::mismatch(text.begin(), text.begin() + common, m_text.begin()).first - text.begin();
    const int behind =
        std::mismatch(text.rbegin(), text.rbegin() + common - before, m_text.rbegin()).first - text.rbegin();
    const int longer = int(text.size()) - int(m_text.size());

    // A word that has become shorter can move up, and may have filled a line and more: so the two lines
    // before the changed one are found anew, too.
    const auto isAfter = [](int place, const LineRange& line) { return place < line.begin; };
    const auto changed = std::upper_bound(m_lines.begin(), m_lines.end(), before, isAfter);
    const int kept = std::max<int>(changed - m_lines.begin() - 3, 0);
    std::vector<LineRange> old(m_lines.begin() + kept, m_lines.end());
    int begin = old.empty() ? 0 : old.front().begin;
    m_lines.resize(kept);
    auto next = old.begin();
    while (begin >= 0) {
        while (next != old.end() && next->begin + longer < begin)
            ++next;
        if (begin >= int(text.size()) - behind && next != old.end() && next->begin + longer == begin) {
            for (; next != old.end(); ++next)
                m_lines.push_back({next->begin + longer, next->end + longer});
            break;
        }
        m_lines.push_back(FindLine(text, begin, width, font));
        begin = FindNextLine(text, m_lines.back().end);
    }
    m_text = text;
    return m_lines;
}

std::vector<std::string> SplitLines(const std::string& text, int width, graphic::Font* font) {
    std::vector<std::string> lines;
    for (const auto& [begin, end] : FindLines(text, width, font)) {
        const std::string line = text.substr(begin, end - begin);
        // Before a word that needs the whole width there is no room for an indent.
        const bool isIndent = line.empty() && text[end] == ' ';
        if (!isIndent) lines.push_back(line);
    }
    return lines;
}

int GetLinesHeight(int count, const graphic::Font* font) {
    return count ? count * (fonts::getfontheight(font) + LEADING) - LEADING : 0;
}

void MeasureLines(const std::vector<std::string>& lines, graphic::Font* font, int& width, int& height) {
    width = 0;
    for (const std::string& line : lines)
        width = std::max(width, fonts::getfontwidth(font, line.c_str()));
    height = GetLinesHeight(lines.size(), font);
}

void DrawLines(graphic::Painter& painter, const std::vector<std::string>& lines, graphic::Font* font,
               const graphic::Color& color, const graphic::Rectangle& rectangle, Align align) {
    painter.SetFont(font);
    painter.SetColor(color);
    int y = rectangle.y;
    for (const std::string& line : lines) {
        switch (align) {
            case Align::Left:
                painter.TextLT(rectangle.x, y, line.c_str());
                break;
            case Align::Centre:
                painter.TextCT(rectangle.x + rectangle.w / 2, y, line.c_str());
                break;
            case Align::Right:
                painter.TextRT(rectangle.x + rectangle.w, y, line.c_str());
                break;
        }
        y += fonts::getfontheight(font) + LEADING;
    }
}

std::string CutText(const std::string& text, int width, graphic::Font* font) {
    static const std::string ellipsis = "…";
    if (fonts::getfontwidth(font, text.c_str()) <= width) return text;
    const int room = width - fonts::getfontwidth(font, ellipsis.c_str());
    return text.substr(0, FittingLength(text.c_str(), text.size(), room, font)) + ellipsis;
}

}  // namespace gui
