#pragma once

#include <string>

namespace screen {

/// Whether a file holds a whole picture that the display can show. A JPEG that was copied in part does not,
/// though half of it could be shown.
bool IsPicture(const std::string& path);

}  // namespace screen
