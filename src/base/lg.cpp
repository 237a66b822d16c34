#include "base/lg.h"

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <span>
#include <sstream>
#include <vector>

#include "base/application.h"
#include "base/path.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/keeperrno.h"
#include "kovra/core/time.h"

namespace base::lg {
namespace {

constexpr size_t filesKept = 500;
constexpr int linesPerFile = 9999;

std::mutex mutex;  // guards everything below
std::FILE* file = nullptr;
int threshold = 0;
bool second = false;  // the next file's name ends in b, not in a
int lines = 0;
std::string folder;
std::string stem;  // what the names of this run's files begin with
std::string openedPath;

void Close() {
    if (file) std::fclose(file);
    file = nullptr;
}

void OpenNext() {
    Close();
    path::combine(openedPath, folder, stem + (second ? "b" : "a") + ".txt");
    file = std::fopen(openedPath.c_str(), "we");
    if (!file)
        std::fprintf(stderr, "error open log file %s (%d %s)", openedPath.c_str(), errno,
                     std::strerror(errno));
    lines = 0;
    second = !second;
}

/// Deletes the oldest files of earlier runs, and answers the number of this run.
uint32_t PrepareFolder() {
    uint32_t last = 0;
    std::vector<std::string> paths;
    for (kovra::DirectoryIterator entry(folder); entry.Next();) {
        std::istringstream name(entry.ItemName());
        uint32_t number;
        if (!(name >> number) || name.eof()) continue;
        last = std::max(last, number);
        paths.push_back(entry.ItemPath());
    }
    std::sort(paths.begin(), paths.end());
    for (size_t i = 0; i + filesKept < paths.size(); ++i)
        kovra::delete_file(nullptr, paths[i]);  // a file that stays does no harm
    return last + 1;
}

void WritePrefix(int level) {
    std::tm now = {};
    int microseconds = 0;
    kovra::gettime(now, microseconds);
    std::fprintf(file, "{%d} %02d/%02d/%02d %02d:%02d:%02d;%06d: ", level, now.tm_year + 1900, now.tm_mon + 1,
                 now.tm_mday, now.tm_hour, now.tm_min, now.tm_sec, microseconds);
}

void WriteLine(int level, const char* format, va_list arguments, std::span<const uint8_t> data) {
    const std::lock_guard lock(mutex);
    if (!file || level < threshold) return;
    if (++lines > linesPerFile) OpenNext();
    if (!file) return;

    WritePrefix(level);
    std::vfprintf(file, format, arguments);
    for (const uint8_t byte : data)
        std::fprintf(file, " %02x", byte);
    std::fputc('\n', file);
    std::fflush(file);
}

}  // namespace

bool start(int level, const std::string& dir) {
    const std::lock_guard lock(mutex);
    Close();
    threshold = level;
    folder = dir;

    const uint32_t number = PrepareFolder();
    const std::tm& time = application::startTime;
    char name[64];
    std::snprintf(name, sizeof name, "%010u_%04d_%02d_%02d_%02d_%02d_%02d_", number, time.tm_year + 1900,
                  time.tm_mon + 1, time.tm_mday, time.tm_hour, time.tm_min, time.tm_sec);
    stem = name;
    OpenNext();
    return file != nullptr;
}

bool stop() {
    const std::lock_guard lock(mutex);
    Close();
    return true;
}

void text(int level, const char* format, ...) {
    const kovra::KeepErrno keepErrno;
    va_list arguments;
    va_start(arguments, format);
    WriteLine(level, format, arguments, {});
    va_end(arguments);
}

void bytes(int level, const void* data, int count, const char* format, ...) {
    const kovra::KeepErrno keepErrno;
    va_list arguments;
    va_start(arguments, format);
    WriteLine(level, format, arguments,
              {static_cast<const uint8_t*>(data), static_cast<size_t>(std::max(count, 0))});
    va_end(arguments);
}

void printtitle(int level) {
    const std::lock_guard lock(mutex);
    if (file) WritePrefix(level);
}

void reopen() {
    const std::lock_guard lock(mutex);
    OpenNext();
}

void GetOpenedPath(std::string& path) {
    const std::lock_guard lock(mutex);
    path = openedPath;
}

bool FailedCall(const char* call, Place place) {
    text(error, "ERROR IN FUNCCALL %s ret = false errno = %d (%s) function: %s file: %s line: %d", call,
         errno, std::strerror(errno), place.function, SourceName(place.file).c_str(), place.line);
    return false;
}

bool FailedCall(const char* call, int code, Place place) {
    text(error, "ERROR IN FUNCCALL %s ret = %d (%s) errno = %d (%s) function: %s file: %s line: %d", call,
         code, std::string(std::strerror(code)).c_str(), errno, std::strerror(errno), place.function,
         SourceName(place.file).c_str(), place.line);
    return false;
}

bool FailedValue(const char* name, int value, Place place) {
    text(error, "ERROR RETVAL %s = %d errno = %d (%s) - function: %s file: %s line: %d", name, value, errno,
         std::strerror(errno), place.function, SourceName(place.file).c_str(), place.line);
    return false;
}

bool NullPointer(const char* name, Place place) {
    text(error, "ERROR NULLPTR %s - function: %s file: %s line: %d", name, place.function,
         SourceName(place.file).c_str(), place.line);
    return false;
}

std::string SourceName(const char* file) {
    std::string name = file;
    if (const size_t root = name.rfind("/src/"); root != std::string::npos) name.erase(0, root + 5);
    return name.substr(0, name.rfind('.'));
}

}  // namespace base::lg
