#include "wrapper/run/deleteproc.h"

#include <cerrno>
#include <cstring>
#include <utility>

#include "base/lg.h"
#include "gui/threadbox.h"
#include "kovra/core/fileutils.h"
#include "text/strings.h"

namespace wrapper {

void LongProcessListener::DoneChanged() {
    m_progress = m_total > 0 ? static_cast<int>(m_done * 100 / m_total) : 100;  // empty files have total 0
}

Deleter::Deleter(const std::string& title, std::vector<std::string> paths) : m_paths(std::move(paths)) {
    m_title = title;
    m_showProgress = true;
}

void Deleter::ThreadFunc() {
    int64_t total = 0;
    for (const std::string& path : m_paths)
        kovra::SumPathSize(total, path);  // false for a missing path, which is no failure
    m_listener.InitTotal(total);

    for (const std::string& path : m_paths) {
        if (kovra::DelPath(path, &m_listener) == kovra::Ret::NoError) continue;
        base::lg::text(base::lg::error, "Error while deleting files %s", std::strerror(errno));
        m_error = text::RunupError.ErrorWhileDeletingFiles;
        m_ok = false;
        return;
    }
}

void deleteProc(const std::string& title, std::vector<std::string> paths) {
    Deleter deleter(title, std::move(paths));
    gui::RunJob(deleter);
}

void deleteProc(const std::string& title, const std::string& path) {
    deleteProc(title, std::vector{path});
}

}  // namespace wrapper
