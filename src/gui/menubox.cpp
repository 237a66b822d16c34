#include "gui/menubox.h"

#include "base/lg.h"

namespace gui {

namespace {

struct Entry : ListItemText {
    Entry(const std::string& text, int number) : ListItemText(text), id(number) {}

    const int id;
};

}  // namespace

void Menubox::Add(const std::string& text, int id, bool enabled) {
    auto entry = std::make_unique<Entry>(text, id);
    entry->m_enabled = enabled;
    AddItem(std::move(entry));
}

/// Tells the log what is offered: the selected entry first, then those that DOWN leads to.
void Menubox::OnBegin() {
    Listbox::OnBegin();
    std::string ids;
    const int count = GetCount();
    for (int i = 0; i < count; i++) {
        const ListItem* entry = GetItem((std::max(GetSel(), 0) + i) % count);
        if (entry->m_enabled) ids += " " + std::to_string(static_cast<const Entry*>(entry)->id);
    }
    base::lg::text(base::lg::trace, "menu:%s", ids.c_str());
}

int Menubox::GetSelId() const {
    const auto* entry = dynamic_cast<const Entry*>(GetSelItem());
    return entry ? entry->id : 0;
}

}  // namespace gui
