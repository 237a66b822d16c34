#pragma once

#include <string>

#include "gui/listbox.h"

namespace gui {

/// A question with a list of answers: DoModal gives 1 when one was chosen, and GetSel which.
class SelDlg : public Listbox {
public:
    explicit SelDlg(const std::string& title) { m_title = title; }
};

}  // namespace gui
