#include "wrapper/files/fileutils.h"

#include <cstring>
#include <functional>

#include "base/lg.h"
#include "base/path.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/time.h"
#include "text/formater.h"

namespace wrapper {

namespace {

using base::lg::text;

bool LogFailure(const char* what, const std::string& path, const kovra::Error& error) {
    text(base::lg::error, "error %s - path: %s, error: %s", what, path.c_str(), std::strerror(error.number));
    return false;
}

/// The name of the first file right in a folder that passes the test.
std::string Find(const std::string& dir, const std::function<bool(const std::string& name)>& test) {
    for (kovra::DirectoryIterator entry(dir); entry.Next();)
        if (entry.IsItemFile() && test(entry.ItemName())) return entry.ItemName();
    return "";
}

}  // namespace

bool copy_file(const std::string& from, const std::string& to, bool exclusive) {
    kovra::Error error;
    if (kovra::copy_file(&error, from, to, exclusive)) return true;
    text(base::lg::error, "error copy file - pathSrc: %s, pathDst: %s, error: %s", from.c_str(), to.c_str(),
         std::strerror(error.number));
    return false;
}

bool delete_file(const std::string& path) {
    kovra::Error error;
    return kovra::delete_file(&error, path) || LogFailure("delete file", path, error);
}

bool delete_dir(const std::string& dir) {
    kovra::Error error;
    return kovra::delete_dir(&error, dir) || LogFailure("delete directory", dir, error);
}

bool clear_dir(const std::string& dir, const std::string& keep) {
    kovra::Error error;
    return kovra::clear_dir(&error, dir, keep) || LogFailure("clear directory", dir, error);
}

bool create_dir_inoexist(const std::string& dir) {
    kovra::Error error;
    return kovra::create_dir_inoexist(&error, dir) || LogFailure("create dir", dir, error);
}

bool clear_dir_files(const std::string& dir, const std::string& extension) {
    bool done = true;
    for (kovra::DirectoryIterator entry(dir); entry.Next();) {
        const bool chosen = extension.empty() || base::path::extension(entry.ItemName()) == extension;
        if (chosen && entry.IsItemFile() && !delete_file(entry.ItemPath())) done = false;
    }
    return done;
}

std::string findFile(const std::string& dir, const std::string& prefix) {
    return Find(dir, [&](const std::string& name) { return name.starts_with(prefix); });
}

std::string findFileByExtension(const std::string& dir, const std::string& extension) {
    return Find(dir, [&](const std::string& name) { return base::path::extension(name) == extension; });
}

std::string getNameNoTailNumbers(const std::string& name) {
    const size_t last = name.find_last_not_of("0123456789");
    return last == 0 || last == std::string::npos ? name : name.substr(0, last + 1);
}

std::string getValidName(const std::string& dir, const std::string& base) {
    constexpr size_t longest = 125;
    if (base.size() > longest) return "";
    for (int i = 1;; ++i) {
        const std::string name = base + (i < 10 ? "0" : "") + std::to_string(i);
        if (!kovra::exists_path(kovra::AppendPath(dir, name))) return name;
    }
}

std::string GetTimeName(const kovra::_FILETIME& time, bool withMilliseconds) {
    tm calendar;
    int microseconds = 0;
    kovra::ft2tm(time, calendar, microseconds);
    text::formaterex name(32);
    name.Add("%04d_%02d_%02d_%02d_%02d_%02d", calendar.tm_year + 1900, calendar.tm_mon + 1, calendar.tm_mday,
             calendar.tm_hour, calendar.tm_min, calendar.tm_sec);
    if (withMilliseconds) name.Add("_%03d", microseconds / 1000);
    return name.Finish();
}

}  // namespace wrapper
