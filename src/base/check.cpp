#include "base/check.h"

#include <cerrno>
#include <cstring>
#include <stdexcept>
#include <string>

#include "base/lg.h"

namespace base {
namespace {

std::string ErrorText() {
    return " error (" + std::string(std::strerror(errno)) + ")";
}

std::string Named(const char* name, int fd) {
    return std::string(name) + " (" + std::to_string(fd) + ")";
}

void Log(int level, const std::string& text) {
    lg::text(level, "%s", text.c_str());
}

[[noreturn]] void Fail(const std::string& text) {
    Log(lg::error, text);
    throw std::runtime_error(text);
}

void CheckCount(const std::string& what, ssize_t result, ssize_t expected) {
    if (result < 0) Fail(what + ErrorText());
    if (expected > 0 && result != expected)
        Fail(what + " error (" + std::to_string(result) + "/" + std::to_string(expected) + " B)");
}

}  // namespace

void checkOpen(int fd, const char* name) {
    if (fd < 0) Fail(std::string(name) + " open" + ErrorText());
    Log(lg::trace, std::string(name) + " open ok (" + std::to_string(fd) + ")");
}

void checkRead(int fd, const char* name, ssize_t result, ssize_t expected) {
    CheckCount(Named(name, fd) + " read", result, expected);
}

void checkWrite(int fd, const char* name, ssize_t result, ssize_t expected) {
    CheckCount(Named(name, fd) + " write", result, expected);
}

void checkIoctl(int fd, const char* name, int result) {
    if (result < 0) Fail(Named(name, fd) + " ioctl" + ErrorText());
    Log(lg::trace, Named(name, fd) + " ioctl ok");
}

void checkClose(int fd, const char* name, int result) {
    if (result < 0)
        Log(lg::error, Named(name, fd) + " close" + ErrorText());
    else
        Log(lg::trace, Named(name, fd) + " close ok");
}

}  // namespace base
