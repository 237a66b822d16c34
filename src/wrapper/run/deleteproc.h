#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "base/processthread.h"
#include "kovra/core/longprocesslistener.h"

namespace wrapper {

/// A file job's progress in percent, for another thread to read.
class LongProcessListener : public kovra::ILongProcessListener {
public:
    void DoneChanged() override;
    int GetProgress() const { return m_progress; }

private:
    std::atomic<int> m_progress = 0;
};

/// Deletes files and folders. It ends at the first that cannot be deleted, and cannot be stopped.
class Deleter : public base::ProcessThread {
public:
    Deleter(const std::string& title, std::vector<std::string> paths);
    ~Deleter() override { WaitForFinish(); }

    int GetProgress() override { return m_listener.GetProgress(); }

protected:
    void ThreadFunc() override;

private:
    LongProcessListener m_listener;
    const std::vector<std::string> m_paths;
};

/// Deletes files and folders with their content behind a progress box. The user is told when that fails. For
/// the GUI thread; returns when the box has closed.
void deleteProc(const std::string& title, std::vector<std::string> paths);
void deleteProc(const std::string& title, const std::string& path);

}  // namespace wrapper
