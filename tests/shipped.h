#pragma once

#include <filesystem>
#include <string>

/// The path of something that ships beside the program, which the build puts next to the tests' own folder.
inline std::string Shipped(const std::string& path) {
    const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    return build / "instrument/bin" / path;
}
