#include "gui/editbox.h"

#include <gtest/gtest.h>
#include <linux/input-event-codes.h>

#include "gui/keys.h"
#include "gui/stage.h"

namespace {

namespace key = gui::key;
using gui::Editbox;

/// Types on the keypad: a digit presses its key, "*" lets the key repeat once, "_" lets a second pass. Other
/// characters are keys of a real keyboard: "q", and "<" for backspace.
void type(Editbox& box, const std::string& keys) {
    static constexpr uint16_t digits[] = {key::F2,    key::Tab,   key::Up,   key::F4,   key::Left,
                                          key::Enter, key::Right, key::Lamp, key::Down, key::Thermometer};
    events::Event event = {.source = events::SOURCE_KEYBOARD};
    for (const char c : keys) {
        if (c == '_') {
            events::Event timer;
            ASSERT_TRUE(events::get(timer, 1500));
            EXPECT_TRUE(box.Event(timer));
            continue;
        }
        event.value = c == '*' ? 2 : 1;
        if (c != '*') event.code = isdigit(c) ? digits[c - '0'] : c == 'q' ? KEY_Q : KEY_BACKSPACE;
        EXPECT_TRUE(box.Event(event));
    }
}

TEST(Editbox, Types) {
    const struct {
        Editbox::Types type;
        std::string keys;
        std::string text;
        std::string before = "";  // all of it selected
    } cases[] = {
        // The letters of a key come in turn, until another key or a second without any fixes them.
        {Editbox::Text, "2223", "cd"},
        {Editbox::Text, "22222", "a"},
        {Editbox::Text, "2_2", "aa"},
        {Editbox::Text, "1*221*2", "Ba"},
        {Editbox::Text, "q2q<", "qa"},
        // A held key takes back what it typed.
        {Editbox::Text, "234*6", "amd"},
        {Editbox::Text, "234**6", "mad"},
        {Editbox::Text, "2347**", "a"},
        {Editbox::Text, "2344*6", "admg"},
        {Editbox::Text, "23*", "ad"},
        // What is typed replaces the selection; moving drops it.
        {Editbox::Text, "2", "a", "old"},
        {Editbox::Text, "7*", "", "old"},
        {Editbox::Text, "4*2", "olda", "old"},
        {Editbox::Text, "4*7*", "Ž", "Žď"},
        {Editbox::Text, "4**9*", "Ž", "Žď"},
        // Numbers take only what belongs to one.
        {Editbox::SignedDecimal, "51*51*50*", "-5.55"},
        {Editbox::SignedDecimal, "0*0*7q", "7", "12"},
        {Editbox::SignedInteger, "10*1*2", "-112"},
        {Editbox::UnsignedDecimal, "10*1*2", "10.2"},
        {Editbox::UnsignedInteger, "10*1*2", "1012"},
    };
    for (const auto& test : cases) {
        Editbox box;
        box.Set("caption", test.type);
        box.SetTextAndSel(test.before);
        box.BeginModeless();
        type(box, test.keys);
        EXPECT_EQ(box.GetText(), test.text) << test.keys;
    }
}

TEST(Editbox, HasLines) {
    Editbox box;
    box.Set("caption", Editbox::Text);
    box.m_multiline = true;
    box.SetText("nnnn\nuuuu");
    box.SetCursor(7);
    box.BeginModeless();
    type(box, "2*3");  // up, to the same column
    EXPECT_EQ(box.GetText(), "nndnn\nuuuu");
    type(box, "8**53");
    EXPECT_EQ(box.GetText(), "nndnn\nuuu\ndu");
    type(box, "55");
    EXPECT_EQ(box.GetText(), "nndnn\nuuu\ndju");
}

TEST(Editbox, ConfirmsOnlyATextThatIsThere) {
    const struct {
        std::vector<uint16_t> keys;
        int result;
    } cases[] = {{{key::F3}, 0}, {{key::Up, key::F3}, 1}, {{key::Up, key::F1}, 0}};
    for (const auto& test : cases) {
        Stage::Run([&test] {
            Press(test.keys);
            EXPECT_EQ(Editbox().DoModal(), test.result);
        });
    }
}

}  // namespace
