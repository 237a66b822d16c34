#include "screen/snake/picturebox.h"

#include "gui/desktop.h"
#include "gui/keys.h"
#include "text/strings.h"

namespace gui {

void PictureBox::OnBegin() {
    m_picture.Load(m_path);
    const graphic::Region client = desktop::Client();
    CreateCanvas(client.x1, client.y1, client.Width(), client.Height(), true);
    OnRefresh();
}

void PictureBox::OnFocus() {
    desktop::setfunc(m_anyKey ? "" : text::Func.Back, "", "");
}

bool PictureBox::ProcessEvent(const events::Event& event) {
    if (IsPress(event)) {
        if (m_anyKey || event.code == key::F1) {
            Quit(event.code);
        } else {
            keydown(event.code);
        }
    }
    return event.source == events::SOURCE_KEYBOARD;
}

void PictureBox::OnRefresh() {
    graphic::Painter painter(GetCanvas());
    painter.SetColor(graphic::color::graphBckg);
    painter.FillRegion(GetCanvasRegion());
    painter.DrawPicture(0, 0, m_picture);
}

}  // namespace gui
