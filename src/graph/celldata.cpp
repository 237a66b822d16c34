#include <algorithm>

#include "graph/cell.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/keeperrno.h"
#include "kovra/project/itempaths.h"
#include "wrapper/run/limitschecker.h"
#include "wrapper/run/meas.h"

// Cells as far as they measure, save, and load what was saved.
namespace graph {

using engine::Meas;
using kovra::_FILETIME;
using kovra::DataType;

// Measuring

void Cell::ResetData() {
    for (Meas* const store : {&m_live, &m_shown}) {
        store->reset();
        store->resetData();
    }
    m_isDeleted = false;
    m_objects->ResetScale();
}

bool Cell::PrepareMeas(engine::Setup& setup, std::vector<std::string>& lines) {
    m_live.m_param = m_item.data.datacell.definition;  // the last run may have fitted it to another sensor
    return wrapper::prepareMeas(m_live, setup, lines);
}

bool Cell::RegisterMeas(engine::Engine& engine) {
    m_live.GetHead().id = m_item.id;  // registerMeas makes the endpoints, which copy the head
    return wrapper::registerMeas(m_live, engine);
}

void Cell::RefreshMeas() {
    if (!m_live.m_refresh) return;
    m_shown = m_live;
    m_live.m_refresh = false;
}

void Cell::PostMeas(bool& changed) {
    if (!IsRecord() || m_live.m_recorderReports.empty()) return;
    const engine::RecorderReport& report = m_live.m_recorderReports.front();
    // After a run that only looked for the speed, the report is of an earlier recording, maybe a deleted one.
    if (report.framesWritten == 0 || !kovra::ExistsPath(m_live.m_recordPath)) return;

    const auto isSet = [](bool flag) { return flag; };
    const bool hasProblem =
        report.status != engine::RecorderStat::Ok || std::ranges::any_of(report.icpErrors, isSet) ||
        std::ranges::any_of(report.overloads, isSet) || std::ranges::any_of(report.dcOverloads, isSet);
    kovra::DataCellParam& cell = m_item.data.datacell;
    cell.datacell_flags = cell.FLAG_MEASURED | (hasProblem ? cell.FLAG_PROBLEM : 0);
    m_live.SetPreview(cell.preview);
    changed = true;
}

// Saving

void Cell::InvalidatePreview() {
    if (m_live.m_newData) m_item.data.datacell.preview.SetInvalid();
}

bool Cell::SaveData(const std::string& dataFolder, const _FILETIME& time) {
    if (!m_live.m_newData) return true;
    const std::string path = kovra::GetDataFilePath(m_item.id, dataFolder);
    if (!m_live.AppendTo(path, time)) return false;
    m_savedTo = path;
    SetDataPreview();
    return true;
}

void Cell::SetDataPreview() {
    if (m_live.m_status != Meas::Done) return;
    m_live.SetPreview(m_item.data.datacell.preview);
    m_live.SetDatacellFlag(m_item.data.datacell.datacell_flags);
}

bool Cell::IsLiveStored() const {
    if (kovra::GetFileLen(m_savedTo) == 0) return false;
    if (m_state != Loaded) return true;
    // In the trend, results of the same time are set a little apart. Their initial time stays.
    return std::ranges::any_of(m_trend.GetRecords()->Items(), [this](const kovra::TrendItem& item) {
        return item.head.initial_time == m_live.GetHead().initial_time;
    });
}

void Cell::RestoreSaveability() {
    if (m_live.m_status == Meas::Done && !m_live.m_newData && !IsRecord() && !IsLiveStored())
        m_isDeleted = true;
}

bool Cell::IsDeleted() const {
    return m_isDeleted && m_live.m_status == Meas::Done;
}

void Cell::TakeBack() {
    if (!IsDeleted()) return;
    m_isDeleted = false;
    m_live.m_newData = true;
    m_live.m_savePrepared = false;
}

bool Cell::IsLastStored(const _FILETIME& time) const {
    return m_trend.HasRecords() && m_trend.GetRecords()->Items().back().head.time == time;
}

/// Makes the item's preview that of the last result when only the first `count` stored ones are left.
void Cell::TellStored(size_t count) {
    kovra::DataCellParam& cell = m_item.data.datacell;
    cell.Clear();
    Meas last;
    if (count == 0 || !m_trend.Load(m_trend.GetRecords()->Items()[count - 1].head.time, last)) return;
    last.SetPreview(cell.preview);
    last.SetDatacellFlag(cell.datacell_flags);
}

void Cell::ForgetLastData(const _FILETIME& time) {
    if (IsLastStored(time)) TellStored(m_trend.GetRecords()->Items().size() - 1);
}

bool Cell::ClearLastData(const _FILETIME& time) {
    if (!IsLastStored(time)) return true;
    const bool isCleared = m_trend.RemoveLast(m_shown.m_history);
    const kovra::KeepErrno keepErrno;
    TellStored(m_trend.GetRecords()->Items().size());
    return isCleared;
}

// Continual saving

bool Cell::StartContinual(const std::string& dataFolder, engine::Engine& engine) {
    if (IsRecord()) return true;  // a recording has a file of its own
    const std::string path = kovra::GetDataFilePath(m_item.id, dataFolder);
    if (!m_continual.start(&m_live, path, &m_item) || !engine.JoinContinual(&m_continual)) return false;
    m_savedTo = path;
    return true;
}

bool Cell::StopContinual() {
    return m_continual.stop();
}

// Trend

void Cell::SetWaitingLoading() {
    m_state = Waiting;
    m_trend = {};
    m_shown = Meas(m_item.data.datacell.definition);
    m_objects->ResetScale();
    GetNeedsReplace();  // the next call tells what loading has changed
}

void Cell::SetLoading() {
    m_loading = Trend(m_item.data.datacell.definition, m_item.id);
    m_state = Loading;
}

void Cell::LoadTrend(const std::string& dataFolder) {
    m_loading.Read(kovra::GetDataFilePath(m_item.id, dataFolder));
}

void Cell::SetLoaded() {
    m_trend = std::move(m_loading);
    m_shown.m_history = m_trend.TakeHistory();
    m_shown.m_status = Meas::NotStored;
    m_state = Loaded;
}

bool Cell::GetNeedsReplace() {
    const std::pair needs = {GetMinHeight(), GetDynamicGraphsCnt()};
    return std::exchange(m_needs, needs) != needs;
}

void Cell::GetTrendInterval(_FILETIME& from, _FILETIME& to) const {
    if (m_trend.HasRecords()) m_trend.GetRecords()->GetHistoryInterval(from, to);
}

void Cell::GetTrendNext(const _FILETIME& shown, _FILETIME& candidate, int step) const {
    if (m_trend.HasRecords()) m_trend.GetRecords()->GetHistoryNext(shown, candidate, step);
}

void Cell::GetTrendPrevious(const _FILETIME& shown, _FILETIME& candidate, int step) const {
    if (m_trend.HasRecords()) m_trend.GetRecords()->GetHistoryPrevious(shown, candidate, step);
}

void Cell::SetTrendActual(const _FILETIME& time) {
    if (m_state != Loaded) return;
    m_shown.m_history.setActual(time);
    if (m_trend.Load(time, m_shown)) return;
    m_shown.reset();
    m_shown.m_status = Meas::NotStored;
}

void Cell::ShowActual() {
    m_state = Live;
    m_trend = {};
    m_shown = m_live;
    m_objects->ResetScale();
}

}  // namespace graph
