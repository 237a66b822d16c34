#pragma once

#include <string>

namespace screen {

/// Installs the firmware that the user has chosen, if any: unpacks the archive and runs the script in it.
void update();

inline std::string updateFolder = "/tmpdir";  // where the archive is unpacked

}  // namespace screen
