#pragma once

namespace graphic {

/// A block of pixels by its corners, which belong to it.
struct Region {
    int x1 = 0;
    int y1 = 0;
    int x2 = -1;
    int y2 = -1;

    /// The square of `size` pixels around a point.
    static Region FromCenterPoint(int x, int y, int size);

    void Set(int left, int top, int right, int bottom) { *this = {left, top, right, bottom}; }
    void SetY(int top, int bottom) {
        y1 = top;
        y2 = bottom;
    }
    int Width() const { return x2 - x1 + 1; }
    int Height() const { return y2 - y1 + 1; }

    bool operator==(const Region&) const = default;
};

/// A block of pixels by its origin and size.
struct Rectangle {
    int x = 0;
    int y = 0;
    int w = 0;
    int h = 0;

    bool operator==(const Rectangle&) const = default;
};

bool IsIntersect(const Region& a, const Region& b);

/// A grid of cells over a region. The cells differ by one pixel at most, so that they leave no holes.
class Splitter {
public:
    explicit Splitter(const Region& region) : m_region(region) {}

    void Split(int rows, int columns, int rowGap, int columnGap);
    /// False, and `cell` untouched, for a cell outside the grid.
    bool GetRegion(int row, int column, Region& cell) const;

private:
    Region m_region;
    int m_rows = 0;
    int m_columns = 0;
    int m_rowGap = 0;
    int m_columnGap = 0;
};

}  // namespace graphic
