#pragma once

#include "gui/listbox.h"

namespace gui {

/// A pop-up menu: DoModal gives 1 when an entry was chosen. It keeps its selection when it is run again.
class Menubox : public Listbox {
public:
    void Add(const std::string& text, int id, bool enabled = true);
    int GetSelId() const;

    void OnBegin() override;
};

}  // namespace gui
