#include "base/directory.h"

#include <cerrno>
#include <sys/stat.h>

namespace base::directory {

bool create(const std::string& path) {
    return mkdir(path.c_str(), 0775) == 0 || errno == EEXIST;
}

}  // namespace base::directory
