#pragma once

#include <string>
#include <vector>

#include "graph/axis.h"
#include "graphic/painter.h"

// How a graph uses its region: the value axis at the left, the x axis below, a line of texts above.
namespace graph {

/// Rows that are left to the curve, whatever else there is to show.
inline constexpr int SMALLEST_PLOT = 40;

/// The columns that labels of a value axis take with their ticks: the same for all usual numbers, so that the
/// plot doesn't jump when the scale changes.
int GetAxeYWidth(const std::vector<AxeItem>& labels);

/// What remains for the curve beside a value axis of this width, and above an x axis if there is one.
graphic::Region GetPlotRegion(const graphic::Region& region, int axeYWidth, bool drawX = true);

/// The line above the plot, if it has one. Where the texts don't fit side by side the left one stays away.
void DrawGraphHeader(graphic::Painter& painter, const graphic::Region& region, const graphic::Region& plot,
                     const std::string& left, const std::string& right);

}  // namespace graph
