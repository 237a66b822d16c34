#include "gui/blockingbox.h"

#include "base/paths.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/lines.h"
#include "storage/storage.h"
#include "text/strings.h"

namespace gui {

namespace fonts = graphic::fonts;

static graphic::Picture icon;

constexpr int PATIENCE = 10;  // s

void Blockingbox::DestroyIcon() {
    icon.Free();
}

void Blockingbox::OnBegin() {
    if (!icon.GetSurface()) icon.Load(base::paths::getPicture("connected.png"));
    m_patience = PATIENCE;
    const graphic::Region client = desktop::Client();
    CreateCanvas(client.x1, client.y1, client.Width(), client.Height(), true);
    OnRefresh();
}

void Blockingbox::OnFocus() {
    desktop::setfunc("", "", text::Common.PowerOff);
}

bool Blockingbox::ProcessEvent(const events::Event& event) {
    if (event.source == events::SOURCE_TIMER_MAIN) {
        if (storage::GetState() != storage::STATE_MOUNTING) {
            m_patience = PATIENCE;
        } else if (m_patience-- == 0) {
            Quit(storage::IsChecking());  // a check can take minutes: who needs the disk waits for it
        }
    }
    const bool isFlash = event.source == events::SOURCE_FLASH;
    if (!isFlash && event.source != events::SOURCE_KEYBOARD) return false;
    if (isFlash) desktop::refreshFlash();
    if (storage::GetState() == storage::STATE_READY) Quit(1);
    if (IsPress(event)) {
        if (event.code == key::F3) {
            events::signalPowerOffReq();
        } else {
            keydown(event.code);
        }
    }
    return true;  // the main menu would open another box for the same event
}

void Blockingbox::OnRefresh() {
    constexpr int FONT = 2;
    constexpr int GAP = 16;
    const int width = GetRegion().Width();
    const auto lines = SplitLines(text::Common.ConnectedToPc, width - 2 * BORDER, fonts::get(FONT));
    const int height = icon.GetHeight() + GAP + GetLinesHeight(lines.size(), fonts::get(FONT));

    graphic::Painter painter(GetCanvas());
    painter.SetColor(graphic::color::graphBckg);
    painter.FillRegion(GetCanvasRegion());
    const int top = (GetRegion().Height() - height) / 2;
    painter.DrawPicture((width - icon.GetWidth()) / 2, top, icon);
    DrawLines(painter, lines, fonts::get(FONT), graphic::color::graphFrg,
              {0, top + icon.GetHeight() + GAP, width, 0}, Align::Centre);
}

}  // namespace gui
