#pragma once

#include <functional>
#include <string>
#include <vector>

#include "gui/menubox.h"

namespace screen {

/// One item of a menu.
struct MenuItem {
    int id;  // unique across all screens
    std::string words;
    std::function<void()> run;
    bool enabled = true;
    bool offered = true;  // false: the item isn't in the menu, only Run does it
};

/// A menu as a table. All screens fill it in SetMenu; others can be made anywhere:
///
///     MenuTable menu;
///     menu.Add({
///         {menu::ExportOne, text::MenuMeas.ExportToCsv, [this] { Export(false); }, IsExportable()},
///         {menu::ExportAll, text::MenuMeas.ExportToCsvAll, [this] { Export(true); }},
///     });
///     menu.Choose();
class MenuTable {
public:
    void Add(std::vector<MenuItem> items);  // puts them below the items that are there

    /// Lets the user choose an item, and does it. False when he leaves. The next call begins at the item
    /// chosen last.
    bool Choose();

    /// Does the item with this id, if there is one.
    void Run(int id) const;

private:
    std::vector<MenuItem> m_items;
    gui::Menubox m_box;
};

/// Tells the user of an empty screen which item fills it.
std::string GetMenuHint(const std::string& item);

/// The ids of the global items, with which most menus end. The header of a screen has the ids of its own
/// items.
namespace menu {

inline constexpr int DateTime = 2;
inline constexpr int Global = 3;
inline constexpr int Trigger = 4;
inline constexpr int Sensors = 5;
inline constexpr int Update = 7;
inline constexpr int ExportLogs = 8;
inline constexpr int Screenshot = 9;
inline constexpr int PowerOff = 10;
inline constexpr int TestFlash = 14;

// The ids of the sensors menu.
inline constexpr int SensorAc = 1000;  // plus the channel
inline constexpr int SensorAllAc = 1100;
inline constexpr int SensorDc = 1200;  // plus the channel
inline constexpr int SensorAllDc = 1300;
inline constexpr int SensorTacho = 1400;
inline constexpr int SensorSettling = 1500;

}  // namespace menu

}  // namespace screen
