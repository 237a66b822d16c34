#include "device/templog.h"

#include <algorithm>
#include <cerrno>
#include <cfloat>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <limits>
#include <sstream>
#include <string>
#include <vector>

#include "base/lg.h"
#include "base/path.h"
#include "base/paths.h"
#include "device/temperature.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/stream.h"
#include "kovra/core/time.h"

namespace device::templog {
namespace {

constexpr size_t linesKept = 5000;
constexpr size_t lineLength = 128;

/// Degrees Celsius; DBL_MAX and -DBL_MAX as long as there is none.
struct Range {
    double minimum = DBL_MAX;
    double maximum = -DBL_MAX;
};

struct Run {
    Range absolute;  // of all runs so far, also those whose lines are gone
    Range actual;    // of this run, as last written
    Range next;      // a temperature outside is worth writing
    bool errI2C = false;
    bool errOther = false;
};
Run run;

kovra::StreamFile file;
int64_t pos = -1;  // where this run's line begins; -1 without a file

bool err(const std::string& text) {
    base::lg::text(base::lg::error, "templog error %s (%s)", text.c_str(), std::strerror(errno));
    return false;
}

/// Takes the extremes of all runs from a line of the history.
void parseLine(const std::string& line) {
    std::istringstream in(line);
    const auto skipField = [&] { in.ignore(std::numeric_limits<std::streamsize>::max(), ';'); };
    for (int i = 0; i < 3; ++i)
        skipField();
    double minimum = 0, maximum = 0;
    in >> minimum;
    skipField();
    in >> maximum;
    skipField();
    if (!in.good()) return;
    run.absolute.minimum = std::min(run.absolute.minimum, minimum);
    run.absolute.maximum = std::max(run.absolute.maximum, maximum);
}

bool Read(const std::string& path, std::vector<std::string>& lines) {
    std::ifstream in(path);
    if (!in) return err("open file for backup");
    for (std::string line; std::getline(in, line);) {
        parseLine(line);
        lines.push_back(line);
    }
    return in.eof() || err("read file for backup");
}

bool Write(const std::string& path, const std::vector<std::string>& lines, size_t first, const char* name) {
    std::string text;
    for (size_t i = first; i < lines.size(); ++i)
        text += lines[i] + "\n";
    const kovra::Ret ret = kovra::ReplaceFile(path, text);
    if (ret == kovra::Ret::NoError) return true;
    return err((ret == kovra::Ret::FileDescriptor ? "open " : "write ") + std::string(name));
}

bool Open() {
    std::string path, backup;
    base::path::combine(path, base::paths::logdir, "temperature.txt");
    base::path::combine(backup, base::paths::logdir, "temperatureBck.txt");

    std::vector<std::string> lines;
    if (kovra::exists_path(path) && !Read(path, lines)) return false;
    if (!lines.empty() && !Write(backup, lines, 0, "backup")) return false;
    if (!Write(path, lines, lines.size() - std::min(lines.size(), linesKept), "file")) return false;
    if (!file.OpenForWritingAppend(path.c_str())) return err("open file");
    pos = file.Tell();
    return pos >= 0 || err("tell file");
}

std::string Value(double value) {
    char text[32];
    if (std::abs(value) == DBL_MAX)
        std::snprintf(text, sizeof text, "%6s;", "-");
    else
        std::snprintf(text, sizeof text, "%6.1f;", value);
    return text;
}

std::string Record() {
    tm now = {};
    kovra::gettime(now);
    char time[64];
    std::snprintf(time, sizeof time, "%04d/%02d/%02d %02d:%02d:%02d;", now.tm_year + 1900, now.tm_mon + 1,
                  now.tm_mday, now.tm_hour, now.tm_min, now.tm_sec);
    return time + Value(run.actual.minimum) + Value(run.actual.maximum) + Value(run.absolute.minimum) +
           Value(run.absolute.maximum) + (run.errOther ? " err" : "") + (run.errI2C ? " ei2c" : "");
}

/// Takes a temperature; true when it is worth writing. Heat and frost are followed closely.
bool Extend(double t) {
    const bool isHigh = t > run.next.maximum;
    const bool isLow = t < run.next.minimum;
    if (isHigh) {
        run.actual.maximum = t;
        run.next.maximum = t + (t > 45 ? 1 : 5);
        run.absolute.maximum = std::max(run.absolute.maximum, t);
    }
    if (isLow) {
        run.actual.minimum = t;
        run.next.minimum = t - (t < 0 ? 1 : 5);
        run.absolute.minimum = std::min(run.absolute.minimum, t);
    }
    return isHigh || isLow;
}

}  // namespace

void start() {
    run = {};
    pos = -1;
    if (Open()) base::lg::text(base::lg::trace, "templog ok");
}

void stop() {
    file.Close();
    pos = -1;
}

void lg(uint16_t word) {
    if (word == 0) return;  // no value
    const double t = engine::Celsius(word);
    if (word & engine::temperatureError) {
        bool& isKnown = word == engine::temperatureBusError ? run.errI2C : run.errOther;
        if (isKnown) return;
        isKnown = true;
    } else if (!Extend(t)) {
        return;
    }

    std::string record = Record();
    base::lg::text(base::lg::trace, "templog 0x%04x;%6.1f;%s", word, t, record.c_str());
    if (pos < 0) return;
    record.resize(lineLength, ' ');
    record += '\n';
    if (!file.SeekFromSet(pos) || !file.WriteBuf(record.data(), record.size())) err("log");
}

}  // namespace device::templog
