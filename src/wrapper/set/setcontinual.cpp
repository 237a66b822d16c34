#include <algorithm>
#include <cerrno>
#include <cstring>

#include "base/exception.h"
#include "base/lg.h"
#include "base/processthread.h"
#include "gui/messagebox.h"
#include "gui/threadbox.h"
#include "instrument/global.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/time.h"
#include "kovra/project/itempaths.h"
#include "text/strings.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/set/set.h"
#include "wrapper/texts/exceptions.h"
#include "wrapper/texts/words.h"

// The measurement set as far as it saves each result as soon as it is measured: in a run-up, which becomes a
// project of its own in a folder of the set's project, and at places of a route that ask for it.
namespace wrapper {

using engine::Engine;
using graph::Cell;
using kovra::Ret;
using Status = Engine::Status;

namespace {

constexpr int trace = base::lg::trace;
constexpr int error = base::lg::error;

bool IsRunup() {
    return instrument::GetModul() == instrument::Modules::Runup;
}

// What went wrong with the saving, as the user of the module knows it.

void ShowStartError(const std::string& reason) {
    const auto& texts = text::RunupError;
    gui::ShowError(IsRunup() ? texts.ErrorWhileStartingRunup : texts.ErrorWhileStartingContinualSaving,
                   {reason});
}

void ShowStopError(const std::string& reason) {
    const auto& texts = text::RunupError;
    gui::ShowError(IsRunup() ? texts.ErrorWhileStoppingRunup : texts.ErrorWhileStoppingContinualSaving,
                   {reason});
}

void ShowSaveError(const std::string& reason) {
    const auto& texts = text::RunupError;
    gui::ShowError(IsRunup() ? texts.ErrorWhileSavingRunup : texts.ErrorWhileContinualSaving, {reason});
}

/// Why the engine ended the saving.
const std::string& GetEndReason(int32_t state) {
    switch (state) {
        case Status::NO_SPACE:
            return text::RecorderError.NoSpace;
        case Status::WRITE_FAILED:
            return text::RecorderError.WritingError;
        case Status::TOO_MANY:
            return text::RunupError.TooManyValues;
        default:
            return text::RecorderError.InternalError;
    }
}

}  // namespace

bool Set::IsContinualSaving() const {
    if (IsRunup()) return true;
    const kovra::kovra_item* const place = getActualMeasplaceItem();
    return instrument::GetModul() == instrument::Modules::Route && place && place->data.measplace->runup;
}

/// Opens the files of a run. When this fails, they are closed, and a run-up is deleted again.
bool Set::startContinualSaving(Engine& engine) {
    try {
        SaveStructure();
        // The results of a route go behind those that it has already.
        const std::string folder = kovra::GetDataDest(EnsureResultsProject().GetPath());
        if (!kovra::CreateDirectoryIfNotExists(folder)) {
            base::lg::text(error, "continual saving: error create data: %s", std::strerror(errno));
            CheckRet(text::RunupError.DataDirectoryNotCreated, Ret::SystError);
        }
        for (Cell* cell : m_cellsValid) {
            cell->m_live.m_head.id = cell->m_item.id;  // also for cells that the engine doesn't measure
            if (!cell->StartContinual(folder, engine))
                CheckRet(text::RunupError.FileNotOpened, Ret::SystError);
        }
    } catch (const std::exception& exception) {
        abandonContinualSaving();
        ShowStartError(exception.what());
        return false;
    }
    base::lg::text(trace, "continual saving started");
    m_areRunFilesOpen = true;
    return true;
}

/// Results of a place that the project on the disk doesn't have would be lost when the power fails.
void Set::SaveStructure() {
    const Ret ret = m_proj->IsStructureModified() ? m_proj->Save() : Ret::NoError;
    if (ret == Ret::NoError) return;
    base::lg::text(error, "continual saving: error save file: %d %s", static_cast<int>(ret),
                   std::strerror(errno));
    CheckRet(text::Messages.ErrSavingProject, ret);
}

/// The project that the results of this run are saved in. A run-up gets its own at the start, and a new one
/// when that was deleted: by the program, since it held no result, or by the user, to make room.
kovra::ProjectAnalyser& Set::EnsureResultsProject() {
    if (!IsRunup()) return *m_proj;
    if (!m_continualProject || !kovra::ExistsPath(m_continualProject->GetPath())) MakeRunup();
    return *m_continualProject;
}

void Set::MakeRunup() {
    const auto& texts = text::RunupError;
    const std::string name = GetTimeName(GetSaveTime(true), false);
    const std::string path = kovra::AppendPath(m_proj->GetPath(), name);
    base::lg::text(trace, "runup trend: creating %s", path.c_str());
    if (kovra::ExistsPath(path)) {
        base::lg::text(error, "runup trend: exists");
        throw base::Exception(texts.TrendDirectoryAlreadyExists);
    }
    if (!kovra::create_dir(nullptr, path)) {
        base::lg::text(error, "runup trend: error create trend: %s", std::strerror(errno));
        CheckRet(texts.TrendDirectoryNotCreated, Ret::SystError);
    }

    m_continualProject = std::make_unique<kovra::ProjectAnalyser>();
    try {
        if (!kovra::create_dir(nullptr, kovra::GetDataDest(path))) {
            base::lg::text(error, "runup trend: error create data: %s", std::strerror(errno));
            CheckRet(texts.DataDirectoryNotCreated, Ret::SystError);
        }
        if (!pushTrendItems()) {
            base::lg::text(error, "runup trend: error push trend items");
            throw base::Exception(text::RecorderError.InternalError);
        }
        const Ret ret = m_continualProject->Save(m_proj->GetPath(), name);
        if (ret != Ret::NoError) {
            base::lg::text(error, "runup trend: error save file: %d %s", static_cast<int>(ret),
                           std::strerror(errno));
            CheckRet(text::Messages.ErrSavingProject, ret);
        }
    } catch (const std::exception&) {
        m_continualProject.reset();
        delete_dir(path);
        throw;
    }
}

/// Closes the files of a run that does not start, and deletes the run-up that it was to fill.
void Set::abandonContinualSaving() {
    for (Cell* cell : m_cellsValid)
        cell->StopContinual();
    if (m_continualProject) DeleteRunup();
    m_areRunFilesOpen = false;
}

void Set::DeleteRunup() {
    if (!kovra::delete_dir(nullptr, m_continualProject->GetPath()))
        base::lg::text(error, "runup trend: error delete trend: %s", std::strerror(errno));
}

bool Set::GetRunupSize(int64_t& size) const {
    size = 0;
    if (kovra::sum_dir_size(nullptr, kovra::GetDataDest(m_continualProject->GetPath()), size)) return true;
    base::lg::text(error, "runup trend: error sum_dir_size: %s", std::strerror(errno));
    return false;
}

void Set::DeleteEmptyRunup() {
    int64_t size;
    if (m_continualProject && GetRunupSize(size) && size == 0) DeleteRunup();
}

/// Fills the run-up's project with the place and its cells, as they are now.
bool Set::pushTrendItems() {
    const kovra::kovra_item* const place = getActualMeasplaceItem();
    if (!place) {
        base::lg::text(error, "runup trend: error get meas place");
        return false;
    }
    m_continualProject->RemoveItems();
    m_continualProject->PushItem(place, 0);
    for (const Cell* cell : m_cellsValid) {
        const uint32_t id = cell->m_item.id;
        m_continualProject->PushItem(&cell->m_item, m_id);
        // Without a result of this run the cell still has the value of an earlier one.
        if (!m_continualProject->HasDataCellData(id, false))
            m_continualProject->GetItem(id)->data.datacell.Clear();
    }
    return true;
}

/// Closes the files after the engine has ended, and tells the user if not everything could be saved.
void Set::stopContinualSaving(int32_t state) {
    base::lg::text(trace, "runup trend: stopping");
    // NONE: there are only recordings, which have files of their own.
    const bool hasFailed = state != Status::SAVING && state != Status::NONE;
    bool isClosed = true;
    base::ProcessThreadEx stopper(
        [&] {
            for (Cell* cell : m_cellsValid)
                isClosed = cell->StopContinual() && isClosed;
        },
        text::Common.Saving);
    gui::RunJob(stopper);
    m_areRunFilesOpen = false;
    if (hasFailed) ShowSaveError(GetEndReason(state));
    if (!isClosed) ShowStopError(text::RunupError.FileNotClosed);

    if (m_continualProject) {
        SaveRunup();
    } else {
        for (const Cell* cell : m_cellsValid)
            UpdateProjItem(*cell);
    }
    SaveProjectInThread(m_proj);
    const std::vector<std::string> damaged = TakeDamaged();
    if (!damaged.empty()) gui::ShowError(text::Messages.DamagedPutAway, damaged);
}

/// Completes the run-up's project, or deletes it when there are no results.
void Set::SaveRunup() {
    int64_t size;
    if (!GetRunupSize(size)) return ShowSaveError(text::RecorderError.InternalError);
    if (size == 0) {
        base::lg::text(trace, "runup trend: no data - delete trend %s",
                       m_continualProject->GetPath().c_str());
        return DeleteRunup();
    }
    if (!pushTrendItems()) {
        base::lg::text(error, "runup trend: error push trend items");
        return ShowStopError(text::RecorderError.InternalError);
    }
    const Ret ret = m_continualProject->Save();
    if (ret == Ret::NoError) return;
    const std::string reason = GetReason(ret);
    base::lg::text(error, "runup trend: error save file: %d %s", static_cast<int>(ret), std::strerror(errno));
    ShowStopError(text::RunupError.RunupFileNotSaved + '\n' + reason);
}

double Set::calcContinualSeconds() const {
    uint32_t bytes = 0;
    if (m_cellsValid.empty() || !engine::Continual::getAvail(m_proj->GetRoot(), bytes)) return 0;

    const engine::Setup setup = GetSetup();
    int fs = 32768;
    int64_t recordSize = 0;
    for (const Cell* cell : m_cellsValid) {
        fs = std::max(fs, cell->m_live.m_param.GetFsFromRow());
        recordSize += cell->GetBufLen();
    }
    // A block of 8192 samples is the least that can be between two results.
    double seconds = static_cast<double>(8192 * kovra::INTERVAL_SEC / fs) / kovra::INTERVAL_SEC;
    for (const Cell* cell : m_cellsValid)
        seconds = std::max(seconds, cell->m_live.m_param.GetTotalTime(setup.trig.source));
    if (setup.runup && setup.trig.runupMode == kovra::RunupModeEnum::Time)
        seconds = std::max<double>(seconds, setup.trig.timeChange);

    const auto allowed = static_cast<uint32_t>(engine::Continual::cntMax / m_cellsValid.size());
    return std::min<int64_t>(allowed, bytes / std::max<int64_t>(recordSize, 1)) * seconds;
}

}  // namespace wrapper
