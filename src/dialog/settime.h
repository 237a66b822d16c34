#pragma once

#include "gui/dialog.h"
#include "kovra/core/time.h"

namespace dialog {

/// Sets the clock, in UTC.
class SetTime : public gui::Dialog {
public:
    void Set();        // takes the present time into the dialog
    void Get() const;  // sets the clock to what the user has entered, if anything

private:
    void DoMenu() override;
    void DoSubmenu(const MenuItem& row) override;
    bool ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;

    kovra::TimeInfo m_time;
};

}  // namespace dialog
