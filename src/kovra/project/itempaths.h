#pragma once

#include <cstdint>
#include <string>

// Where the files of an item lie: each sort has a folder in the project, and in it a file or folder for each
// item, named by the item's id.
namespace kovra {

// In the folder that holds them.
std::string GetFilePath(const std::string& format, uint32_t id, const std::string& folder);
std::string GetDataFilePath(uint32_t id, const std::string& folder);
std::string GetRecDirPath(uint32_t id, const std::string& folder);
std::string GetRefFilePath(uint32_t id, const std::string& folder);
std::string GetNoticesFile(uint32_t id, const std::string& folder);
std::string GetDirNameById(const std::string& format, uint32_t id);

// In a project: the folder, and what belongs to one item.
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

/// Behind the name of a copy beside the file: what could not be read, for whoever can make use of it.
inline constexpr char SFX_DAMAGED[] = ".damaged";

}  // namespace kovra
