#include "wrapper/set/set.h"

#include <algorithm>

#include "graphic/fonts.h"
#include "gui/lines.h"
#include "instrument/global.h"
#include "text/strings.h"
#include "wrapper/run/datacell.h"
#include "wrapper/run/gp.h"
#include "wrapper/run/runstart.h"
#include "wrapper/set/speeddetection.h"
#include "wrapper/texts/texts.h"

namespace wrapper {

namespace color = graphic::color;
namespace fonts = graphic::fonts;
using graph::Cell;

Set::Set() = default;

Set::~Set() {
    EndMeas();
}

bool Set::Load(kovra::ProjectAnalyser* project, unsigned id) {
    m_proj = project;
    m_id = id;
    for (const kovra::kovra_item* item : project->GetChildren(id)) {
        if (!item->IsDataCell()) return base::lg::FailedCall("item->IsDataCell()");
        m_cellsAll.push_back(MakeCell(*item));
    }
    CreateValids();
    return true;
}

std::unique_ptr<Cell> Set::MakeCell(const kovra::kovra_item& item) {
    auto cell = std::make_unique<Cell>(m_alarms);
    cell->SetItem(item);
    cell->LoadRef(m_proj);
    if (speeddetection::variableSpeedType == kovra::variableSpeed_None)
        cell->m_runningSpeed = GetPlaceSpeed();
    return cell;
}

const kovra::kovra_item* Set::getActualMeasplaceItem() const {
    const kovra::kovra_item* const item = m_proj ? m_proj->GetItem(m_id) : nullptr;
    return item && item->data.level == kovra::LVL_MEASPLACE ? item : nullptr;
}

// The shown cells and the selected one

/// A deleted data cell stays in the trend view as long as it has results, and a recording has no trend.
bool Set::IsShown(const Cell& cell) const {
    const kovra::DataCellParam& param = cell.m_item.data.datacell;
    if (cell.m_state == Cell::Live) return param.valid;
    return param.definition.type != kovra::DataType::Record && m_proj->IsItemToSave(cell.m_item);
}

void Set::CreateValids() {
    m_cellsValid.clear();
    for (const auto& cell : m_cellsAll) {
        if (IsShown(*cell)) m_cellsValid.push_back(cell.get());
    }
}

/// To be called when other cells may have to be shown than before.
void Set::UpdateCells(const Cell* selected) {
    CreateValids();
    if (selected) SelById(selected->m_item.id);
    PlaceGraphs();
}

size_t Set::GetIndexInAll(const Cell* cell) const {
    return std::ranges::find(m_cellsAll, cell, &std::unique_ptr<Cell>::get) - m_cellsAll.begin();
}

void Set::GetParam(kovra::DataCellTypeParam& out) const {
    if (IsSel())
        out = GetSelCell()->m_item.data.datacell.definition;
    else
        GetDefaultParam(out);
}

void Set::GetGraphProperties(kovra::GraphProperties& out) const {
    if (IsSel())
        out = GetSelCell()->m_item.data.datacell.graph;
    else
        GetDefaultGraphProperties(out);
}

void Set::GetDefaultParam(kovra::DataCellTypeParam& out) {
    datacell::SetDefaults(out);
}

void Set::GetDefaultGraphProperties(kovra::GraphProperties& out) {
    gp::SetDefaults(out);
}

bool Set::IsLimitsEnabled() const {
    return IsSel() && GetSelCell()->m_item.data.datacell.definition.LimitsEnabled();
}

bool Set::IsFromPqs() const {
    return IsSel() && GetSelCell()->m_item.IsFromPqs();
}

// Layout

void Set::SetRegion(const graphic::Region& region) {
    const std::lock_guard lock(m_mutex);
    const int header = fonts::getheight(0);
    m_regionHeader = {region.x1, region.y1, region.x2, region.y1 + header};
    m_regionCells = {region.x1, region.y1 + header + 1, region.x2, region.y2};
    PlaceGraphs();
}

void Set::MaxMin() {
    const std::lock_guard lock(m_mutex);
    m_maximized = !m_maximized;
    PlaceGraphs();
}

void Set::PlaceGraphs() {
    if (m_cellsValid.empty()) {
        m_sel = m_first = m_last = 0;
        return;
    }
    const auto count = static_cast<unsigned>(m_cellsValid.size());
    if (m_sel >= count) m_sel = count - 1;  // in one step: the screen reads m_sel without the lock
    if (m_last >= count) m_last = count - 1;
    for (unsigned i = 0; i < count; ++i)
        m_cellsValid[i]->SetSelected(i == m_sel);
    if (m_maximized) return m_cellsValid[m_sel]->SetRegion(m_regionCells);
    m_first = std::min(m_first, m_sel);

    const int room = m_regionCells.Height();
    std::vector<int> heights;
    for (const Cell* cell : m_cellsValid)
        heights.push_back(std::min(cell->GetMinHeight(), room));

    // Shows the cells from m_first down, as many as fit. When the selected one is not among them, it becomes
    // the last one. In that case, or when the last cell of all is shown, cells above fill the room that is
    // left.
    int free = room - heights[m_first];
    for (m_last = m_first; m_last + 1 < count && heights[m_last + 1] <= free;)
        free -= heights[++m_last];
    const bool isEnd = m_last + 1 == count;
    if (isEnd ? m_first > 0 : m_last < m_sel) {
        if (!isEnd) m_last = m_sel;
        free = room - heights[m_last];
        for (m_first = m_last; m_first > 0 && heights[m_first - 1] <= free;)
            free -= heights[--m_first];
    }

    // What is left goes to the cells that gain from it, if there are any.
    const auto isDynamic = [this](unsigned i) { return m_cellsValid[i]->GetDynamicGraphsCnt() > 0; };
    int dynamic = 0;
    for (unsigned i = m_first; i <= m_last; ++i)
        dynamic += isDynamic(i);
    const int sharers = dynamic > 0 ? dynamic : static_cast<int>(m_last - m_first + 1);
    int odd = free % sharers;
    int top = m_regionCells.y1;
    for (unsigned i = m_first; i <= m_last; ++i) {
        int height = heights[i];
        if (dynamic == 0 || isDynamic(i)) height += free / sharers + (odd-- > 0);
        m_cellsValid[i]->SetRegion({m_regionCells.x1, top, m_regionCells.x2, top + height - 1});
        top += height;
    }
}

/// The cells that have room on the screen.
std::span<Cell* const> Set::GetVisible() const {
    if (m_cellsValid.empty()) return {};
    if (m_maximized) return std::span(m_cellsValid).subspan(m_sel, 1);
    return std::span(m_cellsValid).subspan(m_first, m_last - m_first + 1);
}

// Arrow keys

/// Whether the arrow keys have something to do in a mode.
bool Set::CheckMode(ArrowMode mode) const {
    const Cell* const cell = GetSelCell();
    switch (mode) {
        case Select:
        case Position:
            return m_cellsValid.size() >= 2;
        case Cursor:
            return cell && (cell->IsCursorDown() || cell->IsCursorLeft() || cell->IsCursorRight() ||
                            cell->IsCursorUp());
        case Zoom:
            return cell &&
                   (cell->IsZoomDown() || cell->IsZoomLeft() || cell->IsZoomRight() || cell->IsZoomUp());
        case Move:
            return cell &&
                   (cell->IsMoveDown() || cell->IsMoveLeft() || cell->IsMoveRight() || cell->IsMoveUp());
        case Trend:
            return !m_actual;
    }
    return false;
}

/// The next mode that has a use; the same one when no other has.
Set::ArrowMode Set::FindNext(ArrowMode mode) const {
    const ArrowMode from = mode;
    do {
        mode = mode == Trend ? Select : static_cast<ArrowMode>(mode + 1);
    } while (mode != from && !CheckMode(mode));
    return mode;
}

/// What the arrow keys do now: the chosen mode, or as long as that has no use the next one that has. Trend
/// comes last, and not before there are results: in a route it leads to other places, where a user who waits
/// for his cursor doesn't want to go.
std::optional<Set::ArrowMode> Set::FindMode() const {
    if (CheckMode(m_mode)) return m_mode;
    ArrowMode next = FindNext(m_mode);
    if (next == Trend) next = FindNext(Trend);
    if (!CheckMode(next) || (next == Trend && !m_trendActualSet)) return {};
    return next;
}

bool Set::IsTrendMode() const {
    const std::lock_guard lock(m_mutex);
    return FindMode() == Trend;
}

void Set::Sel(unsigned index) {
    if (index >= m_cellsValid.size()) return;
    m_sel = index;
    PlaceGraphs();
}

void Set::SelById(uint32_t id) {
    const auto found = std::ranges::find(m_cellsValid, id, [](const Cell* cell) { return cell->m_item.id; });
    if (found != m_cellsValid.end()) m_sel = static_cast<unsigned>(found - m_cellsValid.begin());
}

/// Selects a cell for the arrow keys. They stay in the mode Select, also when the mode that the user chose
/// before has a use again.
void Set::Choose(unsigned index) {
    if (index >= m_cellsValid.size()) return;
    m_mode = Select;
    Sel(index);
}

/// Exchanges the selected cell with another one, here and in the project.
void Set::SwapWith(unsigned index) {
    if (index >= m_cellsValid.size()) return;
    Cell*& a = m_cellsValid[m_sel];
    Cell*& b = m_cellsValid[index];
    if (m_proj->Swap(m_id, a->m_item.id, b->m_item.id) != kovra::Ret_OK) {
        base::lg::FailedCall("m_proj->Swap(m_id, a->m_item.id, b->m_item.id)");
        return;
    }
    std::swap(m_cellsAll[GetIndexInAll(a)], m_cellsAll[GetIndexInAll(b)]);
    std::swap(a, b);
    Sel(index);
}

void Set::Tab() {
    const std::lock_guard lock(m_mutex);
    m_mode = FindNext(FindMode().value_or(m_mode));
}

void Set::Up(int step) {
    const std::lock_guard lock(m_mutex);
    const std::optional<ArrowMode> mode = FindMode();
    if (mode == Select) Choose(m_sel - 1);  // does nothing at the first cell
    if (mode == Position) SwapWith(m_sel - 1);
    if (mode == Cursor) GetSelCell()->CursorUp(step);
    if (mode == Zoom) GetSelCell()->ZoomUp();
    if (mode == Move) GetSelCell()->MoveUp();
}

void Set::Down(int step) {
    const std::lock_guard lock(m_mutex);
    const std::optional<ArrowMode> mode = FindMode();
    if (mode == Select) Choose(m_sel + 1);
    if (mode == Position) SwapWith(m_sel + 1);
    if (mode == Cursor) GetSelCell()->CursorDown(step);
    if (mode == Zoom) GetSelCell()->ZoomDown();
    if (mode == Move) GetSelCell()->MoveDown();
}

void Set::Left(int step) {
    const std::lock_guard lock(m_mutex);
    const std::optional<ArrowMode> mode = FindMode();
    if (mode == Cursor) GetSelCell()->CursorLeft(step + 1);
    if (mode == Zoom) GetSelCell()->ZoomLeft();
    if (mode == Move) GetSelCell()->MoveLeft();
    if (mode == Trend) StepTrend(m_trendFrom, &Cell::GetTrendPrevious, step);
}

void Set::Right(int step) {
    const std::lock_guard lock(m_mutex);
    const std::optional<ArrowMode> mode = FindMode();
    if (mode == Cursor) GetSelCell()->CursorRight(step + 1);
    if (mode == Zoom) GetSelCell()->ZoomRight();
    if (mode == Move) GetSelCell()->MoveRight();
    if (mode == Trend) StepTrend(m_trendTo, &Cell::GetTrendNext, step);
}

// Drawing

void Set::Draw(graphic::Painter& painter) {
    const std::lock_guard lock(m_mutex);
    // First the cells: there a cursor gets its place, and with it a use for the arrow keys.
    for (Cell* cell : GetVisible())
        cell->Draw(painter);
    painter.SetColor(color::graphBckg);
    painter.FillRegion(m_regionHeader);
    WriteLeft(painter, WriteRight(painter));
}

/// Writes what the arrow keys do, and the speed, up to a column.
void Set::WriteLeft(graphic::Painter& painter, int end) const {
    const auto& modes = text::ArrowModes;
    const std::string* const names[] = {&modes.Select, &modes.Position, &modes.Cursor,
                                        &modes.Zoom,   &modes.Move,     &modes.Trend};
    text::formaterex header(128);
    if (IsSel()) header.Add("%u/%zu ", m_sel + 1, m_cellsValid.size());
    const std::optional<ArrowMode> mode = FindMode();
    if (mode) header.AddStr(*names[*mode]);

    const auto [speed, isFromPlace] = getDefaultSpeed();
    if (speed > 0) {
        if (mode) header.AddStr(", ");
        header.Add("%s: ", text::SpeedDetection.Speed.c_str());
        rev2str(speed, header);
        header.Add(" %s", instrument::GetSpeedUnitText());
        if (isFromPlace) header.Add(" (%s)", text::MeasDlg.DataTypeVesko.c_str());
    }
    painter.SetColor(color::graphFrg);
    painter.SetFont(fonts::get(0));
    const int x = m_regionHeader.x1;
    painter.TextLT(x, m_regionHeader.y1, gui::CutText(header.Finish(), end - x, fonts::get(0)).c_str());
}

/// Writes the state of the run, how long a run can be saved, or the time that is shown. Answers how far
/// WriteLeft may go: to the edge when a state stands there, whose width isn't known, else up to the text.
int Set::WriteRight(graphic::Painter& painter) {
    const int x = m_regionHeader.x2;
    const int y = m_regionHeader.y1;
    const bool isRunning = engine::Engine::getInstance();
    if (isRunning || (m_actual && !IsContinualSaving())) {
        m_status.setRunning(isRunning);
        if (!isRunning) m_status.setDone(IsAllDone());
        m_status.drawRightTop(painter, x, y, nullptr);
        return x;
    }

    text::formaterex header(128);
    if (m_actual) {
        const double seconds = calcContinualSeconds();
        if (seconds >= 0) seconds2str(seconds, header);
    } else if (m_trendActualSet) {
        ft2str(m_trendActual, header);
    } else if (std::ranges::all_of(m_cellsAll,
                                   [](const auto& cell) { return cell->m_state == Cell::Loaded; })) {
        header.AddStr(text::Common.NoData);
    }
    const char* const text = header.Finish();
    painter.SetColor(color::graphFrg);
    painter.SetFont(fonts::get(0));
    painter.TextRT(x, y, text);
    return x - fonts::getwidth(0, text) - fonts::getwidth(0, " ");
}

}  // namespace wrapper
