#include "wrapper/run/runinthreadbox.h"

#include <utility>

#include "gui/threadbox.h"

namespace wrapper {

bool RunInThreadbox(std::function<void()> job, const std::string& title) {
    base::ProcessThreadEx thread(std::move(job), title);
    gui::Threadbox(thread).DoModal();
    return thread.m_ok;
}

}  // namespace wrapper
