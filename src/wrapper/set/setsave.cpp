#include <algorithm>
#include <cerrno>
#include <iterator>
#include <stdexcept>
#include <utility>

#include "base/lg.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/keeperrno.h"
#include "kovra/core/time.h"
#include "kovra/project/itempaths.h"
#include "text/strings.h"
#include "wrapper/run/runinthreadbox.h"
#include "wrapper/set/set.h"
#include "wrapper/texts/exceptions.h"
#include "wrapper/texts/words.h"

// The measurement set as far as it saves results and deletes them.
namespace wrapper {

using graph::Cell;
using kovra::Ret;

bool Set::IsSaveDataAble() const {
    return m_actual &&
           std::ranges::any_of(m_cellsAll, [](const auto& cell) { return cell->m_live.m_newData; });
}

bool Set::IsAllSaveable() const {
    return std::ranges::all_of(m_cellsValid, [](const Cell* cell) { return cell->m_live.m_newData; });
}

bool Set::HasDeletedData() const {
    return m_actual && std::ranges::any_of(m_cellsAll, [](const auto& cell) { return cell->IsDeleted(); });
}

void Set::TakeBackDeletedData() {
    for (const auto& cell : m_cellsAll)
        cell->TakeBack();
}

kovra::_FILETIME Set::GetSaveTime(bool onlyUnsaved) const {
    kovra::_FILETIME earliest = kovra::MAX_FTIME;
    for (const auto& cell : m_cellsAll) {
        const engine::Meas& live = cell->m_live;
        if (!kovra::IsZeroTime(live.m_head.time) && (live.m_newData || !onlyUnsaved))
            earliest = std::min(earliest, live.m_head.time);
    }
    if (earliest == kovra::MAX_FTIME) kovra::GetActualFiletime(earliest);
    return earliest;
}

void Set::SaveData() {
    if (!m_actual) throw std::runtime_error(text::ArrowModes.Trend);
    kovra::ProjectAnalyser& project = EnsureResultsProject();
    try {
        SaveResults(project);
    } catch (const std::exception&) {
        DeleteEmptyRunup();
        throw;
    }
}

void Set::SaveResults(kovra::ProjectAnalyser& project) {
    std::vector<Cell*> unsaved;
    std::ranges::copy_if(m_cellsValid, std::back_inserter(unsaved),
                         [](const Cell* cell) { return cell->m_live.m_newData; });
    for (Cell* cell : unsaved) {
        cell->InvalidatePreview();
        UpdateItem(project, *cell);
    }

    // Results of a data cell that the project on the disk doesn't have would be lost.
    if (project.IsStructureModified()) {
        base::lg::text(base::lg::trace, "Saving project %s before saving data", project.GetPath().c_str());
        CheckRet(text::Messages.ErrSavingProject, project.Save());
    }
    const std::string folder = kovra::GetDataDest(project.GetPath());
    CheckRet(text::Common.ErrorWhileCreatingDirectory,
             kovra::CreateDirectoryIfNotExists(folder) ? Ret::NoError : Ret::SystError);

    const kovra::_FILETIME time = GetSaveTime(true);
    int error = 0;
    bool isSaved = true;
    for (Cell* cell : unsaved) {
        // A result that continual saving has left over keeps its own time, like those that it has saved.
        if (!cell->SaveData(folder, IsContinualSaving() ? cell->m_live.m_head.initial_time : time)) {
            error = errno;
            isSaved = false;
        }
        UpdateItem(project, *cell);
    }
    errno = error;
    CheckRet(isSaved ? Ret::NoError : Ret::SystError);
    SaveProject(&project);  // its items tell of the new results
}

std::vector<std::string> Set::TakeDamaged() {
    std::vector<std::string> names;
    for (const auto& cell : m_cellsAll) {
        if (std::exchange(cell->m_live.m_isDamagePutAway, false)) names.push_back(cell->m_item.GetName());
    }
    return names;
}

bool Set::IsToSaveProject(const kovra::ProjectAnalyser* project) {
    return project->IsModified() || project->IsToSaveExtras();
}

void Set::SaveProject(kovra::ProjectAnalyser* project) {
    const auto save = [project](const char* what, Ret code) {
        if (code != Ret::NoError) base::lg::text(base::lg::error, what, project->GetPath().c_str());
        CheckRet(text::Messages.ErrSavingProject, code);
    };
    if (project->IsModified()) save("Error while saving project %s", project->Save());
    if (project->IsToSaveExtras()) save("Error while saving project extras %s", project->SaveExtras());
}

void Set::SaveProjectInThread(kovra::ProjectAnalyser* project) {
    if (IsToSaveProject(project)) RunInThreadbox([project] { SaveProject(project); }, text::Common.Saving);
}

bool Set::ClearData() {
    const kovra::kovra_item* const parent = m_proj->GetParent(m_id);
    const kovra::kovra_item* const root = m_proj->GetRootItem();
    if (!parent && (!root || root->id != m_id)) return base::lg::FailedCall("m_proj->GetParent(m_id)");
    const Ret ret = parent ? m_proj->ClearItem(parent->id, m_id) : m_proj->ClearProject();
    {
        const kovra::KeepErrno keepErrno;
        const std::lock_guard lock(m_mutex);
        for (const auto& cell : m_cellsAll) {
            cell->m_item.data.datacell = m_proj->GetItem(cell->m_item.id)->data.datacell;
            cell->RestoreSaveability();
        }
    }
    // A project that could not be saved is still modified: this throws. When only results could not be
    // deleted, the answer is false.
    if (m_proj->IsModified()) CheckRet(text::Messages.ErrSavingProject, ret);
    return ret == Ret::NoError || base::lg::FailedCall("m_proj->ClearItem(parent->id, m_id)");
}

void Set::ClearLastData() {
    const std::lock_guard lock(m_mutex);
    const kovra::_FILETIME last = m_trendTo;
    std::string failures;
    m_trendFrom = kovra::MAX_FTIME;
    m_trendTo = kovra::MIN_FTIME;
    // First the project: after a power cut it must not tell of results that are gone. On a full disk this may
    // fail. The second SaveTree finds the room of the deleted results, so only its answer counts.
    for (const auto& cell : m_cellsAll) {
        cell->ForgetLastData(last);
        UpdateProjItem(*cell);
    }
    m_proj->SaveTree();
    for (const auto& cell : m_cellsAll) {
        if (cell->ClearLastData(last)) {
            cell->RestoreSaveability();
        } else {
            failures += GetReason(Ret::Write) + " (id = " + std::to_string(cell->m_item.id) + ")\n";
        }
        UpdateProjItem(*cell);
        cell->GetTrendInterval(m_trendFrom, m_trendTo);
    }
    try {
        CheckRet(text::Messages.ErrSavingProject, m_proj->SaveTree());
    } catch (const std::exception& exception) {
        failures += exception.what();
    }
    m_trendActualSet = HasRecords();
    SetTrendAxis();
    ShowTime(std::min(m_trendActual, m_trendTo));
    if (!failures.empty()) throw std::runtime_error(failures);
}

DataSaver::DataSaver(Set& set) : m_set(set) {
    m_title = text::Common.Saving;
}

void DataSaver::ThreadFunc() {
    try {
        m_set.SaveData();
        m_details = m_set.TakeDamaged();
        if (!m_details.empty()) m_error = text::Messages.DamagedPutAway;
    } catch (const std::exception& exception) {
        base::lg::text(base::lg::error, "Error while saving data %s id %u",
                       m_set.getProject()->GetPath().c_str(), m_set.getId());
        m_error = text::Messages.ErrSavingData;
        m_details.push_back(exception.what());
        m_ok = false;
    }
    SleepWhileRun(1000);  // or nobody could read that something was saved
}

}  // namespace wrapper
