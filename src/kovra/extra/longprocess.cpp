#include "kovra/extra/longprocess.h"

#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/longprocesslistener.h"

namespace kovra {

void LongProcess::InitTotal(const std::vector<std::string>& paths) {
    if (!m_listener) return;
    int64_t total = 0;
    for (const std::string& path : paths)
        SumPathSize(total, path);  // what is missing has no size
    m_listener->InitTotal(total);
    m_listener->DoneChanged();
}

bool LongProcess::IsAborted() const {
    return m_listener && m_listener->m_abort;
}

Ret LongProcess::CopyPath(const std::string& source, const std::string& destination) {
    // The destination is emptied first, and the source would go with it.
    if (IsPathInside(source, destination) || IsPathInside(destination, source)) return Ret::InvalidPath;
    const bool file = IsPathFile(source);
    if (ExistsPath(destination) && IsPathFile(destination) != file) return Ret::ItemExists;
    if (!file && CheckFlagFile(source, FLAG_ERROR)) return Ret::ValidityError;
    // The destination can be the root of a disk. The folder around it lies on another disk then.
    const std::string place = ExistsPath(destination) ? destination : GetDirectoryName(destination);
    if (!IsEnoughSpace(source, place)) return Ret::NoSpace;

    Ret ret = file ? DelFileSafe(destination) : PrepDir(destination, &m_error);
    if (ret != Ret::NoError) return ret;
    ret = file ? CopyFileSafe(source, destination, m_listener, &m_error)
               : CopyDirContent(source, destination, m_listener, &m_error);
    if (IsAborted()) return Ret::NoError;
    if (ret != Ret::NoError) return ret;
    return file ? ValidateFile(destination) : ValidateDir(destination);
}

Copier::Copier(std::string source, std::string destination, std::vector<std::string> names,
               bool exportableOnly, ILongProcessListener* listener)
    : LongProcess(listener),
      m_source(std::move(source)),
      m_destination(std::move(destination)),
      m_names(std::move(names)),
      m_exportableOnly(exportableOnly) {}

Ret Copier::Process() {
    std::vector<std::string> sources;
    for (const std::string& name : m_names)
        sources.push_back(AppendPath(m_source, name));
    InitTotal(sources);

    Ret ret = Ret::Undefined;
    for (size_t i = 0; i < sources.size(); ++i) {
        if (!ExistsPath(sources[i])) continue;
        if (m_exportableOnly && !IsPathExportable(sources[i])) return Ret::NoSpace;
        ret = CopyPath(sources[i], AppendPath(m_destination, m_names[i]));
        if (ret != Ret::NoError || IsAborted()) break;
    }
    return ret;
}

CopierEx::CopierEx(Paths paths, bool exportableOnly, ILongProcessListener* listener)
    : LongProcess(listener), m_paths(std::move(paths)), m_exportableOnly(exportableOnly) {}

Ret CopierEx::Process() {
    InitTotal({});
    Ret ret = OnInit();
    if (ret != Ret::NoError) return ret;

    std::vector<std::string> sources;
    for (const auto& [source, destination] : m_paths)
        sources.push_back(source);
    InitTotal(sources);

    for (auto [source, destination] : m_paths) {
        if (!ExistsPath(source)) continue;
        if (m_exportableOnly && !IsPathExportable(source)) return Ret::NoSpace;
        ret = OnCopyBegin(source, destination);
        if (ret == Ret::NoError) ret = CopyPath(source, destination);
        if (ret != Ret::NoError || IsAborted()) return ret;
        ret = OnCopyEnd(source, destination);
        if (ret != Ret::NoError) return ret;
    }
    return Ret::NoError;
}

Deleter::Deleter(const std::string& folder1, const std::string& folder2,
                 const std::vector<std::string>& names, ILongProcessListener* listener)
    : LongProcess(listener) {
    for (const std::string& name : names) {
        for (const std::string& folder : {folder1, folder2}) {
            if (!folder.empty()) m_paths.push_back(AppendPath(folder, name));
        }
    }
}

Ret Deleter::Process() {
    InitTotal(m_paths);
    for (const std::string& path : m_paths) {
        const Ret ret = DelPath(path, m_listener);
        if (IsAborted()) return Ret::NoError;
        if (ret != Ret::NoError) return ret;
    }
    return Ret::NoError;
}

}  // namespace kovra
