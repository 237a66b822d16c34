#pragma once

#include <cfloat>
#include <cstddef>
#include <cstdint>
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

/// Where the samples of column x end when `count` samples are spread over `columns` columns. The first sample
/// stands in the middle of the first column, the last sample in the middle of the last column, so these two
/// columns get half as many as the others.
uint64_t GetColumnEnd(uint64_t x, uint64_t columns, uint64_t count);

/// Spreads samples over all columns. When there are fewer samples than columns, some of these stay empty.
void GetColumns(const float* samples, size_t count, std::vector<Column>& columns);

/// Draws the columns from x1 on as one curve. `row` gives the row of a value.
void DrawColumns(graphic::Painter& painter, int x1, const std::vector<Column>& columns,
                 const std::function<int(float)>& row);

}  // namespace graph
