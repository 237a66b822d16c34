#pragma once

#include "gui/dialog.h"

namespace dialog {

/// The base of the dialogs in which the user types the numbers of a balancing run. A row opens its edit box
/// at once.
class Numbers : public gui::Dialog {
protected:
    /// Adds the row of a number, with the texts written before it. Without a value text the number is shown.
    void Row(double& number, UserEntryTypes type, Parser<double> parser = nullptr);

    /// Selects the first number that is not set, so that typing walks down the list. To be called behind the
    /// last row.
    void SelectMissing();

private:
    bool ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;

    std::vector<double*> m_numbers;  // one for each row
};

}  // namespace dialog
