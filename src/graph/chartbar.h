#pragma once

#include "graphic/painter.h"

namespace graph {

/// A bar of segments that fills from the bottom, each segment in a colour of its own.
class ChartBarVertical {
public:
    /// The table has a colour for each segment, the lowest first, and stays its owner's.
    void SetParams(int segmentHeight, int segmentCount, const graphic::Color* table);
    int GetElemsTotalHeight() const { return m_segmentCount * m_segmentHeight; }

    void SetPercentByte(uint8_t percent) { m_percent = percent; }  // 255 fills the bar
    /// The colour of the highest filled segment, or of the lowest one when none is filled.
    graphic::Color GetColor() const;

    /// The border takes so many pixels of the region at each side. The segments stand inside.
    void SetRegion(int x1, int y1, int x2, int y2, int border);
    void Draw(graphic::Painter& painter);

private:
    int GetFilledCount() const { return (m_percent * m_segmentCount + 127) / 255; }

    int m_segmentHeight = 0;
    int m_segmentCount = 0;
    const graphic::Color* m_table = nullptr;
    uint8_t m_percent = 0;
    graphic::Region m_region;
    int m_border = 0;
};

}  // namespace graph
