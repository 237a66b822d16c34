#include "screen/threads.h"

#include <cerrno>
#include <cstring>
#include <vector>

#include "base/lg.h"
#include "gui/threadbox.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/project/itempaths.h"
#include "screen/screen.h"
#include "text/strings.h"
#include "wrapper/set/set.h"

namespace screen {

bool RunJob(base::ProcessThread& job) {
    return gui::RunJob(job, gui::Appears::Late);
}

kovra::Ret RunJob(const std::string& title, const std::function<kovra::Ret()>& operation) {
    kovra::Ret code = kovra::Ret::SystError;
    base::ProcessThreadEx job([&] { code = operation(); }, title);
    RunJob(job);
    return code;
}

// --- Lists ---

CreateProjectListThread::CreateProjectListThread(gui::Projectbox& box, std::string folder, Source source)
    : m_box(box), m_folder(std::move(folder)), m_source(std::move(source)) {
    m_title = text::Common.Loading;
    m_cancelable = true;
    m_showProgress = true;
}

void CreateProjectListThread::ThreadFunc() {
    std::vector<std::string> names;
    for (kovra::DirectoryIterator entry(m_folder); entry.Next();) {
        if (!kovra::IsTemporaryName(entry.ItemName()) || entry.IsItemDirectory())
            names.push_back(entry.ItemName());
    }
    for (size_t i = 0; i < names.size(); i++) {
        const uint8_t flag = m_run ? m_source.getFlag(names[i]) : gui::EntryItem::UNKNOWN;
        m_box.Add(names[i], flag, m_source.hasNotes(names[i]));
        if (m_run) m_progress = (i + 1) * 100 / names.size();
    }
    m_box.SortByName();
}

CreateTreeListThread::CreateTreeListThread(gui::Treebox& box, const kovra::ProjectAnalyser& project,
                                           uint32_t parent)
    : m_box(box), m_project(project), m_parent(parent) {
    m_title = text::Common.Loading;
    m_showProgress = true;
}

void CreateTreeListThread::ThreadFunc() {
    const std::string folder = kovra::GetNoticesDir(m_project.GetPath());
    const std::vector<kovra::kovra_item*> items = m_project.GetChildren(m_parent);
    for (size_t i = 0; i < items.size(); i++) {
        const uint32_t id = items[i]->id;
        m_box.Add(items[i], m_project.GetDatacellFlag(id),
                  kovra::ExistsPath(kovra::GetNoticesFile(id, folder)));
        m_progress = (i + 1) * 100 / items.size();
    }
}

// --- Deleting ---

ClearDataThread::ClearDataThread(wrapper::Set& set) : m_set(set) {
    m_title = text::Common.Clearing;
}

void ClearDataThread::ThreadFunc() {
    m_ok = m_set.ClearData();
    if (!m_ok) m_error = text::RunupError.ErrorWhileDeletingFiles;
}

void Delete(const Deletion& function, const std::string& root, const std::string& name,
            const std::string& title) {
    const kovra::Ret code = RunJob(title, [&] { return function(root, name); });
    if (code == kovra::Ret::NoError) return;
    base::lg::text(base::lg::error, "error while deleting files %s %d %s", name.c_str(), int(code),
                   std::strerror(errno));
    Screen::InterfaceError(text::RunupError.ErrorWhileDeletingFiles, code);
}

}  // namespace screen
