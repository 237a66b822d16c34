#pragma once

#include <string>

namespace base::directory {

/// True when the folder is there afterwards. Missing parents are not created.
bool create(const std::string& path);

}  // namespace base::directory
