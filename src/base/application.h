#pragma once

#include <ctime>
#include <string>
#include <sys/stat.h>

// Who this program is, and since when it runs.
namespace base::application {

inline std::tm startTime = {};  // UTC
inline std::string updatepath;  // the archive that the user chose for a firmware update

bool Init();

bool GetPath(std::string& path);    // the executable's
bool GetStat(struct stat& status);  // the executable's

const char* getVersion();
const char* getBuiltDate();        // "Mmm dd yyyy"
const char* getBuiltTime();        // "hh:mm:ss"
bool GetBuiltTime(std::tm& time);  // sets the date only
bool GetVersionText(std::string& version);
const char* GetVersionText();

}  // namespace base::application
