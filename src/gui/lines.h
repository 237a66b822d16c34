#pragma once

#include <string>
#include <vector>

#include "graphic/painter.h"

// Texts of several lines.
namespace gui {

constexpr int LEADING = 1;  // rows added between two lines

/// A line of a text, from its first byte to the one behind its last.
struct LineRange {
    int begin;
    int end;

    bool operator==(const LineRange&) const = default;
};

/// Breaks a text into lines that are not wider than `width`: at line feeds, then at blanks, and within words
/// that are too long. The line feed or the blanks at a break belong to no line.
std::vector<LineRange> FindLines(const std::string& text, int width, graphic::Font* font);

/// The lines of a text that is being edited: only those around a change are found anew.
class EditedLines {
public:
    const std::vector<LineRange>& Find(const std::string& text, int width, graphic::Font* font);

private:
    std::string m_text;
    std::vector<LineRange> m_lines;
    int m_width = 0;
    graphic::Font* m_font = nullptr;
};

/// Breaks a text at its line feeds.
std::vector<std::string> SplitTextToLines(const std::string& text);

/// The lines that FindLines finds, without those that hold only the indent of the next one. An empty text is
/// one empty line.
std::vector<std::string> SplitLines(const std::string& text, int width, graphic::Font* font);

/// How many pixels high so many lines are.
int GetLinesHeight(int count, const graphic::Font* font);
void MeasureLines(const std::vector<std::string>& lines, graphic::Font* font, int& width, int& height);

enum class Align { Left, Centre, Right };
void DrawLines(graphic::Painter& painter, const std::vector<std::string>& lines, graphic::Font* font,
               const graphic::Color& color, const graphic::Rectangle& rectangle, Align align = Align::Left);

/// The text, or when it is wider than `width`, its beginning with "…" behind it.
std::string CutText(const std::string& text, int width, graphic::Font* font);

}  // namespace gui
