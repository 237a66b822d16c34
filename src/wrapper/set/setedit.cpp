#include <algorithm>

#include "base/lg.h"
#include "base/processthread.h"
#include "graph/values.h"
#include "gui/messagebox.h"
#include "gui/threadbox.h"
#include "instrument/global.h"
#include "kovra/core/fileutils.h"
#include "kovra/measure/extraslimits.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/notes.h"
#include "text/strings.h"
#include "utils/string.h"
#include "wrapper/run/item.h"
#include "wrapper/run/mp.h"
#include "wrapper/set/set.h"
#include "wrapper/texts/exceptions.h"
#include "wrapper/texts/titles.h"

// The measurement set as far as it changes and describes the data cells of its place.
namespace wrapper {

using base::lg::FailedCall;
using graph::Cell;
using kovra::DataCellTypeParam;
using kovra::kovra_item;

namespace {

kovra::StringCoded GetCellName(const DataCellTypeParam& param) {
    text::formaterex name(128);
    meas2str(param, true, name);
    return {name.Finish()};
}

}  // namespace

bool Set::Add(const DataCellTypeParam& param, const kovra::GraphProperties& properties) {
    if (!m_actual) return false;
    const Cell* const selected = GetSelCell();
    const uint32_t after = selected ? selected->m_item.id : kovra::ProjectAnalyser::NO_ID;
    kovra_item* item = nullptr;
    if (m_proj->AddItem(item, m_id, after, GetCellName(param), false) != kovra::Ret_OK)
        return FailedCall("m_proj->AddItem(item, m_id, after, name, false)");
    item::SetParams(*item, param);
    item::SetProperties(*item, properties);

    const auto place = selected ? m_cellsAll.begin() + GetIndexInAll(selected) + 1 : m_cellsAll.end();
    UpdateCells(m_cellsAll.insert(place, MakeCell(*item))->get());
    return true;
}

bool Set::SetParam(const DataCellTypeParam& param) {
    if (!m_actual) return false;
    Cell* const cell = GetSelCell();
    if (!cell) return FailedCall("IsSel()");
    const bool wasJudged = cell->IsJudged();
    const DataCellTypeParam old = cell->m_item.data.datacell.definition;
    if (!Redefine(*cell, param)) return false;
    PlaceGraphs();

    // Stored limits name their unit, but not their detector.
    const uint32_t id = cell->m_item.id;
    const double factor = graph::GetDetectFactor(old, param);
    if (factor != 0 && factor != 1) {
        Json::Value limits = m_proj->GetLimits(id);
        kovra::Ex::ConvertLimits(limits, factor, 0);
        m_proj->SetLimits(id, limits, m_proj->GetAlarms());
    }
    const bool isJudged = cell->IsJudged();
    // Limits go when they judge nothing any more, and when they were made for a quantity that has nothing to
    // do with the new one.
    const bool areRelated = kovra::IsDefinedValue(graph::Convert(1, old, param));
    if (areRelated ? wasJudged && !isJudged : wasJudged || isJudged) {
        m_proj->SetLimits(id, {}, {});
        gui::ShowError(text::Limits.MsgLimitsRemoved);
    }
    return true;
}

bool Set::Redefine(Cell& cell, const DataCellTypeParam& param) {
    const DataCellTypeParam& old = cell.m_item.data.datacell.definition;
    const uint32_t id = cell.m_item.id;
    kovra::GraphProperties properties = cell.m_item.data.datacell.graph;
    properties.CheckScale(properties.IsInDecibels(old.type), param.type);
    if (DataCellTypeParam::IsTolerable(old, param) || !m_proj->HasDataCellData(id, true)) {
        kovra_item item = cell.m_item;
        item::SetParams(item, param);
        item::SetProperties(item, properties);
        item.SetName(GetCellName(param));
        if (m_proj->EditItem(item, true) != kovra::Ret_OK) return FailedCall("m_proj->EditItem(item, true)");
        cell.SetItem(item);
        cell.LoadRef(m_proj);
        return true;
    }

    // The results stay with their item, which only the trend view shows from now on.
    kovra_item* kept = nullptr;
    if (m_proj->DeleteDataCellItem(m_id, id, kept) != kovra::Ret_OK || !kept)
        return FailedCall("m_proj->DeleteDataCellItem(m_id, id, kept)");
    kovra_item* added = nullptr;
    if (m_proj->AddItem(added, m_id, id, GetCellName(param), false) != kovra::Ret_OK)
        return FailedCall("m_proj->AddItem(added, m_id, id, name, false)");
    item::SetParams(*added, param);
    item::SetProperties(*added, properties);
    m_proj->SetLimits(added->id, m_proj->GetLimits(id), m_proj->GetAlarms());
    cell.SetItem(*added);
    m_cellsAll.insert(m_cellsAll.begin() + GetIndexInAll(&cell), MakeCell(*kept));
    return true;
}

bool Set::SetGraphProperties(const kovra::GraphProperties& properties) {
    const std::lock_guard lock(m_mutex);
    Cell* const cell = GetSelCell();
    if (!cell) return FailedCall("IsSel()");
    if (!cell->SetProperties(properties)) return FailedCall("cell->SetProperties(properties)");
    UpdateProjItem(*cell);
    PlaceGraphs();
    return true;
}

bool Set::Delete() {
    if (!m_actual) return false;
    const Cell* const cell = GetSelCell();
    if (!cell) return FailedCall("IsSel()");
    const uint32_t id = cell->m_item.id;
    if (!m_proj->GetChild(m_id, id)) return FailedCall("m_proj->GetChild(m_id, id)");
    const auto remove = [&] { CheckRet(text::Messages.ErrSavingProject, m_proj->DeleteItem(m_id, id)); };
    base::ProcessThreadEx job(remove, text::Common.Deleting);
    gui::RunJob(job, gui::Appears::Late);
    m_cellsAll.erase(m_cellsAll.begin() + GetIndexInAll(cell));
    UpdateCells(nullptr);
    return true;
}

/// Keeps in the project what has changed in a cell's copy of its item.
void Set::UpdateItem(kovra::ProjectAnalyser& project, const Cell& cell) {
    if (project.EditItem(cell.m_item, false) != kovra::Ret_OK)
        FailedCall("project.EditItem(cell.m_item, false)");
}

void Set::Synchronize(const Set& other) {
    for (const auto& cell : m_cellsAll) {
        const uint32_t id = cell->m_item.id;
        const auto twin = std::ranges::find(other.m_cellsAll, id, [](const auto& c) { return c->m_item.id; });
        if (twin == other.m_cellsAll.end()) continue;
        const kovra::DataCellParam& theirs = (*twin)->m_item.data.datacell;
        if (!DataCellTypeParam::IsTolerable(cell->m_item.data.datacell.definition, theirs.definition))
            continue;
        if (cell->SetProperties(theirs.graph)) UpdateProjItem(*cell);
        m_proj->SetLimits(id, other.m_proj->GetLimits(id), other.m_proj->GetAlarms());
    }
}

std::string Set::GetActualNote() const {
    if (!m_actual || !getActualMeasplaceItem()) return "";
    kovra::TimeInfo time;
    kovra::ft2tinfo(GetSaveTime(false), time);

    std::vector<kovra::Note> notes;
    const std::string path = kovra::GetNoticesDest(m_proj->GetPath(), m_id);
    kovra::NotesReader reader;
    if (!reader.read(path, notes) && kovra::ExistsPath(path))
        base::lg::text(base::lg::error, "notes: error read %s: %s", path.c_str(),
                       reader.getErrorDetail().c_str());
    std::string texts;
    for (const kovra::Note& note : notes) {
        if (note.time != time) continue;
        if (!texts.empty()) texts += ' ';
        texts += utils::string::rtrim_copy(note.text);
    }
    utils::string::replaceAll(texts, "\r\n", " ");
    utils::string::replaceAll(texts, "\n", " ");
    return texts;
}

void Set::getUsedChannels(std::set<uint8_t>& ac, std::set<uint8_t>& dc) const {
    for (const auto& cell : m_cellsAll) {
        cell->m_item.data.datacell.definition.GetAcChannels(ac);
        cell->m_item.data.datacell.definition.GetDcChannels(dc);
    }
}

bool Set::compareAcSensors(const kovra::ACSensorParam& a, const kovra::ACSensorParam& b, bool withAngle) {
    return a.sensitivity == b.sensitivity && a.unit == b.unit && a.icp == b.icp &&
           (!withAngle || a.angle == b.angle);
}

bool Set::compareDcSensors(const kovra::DCSensorParam& a, const kovra::DCSensorParam& b, bool withAngle) {
    return a.sensitivity == b.sensitivity && a.offset == b.offset && a.unit == b.unit &&
           (!withAngle || a.angle == b.angle);
}

void Set::getNeedsAngles(bool& ac, bool& dc) const {
    ac = dc = false;
    for (const auto& cell : m_cellsAll) {
        const DataCellTypeParam& definition = cell->m_item.data.datacell.definition;
        if (!definition.NeedsSensorAngles()) continue;
        ac |= definition.IsAc();
        dc |= definition.IsDc();
    }
}

bool Set::loadSensors() {
    const kovra_item* const place = getActualMeasplaceItem();
    if (!place) return false;
    const instrument::GlobalSettings& global = instrument::GetGlobal();
    if (!(place->IsFromPqs() ? global.checkRouteSensors : global.checkOffRouteSensors)) {
        if (instrument::GetModul() == instrument::Modules::Route) mp::TellPulses(GetPlacePulses());
        return false;
    }
    std::set<uint8_t> ac, dc;
    getUsedChannels(ac, dc);
    return mp::loadSensors(*place->data.measplace, ac, dc, GetPlacePulses());
}

}  // namespace wrapper
