#pragma once

#include <functional>
#include <memory>
#include <string>

#include "gui/treebox.h"
#include "kovra/project/projectanalyser.h"
#include "screen/screen.h"

namespace screen {

/// The tree of a route: its machines and, below each, the measuring places. The user walks from place to
/// place, and makes, copies, renames, deletes and clears them.
class Tree : public Screen {
public:
    /// DoModal gives 1 when the user has left through CloseProject. Otherwise, such as at power-off, the
    /// project is still to be closed.
    explicit Tree(kovra::ProjectAnalyser& project);
    ~Tree() override;

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;
    void SetMenu(MenuTable& items) override;

private:
    bool IsMachine() const;  // whether the places of a machine are listed
    void createList();
    void ProcessKey(const events::Event& event);

    void Down(bool start);
    void Up();
    void Measure(bool start);

    using Operation = std::function<kovra::Ret(uint32_t parent, uint32_t id)>;

    std::string getValidTreeName(const std::string& base) const;
    void Add();
    void Copy();
    void Rename();
    void Delete();
    void Change(const std::string& question, const std::string& title, const Operation& operation);
    void EditItemNotes();

    kovra::ProjectAnalyser& m_project;
    const kovra::kovra_item* m_item;  // the item whose children are listed
    std::unique_ptr<gui::Treebox> m_list;
};

namespace menu {

inline constexpr int ItemNotes = 12;
inline constexpr int NewMachine = 26;
inline constexpr int CopyMachine = 27;
inline constexpr int RenameMachine = 28;
inline constexpr int DeleteMachine = 29;
inline constexpr int ClearMachineData = 30;
inline constexpr int ClearMachineChecks = 31;
inline constexpr int NewPoint = 32;
inline constexpr int CopyPoint = 33;
inline constexpr int RenamePoint = 34;
inline constexpr int DeletePoint = 35;
inline constexpr int ClearPointData = 36;
inline constexpr int ClearPointChecks = 37;

}  // namespace menu

}  // namespace screen
