#include "base/calibration.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <limits>

#include "base/lg.h"
#include "base/paths.h"
#include "kovra/core/fileutils.h"

namespace base::calibration {
namespace {

enum class State { NotRead, Missing, Bad, Read };

State state = State::NotRead;
kovra::TimeInfo calibrationDate;
kovra::TimeInfo expirationDate;

void Log(int level, const std::string& text) {
    lg::text(level, "base::calibration::GetMessage: %s", text.c_str());
}

std::string PlainDate(const kovra::TimeInfo& date) {
    char text[64];
    std::snprintf(text, sizeof text, "%d-%d-%d", date.year, date.month, date.day);
    return text;
}

bool IsOver(const kovra::TimeInfo& date) {
    std::tm end = {};
    std::tm now = {};
    kovra::tinfo2tm(date, end);
    kovra::gettime(now);
    return timegm(&end) < timegm(&now);
}

std::string Shown(const kovra::TimeInfo& date) {
    if (state == State::NotRead) GetMessage();
    if (state == State::Missing) return "";
    return state == State::Read ? dateText(date) : "???";
}

}  // namespace

std::function<std::string(const kovra::TimeInfo&)> dateText = PlainDate;
std::function<std::string()> outOfDateText = [] { return "Calibration out of date"; };

std::string GetMessage() {
    state = State::Bad;
    const std::string path = paths::getCalibration();
    Log(lg::trace, "path = " + path);

    errno = 0;
    std::ifstream in(path);
    if (!in) {
        const std::string reason = std::strerror(errno);
        if (!kovra::ExistsPath(path)) {
            state = State::Missing;
            Log(lg::trace, "file doesn't exist");
            return "";
        }
        Log(lg::error, "error while opening calibration info (" + reason + ")");
        return "Error while opening calibration info - " + reason;
    }

    calibrationDate = ReadDate(in);
    Log(lg::trace, "calibration date = " + PlainDate(calibrationDate));
    in.ignore(std::numeric_limits<std::streamsize>::max(), '\n');
    expirationDate = ReadDate(in);
    Log(lg::trace, "expiration date = " + PlainDate(expirationDate));
    if (!in.good()) {
        const std::string reason = errno ? std::strerror(errno) : "bad format";
        Log(lg::error, "failed (" + reason + ")");
        return "Error while checkig calibration info - " + reason;
    }

    state = State::Read;
    if (IsOver(expirationDate)) {
        Log(lg::error, "calibration is out of date");
        return outOfDateText();
    }
    Log(lg::error, "calibration is valid");
    return "";
}

std::string GetCalibrationDate() {
    return Shown(calibrationDate);
}

std::string GetExpirationDate() {
    return Shown(expirationDate);
}

kovra::TimeInfo ReadDate(std::istream& in) {
    const auto hyphen = [&] {
        if (in.get() != '-') in.setstate(std::ios::failbit);
    };
    kovra::TimeInfo date;
    in >> date.year;
    hyphen();
    in >> date.month;
    hyphen();
    in >> date.day;
    return date;
}

}  // namespace base::calibration
