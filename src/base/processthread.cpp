#include "base/processthread.h"

#include <cerrno>

#include "utils/string.h"

namespace base {

void ProcessThread::AfterExec() {
    m_errno = errno;
    onEnd();
}

void ProcessThread::Failed(const std::string& text) {
    Thread::Failed(text);
    const auto [error, detail] = utils::string::splitPair(text, '\n');
    m_error = error;
    if (!detail.empty()) m_details.push_back(detail);  // an empty one would show as a blank line
    m_ok = false;
}

ProcessThreadEx::ProcessThreadEx(std::function<void()> func, std::string title) : m_func(std::move(func)) {
    m_title = std::move(title);
}

}  // namespace base
