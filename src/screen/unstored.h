#pragma once

namespace screen {

/// After settings were changed in a dialog: tells the user when the next start will not have them.
void TellIfUnstored();

}  // namespace screen
