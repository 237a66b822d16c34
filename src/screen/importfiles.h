#pragma once

#include <functional>
#include <string>
#include <vector>

#include "device/device.h"

// Settings and tables that the user or the PC software leaves on the flash disk for the instrument. A file
// that was taken over is gone from the disk. What became of each the user sees in a box.
namespace screen {

/// Whether a file holds what it is taken for, and not the rest of a damaged one.
using IsReadable = std::function<bool(const std::string& path)>;

/// Takes a file over to the path `target`, if it is on the disk. An empty file deletes the target, if
/// `deleteIfEmpty`. An unreadable file leaves the target as it is.
bool ImportFile(const std::string& name, const std::string& target, bool deleteIfEmpty,
                const IsReadable& isReadable);

/// Takes over all files whose names end with `ext` into a folder. An empty file deletes its namesake there.
void ImportFilesByExt(const std::string& ext, const std::string& folder, const IsReadable& isReadable);

/// Takes over a table of the battery's charge by its voltage, and deletes the older tables.
void ImportBattery();

/// Takes over the library of named sensors.
void ImportSensors();

/// Reads the battery's table. Without a file it gets the values of the usual battery.
bool ReadBattery(std::vector<device::BatteryValue>& table);

/// Gives the device the battery's table. When that can't be read, gives it the usual one and answers false.
bool LoadBattery();

}  // namespace screen
