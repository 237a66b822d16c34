#pragma once

#include <string>

#include "kovra/core/ret.h"

namespace kovra {

/// What analyser, balancer and recorder projects have in common, first of all a place on the disk. Only
/// analyser projects know what of them is not saved yet: for the others, IsModified and IsSaved are always
/// false. A project has no lock, one thread uses it at a time.
class Project {
public:
    virtual ~Project() = default;

    bool IsStructureModified() const { return m_structureModified; }
    bool IsDataModified() const { return m_dataModified; }
    bool IsModified() const { return m_structureModified || m_dataModified; }
    bool IsOpened() const { return m_opened; }
    bool IsSaved() const { return m_saved; }  // a save was begun since the project was opened

    const std::string& GetRoot() const { return m_root; }
    const std::string& GetName() const { return m_name; }
    std::string GetPath() const;  // the project's own folder or file: root/name

    /// Renames a project, which is a folder or a file in `root`. ItemExists: the new name is taken;
    /// InvalidName: it is no valid file name.
    static Ret Rename(const std::string& root, const std::string& newName, const std::string& oldName);

protected:
    /// Makes the folder of a new project; can answer ItemExists or InvalidName. A folder that is left from a
    /// project which was cut off while it was made does not count as existing, and is emptied.
    static Ret CreateFolder(const std::string& root, const std::string& name);

    /// Without a root or a name there is nowhere to save to.
    bool HasPath() const { return !m_root.empty() && !m_name.empty(); }

    bool m_structureModified = false;
    bool m_dataModified = false;
    bool m_opened = false;
    bool m_saved = false;
    std::string m_root;
    std::string m_name;
};

}  // namespace kovra
