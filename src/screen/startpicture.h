#pragma once

#include <string>

namespace screen {

/// Whether a file holds a whole picture that the display can show. A GIF or JPEG that was copied in part does
/// not: the picture library crashes over the one, and shows half of the other.
bool IsPicture(const std::string& path);

}  // namespace screen
