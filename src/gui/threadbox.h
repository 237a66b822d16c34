#pragma once

#include <chrono>
#include <functional>
#include <string>
#include <vector>

#include "base/processthread.h"
#include "gui/box.h"

namespace gui {

/// Runs a job in its thread and shows how far it is. When DoModal returns, the thread has ended and its
/// error, if any, was shown. The thread's m_ok is false when the job failed.
class Threadbox : public Box {
public:
    /// A hidden box appears when the job takes longer than until the next tick of the main timer. Any box
    /// closes as soon as its job ends.
    explicit Threadbox(base::ProcessThread& thread, bool hidden = false)
        : m_thread(thread), m_hidden(hidden) {
        m_kind = Kind::Job;
    }

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnEnd() override;
    void OnFocus() override;
    void OnRefresh() override;

protected:
    Use GetUse(uint16_t code) const override;

private:
    base::ProcessThread& m_thread;
    const bool m_hidden;
    bool m_shown = false;
    bool m_started = false;
    bool m_closing = false;  // the user has cancelled the job
    std::vector<std::string> m_title;
};

/// When the box of a job comes up.
enum class Appears {
    AtOnce,
    AtTick,  // with the next tick of the main timer; hidden until then, it already takes the keys
    Late,    // after keysWait; what is typed during a shorter job is for the window after it
};
inline std::chrono::milliseconds keysWait{500};

/// Runs a job in its thread, behind a box, and shows its error, if any. False when it failed. errno is as the
/// job left it, so that the caller can say why.
bool RunJob(base::ProcessThread& job, Appears box = Appears::AtOnce);

enum class Waited { Happened, TooLong, Left };

/// Waits until something has happened, behind a box that says what and lets the user leave. A thread asks
/// `happened` every now and then. When it has happened already, no box comes up.
Waited WaitFor(const std::string& what, std::chrono::duration<double> patience,
               std::function<bool()> happened);

}  // namespace gui
