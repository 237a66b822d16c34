#pragma once

#include <functional>
#include <string>

#include "base/processthread.h"
#include "gui/treebox.h"
#include "kovra/project/projectanalyser.h"

namespace wrapper {
class Set;
}

// Jobs that run beside the interface: they list and delete what is stored.
namespace screen {

/// Runs a job as gui::RunJob does. The user can type on meanwhile: only a long job gets a box.
bool RunJob(base::ProcessThread& job);

/// Runs an operation on files as a job, with a box if it takes long. Answers its code; a failure is for the
/// caller to show.
kovra::Ret RunJob(const std::string& title, const std::function<kovra::Ret()>& operation);

/// Lists the projects in a folder. When the user cancels, the list still has all names, but some flags are
/// unknown.
class CreateProjectListThread : public base::ProgressProcessThread {
public:
    /// What the row of a project shows beside its name.
    struct Source {
        std::function<uint8_t(const std::string& name)> getFlag;  // see gui::EntryItem; may take its time
        std::function<bool(const std::string& name)> hasNotes;
    };

    CreateProjectListThread(gui::Projectbox& box, std::string folder, Source source);
    ~CreateProjectListThread() override { WaitForFinish(); }

protected:
    void ThreadFunc() override;

private:
    gui::Projectbox& m_box;
    const std::string m_folder;
    const Source m_source;
};

/// Lists the children of an item in a project, in their order.
class CreateTreeListThread : public base::ProgressProcessThread {
public:
    CreateTreeListThread(gui::Treebox& box, const kovra::ProjectAnalyser& project, uint32_t parent);
    ~CreateTreeListThread() override { WaitForFinish(); }

protected:
    void ThreadFunc() override;

private:
    gui::Treebox& m_box;
    const kovra::ProjectAnalyser& m_project;
    const uint32_t m_parent;
};

/// Deletes all stored results of a place.
class ClearDataThread : public base::ProcessThread {
public:
    explicit ClearDataThread(wrapper::Set& set);
    ~ClearDataThread() override { WaitForFinish(); }

protected:
    void ThreadFunc() override;

private:
    wrapper::Set& m_set;
};

using Deletion = std::function<kovra::Ret(const std::string& root, const std::string& name)>;

/// Runs a function that deletes or clears a project, and tells the user when it fails.
void Delete(const Deletion& function, const std::string& root, const std::string& name,
            const std::string& title);

}  // namespace screen
