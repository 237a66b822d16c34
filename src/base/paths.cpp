#include "base/paths.h"

#include "base/application.h"
#include "base/directory.h"
#include "base/path.h"
#include "kovra/core/fileutils.h"

using kovra::AppendPath;

namespace base::paths {

bool init() {
    std::string executable;
    if (!application::GetPath(executable)) return false;
    init(executable);
    return true;
}

void init(const std::string& executable) {
    appexe = executable;
    path::up(bindir, appexe);
    path::up(rootdir, bindir);

    path::combine(datadir, rootdir, "data");
    path::combine(logdir, datadir, "log");
    path::combine(batteryDir, datadir, "battery");
    path::combine(picturedirData, datadir, "pictures");
    path::combine(cfgfile, datadir, "rxb.cfg");
    path::combine(profilefile, datadir, "profile.cfg");

    path::combine(iirdir, bindir, "iir");
    path::combine(iirfilelp, iirdir, "lp.txt");
    path::combine(iirfilehp, iirdir, "hp.txt");
    path::combine(iirfilehpi, iirdir, "ihp.txt");
    path::combine(iirfilehpii, iirdir, "iihp.txt");
    path::combine(fontsdir, bindir, "fonts");
    path::combine(langdir, bindir, "language");
    path::combine(langbranddir, bindir, "languagebrand");
    path::combine(picturedir, bindir, "pictures");
    path::combine(battery, picturedir, "battery");

    // A failure shows soon: without these folders the log can't be opened.
    directory::create(datadir);
    directory::create(logdir);
}

std::string getBinTempl() {
    return AppendPath(bindir, templ);
}

std::string getBinTemplBal1() {
    return AppendPath(getBinTempl(), templBal1);
}

std::string getBinTemplBal2() {
    return AppendPath(getBinTempl(), templBal2);
}

std::string getDataTempl() {
    return AppendPath(datadir, templ);
}

std::string getDataTemplBal1() {
    return AppendPath(getDataTempl(), templBal1);
}

std::string getDataTemplBal2() {
    return AppendPath(getDataTempl(), templBal2);
}

std::string getMeasTempl() {
    return AppendPath(getDataTempl(), measTemplName);
}

std::string getReport(const std::string& folder) {
    return AppendPath(folder, report);
}

std::string getBrand() {
    return AppendPath(datadir, brand);
}

std::string getCalibration() {
    return AppendPath(datadir, calibration);
}

std::string getSensors() {
    return AppendPath(datadir, sensors);
}

std::string getSensorsJson() {
    return AppendPath(getSensors(), sensorsJson);
}

std::string getNotesPredefDir(const std::string& folder) {
    return AppendPath(folder, "notes");
}

std::string getNotesPredefFile(const std::string& folder, const std::string& language) {
    if (language.find('/') != std::string::npos) return "";
    return getNotesPredefDir(folder) + "." + language + ".txt";
}

std::string getLin(const char* sensor) {
    const std::string name = sensor ? sensor : "";
    if (name.empty() || name.find('/') != std::string::npos) return "";
    return AppendPath(getSensors(), name + linExt);
}

std::string getPicture(const std::string& name) {
    for (const std::string& folder : {picturedirData, picturedirBrand}) {
        std::string path = AppendPath(folder, name);
        if (!folder.empty() && kovra::ExistsPath(path)) return path;
    }
    return AppendPath(picturedir, name);
}

}  // namespace base::paths
