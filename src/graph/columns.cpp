#include "graph/columns.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstring>

namespace graph {

void Column::Add(const Column& other) {
    min = std::min(min, other.min);
    max = std::max(max, other.max);
    missing = Empty() && (missing || other.missing);
}

Column GetColumn(const float* samples, size_t count) {
    // The processor compares four samples at a time, and in four rows, so that no comparison waits for the
    // one before.
    using Four = float __attribute__((vector_size(16)));
    constexpr size_t rows = 4;
    constexpr Four most = {FLT_MAX, FLT_MAX, FLT_MAX, FLT_MAX};
    Four min[rows] = {most, most, most, most};
    Four max[rows] = {-most, -most, -most, -most};
    const size_t whole = count / (4 * rows) * (4 * rows);
    for (size_t i = 0; i < whole; i += 4 * rows) {
#pragma GCC unroll 4
        for (size_t k = 0; k < rows; ++k) {
            Four value;
            std::memcpy(&value, samples + i + 4 * k, sizeof value);
            const Four known = value < most ? value : -most;
            min[k] = value < min[k] ? value : min[k];
            max[k] = known > max[k] ? known : max[k];
        }
    }
    Column column;
    for (size_t k = 0; k < 4 * rows; ++k) {
        column.min = std::min(column.min, min[k / 4][k % 4]);
        column.max = std::max(column.max, max[k / 4][k % 4]);
    }
    for (size_t i = whole; i < count; ++i) {
        if (!(samples[i] < FLT_MAX)) continue;
        column.min = std::min(column.min, samples[i]);
        column.max = std::max(column.max, samples[i]);
    }
    column.missing = count > 0 && column.Empty();
    return column;
}

uint64_t GetColumnEnd(uint64_t x, uint64_t columns, uint64_t count) {
    const uint64_t last = columns - 1;
    return x == last ? count : (2 * x + 1) * (count - 1) / (2 * last) + 1;
}

void GetColumns(const float* samples, size_t count, std::vector<Column>& columns) {
    std::ranges::fill(columns, Column{});
    if (count == 0 || columns.empty()) return;
    if (count <= columns.size()) {
        const size_t last = columns.size() - 1;
        for (size_t i = 0; i < count; ++i)
            columns[count > 1 ? (i * last + (count - 1) / 2) / (count - 1) : 0] = GetColumn(samples + i, 1);
        return;
    }
    for (size_t x = 0, from = 0; x < columns.size(); ++x) {
        const auto to = static_cast<size_t>(GetColumnEnd(x, columns.size(), count));
        columns[x] = GetColumn(samples + from, to - from);
        from = to;
    }
}

namespace {

/// Draws vertical lines side by side. The rows that neighbours have in common are filled at once: these are
/// most of a dense curve, and drawing line by line takes long.
class Lines {
public:
    explicit Lines(graphic::Painter& painter) : m_painter(painter) {}
    ~Lines() { Flush(); }

    void Add(int x, int from, int to) {
        if (m_count == static_cast<int>(m_lines.size()) || x != m_x + m_count) Flush();
        if (m_count == 0) m_x = x;
        m_lines[m_count++] = {from, to};
    }

private:
    struct Line {
        int from;
        int to;
    };

    void Flush() {
        int top = INT_MIN;
        int bottom = INT_MAX;
        for (int i = 0; i < m_count; ++i) {
            top = std::max(top, m_lines[i].from);
            bottom = std::min(bottom, m_lines[i].to);
        }
        constexpr int worthwhile = 8;
        const bool filled = m_count > 1 && bottom - top >= worthwhile;
        if (filled) m_painter.FillRegion(m_x, top, m_x + m_count - 1, bottom);
        for (int i = 0; i < m_count; ++i) {
            const auto [from, to] = m_lines[i];
            const int x = m_x + i;
            if (!filled) {
                m_painter.FillRegion(x, from, x, to);
            } else {
                if (from < top) m_painter.FillRegion(x, from, x, top - 1);
                if (to > bottom) m_painter.FillRegion(x, bottom + 1, x, to);
            }
        }
        m_count = 0;
    }

    graphic::Painter& m_painter;
    std::array<Line, 16> m_lines;
    int m_x = 0;
    int m_count = 0;
};

}  // namespace

void DrawColumns(graphic::Painter& painter, int x1, const std::vector<Column>& columns,
                 const std::function<int(float)>& row) {
    Lines lines(painter);
    bool joins = false;
    int lastX = 0;
    int lastTop = 0;
    int lastBottom = 0;
    for (size_t i = 0; i < columns.size(); ++i) {
        const Column& column = columns[i];
        if (column.missing) joins = false;
        if (column.Empty()) continue;

        const int x = x1 + static_cast<int>(i);
        const auto [top, bottom] = std::minmax({row(column.min), row(column.max)});
        int from = top;
        int to = bottom;
        if (joins && x > lastX + 1) {
            // Columns without a sample lie between: a straight line leads over them.
            painter.Line(lastX, (lastTop + lastBottom) / 2, x, (top + bottom) / 2);
        } else if (joins) {
            if (lastBottom + 1 < from) from = lastBottom + 1;
            if (lastTop - 1 > to) to = lastTop - 1;
        }
        lines.Add(x, from, to);
        joins = true;
        lastX = x;
        lastTop = top;
        lastBottom = bottom;
    }
}

}  // namespace graph
