#pragma once

#include <cstdint>
#include <string>

// Where the files of an item lie: each sort has a folder in the project, and in it a file or folder for each
// item, named by the item's id.
namespace kovra {

// Paths in the folder that holds all files of a sort.
std::string GetFilePath(const std::string& format, uint32_t id, const std::string& folder);
std::string GetDataFilePath(uint32_t id, const std::string& folder);
std::string GetRecDirPath(uint32_t id, const std::string& folder);
std::string GetRefFilePath(uint32_t id, const std::string& folder);
std::string GetNoticesFile(uint32_t id, const std::string& folder);
std::string GetDirNameById(const std::string& format, uint32_t id);

// Paths in a project: the folder of a sort, and in it the file or folder of one item.
std::string GetDataDest(const std::string& project);
std::string GetDataDest(const std::string& project, uint32_t id);
std::string GetRecordsDest(const std::string& project);
std::string GetRecordsDest(const std::string& project, uint32_t id);
std::string GetImagesDest(const std::string& project);
std::string GetImagesDest(const std::string& project, uint32_t id);
std::string GetRefDest(const std::string& project);
std::string GetRefDest(const std::string& project, uint32_t id);
std::string GetNoticesDest(const std::string& project);
std::string GetNoticesDest(const std::string& project, uint32_t id);
std::string GetNoticesDir(const std::string& project);  // as GetNoticesDest
std::string GetBordersDest(const std::string& project);

/// Follows the name of a file that could not be read, where it is kept for whoever can make use of it.
inline constexpr char SFX_DAMAGED[] = ".damaged";

}  // namespace kovra
