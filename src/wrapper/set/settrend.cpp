#include <algorithm>

#include "kovra/core/fileutils.h"
#include "kovra/core/time.h"
#include "kovra/project/itempaths.h"
#include "wrapper/set/set.h"

// The measurement set as far as it shows stored results.
namespace wrapper {

using graph::Cell;
using kovra::_FILETIME;

bool Set::IsLoadDataAble() const {
    return m_actual && std::ranges::any_of(m_cellsAll, [this](const auto& cell) {
               return cell->m_item.data.datacell.definition.type != kovra::DataType::Record &&
                      m_proj->HasDataCellData(cell->m_item.id, false);
           });
}

bool Set::HasRecords() const {
    return std::ranges::any_of(m_cellsAll, [](const auto& cell) { return cell->m_trend.HasRecords(); });
}

bool Set::IsAllLoaded() const {
    return std::ranges::all_of(m_cellsAll, [](const auto& cell) { return cell->m_trend.IsWhole(); });
}

std::vector<std::string> Set::GetDamaged() const {
    std::vector<std::string> names;
    for (const auto& cell : m_cellsAll) {
        if (cell->m_trend.IsDamaged()) names.push_back(cell->m_item.GetName());
    }
    return names;
}

bool Set::SetActual() {
    if (m_actual) return false;
    const Cell* const selected = GetSelCell();
    m_actual = true;
    if (m_mode == Trend) m_mode = m_liveMode;
    for (const auto& cell : m_cellsAll)
        cell->ShowActual();
    UpdateCells(selected);
    return true;
}

void Set::BeginLoadTrend() {
    if (!m_actual) return;
    const std::lock_guard lock(m_mutex);
    const Cell* const selected = GetSelCell();
    m_liveMode = m_mode;
    if (!FindMode()) m_mode = Trend;  // arrow keys that have a use keep it
    m_actual = false;
    m_trendFrom = m_trendActual = kovra::MAX_FTIME;
    m_trendTo = kovra::MIN_FTIME;
    m_trendActualSet = false;
    for (const auto& cell : m_cellsAll)
        cell->SetWaitingLoading();
    UpdateCells(selected);
}

/// Loads one cell, first the one that the user looks at. False when there is none left. The lock is open
/// while its file is read.
bool Set::LoadNext() {
    std::unique_lock lock(m_mutex);
    const auto isWaiting = [](const Cell* cell) { return cell && cell->m_state == Cell::Waiting; };
    Cell* cell = GetSelCell();
    if (!isWaiting(cell)) {
        const auto next = std::ranges::find_if(m_cellsAll, isWaiting, &std::unique_ptr<Cell>::get);
        cell = next == m_cellsAll.end() ? nullptr : next->get();
    }
    if (m_actual || !cell) return false;

    cell->SetLoading();
    lock.unlock();
    cell->LoadTrend(kovra::GetDataDest(m_proj->GetPath()));
    lock.lock();
    cell->SetLoaded();

    if (cell->m_trend.HasRecords()) {
        cell->GetTrendInterval(m_trendFrom, m_trendTo);
        if (!m_trendActualSet) m_trendActual = m_trendTo;
        m_trendActualSet = true;
        SetTrendAxis();
    }
    cell->SetTrendActual(m_trendActual);
    if (cell->GetNeedsReplace()) PlaceGraphs();
    return true;
}

/// Gives all cells the same time axis.
void Set::SetTrendAxis() {
    for (const auto& cell : m_cellsAll) {
        cell->SetTrendRef(m_trendFrom);
        cell->SetTrendMinMax(m_trendFrom, m_trendTo);
    }
}

/// Lets all cells show their results of a time.
void Set::ShowTime(const _FILETIME& time) {
    m_trendActual = time;
    for (const auto& cell : m_cellsAll)
        cell->SetTrendActual(time);
    PlaceGraphs();
}

/// Goes to the nearest time in one direction at which any cell has a result. A held key skips results.
void Set::StepTrend(_FILETIME nearest, void (Cell::*step)(const _FILETIME&, _FILETIME&, int) const,
                    int repeat) {
    for (const auto& cell : m_cellsAll)
        ((*cell).*step)(m_trendActual, nearest, repeat);
    if (nearest != m_trendActual) ShowTime(nearest);
}

DataLoader::DataLoader(Set& set) : m_set(set) {
    kovra::Trend::stop = false;
    m_set.BeginLoadTrend();
}

DataLoader::~DataLoader() {
    kovra::Trend::stop = true;
    WaitForFinish();
    kovra::Trend::stop = false;
}

void DataLoader::ThreadFunc() {
    while (m_run && m_set.LoadNext()) {
    }
    const std::lock_guard lock(m_set.m_mutex);
    m_set.PlaceGraphs();
}

}  // namespace wrapper
