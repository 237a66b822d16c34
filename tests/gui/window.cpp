#include "gui/window.h"

#include <gtest/gtest.h>
#include <stdexcept>

#include "device/device.h"
#include "device/link.h"
#include "events/gpio.h"
#include "events/loop.h"
#include "graphic/canvas.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/stage.h"

namespace {

using events::SOURCE_BATTERY;
using events::SOURCE_FLASH;
using events::SOURCE_TIMER_MAIN;

std::string calls;  // what the windows were asked, in order

/// A window that writes down its calls.
class Witness : public gui::Window {
public:
    using Process = std::function<bool(Witness&, const events::Event&)>;

    Witness(std::string name, Process process) : m_name(std::move(name)), m_process(std::move(process)) {}

    void OnBegin() override { Call("begin"); }
    void OnEnd() override { Call("end"); }
    void OnFocus() override { Call("focus"); }
    void OnTopMost() override { Call("top"); }
    void OnRefresh() override { Call("refresh"); }
    bool ProcessEvent(const events::Event& event) override {
        Call(events::txtSources[event.source] + std::string("SOURCE_").size());
        return m_process(*this, event);
    }

private:
    void Call(const std::string& call) { calls += m_name + "." + call + " "; }

    const std::string m_name;
    const Process m_process;
};

bool TakeKeys(Witness&, const events::Event& event) {
    return event.source == events::SOURCE_KEYBOARD;
}

TEST(Window, OffersEventsFromTheTopDown) {
    calls.clear();
    int result = -1;
    Witness lower("lower", [&](Witness& self, const events::Event& event) {
        if (event.source == SOURCE_FLASH) {
            Witness upper("upper", [](Witness& self, const events::Event& event) {
                if (event.source == SOURCE_BATTERY) self.Quit(7);
                return event.source != SOURCE_TIMER_MAIN;
            });
            result = upper.DoModal();
        }
        if (event.source == SOURCE_BATTERY) self.Quit(8);
        return true;
    });
    Stage::Run([&] {
        Send({{SOURCE_FLASH},
              {events::SOURCE_OTHER},
              {SOURCE_TIMER_MAIN},
              {SOURCE_BATTERY},
              {SOURCE_BATTERY}});
        EXPECT_EQ(lower.DoModal(), 8);
    });
    EXPECT_EQ(result, 7);
    EXPECT_EQ(calls,
              "lower.begin lower.focus lower.FLASH upper.begin upper.focus upper.TIMER_MAIN "
              "lower.TIMER_MAIN upper.BATTERY upper.end lower.top lower.focus lower.BATTERY lower.end ");
}

TEST(Window, EndsAloneWhenSomethingThrows) {
    const auto fail = [](Witness&, const events::Event&) -> bool { throw std::runtime_error("fault"); };
    int results[2] = {-1, -1};
    Stage::Run([&] {
        Witness lower("lower", [&](Witness& self, const events::Event& event) {
            if (event.source == SOURCE_FLASH) results[0] = Witness("upper", fail).DoModal();
            self.Quit(5);
            return true;
        });
        Send({{SOURCE_FLASH}, {SOURCE_BATTERY}});
        results[1] = lower.DoModal();
    });
    EXPECT_EQ(results[0], 0);
    EXPECT_EQ(results[1], 5);
}

TEST(Window, PowerOffEndsAllLoops) {
    calls.clear();
    int results[2] = {-1, -1};
    Stage::Run([&] {
        Witness lower("lower", [&](Witness& self, const events::Event&) {
            self.Quit(5);
            results[0] = Witness("upper", [](Witness& self, const events::Event&) {
                             self.Quit(6);
                             return gui::Window::POWEROFF = true;
                         }).DoModal();
            return true;
        });
        Send({{SOURCE_FLASH}, {SOURCE_FLASH}});
        results[1] = lower.DoModal();
    });
    EXPECT_EQ(results[0], 0);
    EXPECT_EQ(results[1], 0);
    EXPECT_EQ(calls,
              "lower.begin lower.focus lower.FLASH upper.begin upper.focus upper.FLASH upper.end lower.end ");
}

/// The colour in the middle of the screen.
uint32_t Shown() {
    return graphic::Filter(graphic::canvas::getprimary()).GetColor(120, 160);
}

/// A window of one colour.
class Sheet : public gui::Window {
public:
    explicit Sheet(const graphic::Color& color) : m_color(color) {}
    void OnBegin() override {
        CreateCanvas(100, 140, 40, 40, true);
        graphic::Painter painter(GetCanvas());
        painter.SetColor(m_color);
        painter.FillRectangle(0, 0, 40, 40);
    }

private:
    const graphic::Color m_color;
};

TEST(Window, ComposesTheStackAndFreezes) {
    Sheet red({255, 0, 0});
    red.BeginModeless();
    gui::Window::ToScreen();
    EXPECT_EQ(Shown(), 0xFF0000);
    {
        Sheet green({0, 255, 0});
        green.BeginModeless();
        gui::Window::ToScreen();
        EXPECT_EQ(Shown(), 0x00FF00);
        green.SetVisible(false);
        gui::Window::ToScreen();
        EXPECT_EQ(Shown(), 0xFF0000);
    }
    gui::Window::Freeze();
    gui::Window::Freeze();
    red.EndModeless();
    gui::Window::Unfreeze();
    gui::Window::ToScreen();
    EXPECT_EQ(Shown(), 0xFF0000);
    Sheet blue({0, 0, 255});
    blue.BeginModeless();  // like the progress box of a job that runs while the screen is frozen
    gui::Window::ToScreen();
    EXPECT_EQ(Shown(), 0x0000FF);
    blue.EndModeless();
    gui::Window::Unfreeze();
    gui::Window::ToScreen();
    EXPECT_EQ(Shown(), 0x000000);
}

TEST(Window, RefreshesWindowsThatAreStillThere) {
    calls.clear();
    auto list = std::make_unique<Witness>("list", TakeKeys);
    struct Screen : gui::Window {
        explicit Screen(std::unique_ptr<Witness>& list) : m_list(list) {}
        void OnRefresh() override { m_list = nullptr; }
        std::unique_ptr<Witness>& m_list;
    } screen(list);
    screen.BeginModeless();
    list->BeginModeless();
    gui::Window::RefreshAll();
    EXPECT_FALSE(list) << "the screen was refreshed";
    EXPECT_EQ(calls, "list.begin ");
}

/// With the lamp on, F4 calls the stroboscope, unless the board is in use or the window needs every key.
TEST_F(Link, LampTurnsF4IntoTheStroboscope) {
    events::Light();
    ASSERT_TRUE(events::isLight());

    class Typing : public Witness {
    public:
        Typing(Process process, bool ownsKeys) : Witness("typing", process) { m_ownsKeys = ownsKeys; }
    };
    const struct {
        bool held, owns;
        events::Sources source;
    } cases[] = {{false, false, events::SOURCE_CALL_STROBO},
                 {false, true, events::SOURCE_KEYBOARD},
                 {true, false, events::SOURCE_KEYBOARD}};
    for (const auto& [held, owns, source] : cases) {
        if (held) device::CaptureBoard();
        events::Sources got = events::SOURCE_OTHER;
        Typing window(
            [&got](Witness& self, const events::Event& event) {
                if (event.source == SOURCE_TIMER_MAIN) return false;
                got = event.source;
                self.Quit(0);
                return true;
            },
            owns);
        Type({{gui::key::F4, 1}});
        window.DoModal();
        EXPECT_EQ(got, source);
    }
    events::Light();
    device::ReleaseBoard();
}

}  // namespace
