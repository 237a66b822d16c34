#pragma once

#include <cfloat>
#include <cstddef>
#include <functional>
#include <vector>

#include "graphic/painter.h"

// Curves with more samples than columns. Each column shows the samples that fall on it from the smallest to
// the largest, so that no peak gets lost.
namespace graph {

/// The samples of one column. Missing ones (FLT_MAX) don't count.
struct Column {
    float min = FLT_MAX;
    float max = -FLT_MAX;
    bool missing = false;  // there are samples, but none has a value: the curve breaks

    bool Empty() const { return min > max; }
    void Add(const Column& other);
};

Column GetColumn(const float* samples, size_t count);

/// Spreads samples over all columns that there are: the first one on the first column, the last one on the
/// last. One pass over the samples.
void GetColumns(const float* samples, size_t count, std::vector<Column>& columns);

/// Draws the columns from x1 on as one curve. `row` gives the row of a value.
void DrawColumns(graphic::Painter& painter, int x1, const std::vector<Column>& columns,
                 const std::function<int(float)>& row);

}  // namespace graph
