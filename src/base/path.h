#pragma once

#include <string>

// Paths as texts; the separator is "/".
namespace base::path {

void combine(std::string& path, const std::string& folder, const std::string& name);  // folder/name
void append(std::string& path, const std::string& name);                              // path/name
void append(std::string& path, const std::string& folder, const std::string& name);   // path/folder/name

void up(std::string& folder, const std::string& path);  // the part before the last "/", empty without one
void filename(std::string& name, const std::string& path);
std::string extension(const std::string& path);  // from the last "." of the whole path on

/// The first of base + "0001" + suffix, base + "0002" + suffix ... that does not exist yet.
std::string indexedPath(const std::string& base, const std::string& suffix);

/// Puts a "/" between the parts, unless there is one already or the first part is empty.
std::string joinPath(const std::string& a, const std::string& b);
std::string joinPath(const std::string& a, const std::string& b, const std::string& c);
std::string joinPath(const std::string& a, const std::string& b, const std::string& c, const std::string& d);

}  // namespace base::path
