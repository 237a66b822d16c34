#pragma once

#include <string>

namespace base::directory {

/// True when it was made, or when there is something of that name already. Missing parents are not created.
bool create(const std::string& path);

}  // namespace base::directory
