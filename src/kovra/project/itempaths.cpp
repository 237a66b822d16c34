#include "kovra/project/itempaths.h"

#include "kovra/core/fileutils.h"
#include "kovra/core/string.h"

namespace kovra {

std::string GetDirNameById(const std::string& format, uint32_t id) {
    char name[256];
    sprintf_safeA(name, sizeof name, format.c_str(), id);
    return name;
}

std::string GetFilePath(const std::string& format, uint32_t id, const std::string& folder) {
    return AppendPath(folder, GetDirNameById(format, id));
}

std::string GetDataFilePath(uint32_t id, const std::string& folder) {
    return GetFilePath(FMT_DATA_FILE, id, folder);
}

std::string GetRecDirPath(uint32_t id, const std::string& folder) {
    return GetFilePath(FMT_REC_DIR, id, folder);
}

std::string GetRefFilePath(uint32_t id, const std::string& folder) {
    return GetFilePath(FMT_REF_FILE, id, folder);
}

std::string GetNoticesFile(uint32_t id, const std::string& folder) {
    return GetFilePath(FMT_NOTICES_FILE, id, folder);
}

std::string GetDataDest(const std::string& project) {
    return AppendPath(project, DIR_DATA);
}

std::string GetDataDest(const std::string& project, uint32_t id) {
    return GetDataFilePath(id, GetDataDest(project));
}

std::string GetRecordsDest(const std::string& project) {
    return AppendPath(project, DIR_RECORDS);
}

std::string GetRecordsDest(const std::string& project, uint32_t id) {
    return GetRecDirPath(id, GetRecordsDest(project));
}

std::string GetImagesDest(const std::string& project) {
    return AppendPath(project, DIR_IMAGES);
}

std::string GetImagesDest(const std::string& project, uint32_t id) {
    return GetFilePath(FMT_IMAGES_DIR, id, GetImagesDest(project));
}

std::string GetRefDest(const std::string& project) {
    return AppendPath(project, DIR_REF);
}

std::string GetRefDest(const std::string& project, uint32_t id) {
    return GetRefFilePath(id, GetRefDest(project));
}

std::string GetNoticesDest(const std::string& project) {
    return AppendPath(project, DIR_NOTICES);
}

std::string GetNoticesDest(const std::string& project, uint32_t id) {
    return GetNoticesFile(id, GetNoticesDest(project));
}

std::string GetNoticesDir(const std::string& project) {
    return GetNoticesDest(project);
}

std::string GetBordersDest(const std::string& project) {
    return AppendPath(project, DIR_BORDERS);
}

}  // namespace kovra
