#pragma once

#include "events/events.h"
#include "graphic/geometry.h"
#include "graphic/painter.h"
#include "graphic/picture.h"
#include "gui/earlykeys.h"

namespace gui {

inline constexpr int BORDER = 5;  // around the content of boxes
inline constexpr int FRAME = 2;   // the width of a box's frame

/// A screen, dialog or pop-up. It draws on a canvas of its own, and the picture is composed of the canvases
/// of all open windows, the one opened last on top.
///
/// A modal window runs a loop: it gets all events first and leaves to the modal windows below what it does
/// not handle. A modeless one gets only what its owner hands on.
/// What becomes of keys that are typed while windows come up: earlykeys.h.
class Window {
public:
    Window() = default;
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;
    virtual ~Window();

    /// True when the event is handled. A modal window handles every key, whether or not it has a use for it.
    /// To the main timer it answers false, since the windows below need that, too.
    virtual bool ProcessEvent(const events::Event& event);
    virtual void OnBegin();    // creates the canvas and draws
    virtual void OnEnd();      // called by DoModal, even after a failed OnBegin, and by EndModeless
    virtual void OnFocus();    // labels the function keys; the default leaves them empty
    virtual void OnCovered();  // a modal window opens over it
    virtual void OnTopMost();  // the modal window over it has closed
    virtual void OnRefresh();  // draws anew

    /// Runs the window and returns the result given to Quit; 0 when power-off or an exception ends it. The
    /// window can be run again.
    int DoModal();
    void Quit(int result);

    void BeginModeless();
    void EndModeless();
    bool Event(const events::Event& event) { return ProcessEvent(event); }
    bool IsOpen() const { return m_number != 0; }

    /// Places the window on the screen. Throws when it cannot have a canvas.
    void CreateCanvas(int x, int y, int w, int h, bool visible);
    graphic::Surface* GetCanvas();                                 // to draw on
    const graphic::Region& GetRegion() const { return m_region; }  // on the screen
    graphic::Region GetCanvasRegion() const { return {0, 0, m_region.Width() - 1, m_region.Height() - 1}; }

    void SetVisible(bool visible);  // a hidden window keeps its keys
    void SetBorder(int pixels) { m_border = pixels; }

    // While the picture is frozen, only windows opened since then appear on it. Each Freeze needs its
    // Unfreeze: see Frozen.
    static void Freeze();
    static void Unfreeze();

    /// Lets all open windows, and what frames them, draw anew.
    static void RefreshAll();
    /// Shows at once what was drawn. Only long operations need it; all others return to the loop.
    static void ToScreen();
    /// To be called when something was drawn that belongs to the picture.
    static void Invalidate();

    inline static bool POWEROFF = false;      // ends all loops; nobody clears it
    inline static Window* focused = nullptr;  // the window that labelled the function keys last

protected:
    bool IsModal() const { return m_modal; }
    bool IsCovered() const { return m_covered; }  // whether a modal window lies over it
    bool HasKeysWaiting() const { return m_keys.HasWaiting(); }

    using Use = EarlyKeys::Use;
    virtual Use GetUse(uint16_t code) const;

    /// Lets the window draw anew before it is shown next. On a closed window any thread may call this.
    void RefreshLater();

    int m_border = 0;             // the margin that a screen leaves around its drawing
    bool m_ownsKeys = false;      // every key types or steers: F4 doesn't call the stroboscope
    bool m_showsCovered = false;  // looks different when covered

    using Kind = EarlyKeys::Kind;
    Kind m_kind = Kind::Screen;  // decides which keys the window gets: see EarlyKeys

private:
    template <class Function>
    void Guard(Function function);
    static Window* GetTop();
    void Open(bool modal);
    void Close();
    void Focus();
    events::Event GetEvent();
    static void Dispatch(events::Event event);

    bool IsShown() const;
    static void PrepareAll();
    static void Compose(graphic::Painter& painter);

    graphic::Picture m_canvas;
    graphic::Region m_region;
    bool m_visible = false;
    bool m_covered = false;
    bool m_outdated = false;  // see RefreshLater
    bool m_modal = false;
    unsigned m_number = 0;  // windows are numbered as they open; 0 while closed
    bool m_quit = false;
    int m_result = 0;
    EarlyKeys m_keys;  // used while the window is modal
};

/// Freezes the picture as long as it lives.
class Frozen {
public:
    Frozen() { Window::Freeze(); }
    ~Frozen() { Window::Unfreeze(); }
    Frozen(const Frozen&) = delete;
    Frozen& operator=(const Frozen&) = delete;
};

}  // namespace gui
