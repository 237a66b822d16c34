#pragma once

#include "gui/dialog.h"
#include "kovra/measure/extras.h"

namespace gui {

/// Edits the parameters of a setup, which keeps them as JSON in its `value`.
class JsonDialog : public Dialog {
public:
    JsonDialog(kovra::Ex::Setup& setup, bool readonly) : m_setup(setup) { m_readonly = readonly; }

private:
    void DoMenu() override;
    void DoSubmenu(const MenuItem& row) override;
    bool ProcessEntry(MenuItem& row, const SubmenuItem& choice) override;
    bool ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;

    kovra::Ex::Setup& m_setup;
};

}  // namespace gui
