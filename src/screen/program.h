#pragma once

#include <chrono>
#include <functional>

namespace screen {

/// Runs the program, from the first line of its log to the last. To be called after base::paths::init. Where
/// a step of the start fails the process ends with code 1.
///
/// `onEvents` is called when the event loop is ready and the display isn't yet: a PC opens its window then.
void RunProgram(
    int argc, char** argv, const std::function<void()>& onEvents = [] {});

// How long the first and the last picture stay at least.
inline std::chrono::milliseconds startPause{5000};
inline std::chrono::milliseconds endPause{1000};

}  // namespace screen
