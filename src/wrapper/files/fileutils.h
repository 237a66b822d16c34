#pragma once

#include <string>

#include "kovra/core/filetime.h"

// Files for screens and dialogs: each failure is in the log, callers only learn that there was one.
// Extensions have their dot: ".REC".
namespace wrapper {

/// `exclusive` copies to a new file only.
bool copy_file(const std::string& from, const std::string& to, bool exclusive);

bool delete_file(const std::string& path);
bool delete_dir(const std::string& dir);
bool clear_dir(const std::string& dir, const std::string& keep);  // keeps the entry of this name
bool create_dir_inoexist(const std::string& dir);

/// Deletes the files right in a folder: those with the extension, or all for an empty extension.
bool clear_dir_files(const std::string& dir, const std::string& extension);

// The name of a file right in a folder, the first that is met; empty for none.
std::string findFile(const std::string& dir, const std::string& prefix);
std::string findFileByExtension(const std::string& dir, const std::string& extension);

/// "Pump" for "Pump12". A name needs two characters before its digits to lose them.
std::string getNameNoTailNumbers(const std::string& name);

/// The first of base01, base02 ... that a folder doesn't have; empty for a base above 125 bytes.
std::string getValidName(const std::string& dir, const std::string& base);

/// For what is named after a time: "2024_03_05_14_07_09", with milliseconds "2024_03_05_14_07_09_042".
std::string GetTimeName(const kovra::_FILETIME& time, bool withMilliseconds);

}  // namespace wrapper
