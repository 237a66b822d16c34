#include <algorithm>

#include "kovra/core/fileutils.h"
#include "kovra/measure/extras.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/projectanalyser.h"

namespace kovra {

std::vector<kovra_item*> ProjectAnalyser::GetTree() const {
    std::vector<kovra_item*> items;
    for (const auto& item : m_tree)
        items.push_back(item.get());
    return items;
}

uint32_t ProjectAnalyser::GetIndex(uint32_t id) const {
    const auto found = m_index.find(id);
    return found == m_index.end() || id == NO_ID ? GetSize() : found->second;
}

kovra_item* ProjectAnalyser::GetItemByIndex(uint32_t position) const {
    return position < GetSize() ? m_tree[position].get() : nullptr;
}

uint32_t ProjectAnalyser::GetNewId() const {
    uint32_t last = 0;
    for (const auto& item : m_tree)
        last = std::max(last, item->id);
    return last + 1;
}

/// The first id from `id` on under which nothing is left. A deleted cell can leave notes and limits, and a
/// tree that went back to the save before leaves the results of newer cells. A new item must not get them.
uint32_t ProjectAnalyser::GetFreeId(uint32_t id) {
    while (HasRemains(id))
        ++id;
    return id;
}

bool ProjectAnalyser::HasRemains(uint32_t id) {
    for (const char* key : {Ex::Tags::limits, Ex::Tags::borders}) {
        if (!Ex::TakeValueById(Ex::TakeValue(m_extras, key), id).isNull()) return true;
    }
    Stream* reference = nullptr;
    const std::string path = GetPath();
    return HasPath() && (HasDataCellData(id, true) || ExistsPath(GetNoticesDest(path, id)) ||
                         ExistsPath(GetRefDest(path, id)) || GetReferences(id, reference));
}

uint32_t ProjectAnalyser::GetRootLevel() const {
    return m_tree.empty() ? LVL_DATA : m_tree[0]->data.level;
}

bool ProjectAnalyser::IsFromPqs() const {
    return !m_tree.empty() && m_tree[0]->IsFromPqs();
}

kovra_item* ProjectAnalyser::GetParent(uint32_t id) const {
    const uint32_t position = GetIndex(id);
    if (position >= GetSize()) return nullptr;
    // Only the root has no earlier item as its parent. In a damaged file others may have none either, and the
    // way up may lead round in a ring.
    const uint32_t parent = GetIndex(m_tree[position]->parentId);
    return parent < position ? m_tree[parent].get() : nullptr;
}

kovra_item* ProjectAnalyser::GetMachineItem(uint32_t id) const {
    kovra_item* item = GetItem(id);
    while (item && item->data.level != LVL_MACHINE)
        item = GetParent(item->id);
    return item;
}

kovra_item* ProjectAnalyser::GetChild(uint32_t parent, uint32_t id) const {
    kovra_item* const item = GetItem(id);
    return item && item->parentId == parent ? item : nullptr;
}

kovra_item* ProjectAnalyser::GetChildNextValid(uint32_t parent, uint32_t id) const {
    if (!GetChild(parent, id)) return nullptr;
    for (EnumeratorSiblings sibling(m_tree, GetIndex(id)); sibling.IsOk(); sibling.Next()) {
        kovra_item* const item = sibling.Current();
        if (!item->IsDataCell() || item->data.datacell.valid) return item;
    }
    return nullptr;
}

bool ProjectAnalyser::ExistsName(uint32_t parent, const StringCoded& name) const {
    kovra_item stored;  // cuts a long name, as any item does
    stored.SetName(name);
    return std::ranges::any_of(GetChildren(parent),
                               [&](const kovra_item* child) { return child->GetName() == stored.GetName(); });
}

std::vector<kovra_item*> ProjectAnalyser::Enumerate(Enumerator& walker) {
    std::vector<kovra_item*> items;
    for (; walker.IsOk(); walker.Next())
        items.push_back(walker.Current());
    return items;
}

std::vector<kovra_item*> ProjectAnalyser::GetChildren(uint32_t id) const {
    EnumeratorChildren children(m_tree, GetIndex(id));
    return Enumerate(children);
}

std::vector<kovra_item*> ProjectAnalyser::GetSubtree(uint32_t id) const {
    EnumeratorItems items(m_tree, GetIndex(id));
    return Enumerate(items);
}

uint32_t ProjectAnalyser::GetEnd(uint32_t position) const {
    return EnumeratorItems(m_tree, position).End();
}

bool ProjectAnalyser::IsItemToSave(const kovra_item& item) const {
    return !item.IsDataCell() || item.data.datacell.valid || HasDataCellData(item.id, true);
}

bool ProjectAnalyser::HasItemData(uint32_t id, bool withRecords) const {
    return std::ranges::any_of(GetSubtree(id), [&](const kovra_item* item) {
        return item->IsDataCell() && HasDataCellData(item->id, withRecords);
    });
}

uint8_t ProjectAnalyser::GetDatacellFlag(uint32_t id) const {
    MeasuredState state;
    for (EnumeratorItems item(m_tree, GetIndex(id)); item.IsOk(); item.Next())
        state.Add(*item.Current());
    return state.Get();
}

Ret ProjectAnalyser::AddItem(kovra_item*& out, uint32_t parent, uint32_t after, const StringCoded& name,
                             bool checkName) {
    out = nullptr;
    const kovra_item* const parentItem = GetItem(parent);
    if (!parentItem) return Ret::ParentNotFound;
    if (parentItem->data.level >= LVL_DATA) return Ret::ParentBadLevel;
    if (checkName && ExistsName(parent, name)) return Ret::ItemExists;

    auto item = std::make_unique<kovra_item>();
    item->data.level = parentItem->data.level + 1;
    item->id = GetFreeId(GetNewId());
    item->parentId = parent;
    item->data.datacell.preview.SetValid();
    if (name.text.empty())
        item->GenerateDefaultName(CODEPAGE_UTF8);
    else
        item->SetName(name);

    out = item.get();
    InsertToTree(std::move(item), GetEnd(GetIndex(GetChild(parent, after) ? after : parent)));
    return Ret::NoError;
}

Ret ProjectAnalyser::CopyItem(kovra_item*& out, uint32_t parent, uint32_t source, const StringCoded& name) {
    out = nullptr;
    const kovra_item* const parentItem = GetItem(parent);
    if (!parentItem) return Ret::ParentNotFound;
    if (parentItem->data.level >= LVL_DATA) return Ret::ParentBadLevel;
    if (ExistsName(parent, name)) return Ret::ItemExists;
    const kovra_item* const sourceItem = GetItem(source);
    if (!sourceItem) return Ret::ItemNotFound;
    if (sourceItem->IsDataCell() && !sourceItem->data.datacell.valid) return Ret::InvalidItem;

    ItemTree copies;
    for (const kovra_item* item : GetSubtree(source)) {
        if (item->IsDataCell() && !item->data.datacell.valid) continue;
        copies.push_back(std::make_unique<kovra_item>(*item));
        copies.back()->ResetOrigin();
        copies.back()->data.datacell.Clear();
    }
    Reindex(copies);
    copies[0]->SetName(name);

    out = copies[0].get();
    InsertToTree(std::move(copies), GetEnd(GetIndex(source)));
    return Ret::NoError;
}

/// Gives the copied items of a subtree new ids, and copies their limits to these.
void ProjectAnalyser::Reindex(ItemTree& items) {
    std::unordered_map<uint32_t, uint32_t> newIds;
    uint32_t next = GetNewId();
    for (const auto& item : items) {
        const uint32_t id = GetFreeId(next);
        const auto parent = newIds.find(item->parentId);
        if (parent != newIds.end()) item->parentId = parent->second;

        const Json::Value limits = GetLimits(item->id);
        if (!limits.isNull()) PutLimits(Ex::IdToKey(id), limits);

        newIds[item->id] = id;
        item->id = id;
        next = id + 1;
    }
}

Ret ProjectAnalyser::EditItem(const kovra_item& item, bool structural) {
    const uint32_t position = GetIndex(item.id);
    const kovra_item* const stored = GetItemByIndex(position);
    if (!stored) return Ret::ItemNotFound;
    if (stored->data.level != item.data.level) return Ret::ItemBadLevel;
    if (stored->parentId != item.parentId) return Ret::ParentNotFound;
    if (item.IsDataCell() &&
        !DataCellTypeParam::IsTolerable(stored->data.datacell.definition, item.data.datacell.definition) &&
        HasDataCellData(item.id, true))
        return Ret::BadArg;

    ChangeInTree(item, position, structural);
    return Ret::NoError;
}

Ret ProjectAnalyser::RenameItem(uint32_t parent, uint32_t id, const StringCoded& name, bool checkName) {
    const kovra_item* const item = GetItem(id);
    if (!item) return Ret::ItemNotFound;
    if (item->parentId != parent || !ExistsItem(parent)) return Ret::ParentNotFound;
    if (checkName && ExistsName(parent, name)) return Ret::ItemExists;

    kovra_item renamed = *item;
    renamed.SetName(name);
    return EditItem(renamed, true);
}

Ret ProjectAnalyser::Swap(uint32_t parent, uint32_t id1, uint32_t id2) {
    for (const uint32_t id : {id1, id2}) {
        if (!ExistsItem(id)) return Ret::ItemNotFound;
        if (!GetChild(parent, id)) return Ret::ParentNotFound;
    }
    SwapInTree(GetIndex(id1), GetIndex(id2));
    return Ret::NoError;
}

void ProjectAnalyser::PushItem(const kovra_item* item, uint32_t parent) {
    if (!item) return;
    auto copy = std::make_unique<kovra_item>(*item);
    copy->parentId = parent;
    PushToTree(std::move(copy));
}

void ProjectAnalyser::PushToTree(std::unique_ptr<kovra_item> item) {
    InsertToTree(std::move(item), GetSize());
}

void ProjectAnalyser::InsertToTree(std::unique_ptr<kovra_item> item, uint32_t position) {
    ItemTree items;
    items.push_back(std::move(item));
    InsertToTree(std::move(items), position);
}

void ProjectAnalyser::InsertToTree(ItemTree items, uint32_t position) {
    for (const auto& item : items)
        item->extras = &m_extras;
    position = std::min(position, GetSize());
    m_tree.insert(m_tree.begin() + position, std::move_iterator(items.begin()),
                  std::move_iterator(items.end()));
    IndexFrom(position);
    m_structureModified = true;
}

void ProjectAnalyser::RemoveFromTree(uint32_t from, uint32_t to) {
    m_tree.erase(m_tree.begin() + from, m_tree.begin() + to);
    m_index.clear();
    IndexFrom(0);
    m_structureModified = true;
}

void ProjectAnalyser::SwapInTree(uint32_t position1, uint32_t position2) {
    std::swap(m_tree[position1], m_tree[position2]);
    m_index[m_tree[position1]->id] = position1;
    m_index[m_tree[position2]->id] = position2;
    m_structureModified = true;
}

void ProjectAnalyser::ChangeInTree(const kovra_item& item, uint32_t position, bool structural) {
    kovra_item& stored = *m_tree[position];
    if (stored == item) return;
    stored = item;
    stored.extras = &m_extras;
    (structural ? m_structureModified : m_dataModified) = true;
}

void ProjectAnalyser::ClearTree() {
    m_tree.clear();
    m_index.clear();
    m_structureModified = true;
}

void ProjectAnalyser::IndexFrom(uint32_t position) {
    for (; position < GetSize(); ++position)
        m_index[m_tree[position]->id] = position;
}

}  // namespace kovra
