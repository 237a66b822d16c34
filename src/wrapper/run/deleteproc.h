#pragma once

#include <string>
#include <vector>

namespace wrapper {

/// Deletes files and folders with their content behind a progress box, which shows what could not be deleted.
/// For the GUI thread; returns when the box has closed.
void deleteProc(const std::string& title, std::vector<std::string> paths);
void deleteProc(const std::string& title, const std::string& path);

}  // namespace wrapper
