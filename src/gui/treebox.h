#pragma once

#include "gui/projectbox.h"

namespace kovra {
struct kovra_item;
}

namespace gui {

/// Lists the items below one item of a project, which must outlive the list.
class Treebox : public Entrybox {
public:
    void Add(const kovra::kovra_item* item, uint8_t flag, bool hasNotes);

    const kovra::kovra_item* GetSelTreeItem() const;  // null without a selected row
    uint32_t GetSelId() const;                        // 0 without a selected row
    void SetSelId(uint32_t id);                       // an unknown id changes nothing
};

}  // namespace gui
