#pragma once

namespace screen {

/// Fills in what lower parts of the program need of higher ones.
void Connect();

}  // namespace screen
