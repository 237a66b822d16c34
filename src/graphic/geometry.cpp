#include "graphic/geometry.h"

namespace graphic {

Region Region::FromCenterPoint(int x, int y, int size) {
    const int left = x - size / 2;
    const int top = y - size / 2;
    return {left, top, left + size - 1, top + size - 1};
}

bool IsIntersect(const Region& a, const Region& b) {
    return a.x1 <= b.x2 && b.x1 <= a.x2 && a.y1 <= b.y2 && b.y1 <= a.y2;
}

void Splitter::Split(int rows, int columns, int rowGap, int columnGap) {
    m_rows = rows;
    m_columns = columns;
    m_rowGap = rowGap;
    m_columnGap = columnGap;
}

bool Splitter::GetRegion(int row, int column, Region& cell) const {
    if (row < 0 || row >= m_rows || column < 0 || column >= m_columns) return false;

    const int width = m_region.Width() - m_columnGap * (m_columns - 1);
    const int height = m_region.Height() - m_rowGap * (m_rows - 1);
    const int left = m_region.x1 + column * m_columnGap;
    const int top = m_region.y1 + row * m_rowGap;
    cell = {left + width * column / m_columns, top + height * row / m_rows,
            left + width * (column + 1) / m_columns - 1, top + height * (row + 1) / m_rows - 1};
    return true;
}

}  // namespace graphic
