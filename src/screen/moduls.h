#pragma once

#include <array>
#include <memory>
#include <string>

#include "instrument/global.h"
#include "screen/screen.h"

// The modules of the instrument, in the order of their icons.
namespace screen {

/// Makes a screen to be run.
using Factory = std::unique_ptr<Screen> (*)();

struct Modul {
    const char* name;  // names the module in the log and in "icons.cfg", and its icon files
    instrument::Modules id;
    const std::string* title;
    Factory create;
};

extern const std::array<Modul, 9> moduls;

extern const Factory createInfo;  // the information screen, under F1 of the main menu

}  // namespace screen
