#include "kovra/project/project.h"

#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"

namespace kovra {

std::string Project::GetPath() const {
    return AppendPath(m_root, m_name);
}

Ret Project::Rename(const std::string& root, const std::string& newName, const std::string& oldName) {
    if (!IsValidFileName(newName)) return Ret::InvalidName;
    const std::string target = AppendPath(root, newName);
    if (ExistsPath(target)) return Ret::ItemExists;
    const std::string path = AppendPath(root, oldName);
    return KeepDeletion(path, MoveForGood(path, target) ? Ret::NoError : Ret::Write);
}

namespace {

/// Whether a folder holds only what is left of a project that was cut off while it was made: empty and
/// temporary files, and the limits, which a copy gets before its items.
bool IsUnfinished(const std::string& dir) {
    if (!is_path_directory(dir)) return false;
    DirectoryIterator entry(dir);
    while (entry.Next()) {
        const bool isRest =
            entry.IsName(SCRIPTEX) || IsTemporaryName(entry.ItemName()) || IsEmptyFile(entry.ItemPath());
        if (!entry.IsItemFile() || !isRest) return false;
    }
    return !entry.IsError();
}

}  // namespace

Ret Project::CreateFolder(const std::string& root, const std::string& name) {
    if (!IsValidFileName(name)) return Ret::InvalidName;
    const std::string path = AppendPath(root, name);
    return IsUnfinished(path) ? ClearDir(path, "") : CreateEmptyDirectory(path);
}

}  // namespace kovra
