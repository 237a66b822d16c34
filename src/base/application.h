#pragma once

#include <ctime>
#include <string>
#include <sys/stat.h>

// Who this program is, and since when it runs.
namespace base::application {

// When the program was built, as the compiler writes it. The main program fills this in.
inline const char* builtDate = "Jan  1 1970";
inline const char* builtTime = "00:00:00";

inline std::tm startTime = {};  // UTC
inline std::string updatepath;  // the archive that the user chose for a firmware update

bool Init();

bool GetPath(std::string& path);    // the path of the executable
bool GetStat(struct stat& status);  // the file status of the executable

const char* getVersion();
const char* getBuiltDate();        // "Mmm dd yyyy"
const char* getBuiltTime();        // "hh:mm:ss"
bool GetBuiltTime(std::tm& time);  // the date of the build, at 0:00
bool GetVersionText(std::string& version);
const char* GetVersionText();

}  // namespace base::application
