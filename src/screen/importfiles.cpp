#include "screen/importfiles.h"

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <limits>
#include <sstream>

#include "base/lg.h"
#include "base/path.h"
#include "base/paths.h"
#include "gui/messagebox.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/json.h"
#include "kovra/core/replacefile.h"
#include "kovra/measure/sensors.h"
#include "storage/storage.h"
#include "text/strings.h"
#include "utils/number.h"
#include "wrapper/files/fileutils.h"

namespace screen {

using base::lg::error;
using base::lg::trace;
using base::path::joinPath;
using gui::Messagebox;
namespace color = graphic::color;

namespace {

/// Copies a file from the disk to its place, which at any time holds the old or the new content, never a part
/// of one. An empty file deletes what is there, if `deleteIfEmpty`.
bool Copy(const std::string& source, const std::string& target, bool deleteIfEmpty,
          const IsReadable& isReadable) {
    std::error_code gone;  // a file that has gone with its disk is not empty: its size is -1
    if (deleteIfEmpty && std::filesystem::file_size(source, gone) == 0) {
        base::lg::text(trace, "ImportFile: delete %s", target.c_str());
        if (kovra::exists_path(target) && !wrapper::delete_file(target)) return false;
    } else if (!isReadable(source)) {
        return false;
    } else {
        base::lg::text(trace, "ImportFile: %s to %s", source.c_str(), target.c_str());
        if (!wrapper::create_dir_inoexist(kovra::GetDirectoryName(target))) return false;
        if (kovra::RewriteFile(source, target) != kovra::Ret::NoError)
            return base::lg::FailedCall("kovra::RewriteFile(source, target)");
    }
    return true;
}

/// Moves a file from the disk to its place.
bool Take(const std::string& source, const std::string& target, bool deleteIfEmpty,
          const IsReadable& isReadable) {
    if (!Copy(source, target, deleteIfEmpty, isReadable)) return false;
    wrapper::delete_file(source);  // if that fails, the file is imported again at the next start
    return true;
}

/// Tells the user whether a file was imported, and answers the same.
bool Tell(bool done, const std::string& name) {
    base::lg::text(done ? trace : error, done ? "import ok" : "import error");
    if (done)
        Messagebox::Show2(color::wrn, Messagebox::Ok, text::Common.ImportOk, name);
    else
        gui::ShowError(text::Common.ImportError, {name});
    return done;
}

}  // namespace

bool ImportFile(const std::string& name, const std::string& target, bool deleteIfEmpty,
                const IsReadable& isReadable) {
    const std::string source = joinPath(storage::GetPath(), name);
    if (name.empty() || !kovra::is_path_file(source)) return false;
    return Tell(Take(source, target, deleteIfEmpty, isReadable), name);
}

void ImportFilesByExt(const std::string& ext, const std::string& folder, const IsReadable& isReadable) {
    std::vector<std::string> imported, failed;
    for (kovra::DirectoryIterator entry(storage::GetPath()); entry.Next();) {
        const std::string name = entry.ItemName();
        if (!name.ends_with(ext) || !entry.IsItemFile()) continue;
        const bool done = Take(entry.ItemPath(), joinPath(folder, name), true, isReadable);
        base::lg::text(done ? trace : error, "Import %s: %s to %s", done ? "ok" : "err", name.c_str(),
                       folder.c_str());
        (done ? imported : failed).push_back(name);
    }
    if (!imported.empty()) Messagebox::Show(color::wrn, Messagebox::Ok, text::Common.ImportOk, &imported);
    if (!failed.empty()) gui::ShowError(text::Common.ImportError, failed);
}

void ImportSensors() {
    ImportFile(base::paths::sensorsJson, base::paths::getSensorsJson(), true, [](const std::string& path) {
        Json::Value json;
        return kovra::JsonReaderEx().Read(path, json, true) == kovra::Ret::NoError &&
               !kovra::SensorsList::HasTextForNumber(json);
    });
}

// --- The battery ---

/// The battery's charge by its voltage, for an instrument without a table of its own.
static const std::vector<device::BatteryValue> usualBattery = {{6.2, 0},   {7.1, 5},  {7.28, 25},
                                                               {7.48, 50}, {7.6, 75}, {8, 100}};

/// Whether a line of a new table can be meant as it is read. Millivolts would make every battery an empty
/// one, which switches the instrument off. Decimal commas or a falling order would give a wrong charge.
static bool IsNextValue(const std::string& line, const device::BatteryValue& value,
                        const std::vector<device::BatteryValue>& before) {
    if (utils::HasDecimalComma(line) || utils::HasDecimalComma(line.substr(line.find(';') + 1))) return false;
    if (value.volts > 10) return false;  // a table in millivolts may begin with 0
    if (before.empty()) return value.volts <= device::maxBatteryVolts;
    return value.volts > before.back().volts && value.percent >= before.back().percent;
}

/// Reads a battery table. Each line has a voltage, anything up to a ";", and the charge in percent. In a new
/// table the values must make sense, too.
static bool ReadBatteryFile(const std::string& path, std::vector<device::BatteryValue>& table,
                            bool isNew = false) {
    const auto fail = [&path](const char* step) {
        base::lg::text(error, "error %s battery file %s: %s", step, path.c_str(), std::strerror(errno));
        return false;
    };
    std::ifstream file(path);
    if (!file) return fail("open");
    size_t number = 0;
    for (std::string line; std::getline(file, line);) {
        if (++number == 1 && line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3);  // the byte order mark
        if (kovra::IsSpaceOnly(line)) continue;
        std::istringstream in(line);
        device::BatteryValue value;
        in >> value.volts;
        in.ignore(std::numeric_limits<std::streamsize>::max(), ';');
        in >> value.percent;
        if (!in || (isNew && !IsNextValue(line, value, table))) {
            base::lg::text(error, "error parse battery file (line %zu)", number);
            return false;
        }
        table.push_back(value);
    }
    return !file.bad() || fail("read");
}

void ImportBattery() {
    base::lg::text(trace, "battery import...");
    const std::string name = wrapper::findFileByExtension(storage::GetPath(), base::paths::batteryExtension);
    if (name.empty()) {
        base::lg::text(trace, "battery file not found");
        return;
    }
    const auto fail = [](const std::string& step) {
        gui::ShowError("Battery import error", {"Error while " + step});
    };
    const std::string& folder = base::paths::batteryDir;
    bool isRead = false;
    const auto read = [&isRead](const std::string& path) {
        std::vector<device::BatteryValue> table;
        return isRead = ReadBatteryFile(path, table, true);
    };
    const std::string source = joinPath(storage::GetPath(), name);
    const std::string target = joinPath(folder, name);
    if (!Copy(source, target, false, read)) {
        Tell(false, name);
        return fail(isRead ? "copying" : "reading");
    }
    // While there are other tables, any of them may count. If the power fails before they are gone, the file
    // on the disk brings the new table again.
    if (!wrapper::clear_dir(folder, name) || !kovra::Synchronise(target)) return fail("clearing");
    wrapper::delete_file(source);
    base::lg::text(trace, "battery import ok (%s)", name.c_str());
    Tell(true, name);
}

bool ReadBattery(std::vector<device::BatteryValue>& table) {
    base::lg::text(trace, "battery configuration...");
    const std::string& folder = base::paths::batteryDir;
    const std::string name = wrapper::findFileByExtension(folder, base::paths::batteryExtension);
    table.clear();
    if (!name.empty() && !ReadBatteryFile(joinPath(folder, name), table)) return false;
    if (table.empty()) {
        base::lg::text(trace, "no battery values");
        table = usualBattery;
    }
    return true;
}

bool LoadBattery() {
    std::vector<device::BatteryValue> table;
    const bool isRead = ReadBattery(table);
    // Without a table an empty battery would not switch the instrument off in time.
    device::setBatteryValues(isRead ? std::move(table) : usualBattery);
    return isRead;
}

}  // namespace screen
