#include "gui/desktop.h"

#include <algorithm>
#include <array>
#include <vector>

#include "base/lg.h"
#include "base/paths.h"
#include "graphic/canvas.h"
#include "graphic/fonts.h"
#include "gui/animation.h"
#include "gui/box.h"
#include "gui/lines.h"
#include "gui/window.h"
#include "instrument/global.h"
#include "instrument/readings.h"
#include "kovra/core/time.h"
#include "storage/storage.h"
#include "text/strings.h"

namespace gui::desktop {

using graphic::Color;
using graphic::Painter;
using graphic::Picture;
namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

constexpr int WIDTH = 234;
constexpr int HEIGHT = 320;
constexpr int STATUS = 14;  // rows of each status line
constexpr int KEYS = 16;    // rows of the function keys' labels
constexpr int MARGIN = 3;   // beside the signs in the status line
constexpr int SIGN = 7;     // the sign for the flash disk, as high as the digits
constexpr int ACCENT = 1;   // rows that the second status line takes from the first, for its accents

struct Status {
    std::string time;
    int storage = 0;
    bool isKept = false;        // a PC waits for the flash disk until the module is left
    std::optional<int> charge;  // in percent, -1 when the battery is empty

    bool operator==(const Status&) const = default;
} status;

/// The texts of all screens that use the second status line, the topmost screen last.
std::vector<std::string> status2;

struct Labels {
    std::array<std::string, 3> texts;
    const Picture* symbol = nullptr;

    bool operator==(const Labels&) const = default;
} labels;

// Drawn when they change, so that composing the screen only copies them.
Picture statusLine;
Picture status2Line;
Picture keyBar;

std::vector<Picture> batteries;  // from empty to full

const Color* StorageColor(int state) {
    switch (state) {
        case storage::STATE_READY:
            return &color::ok;
        case storage::STATE_PC:
        case storage::STATE_PC_PENDING:
            return &color::wrn;
        case storage::STATE_ERR1:
        case storage::STATE_ERR2:
            return &color::err;
        default:
            return nullptr;
    }
}

void DrawStatus() {
    if (!statusLine.GetSurface()) return;
    Painter painter(statusLine.GetSurface());
    painter.SetColor(color::screenBorder);
    painter.FillRectangle(0, 0, WIDTH, STATUS);
    painter.SetFont(fonts::get(0));
    if (const Color* state = StorageColor(status.storage)) {
        painter.SetColor(*state);
        painter.FillRectangle(MARGIN, (STATUS + 1 - SIGN) / 2, SIGN, SIGN);
        if (status.isKept) {
            const int left = 2 * MARGIN + SIGN;
            const int room = (WIDTH - fonts::getwidth(0, status.time.c_str())) / 2 - MARGIN - left;
            painter.TextLC(left, STATUS / 2, CutText("PC: " + text::Func.Back, room, fonts::get(0)).c_str());
        }
    }
    painter.SetColor(color::white);
    painter.TextCC(WIDTH / 2, STATUS / 2, status.time.c_str());
    if (!status.charge) {
        painter.TextRC(WIDTH - MARGIN, STATUS / 2, "-");
    } else {
        const int charge = std::max(*status.charge, 0);
        if (batteries.empty()) {
            if (charge < 1) painter.SetColor(color::err);
            painter.TextRC(WIDTH - MARGIN, STATUS / 2, (std::to_string(charge) + " %").c_str());
        } else {
            const Picture& picture = batteries[batteries.size() * std::min(charge, 100) / 101];
            painter.DrawPicture(WIDTH - MARGIN - picture.GetWidth(), (STATUS - picture.GetHeight()) / 2,
                                picture);
        }
    }
    Window::Invalidate();
}

void ShowStatus(const Status& newStatus) {
    if (newStatus == status) return;
    status = newStatus;
    DrawStatus();
}

void DrawStatus2() {
    if (!status2Line.GetSurface()) return;
    Painter painter(status2Line.GetSurface());
    painter.SetColor(color::screenBorder);
    painter.FillRectangle(0, 0, WIDTH, ACCENT);
    painter.SetColor(color::graphBckg);
    painter.FillRectangle(0, ACCENT, WIDTH, STATUS);
    Window::Invalidate();
    if (status2.empty() || status2.back().empty()) return;

    const char* text = status2.back().c_str();
    painter.SetColor(color::borderNoSel);
    painter.FillRectangle(0, ACCENT + STATUS - 1, WIDTH, 1);  // a list below it may have the same ground
    painter.SetColor(color::graphFrg);
    painter.SetFont(fonts::get(1));
    const int room = WIDTH - fonts::getwidth(1, text);  // a long text gets less margin, or none
    painter.TextLC(std::clamp(room, 0, MARGIN), ACCENT + STATUS / 2, text);
}

void DrawLabels() {
    // A box can open before the desktop: its keys have labels all the same.
    if (!keyBar.GetSurface() && !keyBar.Create(WIDTH, KEYS)) return;
    Painter painter(keyBar.GetSurface());
    painter.SetColor(color::screenBorder);
    painter.FillRectangle(0, 0, WIDTH, KEYS);
    painter.SetColor(color::white);

    const int width = WIDTH / labels.texts.size();
    for (int i = 0; i < int(labels.texts.size()); i++) {
        const int left = i * width;
        if (i) painter.Line(left, 3, left, KEYS - 4);
        const int room = width - 10;  // keeps the text clear of the lines
        const int slot = fonts::getwidth(1, labels.texts[i].c_str()) <= room ? 1 : 0;
        painter.SetFont(fonts::get(slot));
        painter.TextCC(left + width / 2, KEYS / 2, CutText(labels.texts[i], room, fonts::get(slot)).c_str());
    }
    if (labels.symbol) painter.DrawPicture(WIDTH - labels.symbol->GetWidth(), 0, *labels.symbol);
    Window::Invalidate();
}

}  // namespace

bool init() {
    if (!statusLine.Create(WIDTH, STATUS) || !status2Line.Create(WIDTH, ACCENT + STATUS)) return false;
    batteries = LoadPictures(base::paths::battery);
    refresh();
    refreshFlash();
    refreshBattery();
    redrawAll();
    return true;
}

void close() {
    statusLine.Free();
    status2Line.Free();
    keyBar.Free();
    batteries.clear();
}

void refresh() {
    kovra::_FILETIME now;
    kovra::GetActualFiletime(now);
    char buffer[32];
    text::formater time(buffer, sizeof(buffer));
    text::DateTimeFormater(instrument::GetGlobal().dateFormat, text::DateTimeWhats::DateHourMinute)
        .ft2str(now, time);

    Status shown = status;
    shown.time = time.Finish();
    ShowStatus(shown);
}

void refreshFlash() {
    Status shown = status;
    shown.storage = storage::GetState();
    shown.isKept = shown.storage == storage::STATE_PC_PENDING && storage::IsLocked();
    ShowStatus(shown);
}

void refreshBattery() {
    const std::optional<instrument::Battery> battery = instrument::GetBattery();
    Status shown = status;
    shown.charge = battery ? battery->percent : std::nullopt;
    ShowStatus(shown);
}

bool isbatteryempty() {  // an unknown charge must not switch the instrument off
    return status.charge.value_or(0) < 0;
}

void redrawAll() {
    DrawStatus();
    DrawStatus2();
    DrawLabels();
}

void setfunc(const std::string& f1, const std::string& f2, const std::string& f3, const Picture* symbol) {
    const Labels shown = {{f1, f2, f3}, symbol};
    if (shown == labels) return;
    labels = shown;
    DrawLabels();
}

void UseStatus2(bool use) {
    if (use) {
        status2.emplace_back();
    } else if (!status2.empty()) {
        status2.pop_back();
    }
    DrawStatus2();
}

void setstatus2(const std::string& text) {
    if (status2.empty() || text == status2.back()) return;
    status2.back() = text;
    DrawStatus2();
}

int statustop() {
    return STATUS;
}

graphic::Region Client() {
    const int left = clientleft();
    return {left, clienttop(), left + WIDTH - 1, clientbottom() - 1};
}

int clientleft() {
    return (graphic::Area(graphic::canvas::getprimary()).w - WIDTH) / 2;
}
int clienttop() {
    return status2.empty() ? STATUS : 2 * STATUS;
}
int clientwidth() {
    return WIDTH;
}
int clientheight() {
    return clientbottom() - clienttop();
}
int clientbottom() {
    return HEIGHT - KEYS;
}

void draw(Painter& painter) {
    const int left = clientleft();
    painter.SetColor(color::screenBorder);
    painter.FillRectangle(0, 0, left, HEIGHT);
    painter.FillRectangle(left + WIDTH, 0, left + 1, HEIGHT);

    painter.DrawPicture(left, 0, statusLine);
    if (!status2.empty()) painter.DrawPicture(left, statustop() - ACCENT, status2Line);
    painter.DrawPicture(left, clientbottom(), keyBar);
}

void poweroffscreen() {
    if (const auto battery = instrument::GetBattery())
        base::lg::text(base::lg::trace, "battery at power off: %.2f V", battery->volts);

    const std::string& text = isbatteryempty() ? text::Common.BatteryEmpty2 : text::Common.SwitchOff;
    constexpr int FONT = 2;
    constexpr int BOX_WIDTH = 194;
    constexpr int AIR = 22;  // above and below the text
    const auto lines = SplitLines(text, BOX_WIDTH - 2 * (FRAME + BORDER), fonts::get(FONT));
    const int height = GetLinesHeight(lines.size(), fonts::get(FONT));
    const int left = clientleft() + (WIDTH - BOX_WIDTH) / 2;
    const int top = (HEIGHT - height) / 2;

    Painter painter(graphic::canvas::getprimary());
    DrawBox(painter, {left, top - AIR, left + BOX_WIDTH - 1, top + height + AIR - 1}, color::borderSel,
            color::messageboxBckg);
    DrawLines(painter, lines, fonts::get(FONT), color::messageboxText, {left, top, BOX_WIDTH, 0},
              Align::Centre);
    graphic::canvas::flipprimary();
}

}  // namespace gui::desktop
