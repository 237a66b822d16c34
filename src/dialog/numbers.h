#pragma once

#include "gui/dialog.h"

namespace dialog {

/// The base of the dialogs in which the user types the numbers of a balancing run. A row opens its edit box
/// directly, without a list of choices before it.
class Numbers : public gui::Dialog {
protected:
    /// Adds a row for a number. A caption, value or note written before (m_caption, m_value, m_note) goes
    /// with it; without a value the row shows the number.
    void Row(double& number, UserEntryTypes type, Parser<double> parser = nullptr);

    /// Selects the first number that is not set, so that typing walks down the list. To be called after the
    /// last row.
    void SelectMissing();

private:
    bool ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;

    std::vector<double*> m_numbers;  // one for each row
};

}  // namespace dialog
