#pragma once

#include <functional>
#include <gtest/gtest.h>
#include <sys/ioctl.h>
#include <thread>
#include <vector>

#include "base/processthread.h"
#include "events/loop.h"
#include "gui/keys.h"
#include "gui/threadbox.h"
#include "gui/window.h"

class Job : public base::ProcessThread {
public:
    explicit Job(std::function<void()> work) : m_work(std::move(work)) {}
    ~Job() override { WaitForFinish(); }
    bool Start(bool realtime) override { return m_work && ProcessThread::Start(realtime); }

private:
    void ThreadFunc() override { m_work(); }

    const std::function<void()> m_work;  // none: the thread cannot start
};

/// A screen on which something comes up by itself while the user types.
class Interrupted : public Loop {
protected:
    static constexpr std::chrono::milliseconds unseen{1000};

    Interrupted() { gui::EarlyKeys::unseen = unseen; }
    ~Interrupted() override {
        gui::EarlyKeys::unseen = m_unseen;
        gui::Window::POWEROFF = false;
    }

    /// Opens `dialog` at a key, and has something come up over it.
    void Run(const std::function<void()>& comeUp, const std::function<void()>& dialog) {
        struct Screen : gui::Window {
            Screen(const std::function<void()>& comeUp, const std::function<void()>& dialog)
                : comeUp(comeUp), dialog(dialog) {}
            bool ProcessEvent(const events::Event& event) override {
                if (event.source == events::SOURCE_FLASH) comeUp();
                if (event.source == events::SOURCE_BATTERY) Quit(0);
                if (event.source == events::SOURCE_TIMER_MAIN && ++seconds == 20) POWEROFF = true;
                if (gui::IsPress(event) && ++keys == 1) {
                    events::signalFlash();
                    dialog();
                    events::signalBattery();
                }
                return true;
            }
            const std::function<void()>& comeUp;
            const std::function<void()>& dialog;
            int keys = 0;
            int seconds = 0;  // after 20 the test gives up
        } screen(comeUp, dialog);
        Type({{gui::key::F2, 1}, {gui::key::F2, 0}});
        screen.DoModal();
        EXPECT_EQ(screen.keys, 1) << "the rest was not for the screen";
    }

    /// Opens `dialog` at a key, and has the box of a job come up over it.
    void Run(Job& job, const std::function<void()>& dialog) {
        Run([&job] { gui::RunJob(job); }, dialog);
    }

    /// The user types. Waits until the program has read the keys.
    void TypeAndWait(const std::vector<Record>& records) const {
        Type(records);
        for (int left = 1; left;) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            ioctl(keypad[0], FIONREAD, &left);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }

    /// Presses and releases each key once.
    static std::vector<Record> Taps(const std::vector<uint16_t>& codes) {
        std::vector<Record> records;
        for (const uint16_t code : codes)
            records.insert(records.end(), {{code, 1}, {code, 0}});
        return records;
    }

    struct Press {
        double pause;  // before the press, as a part of `unseen`
        uint16_t code;
        double held = 0;  // how long the key is held, as a part of `unseen`
    };

    /// The user types on while the program runs.
    void TypeOn(const std::vector<Press>& presses) {
        m_user = std::jthread([this, presses] {
            for (const Press& press : presses) {
                std::this_thread::sleep_for(press.pause * unseen);
                Type({{press.code, 1}});
                std::this_thread::sleep_for(press.held * unseen);
                if (press.held > 0) Type({{press.code, 2}});
                Type({{press.code, 0}});
            }
        });
    }

private:
    const std::chrono::milliseconds m_unseen = gui::EarlyKeys::unseen;
    std::jthread m_user;
};
