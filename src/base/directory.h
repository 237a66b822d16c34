#pragma once

#include <string>

namespace base::directory {

/// Makes a folder, but not its missing parents. True also when there is something of that name already.
bool create(const std::string& path);

}  // namespace base::directory
