#pragma once

#include <chrono>
#include <functional>

namespace screen {

/// The life of the program from its log to its last line there. The folders are known already. Where a step
/// of the start fails the process ends with code 1.
///
/// `onEvents` is called when the event loop stands and the display doesn't: a PC opens its window then.
void RunProgram(
    int argc, char** argv, const std::function<void()>& onEvents = [] {});

// How long the first and the last picture stay at least.
inline std::chrono::milliseconds startPause{5000};
inline std::chrono::milliseconds endPause{1000};

}  // namespace screen
