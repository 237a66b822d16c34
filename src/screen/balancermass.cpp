#include "screen/balancermass.h"

#include "gui/desktop.h"
#include "gui/keys.h"
#include "screen/balresult.h"
#include "text/strings.h"
#include "wrapper/texts/words.h"

namespace screen {

namespace key = gui::key;

void BalancerMass::OnBegin() {
    CreateClientCanvas();
    createRegions(0, 0);
    OnRefresh();
}

void BalancerMass::OnFocus() {
    gui::desktop::setfunc(text::Func.Back, "", "");
}

void BalancerMass::OnRefresh() {
    FillBackground();
    kovra::ProjectBalancer::Result total;
    m_project.GetTotalMass(m_plane, total);

    gui::TextTableWithCaption table;
    table.SetCaption(text::Balancer.TotalMass);
    createResultTable(table, total, m_plane, m_project);
    graphic::Painter painter(GetCanvas());
    table.DrawEx(painter, m_client);
    table.DrawCaption(painter);
    table.DrawFrame(painter, graphic::color::borderNoSel);
    DrawResult(painter, GetResultRegion(m_client), total, m_plane, m_project);
    if (m_plane + 1 == m_project.GetHead().GetPlanesCnt()) return;
    DrawNextPage(painter, m_client, text::Written(wrapper::balPlane2str, m_plane + 1).c_str());
}

void BalancerMass::Show(int plane) {
    if (plane < 0 || plane >= m_project.GetHead().GetPlanesCnt()) return;
    m_plane = plane;
    OnRefresh();
}

bool BalancerMass::ProcessEvent(const events::Event& event) {
    if (!gui::IsPress(event)) return event.source == events::SOURCE_KEYBOARD;
    switch (event.code) {
        case key::F1:
            Quit(0);
            break;
        case key::Left:
            Show(m_plane - 1);
            break;
        case key::Right:
            Show(m_plane + 1);
            break;
        default:
            Screen::ProcessEvent(event);
    }
    return true;
}

}  // namespace screen
