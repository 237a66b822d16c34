#include "posix/posix.h"

#include <sys/stat.h>
#include <sys/statvfs.h>

namespace posix {

timespec mtime(const char* path) {
    struct stat status = {};
    return ::stat(path, &status) == 0 ? status.st_mtim : timespec{};
}

bool getVolumeInfo(const char* path, VolumeInfo& info) {
    struct statvfs volume;
    if (::statvfs(path, &volume) != 0) return false;
    const unsigned long long fragment = volume.f_frsize;
    info.total = getGigaBytes(fragment * volume.f_blocks);
    info.free = getGigaBytes(fragment * volume.f_bavail);
    info.used = info.total - info.free;
    const bool any = info.total > 0;  // the kernel's own file systems have no size
    info.freePercent = any ? info.free / info.total * 100 : 0;
    info.usedPercent = any ? 100 - info.freePercent : 0;
    return true;
}

double getGigaBytes(unsigned long long bytes) {
    return bytes / 1e9;
}

}  // namespace posix
