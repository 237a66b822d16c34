#pragma once

#include <ctime>

// What the system knows of files and volumes.
namespace posix {

/// When the file was last changed; 0 when it cannot be examined.
timespec mtime(const char* path);

/// The size of a mounted volume, in gigabytes of 10^9 bytes and in percent.
struct VolumeInfo {
    double total = 0;
    double free = 0;
    double used = 0;
    double freePercent = 0;
    double usedPercent = 0;
};

bool getVolumeInfo(const char* path, VolumeInfo& info);
double getGigaBytes(unsigned long long bytes);

}  // namespace posix
