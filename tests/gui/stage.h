#pragma once

#include <cstdint>
#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <utility>
#include <vector>

#include "events/poller.h"
#include "gui/desktop.h"
#include "gui/window.h"

/// The screen below the windows of a test. It runs the test as a key of the user would, with events of the
/// test's own, and ends everything when these are used up.
class Stage : public gui::Window {
public:
    using Show = std::function<void()>;

    /// `show` runs windows; `end` comes before they end.
    static void Run(
        const Show& show, const Show& end = [] {}) {
        events::eventsBuf = {{events::SOURCE_USB_PLUG}, {events::SOURCE_SCREENSHOT}};
        const auto before = std::exchange(gui::EarlyKeys::unseen, {});  // the user reads fast
        Stage stage(show, end);
        stage.DoModal();
        EXPECT_TRUE(stage.m_hasShown) << "nothing was tested";
        gui::EarlyKeys::unseen = before;
        events::eventsBuf.clear();
        POWEROFF = false;
    }

    void OnBegin() override {
        const graphic::Region client = gui::desktop::Client();
        CreateCanvas(client.x1, client.y1, client.Width(), client.Height(), true);
        OnRefresh();
    }

    void OnRefresh() override {
        graphic::Painter painter(GetCanvas());
        painter.SetColor(graphic::color::graphBckg);
        painter.FillRegion(GetCanvasRegion());
        painter.SetColor(graphic::color::graphSignal);
        for (int x = 0; x < GetRegion().Width(); x++)
            painter.Line(x, 280, x, 280 - x * 7919 % 97);
    }

    bool ProcessEvent(const events::Event& event) override {
        if (event.source == events::SOURCE_USB_PLUG) {
            m_hasShown = true;
            m_show();
        }
        if (event.source != events::SOURCE_SCREENSHOT) return false;
        m_end();
        POWEROFF = true;
        return true;
    }

private:
    Stage(const Show& show, const Show& end) : m_show(show), m_end(end) {}

    const Show& m_show;
    const Show& m_end;
    bool m_hasShown = false;
};

/// The next window gets these events.
inline void Send(const std::vector<events::Event>& script) {
    events::eventsBuf.insert(events::eventsBuf.end() - 1, script.begin(), script.end());
}

/// The next window gets these keys, each pressed once.
inline void Press(const std::vector<uint16_t>& codes) {
    for (const uint16_t code : codes)
        Send({{.source = events::SOURCE_KEYBOARD, .code = code, .value = 1}});
}
