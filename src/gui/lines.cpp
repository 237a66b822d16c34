#include "gui/lines.h"

#include <algorithm>

#include "graphic/fonts.h"
#include "kovra/core/Kovra_String.h"

namespace gui {

namespace fonts = graphic::fonts;

namespace {

/// The length of the longest beginning of `text` that is not wider than `width`; one character at least.
int FittingLength(const char* text, int length, int width, graphic::Font* font) {
    if (fonts::getfontwidth(font, text, length) <= width) return length;
    int fitting = kovra::NextCharIndex(text, length, 0);
    while (fitting < length) {
        const int next = kovra::NextCharIndex(text, length, fitting);
        if (fonts::getfontwidth(font, text, next) > width) break;
        fitting = next;
    }
    return fitting;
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
    const int length = text.size();
    int begin = 0;
    while (true) {
        const int end = std::min(text.find('\n', begin), text.size());
        const int fitting = begin + FittingLength(text.c_str() + begin, end - begin, width, font);
        if (fitting == end) {
            lines.push_back({begin, end});
            if (end == length) return lines;
            begin = end + 1;
            continue;
        }
        // The blank at the break may lie behind the width.
        const int blank = text.rfind(' ', fitting);  // -1 for none
        const bool inWord = blank <= begin;
        lines.push_back({begin, inWord ? fitting : blank});
        begin = inWord ? fitting : blank + 1;
    }
}

std::vector<std::string> SplitLines(const std::string& text, int width, graphic::Font* font) {
    std::vector<std::string> lines;
    for (const auto& [begin, end] : FindLines(text, width, font)) {
        const std::string line = text.substr(begin, end - begin);
        // Before a word that needs the whole width there is no room for an indent.
        const bool isIndent = !line.empty() && line.find_first_not_of(' ') == line.npos && text[end] == ' ';
        if (!isIndent) lines.push_back(line);
    }
    return lines;
}

void MeasureLines(const std::vector<std::string>& lines, graphic::Font* font, int& width, int& height) {
    width = 0;
    for (const std::string& line : lines)
        width = std::max(width, fonts::getfontwidth(font, line.c_str()));
    height = lines.size() * fonts::getfontheight(font);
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
        y += fonts::getfontheight(font);
    }
}

std::string CutText(const std::string& text, int width, graphic::Font* font) {
    static const std::string ellipsis = "…";
    if (fonts::getfontwidth(font, text.c_str()) <= width) return text;
    const int room = width - fonts::getfontwidth(font, ellipsis.c_str());
    return text.substr(0, FittingLength(text.c_str(), text.size(), room, font)) + ellipsis;
}

}  // namespace gui
