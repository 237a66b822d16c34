#include "base/application.h"

#include <climits>
#include <string_view>
#include <unistd.h>

#include "kovra/core/time.h"

namespace base::application {

bool Init() {
    kovra::gettime(startTime);
    return true;
}

bool GetPath(std::string& path) {
    char target[PATH_MAX];
    const ssize_t length = readlink("/proc/self/exe", target, sizeof target);
    if (length < 1) return false;
    path.assign(target, length);
    return true;
}

bool GetStat(struct stat& status) {
    std::string path;
    return GetPath(path) && stat(path.c_str(), &status) == 0;
}

const char* getVersion() {
    return "013001";
}

const char* getBuiltDate() {
    return builtDate;
}

const char* getBuiltTime() {
    return builtTime;
}

bool GetBuiltTime(std::tm& time) {
    const std::string date = getBuiltDate();
    constexpr std::string_view months = "JanFebMarAprMayJunJulAugSepOctNovDec";
    time = {};
    time.tm_mon = static_cast<int>(months.find(date.substr(0, 3)) / 3);
    time.tm_mday = std::stoi(date.substr(4));
    time.tm_year = std::stoi(date.substr(7)) - 1900;
    return true;
}

bool GetVersionText(std::string& version) {
    version = getVersion();
    return true;
}

const char* GetVersionText() {
    return getVersion();
}

}  // namespace base::application
