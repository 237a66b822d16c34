#include "kovra/core/Kovra_Fileutils.h"
#include "kovra/measure/Kovra_Extras.h"
#include "kovra/project/Kovra_ItemPaths.h"
#include "kovra/project/Kovra_ProjectAnalyser.h"

namespace kovra {

void ProjectAnalyser::Cleanup(uint32_t from, uint32_t to, CleanupFlags what) {
    if (what.removeItems) what = {true, true, true, true, true, true, true};
    to = std::min(to, GetSize());
    for (uint32_t position = from; position < to; ++position) {
        if (m_tree[position]->IsDataCell()) CleanupDataCell(position, what);
        if (what.deleteNotes) DeletePath(GetNoticesDest(GetPath(), m_tree[position]->id));
    }
    if (what.removeItems && from < to) RemoveFromTree(from, to);
}

void ProjectAnalyser::CleanupDataCell(uint32_t position, const CleanupFlags& what) {
    const uint32_t id = m_tree[position]->id;
    const std::string path = GetPath();
    if (!what.removeItems) {
        kovra_item cleared = *m_tree[position];
        if (what.clearChecks) cleared.data.datacell.datacell_flags = 0;
        if (what.clearData) cleared.data.datacell.Clear();
        ChangeInTree(cleared, position, false);
    }
    if (what.clearData) {
        DeletePath(GetDataDest(path, id));
        DeletePath(GetRecordsDest(path, id));
        DeletePath(GetImagesDest(path, id));
    }
    if (what.deleteReference) DeletePath(GetRefDest(path, id));
    const std::string key = Ex::IdToKey(id);
    if (what.removeBorders) Ex::RemoveValue(m_extras, Ex::Tags::borders, key, m_extrasChanged);
    if (what.removeLimits) Ex::RemoveValue(m_extras, Ex::Tags::limits, key, m_extrasChanged);
}

/// Deletes an item's file or folder, and the folder around it once that is empty.
void ProjectAnalyser::DeletePath(const std::string& path) {
    if (!HasPath()) return;  // without a project's path this one leads to somebody else's files
    DelPathNoSafe(path);
    DelEmptyDir(GetDirectoryName(path));
}

Ret ProjectAnalyser::CleanupItem(uint32_t parent, uint32_t id, CleanupFlags what) {
    if (!ExistsItem(id)) return Ret::ItemNotFound;
    if (!GetChild(parent, id)) return Ret::ParentNotFound;
    const uint32_t position = GetIndex(id);
    Cleanup(position, GetEnd(position), what);
    return Ret_OK;
}

Ret ProjectAnalyser::ClearProject() {
    if (HasPath() && !ClearDataDirs(m_root, m_name)) return Ret::Write;
    Cleanup(0, GetSize(), {.clearData = true});
    return Ret_OK;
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
