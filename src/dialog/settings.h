#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "gui/dialog.h"
#include "gui/messagebox.h"
#include "text/strings.h"

namespace dialog {

/// The base of the settings dialogs: edits a copy of a record, which the opener takes over when DoModal
/// gives 1.
///
/// A dialog adds its rows in DoMenu, one line a setting, and says how the record is checked and repaired. An
/// entry that makes the record invalid is taken back, and the user is told what is wrong.
///
///     class Trigger : public Settings<kovra::TriggerParam, wrapper::triggerparam2str> {
///     public:
///         using Settings::Settings;
///
///     private:
///         void DoMenu() override {
///             Row(Id::Mode, m_record.mode, wrapper::retrig2str).Choices({Single, Retrig});
///             Row(Id::Pretrig, m_record.pretrig, wrapper::pretrig2str)
///                 .Choices(pretrigs)
///                 .Typed(SignedInteger)
///                 .EnabledIf(m_record.source != Freerun);
///         }
///         bool Check(Lines& errors) const override { return wrapper::CheckTrigger(m_record, errors); }
///         void Repair() override { pelta::RepairTrigger(m_record); }
///     };
///
/// `caption2str` has the caption for the id of a row.
template <class Record, auto caption2str>
class Settings : public gui::Dialog {
public:
    explicit Settings(const Record& record) : m_record(record) {}

    const Record& Get() const { return m_record; }

protected:
    using Lines = std::vector<std::string>;

    /// What the row of a setting offers. Without any choice the row does not open.
    template <class Value, class Words>
    class Offer {
    public:
        Offer(Settings& dialog, MenuItem* row, Words words) : m_dialog(dialog), m_row(row), m_words(words) {}

        /// Values to choose from, in the words of the row or in others.
        Offer& Choices(std::vector<Value> values) { return Choices(std::move(values), m_words); }
        template <class OtherWords>
        Offer& Choices(std::vector<Value> values, OtherWords value2str) {
            return Add([&dialog = m_dialog, values = std::move(values), value2str] {
                for (const Value& value : values) {
                    text::formaterex words(128);
                    value2str(value, words);
                    dialog.AddSub(words.Finish(), value);
                }
            });
        }

        /// A value that the user types. Where there are several ways, each has a text and a tag.
        Offer& Typed(UserEntryTypes type) { return Typed(type, text::Common.User); }
        Offer& Typed(UserEntryTypes type, std::string text, int tag = 0, std::string caption = "") {
            return Add([&dialog = m_dialog, type, text = std::move(text), tag, caption = std::move(caption)] {
                dialog.AddSubEntry(text, type, tag, caption);
            });
        }

        /// Something to do, which Choose knows by the tag.
        Offer& Action(std::string text, int tag) {
            return Add([&dialog = m_dialog, text = std::move(text), tag] { dialog.AddSubAction(text, tag); });
        }

        /// Something to do that leaves the record alone.
        Offer& Action(std::string text, std::function<void()> run) {
            return Add([&dialog = m_dialog, text = std::move(text), run = std::move(run)] {
                auto choice = std::make_unique<Deed>(text);
                choice->m_run = run;
                dialog.AddChoice(std::move(choice));
            });
        }

        /// A row that has no meaning now is shown disabled.
        Offer& EnabledIf(bool enabled) {
            if (m_row) m_row->m_enabled = enabled;
            return *this;
        }

    private:
        Offer& Add(std::function<void()> choices) {
            if (m_row) m_row->m_choices.push_back(std::move(choices));
            return *this;
        }

        Settings& m_dialog;
        MenuItem* const m_row;  // null when the dialog leaves the row out
        const Words m_words;
    };

    /// Adds the row of a setting, with a function for its value in words: `bool (value, text::formater&
    /// out)`. A caption, value or note written before (m_caption, m_value, m_note) goes with it. Several rows
    /// may share an id.
    template <class Id, class Field, class Words>
    auto Row(Id id, Field& field, Words value2str) {
        using Value = std::conditional_t<std::is_array_v<Field>, std::string, Field>;
        if (m_caption.Length() == 0) caption2str(id, m_caption);
        if (m_value.Length() == 0) value2str(Value(field), m_value);
        MenuItem* row = nullptr;
        if constexpr (std::is_array_v<Field>) {
            CharArrayWrap text = {field, sizeof field};
            row = Add(static_cast<int>(id), &text);
        } else {
            row = Add(static_cast<int>(id), &field);
        }
        return Offer<Value, Words>(*this, row, value2str);
    }

    /// Adds a row whose function is overloaded, such as wrapper::double2str.
    template <class Id, class Field>
    auto Row(Id id, Field& field, bool (*value2str)(double, text::formater&)) {
        return Row<Id, Field, decltype(value2str)>(id, field, value2str);
    }

    /// Whether the record is valid. Adds a line for each setting that is wrong.
    virtual bool Check(Lines&) const { return true; }
    virtual void Repair() {}

    // Choose and Type put an entry into the record. A dialog overrides them where an entry changes more than
    // the field of its row. Type answers false when the text is no value for the row, which the user has been
    // told.
    virtual void Choose(MenuItem& row, const SubmenuItem& choice) { Dialog::ProcessEntry(row, choice); }
    virtual bool Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) {
        return Dialog::ProcessUserEntry(row, choice, text);
    }

    Record m_record;

private:
    struct Deed : SubmenuItem {
        using SubmenuItem::SubmenuItem;

        std::function<void()> m_run;
    };

    bool ProcessEntry(MenuItem& row, const SubmenuItem& choice) final {
        if (const auto* deed = dynamic_cast<const Deed*>(&choice)) {
            deed->m_run();
            return false;
        }
        return Enter([&] {
            Choose(row, choice);
            return true;
        });
    }
    bool ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text) final {
        return Enter([&] { return Type(row, choice, text); });
    }

    template <class Function>
    bool Enter(Function change) {
        const Record before = m_record;
        bool taken = change();
        Lines errors;
        if (!Check(errors)) {
            gui::ShowError(text::Common.Error, errors);
            m_record = before;
            taken = false;
        }
        Repair();
        return taken;
    }
};

}  // namespace dialog
