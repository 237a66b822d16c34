#include "gui/dialog.h"

#include <gtest/gtest.h>

#include "base/eqflags.h"
#include "base/instrument.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "gui/stage.h"
#include "instrument/global.h"

namespace {

namespace key = gui::key;
using Entry = gui::Dialog::UserEntryTypes;

enum class Mode { Off = 0, Slow = 1, Fast = 2 };

struct Record {
    Mode mode = Mode::Off;
    int count = 7;
    uint8_t blades = 0;
    float range = 10;
    char name[5] = "abc";

    std::string ToText() const {
        char text[64];
        std::snprintf(text, sizeof text, "%d %d %d %g %s", int(mode), count, blades, range, name);
        return text;
    }
};

/// A dialog with a row for each field. A mode other than 0 puts another row on top.
class TestDialog : public gui::Dialog {
public:
    using Dialog::m_changed;

    Record record;

    std::string GetValueOf(int row) const { return static_cast<const MenuItem*>(GetItem(row))->m_value; }

private:
    void DoMenu() override {
        if (record.mode != Mode::Off) Add<int>(-1, nullptr);
        Add(0, &record.mode);
        m_value.Add("%d", record.count);
        Add(1, &record.count);
        Add(2, &record.blades);
        Add(3, &record.range);
        Add(4, &m_name);
        Add(3, &record.range, [](const char* text) { return std::stof(text) * 2; });
    }

    void DoSubmenu(const MenuItem& row) override {
        switch (row.m_id) {
            case 0:
                for (const Mode mode : {Mode::Off, Mode::Slow, Mode::Fast}) {
                    m_value.Add("mode %d", int(mode));
                    AddSub(m_value.Finish(), mode);
                    EXPECT_STREQ(m_value.Finish(), "");
                }
                break;
            case 1:
                AddSub("one", 1);
                AddSubEntry("user", Entry::SignedInteger);
                AddSub("two", 2);
                break;
            case 2:
                AddSubEntry("", Entry::UnsignedInteger);
                break;
            case 3:
                AddSubEntry("", Entry::Frequency);
                break;
            case 4:
                AddSub("long", std::string("abcdefgh"));
                AddSub("short", std::string("abc"));
        }
    }

    CharArrayWrap m_name = {record.name, sizeof record.name};
};

TEST_F(Instrument, DialogEntersValues) {
    instrument::SetGlobal({.freqUnit = kovra::Unit::RPM.id}, false);
    constexpr uint16_t two = key::Up, three = key::F4, zero = key::F2;
    const struct {
        int down;  // how often Down is pressed before `keys`
        std::vector<uint16_t> keys;
        std::string record;
        bool changed = true;
    } cases[] = {
        {0, {key::Enter, key::Enter}, "0 7 0 10 abc"},  // the present value is selected
        {0, {key::Right, key::Up, key::Enter}, "2 7 0 10 abc"},
        {0, {key::Enter, key::Down, key::F1}, "0 7 0 10 abc", false},
        {1, {key::Enter, key::Enter, three, zero, key::F3}, "0 30 0 10 abc"},  // 7 is none of the choices
        {1, {key::Enter, key::Up, key::Enter}, "0 1 0 10 abc"},
        {1, {key::Enter, key::Enter, three, key::F1}, "0 7 0 10 abc", false},
        {1, {key::Enter, key::Enter, key::F3}, "0 7 0 10 abc", false},
        {2, {key::Enter, three, zero, key::F3}, "0 7 30 10 abc"},
        {3, {key::Enter, three, zero, zero, zero, key::F3}, "0 7 0 50 abc"},
        {4, {key::Enter, key::Up, key::Enter}, "0 7 0 10 abcd"},
        {5, {key::Enter, two, three, key::F3}, "0 7 0 46 abc"},
    };
    for (const auto& test : cases) {
        TestDialog dialog;
        Stage::Run([&] {
            Press(std::vector<uint16_t>(test.down, key::Down));
            Press(test.keys);
            Press({key::F3});
            EXPECT_EQ(dialog.DoModal(), 1);
        });
        EXPECT_EQ(dialog.record.ToText(), test.record) << "row " << test.down;
        EXPECT_EQ(dialog.m_changed, test.changed) << "row " << test.down << ": " << test.record;
    }
    instrument::SetGlobal({}, false);
}

TEST(Dialog, ReadsNumbers) {
    struct Typed : TestDialog {
        using TestDialog::ProcessUserEntry;
    };
    const struct {
        Entry type;
        const char* text;
        int count;
        uint8_t blades;
        float range;
    } cases[] = {
        {Entry::SignedInteger, "-12", -12, 3, -12},  // what does not fit is refused
        {Entry::SignedInteger, "-", 7, 3, 10},
        {Entry::UnsignedInteger, "255", 255, 255, 255},
        {Entry::UnsignedInteger, "300", 300, 3, 300},
        {Entry::UnsignedInteger, "9999999999", 7, 3, 9999999999.f},
        {Entry::SignedDecimal, "2.5", 7, 3, 2.5},
        {Entry::Text, "2.5", 7, 3, 10},
        {Entry::Speed, ".", 7, 3, 10},
    };
    for (const auto& test : cases) {
        int count = 7;
        uint8_t blades = 3;
        float range = 10;
        gui::Dialog::MenuItemEx<int> countRow(&count);
        gui::Dialog::MenuItemEx<uint8_t> bladesRow(&blades);
        gui::Dialog::MenuItemEx<float> rangeRow(&range);
        gui::Dialog::SubmenuItem choice;
        choice.m_type = test.type;
        Typed dialog;
        for (gui::Dialog::MenuItem* row :
             {(gui::Dialog::MenuItem*)&countRow, (gui::Dialog::MenuItem*)&bladesRow,
              (gui::Dialog::MenuItem*)&rangeRow}) {
            Stage::Run([&] {
                Press({key::Enter});  // closes the message
                dialog.ProcessUserEntry(*row, choice, test.text);
            });
        }
        EXPECT_EQ(count, test.count) << test.text;
        EXPECT_EQ(blades, test.blades) << test.text;
        EXPECT_EQ(range, test.range) << test.text;
    }
}

TEST(Dialog, SelectsTheFirstRowOfTheSameSetting) {
    TestDialog dialog;
    Stage::Run([&] {
        Press({key::Enter, key::Down, key::Enter, key::F1});
        EXPECT_EQ(dialog.DoModal(), 0);
    });
    EXPECT_EQ(dialog.record.mode, Mode::Slow);
    EXPECT_EQ(dialog.GetSel(), 1);  // another row came before it

    dialog.SetSel(6);
    Stage::Run([&] {
        Press({key::Enter, key::Up, key::F3});
        dialog.DoModal();
    });
    EXPECT_EQ(dialog.record.range, 4);
    EXPECT_EQ(dialog.GetSel(), 4);
}

/// Building the rows can change a value, of which the user is told when he sees it.
TEST(Dialog, ShowsMessagesAboutItsRows) {
    struct Shortening : gui::Dialog {
        int value = 0;
        std::vector<int> answers;

    private:
        void DoMenu() override { Add(0, &value); }
        void OnRows() override {
            answers.push_back(gui::Messagebox::Show({}, gui::Messagebox::Ok, "shortened"));
        }
    } dialog;
    Stage::Run([&] {
        Press({key::Enter});
        dialog.DoModal();
    });
    EXPECT_EQ(dialog.answers, std::vector{1});
}

TEST(Dialog, EditsSeveralRecordsAtOnce) {
    base::EqFlags flags;
    flags.Init(2);
    flags.SetEq(0, true);
    flags.SetEq(1, false);
    TestDialog dialog;
    dialog.m_eqFlags = &flags;
    Stage::Run([&] {
        Press({key::Down, key::Enter, key::Up, key::Enter, key::F3});
        dialog.DoModal();
    });
    EXPECT_EQ(dialog.GetCount(), 2);
    EXPECT_EQ(dialog.GetValueOf(1), "1");
    EXPECT_FALSE(flags.IsEntered(0));
    EXPECT_TRUE(flags.IsEntered(1));

    flags.Set(1, base::EqFlag::Hidden);
    Stage::Run([&] { dialog.DoModal(); });
    EXPECT_EQ(dialog.GetValueOf(1), "...");
}

TEST(Dialog, ShowsOnly) {
    TestDialog dialog;
    dialog.m_readonly = true;
    Stage::Run([&] {
        Press({key::Enter, key::Down, key::Enter, key::Down, key::Enter, key::F3});
        EXPECT_EQ(dialog.DoModal(), 1);
    });
    EXPECT_EQ(dialog.GetSel(), 1);
    EXPECT_FALSE(dialog.m_changed);
}

}  // namespace
