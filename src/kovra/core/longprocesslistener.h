#pragma once

#include <atomic>
#include <cstdint>

namespace kovra {

/// How a long file job tells its progress and learns that it shall stop. The job runs in one thread and owns
/// the counts; any thread may set the flag.
class ILongProcessListener {
public:
    virtual ~ILongProcessListener() = default;

    /// Called by the job before its first step.
    void InitTotal(int64_t total) {
        m_total = total;
        m_done = 0;
        m_currentFile = 0;
        m_abort = false;
    }

    /// Called by the job after each change of a count.
    virtual void DoneChanged() = 0;

    std::atomic<bool> m_abort = false;
    int64_t m_done = 0;  // bytes of all finished files
    int64_t m_total = 0;
    int64_t m_currentFile = 0;  // bytes copied of the file being copied
};

}  // namespace kovra
