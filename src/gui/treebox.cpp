#include "gui/treebox.h"

#include "kovra/project/interface.h"

namespace gui {

namespace {

struct TreeItem : EntryItem {
    TreeItem(const kovra::kovra_item& item, uint8_t flag, bool hasNotes)
        : EntryItem(item.GetName(), flag, hasNotes), item(item) {}

    const kovra::kovra_item& item;
};

}  // namespace

void Treebox::Add(const kovra::kovra_item* item, uint8_t flag, bool hasNotes) {
    AddEntry(std::make_unique<TreeItem>(*item, flag, hasNotes));
}

const kovra::kovra_item* Treebox::GetSelTreeItem() const {
    const auto* row = static_cast<const TreeItem*>(GetSelItem());
    return row ? &row->item : nullptr;
}

uint32_t Treebox::GetSelId() const {
    const kovra::kovra_item* item = GetSelTreeItem();
    return item ? item->id : 0;
}

void Treebox::SetSelId(uint32_t id) {
    for (int i = 0; i < GetCount(); i++) {
        if (static_cast<const TreeItem*>(GetItem(i))->item.id == id) return SetSel(i);
    }
}

}  // namespace gui
