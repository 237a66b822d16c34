#include "graph/chartbar.h"

#include <algorithm>

namespace graph {

void ChartBarVertical::SetParams(int segmentHeight, int segmentCount, const graphic::Color* table) {
    m_segmentHeight = segmentHeight;
    m_segmentCount = segmentCount;
    m_table = table;
}

graphic::Color ChartBarVertical::GetColor() const {
    return m_segmentCount > 0 ? m_table[std::max(GetFilledCount() - 1, 0)] : graphic::color::graphFrg;
}

void ChartBarVertical::SetRegion(int x1, int y1, int x2, int y2, int border) {
    m_region = {x1, y1, x2, y2};
    m_border = border;
}

void ChartBarVertical::Draw(graphic::Painter& painter) {
    if (m_border > 0) {
        painter.SetColor(graphic::color::graphFrg);
        painter.FrameRegion(m_region, m_border);
    }
    // A gap tells the segments apart, where they are high enough to lose a row.
    const int gap = m_segmentHeight > 3 ? 1 : 0;
    int bottom = m_region.y2 - m_border;
    for (int i = 0; i < GetFilledCount(); ++i, bottom -= m_segmentHeight) {
        painter.SetColor(m_table[i]);
        painter.FillRegion(m_region.x1 + m_border, bottom - m_segmentHeight + 1 + gap, m_region.x2 - m_border,
                           bottom);
    }
}

}  // namespace graph
