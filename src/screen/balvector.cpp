#include "screen/balvector.h"

#include "graphic/fonts.h"
#include "screen/balresult.h"
#include "text/strings.h"
#include "wrapper/report/balvector.h"
#include "wrapper/texts/words.h"

namespace screen {

namespace color = graphic::color;

void BalVector::draw(std::vector<graphic::Picture>& pages) {
    kovra::BalancingVector vector;
    m_project.GetBalancingVector(vector);
    const int points = static_cast<int>(vector.planes.size());
    const int width = GetRegion().Width() - 2 * m_border;
    const int height = GetRegion().Height() - 2 * m_border;
    const int top = graphic::fonts::getheight(1);

    pages.resize(points);
    for (int point = 0; point < points; ++point) {
        pages[point].Create(width, height);
        graphic::Painter painter(pages[point].GetSurface());
        painter.SetColor(color::graphBckg);
        painter.FillRectangle(0, 0, width, height);

        text::formaterex title(64);
        title.AddStr(text::Balancer.Vector);
        if (points > 1) {
            title.AddStr(" - ");
            wrapper::balPoint2str(point, title);
        }
        painter.SetColor(color::graphFrg);
        painter.SetFont(graphic::fonts::get(0));
        painter.TextCB(width / 2, top - 1, title.Finish());
        wrapper::balvector(painter, {0, top, width, height - top}, color::graphFrg, color::borderSel, vector,
                           point, m_project);
        if (point + 1 == points) continue;
        const std::string next = text::Written(wrapper::balPoint2str, point + 1);
        DrawNextPage(painter, {0, 0, width - 1, height - 1}, next.c_str());
    }
}

}  // namespace screen
