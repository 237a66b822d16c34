#pragma once

#include <string>

// The instrument's settings. What they are stands in global.h, sensors.h and modules.h.
namespace instrument {

/// Takes the settings from the configuration file, with defaults for what is missing or wrong there, and
/// applies them. Loads the language. To be called again after another file was put in place.
void init();
bool IsStored();                         // whether the file has all changes since; errno tells why not
bool StoreAgain();                       // writes them once more; answers as IsStored does
bool IsConfig(const std::string& path);  // whether a file has settings, and no decimal commas; after init
inline void close() {}

}  // namespace instrument
