#pragma once

#include <cmath>
#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "gui/listbox.h"
#include "kovra/core/string.h"
#include "text/formater.h"

namespace base {
class EqFlags;
}

namespace gui {

/// Edits settings: a row for each, which opens a list of choices or an edit box. DoModal gives 1 when the
/// user keeps what he entered.
///
/// The rows are bound to the fields of a working copy, which the opener fills and reads. They are built anew
/// after each entry, since captions, notes and other rows may depend on it.
class Dialog : public Listbox {
public:
    /// How a value is typed.
    enum class UserEntryTypes {
        Text = 0,
        UnsignedDecimal = 1,
        SignedDecimal = 2,
        UnsignedInteger = 3,
        SignedInteger = 4,
        Frequency = 5,  // in the user's unit
        Speed = 6,      // in the user's unit
    };

    /// A choice of a row: a value, something to do, or a value to be typed.
    struct SubmenuItem : ListItemText {
        using ListItemText::ListItemText;

        int m_tag = 0;             // tells the dialog what to do
        bool m_userEntry = false;  // opens an edit box, as the next members say
        UserEntryTypes m_type = UserEntryTypes::Text;
        std::string m_editCaption;  // the edit box's caption; when empty, it is the row's
        std::string m_editText;     // what stands in the box at first
    };
    template <class T>
    struct SubmenuItemEx : SubmenuItem {
        SubmenuItemEx(const std::string& text, T value) : SubmenuItem(text), m_val(std::move(value)) {}

        const T m_val;
    };

    /// The base of all rows, which takes no entries itself.
    struct MenuItem : ListItemTextEx {
        virtual void Assign(const SubmenuItem&) {}                     // takes a choice
        virtual bool IsEq(const SubmenuItem&) const { return false; }  // whether the row shows the choice
        /// Takes a typed number into a field for numbers. False when it doesn't fit.
        virtual bool Set(double) { return false; }
        /// Takes a typed text. False when Set shall get the number in it instead.
        virtual bool FromText(const std::string&) { return false; }

        int m_id = 0;  // rows for the same setting may share their id

        /// Called one by one when the row opens: each adds some of its choices.
        std::vector<std::function<void()>> m_choices;
    };

    /// Reads a typed text, for example in another unit.
    template <class T>
    using Parser = std::function<T(const char*)>;

    /// A character buffer as a field. Its choices hold a std::string.
    struct CharArrayWrap {
        char* text;
        int size;

        void operator=(const std::string& value) { kovra::copy_string(text, size, value.c_str()); }
        bool operator==(const std::string& value) const { return value == text; }
    };

    /// A row that edits a field.
    template <class T>
    class MenuItemEx : public MenuItem {
    public:
        explicit MenuItemEx(T* field, Parser<T> parser = nullptr)
            : m_field(*field), m_parser(std::move(parser)) {}

        void Assign(const SubmenuItem& choice) override {
            if (const Value* value = GetValue(choice)) m_field = *value;
        }
        bool IsEq(const SubmenuItem& choice) const override {
            const Value* value = GetValue(choice);
            return value && m_field == *value;
        }
        bool Set(double number) override {
            if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) {
                using Limits = std::numeric_limits<T>;
                if (!(number >= Limits::lowest() && number <= Limits::max())) return false;
                if (std::is_integral_v<T> && number != std::trunc(number)) return false;
                m_field = static_cast<T>(number);
            }
            return true;
        }
        bool FromText(const std::string& text) override {
            if (m_parser) {
                m_field = m_parser(text.c_str());
            } else if constexpr (std::is_same_v<Value, std::string>) {
                m_field = text;
            } else {
                return false;
            }
            return true;
        }

    private:
        using Value = std::conditional_t<std::is_same_v<T, CharArrayWrap>, std::string, T>;

        static const Value* GetValue(const SubmenuItem& choice) {
            const auto* holder = dynamic_cast<const SubmenuItemEx<Value>*>(&choice);
            return holder ? &holder->m_val : nullptr;
        }

        std::conditional_t<std::is_same_v<T, CharArrayWrap>, T, T&> m_field;
        const Parser<T> m_parser;
    };

    Dialog() { FillClient(); }

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;

    // Set by the opener.
    bool m_readonly = false;             // the rows do not open
    base::EqFlags* m_eqFlags = nullptr;  // by row id, when the dialog edits several records at once

protected:
    virtual void DoMenu() = 0;                    // adds the rows
    virtual void OnRows() {}                      // here a message about the new rows can be shown
    virtual void DoSubmenu(const MenuItem& row);  // adds the choices of a row

    // These take an entry into the settings. False when the settings stay as they are.
    virtual bool ProcessEntry(MenuItem& row, const SubmenuItem& choice);
    virtual bool ProcessUserEntry(MenuItem& row, const SubmenuItem& choice, const std::string& text);

    /// Tells the user that what he typed is no value for the row. Answers false.
    static bool RefuseEntry(const MenuItem& row);

    // Here the texts of the next row are built, or that of a choice. Adding a row or a choice empties them.
    text::formaterex m_caption{128};
    text::formaterex m_value{128};
    text::formaterex m_note{128};

    /// Adds a row with the texts of m_caption, m_value and m_note; without a field it is disabled. Null when
    /// the row is left out, since the records edited at once don't have the setting.
    template <class T>
    MenuItem* Add(int id, T* field, std::type_identity_t<Parser<T>> parser = nullptr) {
        return AddRow(id, field ? std::make_unique<MenuItemEx<T>>(field, std::move(parser)) : nullptr);
    }

    // These add a choice: AddSub a value, AddSubAction something to do, AddSubEntry a value to be typed.
    template <class T>
    SubmenuItem& AddSub(const std::string& text, const T& value) {
        return AddChoice(std::make_unique<SubmenuItemEx<T>>(text, value));
    }
    SubmenuItem& AddSubAction(const std::string& text, int tag);
    SubmenuItem& AddSubEntry(const std::string& text, UserEntryTypes type, int tag = 0,
                             const std::string& editCaption = "");
    SubmenuItem& AddChoice(std::unique_ptr<SubmenuItem> choice);

    bool m_changed = false;     // the user has entered something
    bool m_noReselect = false;  // DoMenu has selected a row

private:
    void ClearTexts();
    MenuItem* AddRow(int id, std::unique_ptr<MenuItem> row);
    void ProcessSubmenu();
    bool Enter(MenuItem& row);
    const SubmenuItem* Choose(const MenuItem& row);
    void Build();
    void Select(int id);

    Listbox m_submenu;  // the choices of the open row
};

}  // namespace gui
