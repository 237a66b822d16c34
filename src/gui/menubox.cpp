#include "gui/menubox.h"

namespace gui {

namespace {

struct Entry : ListItemText {
    Entry(const std::string& text, int number) : ListItemText(text), id(number) {}

    const int id;
};

}  // namespace

void Menubox::Add(const std::string& text, int id, bool enabled) {
    auto* entry = new Entry(text, id);
    entry->m_enabled = enabled;
    AddItem(entry);
}

int Menubox::GetSelId() const {
    const auto* entry = dynamic_cast<const Entry*>(GetSelItem());
    return entry ? entry->id : 0;
}

}  // namespace gui
