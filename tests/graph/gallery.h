#pragma once

#include <functional>
#include <string>

#include "graphic/painter.h"

/// A picture of a graph or a measurement cell, drawn alone on the screen and three times under one another,
/// in both themes, in English and with words half as long again.
struct GraphExhibit {
    using Draw = std::function<void(graphic::Painter&, const graphic::Region&)>;

    GraphExhibit(std::string name, Draw draw);
};

/// Gives a cell at least the height that a measurement set would. False when there is no room for it then.
bool MakeRoom(graphic::Region& cell, int height);
