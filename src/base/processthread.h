#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/thread.h"

namespace base {

/// A job behind a progress box. When it throws, the first line of the exception becomes its error, and the
/// rest the details.
class ProcessThread : public Thread {
public:
    virtual int GetProgress() { return -1; }  // in percent, -1 when it is not known

    /// Called on the thread when a job has ended; the event loop sets it, to close the job's box at once.
    inline static std::function<void()> onEnd = [] {};

    std::string m_title;
    bool m_cancelable = false;    // F1 calls Stop
    bool m_showProgress = false;  // the box has a progress bar

    // The outcome: written by the thread, read by others when m_exec has dropped.
    std::string m_error;  // shown when not empty
    std::vector<std::string> m_details;
    bool m_ok = true;
    int m_errno = 0;  // as the job left it; to be read after WaitForFinish

protected:
    void AfterExec() override;
    void Failed(const std::string& text) override;
};

/// A job that tells how far it is.
class ProgressProcessThread : public ProcessThread {
public:
    int GetProgress() override { return m_progress; }

protected:
    std::atomic<int> m_progress = 0;
};

/// A job that is a function.
class ProcessThreadEx : public ProcessThread {
public:
    explicit ProcessThreadEx(std::function<void()> func, std::string title = "");
    ~ProcessThreadEx() override { WaitForFinish(); }

protected:
    void ThreadFunc() override { m_func(); }

private:
    std::function<void()> m_func;
};

}  // namespace base
