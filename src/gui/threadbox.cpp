#include "gui/threadbox.h"

#include <algorithm>
#include <cerrno>
#include <thread>

#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/lines.h"
#include "gui/messagebox.h"
#include "text/strings.h"

namespace gui {

namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

constexpr int FONT = 2;
constexpr int BAR = 10;  // the height of the progress bar
constexpr int AIR = 5;   // around title and bar

}  // namespace

void Threadbox::OnBegin() {
    m_closing = false;
    m_shown = !m_hidden;
    m_title = SplitLines(m_thread.m_title, INNER_WIDTH, fonts::get(FONT));
    const int height = GetLinesHeight(m_title.size(), fonts::get(FONT)) + 2 * AIR;
    CreateBox(height + (m_thread.m_showProgress ? BAR + AIR : 0), m_shown);
    OnRefresh();

    m_started = m_thread.m_running || m_thread.Start();
    if (!m_started) {
        m_thread.m_ok = false;
        Quit(0);
    }
}

bool Threadbox::ProcessEvent(const events::Event& event) {
    if (event.source == events::SOURCE_TERMINATE || event.source == events::SOURCE_TIMER_MAIN) {
        if (!m_thread.m_exec) {
            Quit(0);
        } else if (event.source == events::SOURCE_TIMER_MAIN) {
            if (!m_shown) {
                m_shown = true;
                SetVisible(true);
                OnFocus();
            }
            OnRefresh();
        }
        return false;
    }
    if (IsPress(event) && event.code == key::F1 && m_thread.m_cancelable && !m_closing) {
        m_thread.Stop();
        m_closing = true;
        m_title = {text::Common.Closing};
        OnFocus();
        OnRefresh();
    }
    return event.source == events::SOURCE_KEYBOARD;
}

Window::Use Threadbox::GetUse(uint16_t code) const {
    return code == key::F1 && m_thread.m_cancelable && m_shown ? Use::Closes : Use::None;
}

void Threadbox::OnEnd() {
    if (m_started) {
        m_thread.Stop();
        m_thread.WaitForFinish();
    }
    SetVisible(false);
    if (!m_started) {
        ShowError(text::Common.Error);
    } else if (!m_thread.m_error.empty()) {
        ShowError(m_thread.m_error, m_thread.m_details);
    }
}

void Threadbox::OnFocus() {
    if (!m_shown) return;  // most jobs end before anybody could read the labels
    desktop::setfunc(m_thread.m_cancelable && !m_closing ? text::Func.Cancel : "", "", "");
}

void Threadbox::OnRefresh() {
    graphic::Painter painter(GetCanvas());
    DrawBox(painter, GetCanvasRegion(), color::borderSel, color::messageboxBckg);
    DrawLines(painter, m_title, fonts::get(FONT), color::messageboxText,
              {MARGIN, MARGIN + AIR, INNER_WIDTH, 0}, Align::Centre);
    if (!m_thread.m_showProgress) return;

    const graphic::Rectangle bar = {MARGIN, GetRegion().Height() - MARGIN - AIR - BAR, INNER_WIDTH, BAR};
    const int progress = std::clamp(m_thread.GetProgress(), 0, 100);  // an unknown one leaves the bar empty
    painter.FrameRectangle(bar, 1);
    painter.FillRectangle(bar.x + 2, bar.y + 2, (bar.w - 4) * progress / 100, bar.h - 4);
}

// --- Jobs ---

/// Starts a job. True when it ends before its box would come up.
static bool RunWithoutBox(base::ProcessThread& job) {
    const auto start = std::chrono::steady_clock::now();
    if (!job.Start()) return false;  // the box tries again, and tells the user
    while (job.m_exec && std::chrono::steady_clock::now() - start < keysWait)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return !job.m_exec;
}

bool RunJob(base::ProcessThread& job, Appears box) {
    if (box == Appears::Late && RunWithoutBox(job)) {
        job.WaitForFinish();
        if (!job.m_error.empty()) ShowError(job.m_error, job.m_details);
    } else {
        Threadbox(job, box == Appears::AtTick).DoModal();
    }
    errno = job.m_errno;
    return job.m_ok;
}

// --- Waiting ---

namespace {

class Waiting : public base::ProcessThread {
public:
    Waiting(const std::string& what, std::chrono::duration<double> patience, std::function<bool()> happened)
        : m_happened(std::move(happened)),
          m_end(Clock::now() + std::chrono::ceil<Clock::duration>(patience)) {
        m_title = what;
        m_cancelable = true;
    }
    ~Waiting() override { WaitForFinish(); }

    std::atomic<Waited> m_result = Waited::Left;

private:
    using Clock = std::chrono::steady_clock;

    void ThreadFunc() override {
        for (; m_run; SleepWhileRun(100)) {
            const bool late = Clock::now() >= m_end;
            const bool happened = m_happened();
            if (!happened && !late) continue;
            m_result = happened ? Waited::Happened : Waited::TooLong;
            return;
        }
    }

    const std::function<bool()> m_happened;
    const Clock::time_point m_end;
};

}  // namespace

Waited WaitFor(const std::string& what, std::chrono::duration<double> patience,
               std::function<bool()> happened) {
    if (happened()) return Waited::Happened;
    Waiting thread(what, patience, std::move(happened));
    RunJob(thread);
    return Window::POWEROFF ? Waited::Left : thread.m_result.load();
}

}  // namespace gui
