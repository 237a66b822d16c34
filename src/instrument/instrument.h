#pragma once

#include <string>

// The instrument's settings. What they are stands in global.h, sensors.h and modules.h.
namespace instrument {

/// Takes the settings from the configuration file, with defaults for what is missing or wrong there, and
/// applies them. Loads the language. To be called again after another file was put in place.
void init();
bool IsStored();    // whether the configuration file has all changes; errno tells why not
bool StoreAgain();  // writes the configuration file once more, and answers like IsStored

/// Whether init could take settings from a file: it has some, and no number there has a decimal comma. To be
/// called after init.
bool IsConfig(const std::string& path);

inline void close() {}

}  // namespace instrument
