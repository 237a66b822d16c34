#pragma once

#include <functional>
#include <memory>
#include <string>

#include "gui/projectbox.h"
#include "screen/itemnotes.h"
#include "screen/screen.h"

namespace screen {

/// The first screen of a module that keeps projects: it lists them, opens one, and makes, copies, renames,
/// deletes and clears them. What a project is, the module says:
///
///     class Recorder1 : public Project {
///         const char* getDirName() const override { return base::paths::recorderDir; }
///         kovra::Ret newProject(const std::string& folder, const std::string& name) const override {
///             return kovra::ProjectRecorder::New(folder, name);
///         }
///         ...
class Project : public Screen {
public:
    Project();
    ~Project() override;

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;
    void SetMenu(MenuTable& items) override;

protected:
    virtual const char* getDirName() const = 0;  // the name of the module's folder on the flash disk

    // In the functions below `folder` is the whole path of the module's folder. The virtual const functions
    // must not show anything: most run on another thread, while the screen waits.

    /// Opens a project and runs its screen until the user comes back.
    virtual kovra::Ret openProject(const std::string& folder, const std::string& name) = 0;

    virtual bool hasData(const std::string& folder, const std::string& name) const = 0;
    virtual kovra::Ret newProject(const std::string& folder, const std::string& name) const = 0;
    virtual kovra::Ret copyProject(const std::string& folder, const std::string& source,
                                   const std::string& target) const = 0;
    virtual kovra::Ret renameProject(const std::string& folder, const std::string& oldName,
                                     const std::string& newName) const;
    virtual kovra::Ret deleteProject(const std::string& folder, const std::string& name) const = 0;
    virtual kovra::Ret clearProject(const std::string& folder, const std::string& name) const = 0;

    /// Called after each change to the projects: shows what the user should know besides its outcome.
    virtual void afterChange() {}

    /// How far a project is measured, see gui::EntryItem.
    virtual uint8_t getFlag(const std::string& folder, const std::string& name) const;

    virtual bool enableNotes() const { return false; }
    /// Where the notes of a project are kept. False when the project can't be read.
    virtual bool getNotesPlace(const std::string& folder, const std::string& name, NotesPlace& place) const;

    /// The words of the menu's items, which have consecutive ids.
    struct Words {
        int firstId;
        const std::string& create;
        const std::string& copy;
        const std::string& rename;
        const std::string& remove;
        const std::string& clear;
        const std::string& clearQuestion;
    };
    virtual Words getWords() const;
    virtual bool isCreationEnabled() const { return true; }
    virtual void AddItems(MenuTable& items);  // adds the items for the projects

    std::string getPath() const;  // the module's folder; may wait for the flash disk behind a box
    bool IsEmpty() const { return !m_list || m_list->GetCount() == 0; }
    bool IsFilled() const;  // the selected project has data

    /// Asks whether to change the selected project, whose name stands under the question, and does it.
    void Change(const std::string& question, const std::string& title,
                std::function<kovra::Ret(const std::string& folder, const std::string& name)> function,
                const std::string& beforeName = "");

private:
    void createList();
    void ProcessKey(const events::Event& event);

    void processOpen();
    void processNew();
    void processCopy();
    void processRename();
    void processNotes();
    bool Make(const std::string& name, const std::function<kovra::Ret()>& operation);

    std::unique_ptr<gui::Projectbox> m_list;
};

namespace menu {

inline constexpr int Notes = 11;  // the notes of a project
inline constexpr int NewProject = 15;
inline constexpr int CopyProject = 16;
inline constexpr int RenameProject = 17;
inline constexpr int DeleteProject = 18;
inline constexpr int ClearProject = 19;

}  // namespace menu

/// Lets the user type a name, again and again until `take` accepts it or he leaves.
void EnterName(const std::string& proposal, const std::function<bool(const std::string& name)>& take);

/// The user is done with the selected row when all of it is measured: selects the next one.
void SelectNextIfMeasured(gui::Entrybox& list);

}  // namespace screen
