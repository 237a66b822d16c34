#include "wrapper/run/runinthreadbox.h"

#include <utility>

#include "gui/threadbox.h"

namespace wrapper {

bool RunInThreadbox(std::function<void()> job, const std::string& title) {
    base::ProcessThreadEx thread(std::move(job), title);
    return gui::RunJob(thread);
}

}  // namespace wrapper
