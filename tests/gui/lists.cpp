#include <gtest/gtest.h>

#include "events/loop.h"
#include "graphic/canvas.h"
#include "gui/keys.h"
#include "gui/menubox.h"
#include "gui/projectbox.h"
#include "gui/stage.h"

namespace {

namespace key = gui::key;

/// Adds a row for each character: an enabled one for a letter, a disabled one for "-".
void Fill(gui::Menubox& menu, const std::string& rows) {
    for (const char row : rows)
        menu.Add(std::string(1, row), row, row != '-');
}

TEST(Listbox, MovesAndChooses) {
    std::string many(100, 'x');
    many.front() = many.back() = '-';
    const struct {
        std::string rows;
        std::vector<uint16_t> keys;
        int result;
        int selected;
    } cases[] = {
        {"ab-c", {key::Down, key::Down, key::Enter}, 1, 3},
        {"-ab-", {key::Down, key::Down, key::F3}, 1, 1},  // around the end
        {"-ab-", {key::Up, key::Right}, 1, 2},            // around the beginning
        {"abc", {key::Down, key::F2, key::F1}, 0, 1},
        {"abc", {key::Left}, 0, 0},
        {"--", {key::Down, key::Enter, key::Tab, key::F1}, 0, 0},
        {"", {key::Enter, key::F3, key::Down, key::Tab, key::F4, key::F1}, 0, 0},
        {many, {key::Tab, key::Enter}, 1, 17},
        {many, std::vector<uint16_t>(9, key::Tab), 0, 98},
        {many, {key::Tab, key::Tab, key::F4, key::F4, key::F4, key::Enter}, 1, 1},
    };
    for (const auto& test : cases) {
        gui::Menubox menu;
        Fill(menu, test.rows);
        Stage::Run([&] {
            Press(test.keys);
            EXPECT_EQ(menu.DoModal(), test.result) << test.rows;
        });
        EXPECT_EQ(menu.GetSel(), test.selected) << test.rows;
    }
}

/// A screen goes on with the keys that its list leaves.
TEST_F(Loop, ListboxLeavesKeysToItsScreen) {
    gui::Menubox list;
    Fill(list, "abc");
    list.BeginModeless();
    std::vector<uint16_t> left;
    Stage::Run([&] {
        Press({key::F1});  // closes the thermometer
        for (const uint16_t code : {key::F1, key::F2, key::F3, key::F4, key::Lamp, key::Thermometer, key::Tab,
                                    key::Enter, key::Up, key::Left, key::Right, key::Down}) {
            if (!list.Event({.source = events::SOURCE_KEYBOARD, .code = code, .value = 1}))
                left.push_back(code);
        }
    });
    EXPECT_EQ(left, (std::vector{key::F1, key::F2, key::F3, key::Enter, key::Left, key::Right}));
    EXPECT_TRUE(events::isLight());
    EXPECT_FALSE(list.Event({.source = events::SOURCE_KEYBOARD, .code = key::Down, .value = 0}));
    events::Light();
}

TEST(Listbox, IsGreyUnderAnotherWindow) {
    const auto ground = [] {
        gui::Window::ToScreen();
        return graphic::Filter(graphic::canvas::getprimary()).GetColor(120, 100);
    };
    gui::Projectbox list;
    list.BeginModeless();
    list.Add("project", 0, false);
    EXPECT_EQ(ground(), 0xFFFFFF);
    gui::Menubox menu;
    Fill(menu, "abc");
    Stage::Run(
        [&] {
            list.EndModeless();
            list.BeginModeless();
            menu.DoModal();
        },
        [&] { EXPECT_EQ(ground(), 0xBEBEBE); });
    EXPECT_EQ(ground(), 0xFFFFFF);
}

/// The value stands beside its caption whenever both fit, and the note where there is room left.
TEST(ListItemTextEx, TakesNoMoreLinesThanItNeeds) {
    constexpr int value = 12, note = 10, margins = 5, leading = 1;
    const struct {
        std::string caption, value, note;
        int height;
    } cases[] = {
        {"Sensitivity", "100", "mV/g", value + margins},
        {"Tacho level", "6", "min = 0.12 V, max = 11.9 V", value + leading + note + margins},
        {"Number of averages for the mode", "16 spectra", "", 2 * value + leading + margins},
        {"Number of averages for the mode", "16 spectra", "overlapped", 2 * value + leading + margins},
        {"Sensor", "all that its manufacturer says of it himself", "", 3 * value + 2 * leading + margins},
    };
    for (const auto& test : cases) {
        gui::ListItemTextEx item;
        item.m_caption = test.caption;
        item.m_value = test.value;
        item.m_note = test.note;
        int width = 220;
        int height = 0;
        item.Measure(width, height);
        EXPECT_EQ(height, test.height) << test.caption << ": " << test.value << " " << test.note;
    }
}

TEST(Projectbox, FindsItsEntries) {
    gui::Projectbox projects;
    EXPECT_EQ(projects.GetSelName(), "");
    EXPECT_EQ(projects.GetSelFlag(), 0);
    for (const char* name : {"b", "ab", "Žďár", "a", "B"})
        projects.Add(name, *name, false);
    projects.SortByName();
    std::string names;
    for (int i = 0; i < projects.GetCount(); i++) {
        projects.SetSelIndex(i);
        names += projects.GetSelName() + " ";
    }
    EXPECT_EQ(names, "B a ab b Žďár ");

    projects.SetSelName("ab");
    projects.SetSelName("unknown");
    EXPECT_EQ(projects.GetSelIndex(), 2);
    EXPECT_EQ(projects.GetSelFlag(), 'a');
    projects.SetSelIndex(5);
    EXPECT_EQ(projects.GetSelName(), "Žďár");
}

/// Of a row that is higher than the screen the pop-up shows what it can.
TEST(Listbox, ShowsARowThatIsTooHigh) {
    std::string text;
    for (int i = 0; i < 400; i++)
        text += "word ";
    for (const int tall : {0, 1}) {
        gui::Listbox list;
        for (int i = 0; i < 3; i++)
            list.AddItem(gui::createListItemText(i == tall ? text : "row"));
        list.SetSel(tall);
        Stage::Run([&] { list.DoModal(); },
                   [&] {
                       gui::Window::ToScreen();
                       EXPECT_GT(list.GetRegion().Height(), 250);
                       const graphic::Filter screen(graphic::canvas::getprimary());
                       const graphic::Region box = list.GetRegion();
                       EXPECT_TRUE(screen.IsSingleColor({box.x1, box.y2, box.Width(), 1}));
                       EXPECT_FALSE(screen.IsSingleColor({box.x1 + 10, 150, 100, 20})) << "its words";
                   });
    }
}

/// The rows above and below look the same whatever letters stand between them.
TEST(Listbox, KeepsAccentsWithinTheirRow) {
    const auto rowsBeside = [](const std::string& text) {
        gui::Listbox list;
        for (const std::string& row : {std::string(), text, std::string()})
            list.AddItem(gui::createListItemText(row));
        std::string pixels;
        Stage::Run([&] { list.DoModal(); },
                   [&] {
                       gui::Window::ToScreen();
                       const graphic::Filter screen(graphic::canvas::getprimary());
                       for (const int i : {0, 2}) {
                           const graphic::Region row = list.GetRowRegion(i);
                           for (int y = row.y1; y <= row.y2; y++) {
                               for (int x = row.x1; x <= row.x2; x++)
                                   pixels += std::to_string(screen.GetColor(x, y)) + " ";
                           }
                       }
                   });
        return pixels;
    };
    EXPECT_EQ(rowsBeside("ÅŽŮÄ gjpq"), rowsBeside(""));
}

}  // namespace
