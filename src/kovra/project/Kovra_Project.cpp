#include "kovra/project/Kovra_Project.h"

#include "kovra/core/Kovra_Filesystem.h"
#include "kovra/core/Kovra_Fileutils.h"

namespace kovra {

std::string Project::GetPath() const {
    return AppendPath(m_root, m_name);
}

Ret Project::Rename(const std::string& root, const std::string& newName, const std::string& oldName) {
    if (!IsValidFileName(newName)) return Ret::InvalidName;
    const std::string target = AppendPath(root, newName);
    if (ExistsPath(target)) return Ret::ItemExists;
    return move_file(nullptr, AppendPath(root, oldName), target) ? Ret::NoError : Ret::Write;
}

}  // namespace kovra
