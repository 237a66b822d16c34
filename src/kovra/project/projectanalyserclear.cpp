#include <set>

#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/measure/extras.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/projectanalyser.h"

namespace kovra {

namespace {

/// Adds the copies that were made of damaged result files, which lie beside them.
void AddDamaged(const std::string& folder, std::vector<std::string>& paths) {
    const std::set<std::string> results(paths.begin(), paths.end());
    for (DirectoryIterator entry(folder); entry.Next();) {
        const std::string path = entry.ItemPath();
        const size_t end = path.rfind(SFX_DAMAGED);
        if (end != path.npos && results.contains(path.substr(0, end))) paths.push_back(path);
    }
}

}  // namespace

Ret ProjectAnalyser::Cleanup(uint32_t from, uint32_t to, CleanupFlags what) {
    if (what.removeItems) what = {true, true, true, true, true, true, true};
    to = std::min(to, GetSize());
    std::vector<std::string> paths;
    std::vector<kovra_item> before;  // the data cells that are cleared, as they were
    for (uint32_t position = from; position < to; ++position) {
        const kovra_item& item = *m_tree[position];
        if (what.clearData && !what.removeItems && item.IsDataCell()) before.push_back(item);
        if (item.IsDataCell()) CleanupDataCell(position, what, paths);
        if (what.deleteNotes) paths.push_back(GetNoticesDest(GetPath(), item.id));
    }
    if (what.removeItems && from < to) RemoveFromTree(from, to);
    if (!HasPath()) return Ret::NoError;  // the paths would lead to somebody else's files

    // The tree first: after a power cut it must not tell of results that are gone. On a full disk this may
    // fail: the tree is saved again below, when the deleted files have made room.
    SaveTree();
    if (what.clearData) AddDamaged(GetDataDest(GetPath()), paths);
    for (const std::string& path : paths)
        DeletePath(path);
    bool isDeleted = true;
    for (const kovra_item& item : before) {
        if (!HasDataCellData(item.id, true)) {
            // Without results a deleted cell is saved no more.
            m_structureModified |= !item.data.datacell.valid;
            continue;
        }
        ChangeInTree(item, GetIndex(item.id), false);
        isDeleted = false;
    }
    const Ret ret = KeepDeletion(GetDataDest(GetPath()), SaveTree());
    return ret == Ret::NoError && !isDeleted ? Ret::Write : ret;
}

/// Clears what the project holds of a data cell in memory, and adds the paths that are to be deleted.
void ProjectAnalyser::CleanupDataCell(uint32_t position, const CleanupFlags& what,
                                      std::vector<std::string>& paths) {
    const uint32_t id = m_tree[position]->id;
    const std::string path = GetPath();
    if (!what.removeItems) {
        kovra_item cleared = *m_tree[position];
        if (what.clearChecks) cleared.data.datacell.datacell_flags = 0;
        if (what.clearData) cleared.data.datacell.Clear();
        ChangeInTree(cleared, position, false);
    }
    if (what.clearData)
        paths.insert(paths.end(), {GetDataDest(path, id), GetRecordsDest(path, id), GetImagesDest(path, id)});
    if (what.deleteReference) paths.push_back(GetRefDest(path, id));
    const std::string key = Ex::IdToKey(id);
    if (what.removeBorders) Ex::RemoveValue(m_extras, Ex::Tags::borders, key, m_extrasChanged);
    if (what.removeLimits) Ex::RemoveValue(m_extras, Ex::Tags::limits, key, m_extrasChanged);
}

/// Deletes an item's file or folder, and the folder around it once that is empty.
void ProjectAnalyser::DeletePath(const std::string& path) {
    DelPathNoSafe(path);
    // A save that failed can have left a backup, which the next start would put in the file's place.
    DelPathNoSafe(path + _SFX_BCK);
    DelEmptyDir(GetDirectoryName(path));
}

Ret ProjectAnalyser::CleanupItem(uint32_t parent, uint32_t id, CleanupFlags what) {
    if (!ExistsItem(id)) return Ret::ItemNotFound;
    if (!GetChild(parent, id)) return Ret::ParentNotFound;
    const uint32_t position = GetIndex(id);
    return Cleanup(position, GetEnd(position), what);
}

Ret ProjectAnalyser::ClearProject() {
    const Ret ret = Cleanup(0, GetSize(), {.clearData = true});
    if (!HasPath()) return ret;
    // This also deletes run-ups and files that belong to no item. A tree that found no room may find it now.
    return ClearDataDirs(m_root, m_name) ? KeepDeletion(GetDataDest(GetPath()), SaveTree()) : Ret::Write;
}

Ret ProjectAnalyser::DeleteDataCellItem(uint32_t parent, uint32_t id, kovra_item*& out) {
    out = nullptr;
    kovra_item* const stored = GetItem(id);
    if (!stored) return Ret::ItemNotFound;
    if (!stored->IsDataCell()) return Ret::ItemBadLevel;
    if (stored->parentId != parent) return Ret::ParentNotFound;
    if (!HasDataCellData(id, true)) return DeleteItem(parent, id);

    kovra_item kept = *stored;
    kept.data.datacell.valid = false;
    out = stored;
    return EditItem(kept, true);
}

Ret ProjectAnalyser::DeleteDataCellItem(uint32_t parent, uint32_t id) {
    kovra_item* kept = nullptr;
    return DeleteDataCellItem(parent, id, kept);
}

}  // namespace kovra
