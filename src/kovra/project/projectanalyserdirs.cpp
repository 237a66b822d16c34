#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/keeperrno.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/string.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/projectanalyser.h"

namespace kovra {

namespace {

/// Deletes a project that could not be written whole. Answers `why`, and leaves errno as it is.
Ret DiscardProject(const std::string& path, Ret why) {
    const KeepErrno keepErrno;
    delete_file(nullptr, AppendPath(path, SCRIPT));  // the tree first: what stays without it is no project
    DelDir(path);
    return why;
}

}  // namespace

Ret ProjectAnalyser::New(const std::string& root, const std::string& name, const kovra_item& rootItem) {
    Ret ret = CreateFolder(root, name);
    if (ret != Ret::NoError) return ret;

    ProjectAnalyser project;
    project.PushItem(&rootItem, rootItem.id);
    ret = project.Save(root, name);
    return ret == Ret::NoError ? ret : DiscardProject(AppendPath(root, name), ret);
}

Ret ProjectAnalyser::Copy(const std::string& root, const std::string& newName, const std::string& sourceName,
                          bool* wasOlder) {
    Ret ret = CreateFolder(root, newName);
    if (ret != Ret::NoError) return ret;
    ProjectAnalyser source;
    ret = source.OpenAndTell(root, sourceName, wasOlder);

    // The item tree last: with it the copy is a project.
    const std::string target = AppendPath(root, newName);
    const std::string extras = AppendPath(source.GetPath(), SCRIPTEX);
    if (ret == Ret::NoError && ExistsPath(extras)) ret = RewriteFile(extras, AppendPath(target, SCRIPTEX));
    const FileWriter writeTree = [&](Stream& out) {
        if (!SerializeVersion(out)) return false;
        for (const auto& item : source.m_tree) {
            if (item->IsDataCell() && !item->data.datacell.valid) continue;
            item->data.datacell.Clear();
            if (!item->Serialize(out)) return false;
        }
        return true;
    };
    if (ret == Ret::NoError) ret = ReplaceFile(AppendPath(target, SCRIPT), writeTree);
    return ret == Ret::NoError ? ret : DiscardProject(target, ret);
}

Ret ProjectAnalyser::OpenAndTell(const std::string& root, const std::string& name, bool* wasOlder) {
    const Ret ret = Open(root, name);
    if (wasOlder) *wasOlder = m_olderTree;
    return ret;
}

Ret ProjectAnalyser::Clear(const std::string& root, const std::string& name, bool* wasOlder) {
    ProjectAnalyser project;
    const Ret ret = project.OpenAndTell(root, name, wasOlder);
    return ret == Ret::NoError ? project.ClearProject() : ret;
}

Ret ProjectAnalyser::ClearChecks(const std::string& root, const std::string& name, bool* wasOlder) {
    ProjectAnalyser project;
    const Ret ret = project.OpenAndTell(root, name, wasOlder);
    return ret == Ret::NoError ? project.ClearChecksProject() : ret;
}

Ret ProjectAnalyser::Delete(const std::string& root, const std::string& name) {
    const std::string path = AppendPath(root, name);
    // A PC can have left a plain file among the projects.
    if (IsPathFile(path)) return KeepDeletion(path, DelFile(path));
    const Ret ret = DeleteTree(root, name);
    return ret == Ret::NoError ? KeepDeletion(path, DelDir(path)) : ret;
}

bool ProjectAnalyser::ClearDataDirs(const std::string& root, const std::string& name) {
    DirectoryIterator entry(AppendPath(root, name));
    while (entry.Next()) {
        const bool isKept = entry.IsName(DIR_NOTICES) || entry.IsName(DIR_BORDERS) || entry.IsName(DIR_REF);
        if (entry.IsItemDirectory() && !isKept && DelDir(entry.ItemPath()) != Ret::NoError) return false;
    }
    return !entry.IsError();
}

bool ProjectAnalyser::HasData(const std::string& root, const std::string& name) {
    const std::string path = AppendPath(root, name);
    if (ExistsPath(GetDataDest(path)) || ExistsPath(GetRecordsDest(path)) || ExistsPath(GetImagesDest(path)))
        return true;
    for (DirectoryIterator entry(path); entry.Next();) {
        if (entry.IsItemDirectory() && IsTrendName(entry.ItemName())) return true;
    }
    return false;
}

void ProjectAnalyser::GetInfo(const std::string& root, const std::string& name, ProjectAnalyserInfo& info) {
    info = ProjectAnalyserInfo::def;
    const std::string path = AppendPath(root, name);
    if (!ExistsPath(path) || ReadInfo(path, info)) return;

    info = ProjectAnalyserInfo::def;
    StreamFileBuffered file;
    if (OpenScript(AppendPath(path, SCRIPT), file) != Ret::NoError) return;
    kovra_item item;
    if (item.Deserialize(file)) info.rootLevel = item.data.level;
    if (HasData(root, name)) {
        MeasuredState state;
        while (item.Deserialize(file))
            state.Add(item);
        info.flags = state.Get();
    }
    WriteInfo(path, info);  // if that fails, the next list reads the tree again
}

bool ProjectAnalyser::GetRootItem(const std::string& dir, kovra_item& item) {
    StreamFileBuffered file;
    return OpenScript(AppendPath(dir, SCRIPT), file) == Ret::NoError && item.Deserialize(file);
}

bool ProjectAnalyser::GetRootItem(const std::string& root, const std::string& name, kovra_item& item) {
    return GetRootItem(AppendPath(root, name), item);
}

uint32_t ProjectAnalyser::GetRootLevel(const std::string& root, const std::string& name) {
    kovra_item item;
    return GetRootItem(root, name, item) ? item.data.level : LVL_DATA;
}

bool ProjectAnalyser::IsStructured(const std::string& root, const std::string& name) {
    return GetRootLevel(root, name) < LVL_MEASPLACE;
}

bool ProjectAnalyser::ContainsRootNotices(const std::string& root, const std::string& name) {
    kovra_item item;
    return GetRootItem(root, name, item) && ExistsPath(GetNoticesDest(AppendPath(root, name), item.id));
}

Ret ProjectAnalyser::SaveAs(const std::string& root, const std::string& name) {
    Ret ret = CreateFolder(root, name);
    if (ret != Ret::NoError) return ret;
    m_opened = true;
    m_root = root;
    m_name = name;
    m_extrasChanged = !m_extras.isNull();
    for (const auto& item : m_tree)
        item->data.datacell.Clear();
    ret = Save();
    return ret == Ret::NoError && m_extrasChanged ? SaveExtras() : ret;
}

}  // namespace kovra
