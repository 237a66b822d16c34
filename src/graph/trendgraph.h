#pragma once

#include <vector>

#include "engine/meas.h"
#include "graph/trend.h"
#include "graphic/painter.h"
#include "kovra/project/interface.h"

namespace wrapper {
class LimitsChecker;
}

namespace graph {

// The stored values of a data cell over time, with its alarm limits.

/// The rows that the trend of a kind needs at least.
int GetTrendMinHeight(kovra::DataType type);

/// Draws the history of a store: as many channels as its kind shows, the first of them being `channel`.
/// `points` has one for each time of the history. `limits` are null for none.
void DrawTrend(graphic::Painter& painter, const graphic::Region& region, const engine::Meas& store,
               uint32_t channel, const std::vector<TrendPoint>& points, const kovra::DataCellParam& cell,
               const wrapper::LimitsChecker* limits);

}  // namespace graph
