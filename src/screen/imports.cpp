#include <algorithm>
#include <cctype>
#include <chrono>
#include <fstream>
#include <functional>
#include <iterator>
#include <limits>
#include <string_view>

#include "base/application.h"
#include "base/brand.h"
#include "base/calibration.h"
#include "base/config.h"
#include "base/lg.h"
#include "base/path.h"
#include "base/paths.h"
#include "device/bridge.h"
#include "device/device.h"
#include "device/protocol.h"
#include "gui/messagebox.h"
#include "gui/threadbox.h"
#include "instrument/instrument.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/stream.h"
#include "kovra/measure/meastemplate.h"
#include "kovra/project/info.h"
#include "mathm/iircoefreader.h"
#include "screen/importfiles.h"
#include "screen/itemnotes.h"
#include "screen/main.h"
#include "screen/menu.h"
#include "screen/startpicture.h"
#include "storage/storage.h"
#include "text/stringmanager.h"
#include "text/strings.h"
#include "text/text.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/texts/exceptions.h"

// What the main menu does once, as soon as the flash disk is there: above all it takes over files from the
// disk, and starts the board.
namespace screen {

using base::lg::trace;
using base::path::joinPath;
using gui::Messagebox;
namespace color = graphic::color;
namespace paths = base::paths;

namespace {

// --- What files must hold to take the place of others ---

bool IsBrand(const std::string& path) {
    std::string name;  // empty for the maker's own brand
    std::ifstream file(path);
    file >> name;
    return (file || file.eof()) && std::ranges::all_of(name, [](unsigned char c) { return std::isgraph(c); });
}

bool IsMeasTempl(const std::string& path) {
    kovra::MeasTemplates templates;
    kovra::StreamFileBuffered file;
    return file.OpenForReading(path.c_str()) && templates.Deserialize(file);
}

std::string ReadWhole(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

/// A file that was copied in part may lack the rest, or have zeros there.
bool IsConfig(const std::string& path) {
    return ReadWhole(path).find('\0') == std::string::npos && instrument::IsConfig(path);
}

bool IsReportTempl(const std::string& path) {
    const std::string text = ReadWhole(path);
    const size_t last = text.find_last_not_of(std::string_view("\r\n \0", 4));
    return text.starts_with("{\\rtf") && text[last] == '}';
}

/// Reads a date. False unless it is written as year-month-day.
bool IsDate(std::istream& in) {
    const kovra::TimeInfo date = base::calibration::ReadDate(in);
    return date.year >= 1000 && date.year <= 9999 && date.month >= 1 && date.month <= 12 && date.day >= 1 &&
           date.day <= 31;
}

bool IsCalibration(const std::string& path) {
    std::ifstream file(path);
    if (!IsDate(file)) return false;
    file.ignore(std::numeric_limits<std::streamsize>::max(), '\n');
    return IsDate(file) && file.good();
}

bool IsLinearization(const std::string& path) {
    const auto isReadable = [&](int rate) { return mathm::IirCoefReader().Read(path, rate); };
    return std::ranges::all_of(device::FS_POSSIBLE, isReadable) && mathm::HasPlainNumbers(path);
}

// --- The notes that the user can choose from: a file for each language, which he may change ---

bool WriteNotesPredefs(const std::string& path, const std::string& language) {
    base::lg::text(trace, "Creating %s...", path.c_str());
    text::StringSectionPredefNotes notes;
    text::StringManager file;
    file.RegisterSection(notes);
    const std::string words = joinPath(paths::langdir, language + ".txt");
    if (!file.Load(words.c_str(), true)) return FailNotes(text::InterfaceError.ErrorWhileReadingNotes, words);
    if (base::brand::hasBrandLang()) {
        const std::string brandPath = base::brand::getBrandLangPath(language);
        const bool exists = kovra::exists_path(brandPath);
        base::lg::text(trace, exists ? "Predefs %s loading" : "Predefs %s not exist", brandPath.c_str());
        if (exists) file.Load(brandPath.c_str(), false);  // without the brand's words it works as well
    }

    std::string lines = "\xEF\xBB\xBF";
    for (size_t i = 0; i < notes.size(); i++)
        lines += notes[i] + "\r\n";
    return kovra::ReplaceFile(path, lines) == kovra::Ret::NoError ||
           FailNotes(text::InterfaceError.ErrorWhileWritingNotes, path);
}

void ProcessNotesPredefs() {
    base::lg::text(trace, "Process notes predefs...");
    const std::string folder = paths::getNotesPredefDir(Screen::GetStorage());
    if (!kovra::exists_path(folder) && kovra::CreateEmptyDirectory(folder) != kovra::Ret::NoError) {
        FailNotes(text::InterfaceError.ErrorWhileCreatingNotesDirectory, folder);
        return;
    }
    for (const std::string& language : text::getAllFiles()) {
        const std::string path = paths::getNotesPredefFile(folder, language);
        if (!kovra::exists_path(path) && !WriteNotesPredefs(path, language)) return;
    }
}

// --- Battery, disk, calibration and board ---

void UpdateBattery() {
    if (!LoadBattery()) gui::ShowError("Error while reading battery configuration");
}

/// Tells the PC software which instrument the disk belongs to. Without the board its serial number isn't
/// known: the one on the disk stays.
void UpdateInfo() {
    const std::string disk = storage::GetPath();
    const std::string serial = device::GetSerial();
    kovra::Info before;
    before.ReadFromJson(joinPath(disk, kovra::Info::filename));  // a new disk has no such file
    kovra::Info info;
    info.about = {.type = "RXB",
                  .sn = serial.empty() ? before.about.sn : base::brand::getSnPrefix() + serial,
                  .fw = base::application::getVersion()};
    wrapper::CheckRet(info.UpdateOnFlash(disk));
}

void CheckCalibration() {
    const std::string message = base::calibration::GetMessage();
    if (!message.empty()) gui::ShowError(message);
}

/// Gives the board ten seconds to come up.
bool waitForDevice(const std::string& what = text::Common.WaitingForBoard) {
    const auto patience = std::chrono::seconds(10) * device::timeScale;
    const gui::Waited waited = gui::WaitFor(what, patience, device::isInitialized);
    if (waited == gui::Waited::TooLong) gui::ShowError("Hw Error");
    return waited == gui::Waited::Happened;
}

/// Whether no firmware for the board waits on the disk.
bool skipLoader() try {
    bool skip = true;
    for (kovra::DirectoryIterator entry(joinPath(storage::GetPath(), "updates")); entry.Next();) {
        const std::string extension = base::path::extension(entry.ItemName());
        base::lg::text(trace, "skip loader item %s %s", entry.ItemName(), extension.c_str());
        skip = skip && extension != ".hup";
    }
    return skip;
} catch (const storage::ExceptionStorage&) {
    base::lg::text(base::lg::error, "skip loader flash not found");
    return true;
}

}  // namespace

void Main::Imports() {
    if (m_imported || storage::GetState() != storage::STATE_READY) return;
    m_imported = true;
    base::lg::text(trace, "imports");

    // The disk may go at any moment. What needs it ends then, and the next step follows all the same.
    const auto run = [](const std::function<void()>& step) {
        try {
            step();
        } catch (const std::exception& exception) {  // most likely the disk has gone
            base::lg::text(base::lg::error, "imports: a step ends: %s", exception.what());
        }
    };
    run([this] { ImportFiles(); });
    run(UpdateBattery);
    run([this] { StartBoard(); });
    run(ProcessNotesPredefs);
    run([this] { ProcessHiddenIcons(); });
    run(UpdateInfo);
    run(CheckCalibration);
}

void Main::ImportFiles() {
    ImportBattery();
    if (ImportFile("rxb.cfg", paths::cfgfile, true, IsConfig)) {
        instrument::init();
        RefreshAll();
    }
    if (ImportFile(paths::brand, paths::getBrand(), true, IsBrand)) {
        base::brand::init();
        UpdateBrand();
    }
    ImportFile(paths::measTemplName, paths::getMeasTempl(), true, IsMeasTempl);
    ImportFile(paths::templBal2, paths::getDataTemplBal2(), true, IsReportTempl);
    ImportFile(wrapper::findFile(storage::GetPath(), paths::startScreenNameBegin),
               joinPath(paths::picturedirData, paths::startScreenName), true, IsPicture);
    ImportFile(paths::calibration, paths::getCalibration(), true, IsCalibration);
    ImportSensors();
    ImportFilesByExt(paths::linExt, paths::getSensors(), IsLinearization);
}

/// Lets the new brand's words, pictures and colours take their places.
void Main::UpdateBrand() {
    const std::string notes = paths::getNotesPredefDir(storage::GetPath());
    if (kovra::exists_path(notes)) wrapper::clear_dir(notes, "");  // they are written anew
    instrument::GlobalSettings settings = instrument::GetGlobal();
    settings.language = "eng";
    instrument::SetGlobal(settings, true);
    createIcons();
    RefreshAll();
}

// --- The board may wait in its loader, which takes new firmware ---

void Main::StartBoard() {
    if (!waitForDevice()) return;
    if (!device::IsError() && device::isLoader()) {
        if (skipLoader()) {
            device::skipLoader();
            if (!waitForDevice()) return;
        }
        while (device::isLoader()) {
            if (!AskAboutLoader()) return;
        }
    }
    if (waitForDevice()) OnRefresh();
}

/// Lets the user skip the loader, update or switch off. False when the board doesn't come up or the
/// instrument switches off.
bool Main::AskAboutLoader() {
    Messagebox box;
    box.Set(color::wrn, Messagebox::Custom, "Hw Update Mode");
    box.m_f1 = text::Func.Skip;
    box.m_f2 = text::Menu.Update;
    box.m_f3 = text::Common.PowerOff;
    switch (box.DoModal()) {
        case 1:
            device::skipLoader();
            return waitForDevice("Skipping...");
        case 2:
            ProcessMenu(menu::Update);
            break;
        case 3:
            PowerOff("HW UPDATE MODE");
            break;
    }
    return !POWEROFF;
}

// --- "icons.cfg" on the disk names the modules that the user doesn't want to see ---

void Main::ProcessHiddenIcons() {
    base::lg::text(trace, "Process hidden icons...");
    base::Config config;
    if (!config.Read(joinPath(storage::GetPath(), "icons.cfg"))) {
        base::lg::text(trace, "Cfg not opened");
        return;
    }
    base::lg::text(trace, "Cfg opened");
    Names names;
    for (const Modul& modul : moduls) {
        bool hidden = false;
        config.GetBool("HIDDEN", modul.name, hidden);
        base::lg::text(trace, "%s %s", modul.name, hidden ? "hidden" : "not hidden");
        if (hidden) names.insert(modul.name);
    }
    createIcons(names);
    OnRefresh();
}

}  // namespace screen
