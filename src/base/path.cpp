#include "base/path.h"

#include <cstdio>

#include "kovra/core/filesystem.h"

namespace base::path {

void combine(std::string& path, const std::string& folder, const std::string& name) {
    path = folder + "/" + name;
}

void append(std::string& path, const std::string& name) {
    path += "/" + name;
}

void append(std::string& path, const std::string& folder, const std::string& name) {
    path += "/" + folder + "/" + name;
}

void up(std::string& folder, const std::string& path) {
    const size_t slash = path.rfind('/');
    folder = slash == std::string::npos ? "" : path.substr(0, slash);
}

void filename(std::string& name, const std::string& path) {
    name = path.substr(path.rfind('/') + 1);  // npos + 1 is the beginning
}

std::string extension(const std::string& path) {
    const size_t dot = path.rfind('.');
    return dot == std::string::npos ? "" : path.substr(dot);
}

std::string indexedPath(const std::string& base, const std::string& suffix) {
    for (int i = 1;; ++i) {
        char number[16];
        std::snprintf(number, sizeof number, "%04d", i);
        std::string path = base + number + suffix;
        if (!kovra::exists_path(path)) return path;
    }
}

std::string joinPath(const std::string& a, const std::string& b) {
    return a.empty() || a.ends_with('/') || b.starts_with('/') ? a + b : a + "/" + b;
}

std::string joinPath(const std::string& a, const std::string& b, const std::string& c) {
    return joinPath(a, joinPath(b, c));
}

std::string joinPath(const std::string& a, const std::string& b, const std::string& c, const std::string& d) {
    return joinPath(a, joinPath(b, c, d));
}

}  // namespace base::path
