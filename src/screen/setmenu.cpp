#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <utility>
#include <vector>

#include "base/lg.h"
#include "dialog/graph.h"
#include "dialog/meas.h"
#include "engine/engine.h"
#include "gui/jsondialog.h"
#include "gui/listbox.h"
#include "gui/messagebox.h"
#include "gui/threadbox.h"
#include "instrument/global.h"
#include "instrument/modules.h"
#include "kovra/measure/extraslimits.h"
#include "kovra/project/itempaths.h"
#include "screen/csv.h"
#include "screen/notes.h"
#include "screen/project.h"
#include "screen/route.h"
#include "screen/runups.h"
#include "screen/set.h"
#include "screen/threads.h"
#include "storage/storage.h"
#include "text/strings.h"
#include "wrapper/texts/words.h"

// What the menu of the measuring screen offers.
namespace screen {

using instrument::Modules;
using kovra::DataCellTypeParam;
using kovra::GraphProperties;

namespace {

/// Whether any of the cells shows something that can be exported. The loader may be filling them.
bool IsExportable(const wrapper::Set& set, const std::vector<graph::Cell*>& cells) {
    const auto lock = set.Lock();
    return std::ranges::any_of(cells, [](const graph::Cell* cell) {
        return cell && (cell->m_shown.isCsvAble() || cell->m_shown.isCsvTrendAble());
    });
}

}  // namespace

void Set::SetMenu(MenuTable& items) {
    const bool isMeasuring = engine::Engine::getInstance();
    if (!isMeasuring && m_set.IsActual()) AddDefinitionItems(items);
    if (isMeasuring || !m_set.IsActual())
        items.Add({{menu::MeasInfo, text::MenuMeas.MeasInfo, [this] { ShowMeas(); }, m_set.IsSel()}});
    items.Add({{menu::Limits, text::Limits.Limits, [this] { EditLimits(); }, m_set.IsLimitsEnabled()}});
    if (!isMeasuring) AddDataItems(items);
    AddGraphItems(items);
    if (isMeasuring) return;
    if (m_set.IsActual()) items.Add({{menu::PlaceNotes, text::Menu.Notes, [this] { EditPlaceNotes(); }}});
    Screen::SetMenu(items);
}

void Set::AddDefinitionItems(MenuTable& items) {
    const auto& words = text::MenuMeas;
    const bool isSel = m_set.IsSel();
    const bool canEdit = CanDefine();
    const auto create = [this] {
        DataCellTypeParam param;
        GraphProperties properties;
        wrapper::Set::GetDefaultParam(param);
        wrapper::Set::GetDefaultGraphProperties(properties);
        NewMeasDlg(param, properties);
    };
    items.Add({
        // id, words, what it does, enabled, offered
        {menu::NewMeasBasic, words.NewMeasBasic, [this] { NewFromTemplate(); }, true, canEdit},
        {menu::NewMeasAdvanced, words.NewMeasAdvanced, create, true, canEdit},
        {menu::CopyMeas, words.CopyMeas, [this] { CopyMeas(); }, isSel, canEdit},
        {menu::DeleteMeas, words.DeleteMeas, [this] { DeleteMeas(); }, isSel, canEdit},
        {menu::MeasInfo, words.MeasInfo, [this] { ShowMeas(); }, isSel},
        {menu::EditMeas, words.EditMeas, [this] { EditMeas(); }, isSel, canEdit},
    });
}

void Set::AddDataItems(MenuTable& items) {
    const auto& words = text::MenuMeas;
    const bool canExport = IsExportable(m_set, m_set.GetCells());
    const auto exportData = [this] { Export(); };
    if (!m_set.IsActual()) {
        items.Add({
            {menu::ViewActual, words.ViewActual, [this] { ViewActual(); }, true, !m_parent},
            {menu::ClearLastData, words.ClearLastData, [this] { ClearLastData(); },
             !m_loader && m_set.HasRecords() && m_set.IsAllLoaded()},
            {menu::Export, words.Export, exportData, canExport},
        });
        return;
    }
    const bool isRunup = instrument::GetModul() == Modules::Runup;
    const auto save = [this] {
        m_set.TakeBackDeletedData();
        SaveData();
        AutoForward();
    };
    const bool hasRunups = isRunup && !GetRunups(m_set.getProject()->GetPath()).empty();
    const bool hasData = m_set.IsLoadDataAble();
    // A run-up saves by itself: new results there are only what the disk has refused.
    const bool hasNew = m_set.IsSaveDataAble() || m_set.HasDeletedData();
    items.Add({
        {menu::ViewRunups, words.ViewTrend, [this] { ShowRunups(); }, hasRunups, isRunup},
        {menu::SaveData, words.SaveData, save, hasNew, !isRunup || hasNew},
        {menu::ClearData, words.ClearData, [this] { ClearData(); }, hasData, !isRunup},
        {menu::ViewTrend, words.ViewTrend, [this] { LoadData(); }, hasData, !isRunup},
        {menu::Export, words.Export, exportData, canExport},
    });
}

void Set::AddGraphItems(MenuTable& items) {
    const graph::Cell* const cell = m_set.GetSelCell();
    const bool canEdit = cell && dialog::Graph::IsEnabled(cell->m_item.data.datacell.definition.type);
    const auto maximize = [this] {
        m_set.MaxMin();
        RefreshGraphs();
    };
    items.Add({
        {menu::GraphMaxMin, text::MenuMeas.GraphMaxMin, maximize, m_set.IsSel()},
        {menu::GraphProperties, text::MenuMeas.GraphProperties, [this] { EditGraph(); }, canEdit},
    });
}

// --- Definitions ---

void Set::NewFromTemplate() {
    const kovra::MeasTemplates& templates = instrument::GetMeasTemplates();
    gui::Listbox list;
    for (const kovra::MeasTemplate& item : templates.Items())
        list.AddItem(gui::createListItemText(wrapper::measTemplate2str(item)));

    const bool imperial = instrument::GetGlobal().units == kovra::ImperialMetric::Imperial;
    GraphProperties properties;
    wrapper::Set::GetDefaultGraphProperties(properties);
    while (list.DoModal() == 1) {
        const kovra::MeasTemplate& chosen = templates[list.GetSel()];
        if (NewMeasDlg(chosen.GetParam(instrument::GetSpeedUnit(), imperial), properties)) return;
    }
}

/// Lets the user complete a new definition. True when he has added it.
bool Set::NewMeasDlg(DataCellTypeParam param, GraphProperties properties) {
    dialog::Meas dialog(param);
    if (dialog.DoModal() != 1) return false;
    properties.CheckScale(properties.IsInDecibels(param.type), dialog.Get().type);
    m_set.Add(dialog.Get(), properties);
    RefreshGraphs();
    return true;
}

void Set::CopyMeas() {
    DataCellTypeParam param;
    GraphProperties properties;
    m_set.GetParam(param);
    m_set.GetGraphProperties(properties);
    NewMeasDlg(param, properties);
}

void Set::EditMeas() {
    if (m_set.IsFromPqs()) return Refuse(text::Messages.CannotEditPqsItems);
    if (!OfferToSave()) return;  // asked first: a failure after the dialog would cost the user his changes
    DataCellTypeParam param;
    m_set.GetParam(param);
    dialog::Meas dialog(param);
    if (dialog.DoModal() != 1 || dialog.Get() == param) return;
    m_set.SetParam(dialog.Get());
    RefreshGraphs();
}

void Set::ShowMeas() {
    DataCellTypeParam param;
    m_set.GetParam(param);
    dialog::Meas dialog(param);
    dialog.m_readonly = true;
    dialog.DoModal();
}

void Set::DeleteMeas() {
    if (m_set.IsFromPqs()) {
        gui::ShowError(text::Messages.CannotDeletePqsItems);
        return;
    }
    const graph::Cell& cell = *m_set.GetSelCell();
    const bool isMeasured =
        cell.m_live.m_newData || m_set.getProject()->HasDataCellData(cell.m_item.id, true);
    if (isMeasured && !Ask(text::Common.DeleteQuestion)) return;
    m_set.Delete();
    RefreshGraphs();
}

void Set::EditLimits() {
    const bool isFixed = m_set.IsFromPqs();
    if (isFixed) Refuse(text::Messages.CannotEditPqsItems);

    kovra::ProjectAnalyser& project = *m_set.getProject();
    Json::Value alarms = (m_parent ? m_parent->m_set : m_set).getProject()->GetAlarms();
    if (alarms.isNull()) alarms = kovra::ProjectAnalyser::GetDefaultAlarms();
    const kovra::kovra_item& item = m_set.GetSelCell()->m_item;
    kovra::Ex::LimitsSetup setup(project.GetLimits(item.id), alarms, item.data.datacell.definition, nullptr);
    if (gui::JsonDialog(setup, isFixed).DoModal() == 0 || isFixed) return;
    project.SetLimits(item.id, setup.value, alarms);
    RefreshGraphs();
}

void Set::EditGraph() {
    GraphProperties properties;
    m_set.GetGraphProperties(properties);
    dialog::Graph dialog(properties, m_set.GetSelCell()->m_item.data.datacell.definition.type);
    if (dialog.DoModal() != 1) return;
    m_set.SetGraphProperties(dialog.Get());
    RefreshGraphs();
}

void Set::EditPlaceNotes() {
    const kovra::kovra_item* const place = m_set.getActualMeasplaceItem();
    if (!place) return;
    const std::string& project = m_set.getProject()->GetPath();
    const std::string notices = kovra::GetNoticesDir(project);
    // The place of a set has no name: the set is its whole project.
    const std::string name = *place->name ? place->GetName() : m_set.getProject()->GetName();
    EditNotes({project, notices, kovra::GetNoticesFile(place->id, notices)}, name, m_set.GetSaveTime(false));
}

// --- Stored results ---

void Set::LoadData() {
    m_loader = std::make_unique<wrapper::DataLoader>(m_set);
    m_loader->Start();
    // In trend mode the keys up and down lead to the neighbouring places of a route, which only a user who
    // came that way expects.
    if (!m_view.fromTree || m_view.repeat) m_set.SetTrendMode();
    RefreshGraphs();
}

void Set::EndLoading() {
    m_loader.reset();
    RefreshGraphs();
    TellMissing();
}

/// Some stored results may have been too many for the memory, or lie behind a damaged one.
void Set::TellMissing() const {
    if (!m_set.IsAllLoaded()) gui::ShowError(text::Messages.NotAllLoaded);
    const std::vector<std::string> damaged = m_set.GetDamaged();
    if (!damaged.empty()) gui::ShowError(text::Messages.ResultDamaged, damaged);
}

void Set::ViewActual() {
    m_loader.reset();
    m_set.SetActual();
    RefreshGraphs();
}

void Set::ClearData() {
    if (!Ask(text::Common.ClearDataQuestion)) return;
    ClearDataThread job(m_set);
    RunJob(job);
    RefreshGraphs();
}

void Set::ClearLastData() {
    if (!Ask(text::Common.ClearLastDataQuestion)) return;
    base::ProcessThreadEx job([this] { m_set.ClearLastData(); }, text::Common.Clearing);
    RunJob(job);
    RefreshGraphs();
}

void Set::Export() {
    MenuTable items;
    items.Add({
        {menu::ExportOne, text::MenuMeas.ExportToCsv, [this] { RunExport(false); },
         IsExportable(m_set, {m_set.GetSelCell()})},
        {menu::ExportAll, text::MenuMeas.ExportToCsvAll, [this] { RunExport(true); }},
    });
    items.Choose();
}

/// False when the user doesn't want to wait until all results are loaded.
bool Set::AwaitLoader() {
    if (!m_loader) {
        if (!m_set.IsActual()) TellMissing();  // the exported table doesn't say what is missing
        return true;
    }
    auto loader = std::exchange(m_loader, nullptr);  // the timer would end it under the box
    const auto isDone = [&loader] { return !loader->m_exec; };
    const bool isLoaded =
        gui::WaitFor(text::Common.Loading, std::chrono::hours(1), isDone) == gui::Waited::Happened;
    m_loader = std::move(loader);
    if (isLoaded) EndLoading();
    return isLoaded;
}

void Set::RunExport(bool all) try {
    if (!AwaitLoader()) return;
    ExportCsvThread job(m_set, GetStorage(), m_route, all);
    gui::RunJob(job, gui::Appears::AtTick);
} catch (const storage::ExceptionStorage&) {
    // The user has seen why.
}

// --- Recorded run-ups ---

void Set::ShowRunups() {
    const std::string project = m_set.getProject()->GetPath();
    for (int selected = -1;;) {
        Runups list(project, selected);
        if (list.DoModal() != 1) return;
        ShowRunup(list.GetName());
        selected = list.GetSel();
    }
}

void Set::ShowRunup(const std::string& name) {
    const auto& words = text::RunupError;
    base::lg::text(base::lg::trace, "loading trend");
    kovra::ProjectAnalyser recording;
    const std::string project = m_set.getProject()->GetPath();
    const kovra::Ret code = RunJob(text::Common.Loading, [&] { return recording.Open(project, name); });
    if (code != kovra::Ret::NoError) {
        base::lg::text(base::lg::error, "loading trend: error open %s %s %d %s", project.c_str(),
                       name.c_str(), int(code), std::strerror(errno));
        return InterfaceError(words.ErrorWhileLoadingTrend, code);
    }
    const kovra::kovra_item* const root = recording.GetRootItem();
    if (!root) {
        base::lg::text(base::lg::error, "loading trend: error rootItem is null");
        return InternalError(words.ErrorWhileLoadingTrend);
    }
    TellDamage(recording);
    Set screen(*this, name);
    if (!screen.Load(recording, root->id)) return;
    screen.m_set.Synchronize(m_set);
    screen.DoModal();
    m_set.Synchronize(screen.m_set);
    wrapper::Set::SaveProjectInThread(&recording);
    RefreshGraphs();
}

}  // namespace screen
