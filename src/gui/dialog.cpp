#include "gui/dialog.h"

#include <algorithm>

#include "base/eqflags.h"
#include "gui/desktop.h"
#include "gui/editbox.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "instrument/global.h"
#include "text/strings.h"
#include "utils/number.h"

namespace gui {

namespace {

constexpr Editbox::Types boxTypes[] = {
    // by UserEntryTypes
    Editbox::Text,          Editbox::UnsignedDecimal, Editbox::SignedDecimal,   Editbox::UnsignedInteger,
    Editbox::SignedInteger, Editbox::UnsignedDecimal, Editbox::UnsignedDecimal,
};

}  // namespace

// --- Rows and choices ---

Dialog::MenuItem* Dialog::AddRow(int id, std::unique_ptr<MenuItem> row) {
    const bool enabled = row != nullptr;
    if (!enabled) row = std::make_unique<MenuItem>();
    row->m_id = id;
    row->m_enabled = enabled;
    row->m_caption = m_caption.Finish();
    row->m_value = m_value.Finish();
    row->m_note = m_note.Finish();
    ClearTexts();
    if (m_eqFlags) {
        if (!m_eqFlags->IsUsed(id)) return nullptr;
        if (m_eqFlags->IsHidden(id)) {
            row->m_value = "...";
            row->m_note.clear();
        }
    }
    MenuItem* added = row.get();
    AddItem(std::move(row));
    return added;
}

void Dialog::ClearTexts() {
    m_caption.Clear();
    m_value.Clear();
    m_note.Clear();
}

Dialog::SubmenuItem& Dialog::AddChoice(std::unique_ptr<SubmenuItem> choice) {
    ClearTexts();
    SubmenuItem& added = *choice;
    m_submenu.AddItem(std::move(choice));
    return added;
}

void Dialog::DoSubmenu(const MenuItem& row) {
    for (const auto& add : row.m_choices)
        add();
}

Dialog::SubmenuItem& Dialog::AddSubAction(const std::string& text, int tag) {
    SubmenuItem& choice = AddChoice(std::make_unique<SubmenuItem>(text));
    choice.m_tag = tag;
    return choice;
}

Dialog::SubmenuItem& Dialog::AddSubEntry(const std::string& text, UserEntryTypes type, int tag,
                                         const std::string& editCaption) {
    SubmenuItem& choice = AddSubAction(text, tag);
    choice.m_userEntry = true;
    choice.m_type = type;
    choice.m_editCaption = editCaption;
    return choice;
}

// --- Entries ---

bool Dialog::ProcessEntry(MenuItem& row, const SubmenuItem& choice) {
    row.Assign(choice);
    return true;
}

bool Dialog::ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) {
    if (row.FromText(text)) return true;
    std::optional<double> number = utils::ToNumber<double>(text);
    if (choice.m_type == UserEntryTypes::Text || !number) return RefuseEntry(row);
    if (choice.m_type == UserEntryTypes::Frequency) *number /= instrument::GetFreqUnitCoef();
    if (choice.m_type == UserEntryTypes::Speed) *number /= instrument::GetSpeedUnitCoef();
    return row.Set(*number) || RefuseEntry(row);
}

bool Dialog::RefuseEntry(const MenuItem& row) {
    ShowError(text::Common.Error, {row.m_caption + ": " + text::ErrorTypes.InvalidValue});
    return false;
}

/// The choice that the user takes; null when he takes none.
const Dialog::SubmenuItem* Dialog::Choose(const MenuItem& row) {
    const auto get = [this](int i) { return static_cast<const SubmenuItem*>(m_submenu.GetItem(i)); };
    const int count = m_submenu.GetCount();
    if (count == 0) return nullptr;
    if (count == 1 && get(0)->m_userEntry) return get(0);

    const auto find = [&](auto matches) {
        int i = 0;
        while (i < count && !matches(*get(i)))
            i++;
        return i;
    };
    int selected = find([&row](const SubmenuItem& choice) { return row.IsEq(choice); });
    if (selected == count) selected = find([](const SubmenuItem& choice) { return choice.m_userEntry; });
    m_submenu.SetSel(selected < count ? selected : 0);
    m_submenu.PutBeside(GetRowRegion(GetSel()));
    return m_submenu.DoModal() ? get(m_submenu.GetSel()) : nullptr;
}

/// Lets the user enter something for the row. False when he does not.
bool Dialog::Enter(MenuItem& row) {
    const SubmenuItem* choice = Choose(row);
    if (!choice) return false;
    bool taken;
    if (choice->m_userEntry) {
        Editbox box;
        box.Set(choice->m_editCaption.empty() ? row.m_caption : choice->m_editCaption,
                boxTypes[static_cast<int>(choice->m_type)]);
        box.SetTextAndSel(choice->m_editText);
        if (!box.DoModal()) return false;
        taken = ProcessUserEntry(row, *choice, box.GetText());
    } else {
        taken = ProcessEntry(row, *choice);
    }
    m_changed |= taken;
    if (taken && m_eqFlags) m_eqFlags->SetEntered(row.m_id);
    return true;
}

/// Opens the selected row.
void Dialog::ProcessSubmenu() {
    auto* row = static_cast<MenuItem*>(GetSelItem());
    if (m_readonly || !row || !row->m_enabled) return;
    m_noReselect = false;
    m_submenu.Clear();
    DoSubmenu(*row);
    const int id = row->m_id;
    if (!Enter(*row)) return;

    Build();
    if (!m_noReselect) Select(id);
    OnFocus();
    OnRows();
}

/// Selects the first row for a setting.
void Dialog::Select(int id) {
    for (int i = 0; i < GetCount(); i++) {
        if (static_cast<const MenuItem*>(GetItem(i))->m_id == id) return SetSel(i);
    }
    SetSelOrLast(GetSel());
}

void Dialog::Build() {
    Clear();
    DoMenu();
}

// --- The window ---

void Dialog::OnBegin() {
    if (m_readonly) SetSel(-1);
    Build();
    Listbox::OnBegin();
    OnRows();
}

void Dialog::OnFocus() {
    desktop::setfunc(text::Func.Back, "", m_changed ? text::Func.Save : text::Func.Ok);
}

bool Dialog::ProcessEvent(const events::Event& event) {
    if (ProcessMove(event)) return true;
    if (IsPress(event)) {
        switch (event.code) {
            case key::Enter:
            case key::Right:
                ProcessSubmenu();
                break;
            case key::F1:
                Quit(0);
                break;
            case key::F3:
                Quit(1);
                break;
        }
    }
    return event.source == events::SOURCE_KEYBOARD;
}

}  // namespace gui
