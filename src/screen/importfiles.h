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

/// Takes a file over, if it is there, to the path `target`. An empty one deletes the target where that is
/// allowed. One that is not readable leaves the target as it is.
bool ImportFile(const std::string& name, const std::string& target, bool deleteIfEmpty,
                const IsReadable& isReadable);

/// Takes over all files whose names end with `ext` into a folder. An empty one deletes its target.
void ImportFilesByExt(const std::string& ext, const std::string& folder, const IsReadable& isReadable);

/// Takes over a table of the battery's charge by its voltage, in place of those before.
void ImportBattery();

/// Takes over the library of named sensors.
void ImportSensors();

/// Reads the table. Without one it holds the values of the usual battery.
bool ReadBattery(std::vector<device::BatteryValue>& table);

/// Reads the table for the device. When that fails it gets the usual one, and the answer is false.
bool LoadBattery();

}  // namespace screen
