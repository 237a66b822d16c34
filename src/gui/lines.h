#pragma once

#include <string>
#include <vector>

#include "graphic/painter.h"

// Texts of several lines. Lines stand one font height apart.
namespace gui {

/// A line of a text, from its first byte to the one behind its last.
struct LineRange {
    int begin;
    int end;
};

/// Finds the lines of a text that is not wider than `width`. It is broken at line feeds, then at blanks, and
/// within words that are too long; the line feed or blank at a break belongs to no line.
std::vector<LineRange> FindLines(const std::string& text, int width, graphic::Font* font);

/// Breaks a text at its line feeds.
std::vector<std::string> SplitTextToLines(const std::string& text);

/// The lines that FindLines finds, without those that hold but the indent of the next one. An empty text is
/// one empty line.
std::vector<std::string> SplitLines(const std::string& text, int width, graphic::Font* font);

void MeasureLines(const std::vector<std::string>& lines, graphic::Font* font, int& width, int& height);

enum class Align { Left, Centre, Right };
void DrawLines(graphic::Painter& painter, const std::vector<std::string>& lines, graphic::Font* font,
               const graphic::Color& color, const graphic::Rectangle& rectangle, Align align = Align::Left);

/// The text, or as much of its beginning as fits with "…" behind it.
std::string CutText(const std::string& text, int width, graphic::Font* font);

}  // namespace gui
