#include "gui/window.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/exception.h"
#include "base/lg.h"
#include "device/device.h"
#include "graphic/canvas.h"
#include "gui/desktop.h"
#include "gui/keys.h"

namespace gui {

namespace {

std::vector<Window*> windows;  // the open ones, the top one last
unsigned lastNumber = 0;
bool changed = false;  // the picture on the screen is out of date

struct {
    int calls = 0;
    unsigned number = 0;  // windows with higher numbers are drawn over the picture
    graphic::Picture picture;
} frozen;

bool IsStillOpen(const Window* window) {
    return std::find(windows.begin(), windows.end(), window) != windows.end();
}

bool Contains(const graphic::Region& outer, const graphic::Region& inner) {
    return outer.x1 <= inner.x1 && outer.y1 <= inner.y1 && outer.x2 >= inner.x2 && outer.y2 >= inner.y2;
}

}  // namespace

Window::~Window() {
    if (IsOpen()) Close();
}

bool Window::ProcessEvent(const events::Event&) {
    return false;
}
void Window::OnBegin() {}
void Window::OnEnd() {}
void Window::OnFocus() {
    desktop::setfunc("", "", "");
}
void Window::OnCovered() {}
void Window::OnTopMost() {}
void Window::OnRefresh() {}

// --- The loop ---

/// Whatever is thrown ends the window, not the program.
template <class Function>
void Window::Guard(Function function) {
    try {
        function();
    } catch (...) {
        base::lg::text(base::lg::error, "a window ends: %s", base::CaughtText().c_str());
        Quit(0);
    }
}

int Window::DoModal() {
    m_quit = false;
    Open(true);
    Guard([this] {
        OnBegin();
        Focus();
    });
    m_keys.Show();
    while (!m_quit && !POWEROFF) {
        Guard([this] {
            if (changed) ToScreen();
            Dispatch(GetEvent());
        });
    }
    const int result = m_result;
    m_keys.Finish();
    Guard([this] { OnEnd(); });
    Close();

    if (POWEROFF) return 0;  // all windows close, and need not draw any more

    const auto below = std::find_if(windows.rbegin(), windows.rend(), [](Window* w) { return w->m_modal; });
    if (below == windows.rend()) return result;
    Window* top = *below;
    top->m_keys.Show();
    top->Guard([top] {
        top->OnTopMost();
        top->Focus();
    });
    return result;
}

void Window::Quit(int result) {
    m_quit = true;
    m_result = result;
}

/// The next event for the open windows.
events::Event Window::GetEvent() {
    events::Event event;
    if (m_keys.GetWaiting(event)) return event;
    events::get(event, -1);  // what fails there is an event, too
    const bool isKey = event.source == events::SOURCE_KEYBOARD;
    return isKey && !m_keys.Takes(event, GetUse(event.code)) ? events::Event() : event;
}

Window::Use Window::GetUse(uint16_t code) const {
    return code == key::F1 || code == key::F3 || code == key::Enter ? Use::Closes : Use::Some;
}

void Window::Dispatch(events::Event event) {
    const EarlyKeys::Cause cause(event);
    if (event.source == events::SOURCE_OTHER) return;
    if (IsPress(event) && event.code == key::F4 && events::isLight() && !device::isCaptured() &&
        !(focused && focused->m_ownsKeys)) {
        event.source = events::SOURCE_CALL_STROBO;
    }
    const std::vector<Window*> all = windows;
    for (auto window = all.rbegin(); window != all.rend(); ++window) {
        if (IsStillOpen(*window) && (*window)->m_modal && (*window)->ProcessEvent(event)) return;
    }
}

// --- Opening and closing ---

/// The modal window that gets the next event; null for none.
Window* Window::GetTop() {
    const auto isOpen = [](const Window* window) { return window->m_modal && !window->m_quit; };
    const auto top = std::find_if(windows.rbegin(), windows.rend(), isOpen);
    return top == windows.rend() ? nullptr : *top;
}

void Window::Open(bool modal) {
    if (modal) {
        Window* const below = GetTop();
        if (below) below->OnCovered();
        m_keys.Open(m_kind, m_ownsKeys, below ? &below->m_keys : nullptr);
    }
    m_modal = modal;
    m_number = ++lastNumber;
    windows.push_back(this);
}

void Window::Close() {
    std::erase(windows, this);
    if (focused == this) focused = nullptr;
    m_number = 0;
    m_covered = false;
    if (m_modal) {
        Window* const below = GetTop();
        m_keys.Close(below ? &below->m_keys : nullptr);
    }
    m_canvas.Free();
    Invalidate();
}

void Window::Focus() {
    focused = this;
    OnFocus();
}

void Window::BeginModeless() {
    Open(false);
    OnBegin();
}

void Window::EndModeless() {
    if (!IsOpen()) return;
    OnEnd();
    Close();
}

void Window::CreateCanvas(int x, int y, int w, int h, bool visible) {
    if (!m_canvas.Create(w, h)) throw base::ExceptionUnexpected();
    m_region = {x, y, x + w - 1, y + h - 1};
    SetVisible(visible);
}

graphic::Surface* Window::GetCanvas() {
    Invalidate();
    return m_canvas.GetSurface();
}

void Window::SetVisible(bool visible) {
    m_visible = visible;
    Invalidate();
}

// --- The picture ---

void Window::Invalidate() {
    changed = true;
}

void Window::RefreshLater() {
    m_outdated = true;
    if (IsOpen()) Invalidate();
}

void Window::RefreshAll() {
    desktop::redrawAll();
    // A copy: a screen may replace its lists, which are windows, too.
    const std::vector<Window*> all = windows;
    for (Window* window : all) {
        if (IsStillOpen(window)) window->OnRefresh();
    }
    if (focused) focused->OnFocus();
    Invalidate();
}

void Window::ToScreen() {
    PrepareAll();
    graphic::Painter painter(graphic::canvas::getprimary());
    Compose(painter);
    graphic::canvas::flipprimary();
    changed = false;
}

/// Before the picture is composed, outdated windows draw anew.
void Window::PrepareAll() {
    const unsigned number = lastNumber;
    const std::vector<Window*> all = windows;
    bool covered = false;
    for (auto item = all.rbegin(); item != all.rend(); ++item) {
        if (!IsStillOpen(*item)) continue;
        Window& window = **item;
        if (std::exchange(window.m_covered, covered) != covered) window.m_outdated |= window.m_showsCovered;
        if (window.IsShown() && std::exchange(window.m_outdated, false)) window.OnRefresh();
        covered |= window.m_modal && window.m_visible;
    }
    if (number != lastNumber) PrepareAll();  // a screen has replaced its lists
}

bool Window::IsShown() const {
    return m_visible && m_canvas.GetSurface() && m_number > frozen.number;
}

void Window::Compose(graphic::Painter& painter) {
    const auto isHidden = [](const graphic::Region& region, auto from) {
        return std::any_of(from, windows.end(), [&region](const Window* window) {
            return window->IsShown() && Contains(window->m_region, region);
        });
    };
    if (frozen.calls) {
        painter.DrawPicture(0, 0, frozen.picture);
    } else if (!isHidden(desktop::Client(), windows.begin())) {
        painter.SetColor(graphic::color::graphBckg);
        painter.FillRegion(desktop::Client());
    }
    for (auto item = windows.begin(); item != windows.end(); ++item) {
        const Window& window = **item;
        if (!window.IsShown() || isHidden(window.m_region, item + 1)) continue;
        painter.DrawPicture(window.m_region.x1, window.m_region.y1, window.m_canvas);
    }
    desktop::draw(painter);  // over windows that were opened when the client area was larger
}

void Window::Freeze() {
    if (frozen.calls++) return;
    PrepareAll();
    const graphic::Rectangle screen = graphic::Area(graphic::canvas::getprimary());
    graphic::Picture picture;
    if (picture.Create(screen.w, screen.h)) {
        graphic::Painter painter(picture.GetSurface());
        Compose(painter);
    }
    frozen.picture = std::move(picture);
    frozen.number = lastNumber;
}

void Window::Unfreeze() {
    if (--frozen.calls) return;
    frozen.number = 0;
    frozen.picture.Free();
    Invalidate();
}

}  // namespace gui
