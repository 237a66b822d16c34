#include "screen/tree.h"

#include <set>

#include "base/brand.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "kovra/core/string.h"
#include "kovra/project/itempaths.h"
#include "screen/notes.h"
#include "screen/project.h"
#include "screen/route.h"
#include "screen/threads.h"
#include "text/strings.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/run/item.h"

namespace screen {

using kovra::kovra_item;
using kovra::Ret;
namespace key = gui::key;

Tree::Tree(kovra::ProjectAnalyser& project) : m_project(project), m_item(project.GetRootItem()) {
    gui::desktop::UseStatus2(true);
}

Tree::~Tree() {
    gui::desktop::UseStatus2(false);
}

// --- The window ---

bool Tree::IsMachine() const {
    return m_item->data.level == kovra::LVL_MACHINE;
}

void Tree::OnBegin() {
    CreateClientCanvas();
    FillBackground();
    createList();
}

void Tree::OnRefresh() {
    FillBackground();
}

void Tree::OnFocus() {
    const bool any = m_list && m_list->GetCount() > 0;
    const std::string& open = IsMachine() ? text::Func.Start : text::Func.Ok;
    gui::desktop::setfunc(text::Func.Back, text::Func.Menu, any ? open : "");
}

void Tree::createList() {
    auto list = std::make_unique<gui::Treebox>();
    if (base::brand::isRouteCreationEnabled())
        list->m_hint = GetMenuHint(IsMachine() ? text::MenuPoint.NewPoint : text::MenuMachine.NewMachine);
    CreateTreeListThread job(*list, m_project, m_item->id);
    RunJob(job);
    m_list = std::move(list);
    m_list->BeginModeless();
    GoTo(m_project, *m_item);
    if (focused == this) OnFocus();
}

bool Tree::ProcessEvent(const events::Event& event) {
    if (gui::IsPress(event)) {
        ProcessKey(event);
    } else if (gui::IsPressOrRepeat(event)) {
        m_list->Event(event);
    }
    return event.source == events::SOURCE_KEYBOARD;
}

void Tree::ProcessKey(const events::Event& event) {
    if ((event.code == key::F3 || event.code == key::Enter) && !IsEndSeen()) return;
    switch (event.code) {
        case key::Enter:
        case key::Right:
            return Down(false);
        case key::F3:
            return Down(true);
        case key::F1:
        case key::Left:
            return Up();
        case key::F2:
            Menu();
            return;
        default:
            m_list->Event(event);
    }
}

// --- Walking ---

void Tree::Down(bool start) {
    const kovra_item* const item = m_list->GetSelTreeItem();
    if (!item) return;
    if (item->data.level == kovra::LVL_MEASPLACE) return Measure(start);
    m_item = item;
    createList();
}

/// From one place the user may step on to others.
void Tree::Measure(bool start) {
    PlaceView view = {.start = start, .fromTree = true};
    while (true) {
        view.hasNext = m_list->GetNextEnabled() >= 0;
        view.hasPrevious = m_list->GetPrevEnabled() >= 0;
        const Step step = ShowPlace(m_project, *m_list->GetSelTreeItem(), view);
        if (step == Step::None) break;
        m_list->SetSel(step == Step::Next ? m_list->GetNextEnabled() : m_list->GetPrevEnabled());
        view.repeat = true;
    }
    const uint32_t last = m_list->GetSelId();
    createList();
    m_list->SetSelId(last);
    SelectNextIfMeasured(*m_list);
}

void Tree::Up() {
    const uint32_t id = m_item->id;
    if (const kovra_item* const parent = m_project.GetParent(id)) {
        m_item = parent;
        createList();
        m_list->SetSelId(id);
        SelectNextIfMeasured(*m_list);
    } else if (CloseProject(m_project)) {
        Quit(1);
    }
}

// --- The menu ---

void Tree::SetMenu(MenuTable& items) {
    const bool machine = IsMachine();
    const auto& machines = text::MenuMachine;
    const auto& points = text::MenuPoint;
    const bool any = m_list->GetSelTreeItem();
    // Without any results there is no need to look for those of each data cell.
    const bool filled = any && kovra::ProjectAnalyser::HasData(m_project.GetRoot(), m_project.GetName()) &&
                        m_project.HasItemData(m_list->GetSelId(), true);
    const bool creates = base::brand::isRouteCreationEnabled();
    const auto clearData = [this] {
        Change(text::Common.ClearDataQuestion, text::Common.Clearing,
               [this](uint32_t parent, uint32_t id) { return m_project.ClearItem(parent, id); });
    };
    const auto clearChecks = [this] {
        Change(text::Common.ClearChecksQuestion, text::Common.Clearing,
               [this](uint32_t parent, uint32_t id) { return m_project.ClearChecksItem(parent, id); });
    };
    items.Add({
        // id, words, what it does, enabled, offered
        {machine ? menu::NewPoint : menu::NewMachine, machine ? points.NewPoint : machines.NewMachine,
         [this] { Add(); }, true, creates},
        {machine ? menu::CopyPoint : menu::CopyMachine, machine ? points.CopyPoint : machines.CopyMachine,
         [this] { Copy(); }, any, creates},
        {machine ? menu::RenamePoint : menu::RenameMachine,
         machine ? points.RenamePoint : machines.RenameMachine, [this] { Rename(); }, any, creates},
        {machine ? menu::DeletePoint : menu::DeleteMachine,
         machine ? points.DeletePoint : machines.DeleteMachine, [this] { Delete(); }, any, creates},
        {machine ? menu::ClearPointData : menu::ClearMachineData,
         machine ? points.ClearPointData : machines.ClearMachineData, clearData, filled},
        {machine ? menu::ClearPointChecks : menu::ClearMachineChecks,
         machine ? points.ClearPointChecks : machines.ClearMachineChecks, clearChecks, filled},
        {menu::ItemNotes, text::Menu.Notes, [this] { EditItemNotes(); }, any},
    });
    Screen::SetMenu(items);
}

/// The base name with the first number that is free among the listed items.
std::string Tree::getValidTreeName(const std::string& base) const {
    std::set<std::string> names;
    for (const kovra_item* item : m_project.GetChildren(m_item->id))
        names.insert(item->GetName());
    for (int i = 1;; i++) {
        const std::string number = (i < 10 ? "0" : "") + std::to_string(i);
        char begin[sizeof kovra_item::name];
        kovra::CopyUtf8(begin, sizeof begin - number.size(), base.c_str());
        if (!names.contains(begin + number)) return begin + number;
    }
}

void Tree::Add() {
    const std::string& base = IsMachine() ? text::Common.Point : text::Common.Machine;
    EnterName(getValidTreeName(base), [this](const std::string& name) {
        kovra_item* item = nullptr;
        const Ret code = m_project.AddItem(item, m_item->id, m_list->GetSelId(), {name}, true);
        if (!item) {
            InterfaceError(code);
            return false;
        }
        wrapper::item::SetNoneSensors(*item);
        createList();
        m_list->SetSelId(item->id);
        return true;
    });
}

void Tree::Copy() {
    const std::string base = wrapper::getNameNoTailNumbers(m_list->GetSelName());
    EnterName(getValidTreeName(base), [this](const std::string& name) {
        kovra_item* copy = nullptr;
        const Ret code = m_project.CopyItem(copy, m_item->id, m_list->GetSelId(), {name});
        if (!copy) {
            InterfaceError(code);
            return false;
        }
        createList();
        m_list->SetSelId(copy->id);
        return true;
    });
}

void Tree::Rename() {
    if (m_list->GetSelTreeItem()->IsFromPqs()) return Refuse(text::Messages.CannotRenamePqsItems);
    const uint32_t id = m_list->GetSelId();
    const std::string before = m_list->GetSelName();
    EnterName(before, [&](const std::string& name) {
        if (name == before) return true;
        const Ret code = m_project.RenameItem(m_item->id, id, {name}, true);
        if (code != Ret::NoError) {
            InterfaceError(code);
            return false;
        }
        createList();
        m_list->SetSelId(id);
        return true;
    });
}

void Tree::Delete() {
    if (m_list->GetSelTreeItem()->IsFromPqs()) return Refuse(text::Messages.CannotDeletePqsItems);
    Change(text::Common.DeleteQuestion, text::Common.Deleting,
           [this](uint32_t parent, uint32_t id) { return m_project.DeleteItem(parent, id); });
}

/// Asks whether to do something to the selected item, and does it.
void Tree::Change(const std::string& question, const std::string& title, const Operation& operation) {
    const int index = m_list->GetSelIndex();
    const uint32_t id = m_list->GetSelId();
    if (!Ask(question, m_list->GetSelName())) return;
    const Ret code = RunJob(title, [&] { return operation(m_item->id, id); });
    if (code != Ret::NoError) InterfaceError(code);
    createList();  // also after a failure: perhaps the project only couldn't be saved
    m_list->SetSelIndex(index);
}

void Tree::EditItemNotes() {
    const uint32_t id = m_list->GetSelId();
    const std::string project = m_project.GetPath();
    const std::string folder = kovra::GetNoticesDir(project);
    if (!EditNotes({project, folder, kovra::GetNoticesFile(id, folder)}, m_list->GetSelName())) return;
    createList();
    m_list->SetSelId(id);
}

}  // namespace screen
