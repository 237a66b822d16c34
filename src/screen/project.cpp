#include "screen/project.h"

#include "gui/desktop.h"
#include "gui/editbox.h"
#include "gui/keys.h"
#include "instrument/global.h"
#include "kovra/core/fileutils.h"
#include "kovra/project/project.h"
#include "screen/notes.h"
#include "screen/threads.h"
#include "text/strings.h"
#include "utils/string.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/texts/words.h"

namespace screen {

using kovra::Ret;
namespace key = gui::key;

// --- What others can use ---

void EnterName(const std::string& proposal, const std::function<bool(const std::string& name)>& take) {
    std::string name = proposal;
    gui::Editbox box;
    box.Set(text::Messages.EnterName, gui::Editbox::Text);
    do {
        box.SetTextAndSel(name);
        if (box.DoModal() != 1) return;
        name = utils::string::rtrim_copy(box.GetText());  // no file on the flash disk can end with a blank
        if (name.empty()) return;
    } while (!take(name));
}

void SelectNextIfMeasured(gui::Entrybox& list) {
    const uint8_t flag = list.GetSelFlag();
    if (flag != gui::EntryItem::UNKNOWN && flag & gui::EntryItem::MEASURED)
        list.SetSelIndex(list.GetSelIndex() + 1);
}

// --- The list ---

Project::Project() {
    gui::desktop::UseStatus2(true);
}

Project::~Project() {
    gui::desktop::UseStatus2(false);
}

std::string Project::getPath() const {
    return kovra::AppendPath(GetStorage(), getDirName());
}

void Project::OnBegin() {
    CreateClientCanvas();
    FillBackground();
    prepareDirectory(getPath());
    createList();
}

void Project::OnRefresh() {
    FillBackground();
}

void Project::OnFocus() {
    gui::desktop::setfunc(text::Func.Back, text::Func.Menu, IsEmpty() ? "" : text::Func.Ok);
}

void Project::createList() {
    const std::string folder = getPath();
    auto list = std::make_unique<gui::Projectbox>();
    if (isCreationEnabled()) list->m_hint = GetMenuHint(getWords().create);
    CreateProjectListThread job(*list, folder,
                                {.getFlag = [&](const std::string& name) { return getFlag(folder, name); },
                                 .hasNotes =
                                     [&](const std::string& name) {
                                         NotesPlace place;
                                         return enableNotes() && getNotesPlace(folder, name, place) &&
                                                kovra::ExistsPath(place.file);
                                     }});
    RunJob(job);
    m_list = std::move(list);
    m_list->BeginModeless();
    gui::desktop::setstatus2(kovra::ROUTE_SEP);
    if (focused == this) OnFocus();
}

// --- Keys ---

bool Project::ProcessEvent(const events::Event& event) {
    if (gui::IsPress(event)) {
        ProcessKey(event);
    } else if (gui::IsPressOrRepeat(event) && m_list) {
        m_list->Event(event);
    }
    return event.source == events::SOURCE_KEYBOARD;
}

void Project::ProcessKey(const events::Event& event) {
    switch (event.code) {
        case key::F1:
            return Quit(0);
        case key::F2:
            Menu();
            return;
        case key::F3:
        case key::Enter:
            return processOpen();
        case key::Left:
        case key::Right:
            return;
        default:
            if (m_list) m_list->Event(event);
    }
}

// --- The menu ---

Project::Words Project::getWords() const {
    const auto& words = text::MenuProject;
    return {menu::NewProject,    words.NewProject,       words.CopyProject,          words.RenameProject,
            words.DeleteProject, words.ClearProjectData, text::Common.DeleteQuestion};
}

bool Project::IsFilled() const {
    return !IsEmpty() && hasData(getPath(), m_list->GetSelName());
}

void Project::AddItems(MenuTable& items) {
    const Words words = getWords();
    const int id = words.firstId;
    const bool any = !IsEmpty();
    const bool creates = isCreationEnabled();
    const auto remove = [this] {
        Change(text::Common.DeleteQuestion, text::Common.Deleting,
               [this](const auto& folder, const auto& name) { return deleteProject(folder, name); });
    };
    const auto clear = [this, words] {
        // Where the question is the one for deleting, the line under it says that this only clears.
        const bool isSame = words.clearQuestion == text::Common.DeleteQuestion;
        Change(
            words.clearQuestion, text::Common.Clearing,
            [this](const auto& folder, const auto& name) { return clearProject(folder, name); },
            isSame ? words.clear + ": " : "");
    };
    items.Add({
        // id, words, what it does, enabled, offered
        {id, words.create, [this] { processNew(); }, true, creates},
        {id + 1, words.copy, [this] { processCopy(); }, any, creates},
        {id + 2, words.rename, [this] { processRename(); }, any, creates},
        {id + 3, words.remove, remove, any},
        {id + 4, words.clear, clear, IsFilled()},
    });
}

void Project::SetMenu(MenuTable& items) {
    AddItems(items);
    items.Add({{menu::Notes, text::Menu.Notes, [this] { processNotes(); }, !IsEmpty(), enableNotes()}});
    Screen::SetMenu(items);
}

// --- What is done to projects ---

Ret Project::renameProject(const std::string& folder, const std::string& oldName,
                           const std::string& newName) const {
    return kovra::Project::Rename(folder, newName, oldName);
}

uint8_t Project::getFlag(const std::string&, const std::string&) const {
    return 0;
}

bool Project::getNotesPlace(const std::string& folder, const std::string& name, NotesPlace& place) const {
    const std::string path = kovra::AppendPath(folder, name);
    place = {path, path, kovra::AppendPath(path, kovra::FILE_NOTICES)};
    return true;
}

void Project::processOpen() {
    if (IsEmpty()) return;
    const std::string name = m_list->GetSelName();
    const Ret code = openProject(getPath(), name);
    if (code != Ret::NoError) InterfaceError(text::Messages.ErrLoadingProject, code);
    if (POWEROFF) return;
    createList();
    m_list->SetSelName(name);
    if (code == Ret::NoError) SelectNextIfMeasured(*m_list);
}

/// Runs the operation that makes a project of this name, and selects the project.
bool Project::Make(const std::string& name, const std::function<Ret()>& operation) {
    const Ret code = RunJob(text::Common.Saving, operation);
    if (code != Ret::NoError) InterfaceError(code);  // first: another box would change errno
    afterChange();
    if (code != Ret::NoError) return false;
    createList();
    m_list->SetSelName(name);
    return true;
}

void Project::processNew() {
    const std::string folder = getPath();
    EnterName(wrapper::getValidName(folder, wrapper::modul2str(instrument::GetModul())),
              [&](const std::string& name) { return Make(name, [&] { return newProject(folder, name); }); });
}

void Project::processCopy() {
    const std::string folder = getPath();
    const std::string source = m_list->GetSelName();
    EnterName(wrapper::getValidName(folder, wrapper::getNameNoTailNumbers(source)),
              [&](const std::string& name) {
                  return Make(name, [&] { return copyProject(folder, source, name); });
              });
}

void Project::processRename() {
    const std::string folder = getPath();
    const std::string before = m_list->GetSelName();
    EnterName(before, [&](const std::string& name) {
        return name == before || Make(name, [&] { return renameProject(folder, before, name); });
    });
}

void Project::Change(const std::string& question, const std::string& title,
                     std::function<Ret(const std::string&, const std::string&)> function,
                     const std::string& beforeName) {
    const int index = m_list->GetSelIndex();
    const std::string name = m_list->GetSelName();
    if (!Ask(question, beforeName + name)) return;
    Delete(function, getPath(), name, title);
    afterChange();
    createList();
    m_list->SetSelIndex(index);
}

void Project::processNotes() {
    const std::string name = m_list->GetSelName();
    NotesPlace place;
    if (!getNotesPlace(getPath(), name, place) || !EditNotes(place, name)) return;
    createList();
    m_list->SetSelName(name);
}

}  // namespace screen
