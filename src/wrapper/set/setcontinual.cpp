#include <algorithm>
#include <cerrno>
#include <cstring>

#include "base/lg.h"
#include "base/processthread.h"
#include "gui/messagebox.h"
#include "gui/threadbox.h"
#include "instrument/global.h"
#include "kovra/core/Kovra_Filesystem.h"
#include "kovra/core/Kovra_Fileutils.h"
#include "kovra/core/Kovra_Time.h"
#include "kovra/project/Kovra_ItemPaths.h"
#include "text/strings.h"
#include "wrapper/set/set.h"

// The measurement set as far as it saves each result as soon as it is measured: in a run-up, which becomes a
// project of its own in a folder of this one, and at places of a route that ask for it.
namespace wrapper {

using base::lg::FailedCall;
using engine::Engine;
using graph::Cell;
using Status = Engine::Status;

namespace {

constexpr int trace = base::lg::trace;
constexpr int error = base::lg::error;

bool IsRunup() {
    return instrument::GetModul() == instrument::Modules::Runup;
}

// What went wrong with the saving, as the user of the module knows it.

bool FailStart(const std::string& reason) {
    const auto& texts = text::RunupError;
    gui::ShowError(IsRunup() ? texts.ErrorWhileStartingRunup : texts.ErrorWhileStartingContinualSaving,
                   {reason});
    return false;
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
const std::string& GetReason(int32_t state) {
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

/// Opens the files. What a start that fails has made is gone again.
bool Set::startContinualSaving(Engine& engine) {
    std::string folder;
    if (!SaveStructure() || !(IsRunup() ? MakeRunup(folder) : PrepareRoute(folder))) return false;
    for (Cell* cell : m_cellsValid) {
        cell->m_live.m_head.id = cell->m_item.id;  // also of those that the engine doesn't measure
        if (cell->StartContinual(folder, engine)) continue;
        abandonContinualSaving();
        return FailStart(text::RunupError.FileNotOpened);
    }
    base::lg::text(trace, "continual saving started");
    m_isContinualSaving = true;
    return true;
}

/// Results of a place that the project on the disk doesn't have would be lost when the power fails.
bool Set::SaveStructure() {
    if (!m_proj->IsStructureModified()) return true;
    const kovra::Ret ret = m_proj->Save();
    if (ret == kovra::Ret_OK) return true;
    base::lg::text(error, "continual saving: error save file: %d %s", static_cast<int>(ret),
                   std::strerror(errno));
    return FailStart(text::Messages.ErrSavingProject);
}

/// Makes the project that the run-up is saved in.
bool Set::MakeRunup(std::string& folder) {
    const auto& texts = text::RunupError;
    tm time;
    kovra::gettime(time);
    text::formaterex buffer(32);
    buffer.Add("%04d_%02d_%02d_%02d_%02d_%02d", time.tm_year + 1900, time.tm_mon + 1, time.tm_mday,
               time.tm_hour, time.tm_min, time.tm_sec);
    const std::string name = buffer.Finish();
    const std::string path = kovra::AppendPath(m_proj->GetPath(), name);
    base::lg::text(trace, "runup trend: creating %s", path.c_str());
    if (kovra::ExistsPath(path)) {
        base::lg::text(error, "runup trend: exists");
        return FailStart(texts.TrendDirectoryAlreadyExists);
    }
    if (!kovra::create_dir(nullptr, path)) {
        base::lg::text(error, "runup trend: error create trend: %s", std::strerror(errno));
        return FailStart(texts.TrendDirectoryNotCreated);
    }

    m_continualProject = std::make_unique<kovra::ProjectAnalyser>();
    const auto fail = [&](const std::string& reason) {
        m_continualProject.reset();
        kovra::delete_dir(nullptr, path);
        return FailStart(reason);
    };
    folder = kovra::GetDataDest(path);
    if (!kovra::create_dir(nullptr, folder)) {
        base::lg::text(error, "runup trend: error create data: %s", std::strerror(errno));
        return fail(texts.DataDirectoryNotCreated);
    }
    if (!pushTrendItems()) {
        base::lg::text(error, "runup trend: error push trend items");
        return fail(text::RecorderError.InternalError);
    }
    const kovra::Ret ret = m_continualProject->Save(m_proj->GetPath(), name);
    if (ret != kovra::Ret_OK) {
        base::lg::text(error, "runup trend: error save file: %d %s", static_cast<int>(ret),
                       std::strerror(errno));
        return fail(text::Messages.ErrSavingProject);
    }
    return true;
}

/// The results go behind those that the route has already.
bool Set::PrepareRoute(std::string& folder) {
    folder = kovra::GetDataDest(m_proj->GetPath());
    if (kovra::CreateDirectoryIfNotExists(folder)) return true;
    base::lg::text(error, "continual saving: error create data: %s", std::strerror(errno));
    return FailStart(text::RunupError.DataDirectoryNotCreated);
}

/// Closes the files of a run that does not start, and deletes the run-up that it was to fill.
void Set::abandonContinualSaving() {
    for (Cell* cell : m_cellsValid) {
        const bool isTypedIn = cell->m_live.m_newData;
        cell->StopContinual();
        cell->m_live.m_newData = isTypedIn;
    }
    if (m_continualProject) DeleteRunup();
    m_continualProject.reset();
    m_isContinualSaving = false;
}

void Set::DeleteRunup() {
    if (!kovra::delete_dir(nullptr, m_continualProject->GetPath()))
        base::lg::text(error, "runup trend: error delete trend: %s", std::strerror(errno));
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
    for (const Cell* cell : m_cellsValid)
        m_continualProject->PushItem(&cell->m_item, m_id);
    return true;
}

/// Closes the files after the engine has ended, and tells the user if not everything could be saved.
void Set::stopContinualSaving(int32_t state) {
    base::lg::text(trace, "runup trend: stopping");
    const bool hasFailed = state != Status::SAVING && state != Status::NONE;  // for recorded signals
    bool isClosed = true;
    base::ProcessThreadEx stopper(
        [&] {
            for (Cell* cell : m_cellsValid) {
                const bool isUnsaved = cell->m_live.m_newData;
                isClosed = cell->StopContinual() && isClosed;
                // The place can take it later, a run-up can't.
                if (hasFailed && !m_continualProject) cell->m_live.m_newData = isUnsaved;
            }
        },
        text::Common.Saving);
    gui::RunJob(stopper);
    m_isContinualSaving = false;
    if (hasFailed) ShowSaveError(GetReason(state));
    if (!isClosed) ShowStopError(text::RunupError.FileNotClosed);

    if (m_continualProject)
        SaveRunup();
    else
        SavePreviews();
    m_continualProject.reset();
    SaveProjectInThread(m_proj);
}

/// Completes the run-up's project, or deletes it when there are no results.
void Set::SaveRunup() {
    const std::string path = m_continualProject->GetPath();
    int64_t size = 0;
    if (!kovra::sum_dir_size(nullptr, kovra::GetDataDest(path), size)) {
        base::lg::text(error, "runup trend: error sum_dir_size: %s", std::strerror(errno));
        return ShowSaveError(text::RecorderError.InternalError);
    }
    if (size == 0) {
        base::lg::text(trace, "runup trend: no data - delete trend %s", path.c_str());
        return DeleteRunup();
    }
    if (!pushTrendItems()) {
        base::lg::text(error, "runup trend: error push trend items");
        return ShowStopError(text::RecorderError.InternalError);
    }
    const kovra::Ret ret = m_continualProject->Save();
    if (ret == kovra::Ret_OK) return;
    base::lg::text(error, "runup trend: error save file: %d %s", static_cast<int>(ret), std::strerror(errno));
    ShowStopError(text::RunupError.RunupFileNotSaved);
}

void Set::SavePreviews() {
    for (Cell* cell : m_cellsValid)
        UpdateProjItem(*cell);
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
