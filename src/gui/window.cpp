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

bool isCalled = true;    // the user has caused what happens now
bool isAnswer = false;   // the last event was a key press
bool hasWaited = false;  // the last event was a key typed behind a window that had come up by itself
bool hasRead = false;    // since then a message, a question or the box of a job has closed

struct {
    int calls = 0;
    unsigned number = 0;  // windows with higher numbers appear on it
    graphic::Picture picture;
} frozen;

bool IsStillOpen(const Window* window) {
    return std::find(windows.begin(), windows.end(), window) != windows.end();
}

bool IsByUser(events::Sources source) {
    return source == events::SOURCE_KEYBOARD || source == events::SOURCE_USB_PLUG ||
           source == events::SOURCE_SCREENSHOT || source == events::SOURCE_POWEROFF_REQ ||
           source == events::SOURCE_CALL_STROBO;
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
    m_seenAt = Clock::now() + m_unseen;
    while (!m_quit && !POWEROFF) {
        Guard([this] {
            if (changed) ToScreen();
            Dispatch(GetEvent());
        });
    }
    const int result = m_result;
    if (isAnswer && !hasWaited) answered = Clock::now();
    hasRead = m_tells != Tells::Nothing;
    Guard([this] { OnEnd(); });
    Close();

    if (POWEROFF) return 0;  // the others close too, and need not draw any more

    const auto below = std::find_if(windows.rbegin(), windows.rend(), [](Window* w) { return w->m_modal; });
    if (below == windows.rend()) return result;
    Window* top = *below;
    top->m_seenAt = Clock::now() + top->m_unseen;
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

/// The next event for the open windows. A key that is not for this one waits for the dialog, or is dropped.
events::Event Window::GetEvent() {
    events::Event event;
    hasWaited = m_isDialog && HasKeysWaiting();
    if (hasWaited) {
        event = m_typed.front();
        m_typed.pop_front();
        return event;
    }
    if (HasKeysWaiting()) {  // they end at a screen, and who types on can't have seen it
        m_typed.clear();
        m_unseen = unseen;
        m_seenAt = Clock::now() + m_unseen;
        m_hasKey = false;
    }
    events::get(event, -1);  // what fails there is an event, too
    if (event.source != events::SOURCE_KEYBOARD) return event;
    const Use use = GetUse(event.code);
    if (IsPress(event)) {
        const bool isSeen = Clock::now() >= m_seenAt;
        if (isSeen) m_unseen = {};
        m_hasKey = isSeen && (use != Use::None || !m_isUncalled);
        // Nobody can tell which window that was to close, nor where the user believes to be then.
        m_isLost |= use == Use::Closes && !m_hasKey;
    }
    if (m_hasKey) return event;
    // Who is typing a number finishes it where he began. F1 and F3 are no digits.
    const bool isToClose = use == Use::Closes && (event.code == key::F1 || event.code == key::F3);
    if (m_isTyping && !isToClose) m_seenAt = Clock::now() + m_unseen;
    if (!m_dialog) return {};
    // Nobody sees how far a held key gets: it counts as held, no more.
    if (!m_isLost && IsPressOrRepeat(event) && event.repeat < 2) m_dialog->m_typed.push_back(event);
    return {};
}

Window::Use Window::GetUse(uint16_t code) const {
    return code == key::F1 || code == key::F3 || code == key::Enter ? Use::Closes : Use::Some;
}

void Window::Dispatch(events::Event event) {
    isAnswer = IsPress(event);
    hasRead = false;
    if (event.source == events::SOURCE_OTHER) return;
    struct Cause {
        explicit Cause(events::Sources source) : before(std::exchange(isCalled, IsByUser(source))) {}
        ~Cause() { isCalled = before; }
        const bool before;
    } const cause(event.source);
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

/// Finds out which keys are for a window that opens.
void Window::TakeKeys() {
    Window* const below = GetTop();
    m_isUncalled = !isCalled;
    m_dialog = nullptr;
    m_isLost = false;
    bool isExpected;
    if (m_isUncalled) {
        if (below && !below->m_hasKey) {  // he hasn't seen that one either
            m_dialog = below->m_dialog;
            m_isLost = below->m_isLost;
        } else if (below && below->m_isDialog) {
            m_dialog = below;
        }
        // Who answers knows what comes next, and who types where no dialog is means the entry.
        isExpected = (isAnswer && !hasWaited) || (m_ownsKeys && !m_dialog);
    } else {
        if (below) m_typed.swap(below->m_typed);
        isExpected = !hasWaited || m_takesAhead;
    }
    // But nobody knows what one message says after the other.
    if (hasRead && m_tells == Tells::News) isExpected = false;
    if (!m_isUncalled && !isExpected) m_typed.clear();  // nobody answers a question before he sees it
    m_hasKey = isCalled && isExpected;
    m_isTyping = m_isUncalled ? m_dialog != nullptr : hasWaited || (below && below->m_isDialog);
    m_unseen = isExpected ? std::chrono::milliseconds() : unseen;
    m_seenAt = Clock::time_point::max();
    if (below && Clock::now() >= below->m_seenAt) below->m_unseen = {};
}

void Window::Open(bool modal) {
    if (modal) TakeKeys();
    m_modal = modal;
    m_number = ++lastNumber;
    windows.push_back(this);
}

void Window::Close() {
    std::erase(windows, this);
    if (focused == this) focused = nullptr;
    m_number = 0;
    m_covered = false;
    if (Window* const below = GetTop(); below && m_modal)
        below->m_typed.insert(below->m_typed.end(), m_typed.begin(), m_typed.end());
    m_typed.clear();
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
    const std::vector<Window*> all = windows;  // a screen may replace its lists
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
