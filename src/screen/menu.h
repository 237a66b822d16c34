#pragma once

// The global entries, with which every menu ends; their table stands in menu.cpp. Ids are unique across all
// screens, from 11 on they are those of the screens' own entries.
namespace screen::menu {

inline constexpr int DateTime = 2;
inline constexpr int Global = 3;
inline constexpr int Trigger = 4;
inline constexpr int Sensors = 5;
inline constexpr int Update = 7;
inline constexpr int ExportLogs = 8;
inline constexpr int Screenshot = 9;

// No menu offers these.
inline constexpr int PowerOff = 10;
inline constexpr int TestFlash = 14;

}  // namespace screen::menu
