#include "stdutils/stdutils.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace stdutils {

thread_local std::function<void(const std::string&, const std::vector<std::string>&)> report;

namespace {

bool check(const std::ofstream& stream, const char* message, const char* path) {
    const int error = errno;
    if (stream.good()) return true;
    if (report) report(message, {path, std::strerror(error)});
    return false;
}

}  // namespace

bool ofstreamOpen(std::ofstream& stream, const char* path) {
    stream.clear();
    stream.open(path, std::ios::out | std::ios::trunc);
    return check(stream, "Error while opening file", path);
}

bool ofstreamCheckWr(std::ofstream& stream, const char* path) {
    stream.flush();  // a full disk shows only when the buffer goes out
    return check(stream, "Error while writing", path);
}

bool isForbidden(char c) {
    return forbiddenChars.find(c) != std::string_view::npos;
}

void stringToFileName(std::string& text) {
    std::replace_if(text.begin(), text.end(), isForbidden, '_');
    // The flash disk refuses a blank at the end, drops full stops, and "." and ".." are folders.
    std::fill(text.begin() + (text.find_last_not_of(" .") + 1), text.end(), '_');
}

void stringTrimR(std::string& text) {
    text.erase(text.find_last_not_of(" \n\r\t") + 1);
}

}  // namespace stdutils
