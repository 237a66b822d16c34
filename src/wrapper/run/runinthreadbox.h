#pragma once

#include <functional>
#include <string>

namespace wrapper {

/// Runs a function in a thread of its own, behind a box that says what is done. False when it threw, of which
/// the user has been told.
bool RunInThreadbox(std::function<void()> job, const std::string& title);

}  // namespace wrapper
