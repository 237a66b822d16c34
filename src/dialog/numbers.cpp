#include "dialog/numbers.h"

#include <algorithm>

#include "kovra/core/values.h"
#include "wrapper/texts/values.h"

namespace dialog {

void Numbers::Row(double& number, UserEntryTypes type, Parser<double> parser) {
    m_numbers.resize(GetCount());  // when rows are built anew, the first one drops the old numbers
    m_numbers.push_back(&number);
    if (m_value.Length() == 0) wrapper::double2str(number, m_value);
    MenuItem* row = Add(GetCount(), &number, std::move(parser));
    row->m_choices.push_back([this, type] { AddSubEntry("", type); });
}

void Numbers::SelectMissing() {
    const auto missing = std::ranges::find_if(
        m_numbers, [](const double* number) { return kovra::IsUndefinedValue(*number); });
    if (missing == m_numbers.end()) return;
    SetSel(static_cast<int>(missing - m_numbers.begin()));
    m_noReselect = true;
}

/// Refuses a text for which the parser gives no number, such as the 13th of 12 components.
bool Numbers::ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) {
    double& number = *m_numbers[row.m_id];
    const double before = number;
    if (!Dialog::ProcessUserEntry(row, choice, text)) return false;
    if (!kovra::IsUndefinedValue(number)) return true;
    number = before;
    return RefuseEntry(row);
}

}  // namespace dialog
