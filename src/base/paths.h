#pragma once

#include <string>

// Where everything lies. What ships with the program stands beside the executable, what belongs to the
// instrument in the folder "data" one level higher.
namespace base::paths {

/// Finds the folders from the executable's place and creates those for data and log. To be called once,
/// before any other thread runs.
bool init();
void init(const std::string& executable);

// Set by init, read only afterwards.
inline std::string appexe, bindir, rootdir;
inline std::string datadir, logdir, batteryDir, picturedirData;
inline std::string cfgfile, profilefile;
inline std::string iirdir, iirfilelp, iirfilehp, iirfilehpi, iirfilehpii;
inline std::string fontsdir, langdir, langbranddir, picturedir, battery;

inline std::string picturedirBrand;  // set with the brand; empty when it has no pictures

// Names of files and folders.
inline constexpr const char* templ = "templ";
inline constexpr const char* templBal1 = "bal1_templ.rtf";
inline constexpr const char* templBal2 = "bal2_templ.rtf";
inline constexpr const char* measTemplName = "meas_templates";
inline constexpr const char* report = "report";
inline constexpr const char* batteryExtension = ".btr";
inline constexpr const char* analyzerDir = "analyzer";
inline constexpr const char* routeDir = "route";
inline constexpr const char* runupDir = "runup";
inline constexpr const char* balancerDir = "balancer";
inline constexpr const char* recorderDir = "recorder";
inline constexpr const char* brand = "brand.txt";
inline constexpr const char* calibration = "calibration.txt";
inline constexpr const char* sensors = "sensors";
inline constexpr const char* sensorsJson = "sensors.json";
inline constexpr const char* linExt = ".lin";
inline constexpr const char* dirNameIcons = "icons";
inline constexpr const char* startScreenNameBegin = "StartScreen";
inline constexpr const char* startScreenName = "StartScreen.bmp";
inline constexpr const char* csv = "csv";

std::string getBinTempl();
std::string getBinTemplBal1();
std::string getBinTemplBal2();
std::string getDataTempl();
std::string getDataTemplBal1();
std::string getDataTemplBal2();
std::string getMeasTempl();
std::string getReport(const std::string& folder);
std::string getBrand();
std::string getCalibration();
std::string getSensors();
std::string getSensorsJson();
std::string getNotesPredefDir(const std::string& folder);

// The name of a sensor or language can come from outside: with a "/" in it, the path is empty.
std::string getNotesPredefFile(const std::string& folder, const std::string& language);
std::string getLin(const char* sensor);  // a sensor's linearization; empty for a sensor without a name

/// Looks for a picture in the data folder, then among the brand's. Else it is the program's own.
std::string getPicture(const std::string& name);

}  // namespace base::paths
