#pragma once

#include <cstdint>
#include <string>

// Where the files of an item lie. A project has a folder for each sort of files (results, recordings, images,
// references, notes), and in it a file or folder for each item, named by the item's id.
namespace kovra {

// The path of an item's file or folder. `folder` is the one that holds all files of its sort.
std::string GetFilePath(const std::string& format, uint32_t id, const std::string& folder);
std::string GetDataFilePath(uint32_t id, const std::string& folder);
std::string GetRecDirPath(uint32_t id, const std::string& folder);
std::string GetRefFilePath(uint32_t id, const std::string& folder);
std::string GetNoticesFile(uint32_t id, const std::string& folder);
std::string GetDirNameById(const std::string& format, uint32_t id);  // the name without a folder

// Paths in a project: of the folder for a sort of files or, with an id, of one item's file or folder in it.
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
std::string GetNoticesDir(const std::string& project);  // another name of GetNoticesDest
std::string GetBordersDest(const std::string& project);

/// Added to the name of a damaged file that is kept for whoever can make use of it.
inline constexpr char SFX_DAMAGED[] = ".damaged";

}  // namespace kovra
