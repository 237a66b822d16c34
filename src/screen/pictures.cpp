#include "screen/pictures.h"

#include "gui/desktop.h"
#include "gui/keys.h"
#include "text/strings.h"

namespace screen {

namespace key = gui::key;

void Pictures::OnBegin() {
    CreateClientCanvas();
    draw(m_pages);
    OnRefresh();
}

void Pictures::OnFocus() {
    gui::desktop::setfunc(text::Func.Back, text::Func.Menu, "");
}

void Pictures::OnRefresh() {
    FillBackground();
    graphic::Painter(GetCanvas()).DrawPicture(0, 0, m_pages.at(m_page));
}

void Pictures::Show(size_t page) {
    if (page >= m_pages.size()) return;
    m_page = page;
    OnRefresh();
}

bool Pictures::ProcessEvent(const events::Event& event) {
    if (!gui::IsPress(event)) return event.source == events::SOURCE_KEYBOARD;
    switch (event.code) {
        case key::Tab:
            Show((m_page + 1) % m_pages.size());
            break;
        case key::Right:
            Show(m_page + 1);
            break;
        case key::Left:
            Show(m_page - 1);
            break;
        case key::F1:
            Quit(0);
            break;
        case key::F2:
            Menu();
            draw(m_pages);
            OnRefresh();
            break;
        default:
            Screen::ProcessEvent(event);
    }
    return true;
}

void Picture::OnBegin() {
    const graphic::Region client = gui::desktop::Client();
    CreateCanvas(client.x1, client.y1, m_picture.GetWidth(), m_picture.GetHeight(), true);
    OnRefresh();
}

void Picture::OnFocus() {
    gui::desktop::setfunc(text::Func.Back, "", "");
}

void Picture::OnRefresh() {
    FillBackground();
    graphic::Painter(GetCanvas()).DrawPicture(0, 0, m_picture);
}

bool Picture::ProcessEvent(const events::Event& event) {
    if (!gui::IsPress(event) || event.code != key::F1) return Screen::ProcessEvent(event);
    Quit(0);
    return true;
}

}  // namespace screen
