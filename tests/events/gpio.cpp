#include "events/gpio.h"

#include "events/keys.h"
#include "loop.h"

namespace {

using namespace events;
using events::gpio::HIGH;
using events::gpio::HighLow;
using events::gpio::LOW;

TEST_F(Loop, LinesShowInTheirFiles) {
    EXPECT_EQ(lines.Read("gpio175/direction"), std::string("high\0", 5));
    EXPECT_EQ(lines.Read("gpio52/direction"), std::string("low\0", 4));
    EXPECT_EQ(lines.Read("gpio132/edge"), std::string("both\0", 5));

    EXPECT_FALSE(isLight());
    Light();
    EXPECT_TRUE(isLight());
    EXPECT_EQ(lines.Read("gpio175/value")[0], '0');
    Light();
    EXPECT_FALSE(isLight());
    EXPECT_EQ(lines.Read("gpio175/value")[0], '1');

    for (HighLow level : {HIGH, LOW}) {
        EXPECT_TRUE(gpio::pin_write(gpio::flashDisk, level));
        EXPECT_EQ(lines.Read("gpio52/value")[0], level == HIGH ? '1' : '0');
    }
}

TEST_F(Loop, TheCableIsSeenByAll) {
    pc::Cable cable;
    ASSERT_TRUE(cable.Watch());
    for (bool in : {true, false}) {
        cable.Plug(in);
        EXPECT_EQ(Pending(), SourceList{SOURCE_USB_PLUG});
        for (int reader = 0; reader < 2; ++reader) {
            HighLow level;
            EXPECT_TRUE(gpio::pin_read(gpio::usbCable, level));
            EXPECT_EQ(level, in ? LOW : HIGH);
        }
    }
    events::stop();
    cable.Plug(true);  // the window lives longer than the loop
}

TEST_F(Loop, RefusesLinesThatDoNotFit) {
    HighLow level = LOW;
    for (int index : {-1, 10}) {
        EXPECT_FALSE(gpio::pin_write(index, HIGH));
        EXPECT_FALSE(gpio::pin_toggle(index));
        EXPECT_FALSE(gpio::pin_read(index, level));
        EXPECT_FALSE(gpio::pin_get(index, level));
        EXPECT_FALSE(gpio::pin_setdir(index, gpio::INPUT));
        EXPECT_EQ(gpio::pin_getfd(index), -1);
    }
    EXPECT_FALSE(gpio::pin_write(gpio::usbCable, HIGH));
    EXPECT_FALSE(gpio::pin_toggle(gpio::usbCable));
    EXPECT_FALSE(gpio::pin_read(gpio::lamp, level));
    EXPECT_EQ(level, LOW);
}

TEST_F(Loop, OneLineThatFailsReleasesAll) {
    std::filesystem::remove_all(lines.Path("gpio52"));
    EXPECT_FALSE(gpio::create());
    for (const auto& pin : gpio::pins)
        EXPECT_EQ(pin.fd, -1);
    EXPECT_FALSE(gpio::pin_write(gpio::lamp, LOW));
    HighLow level;
    EXPECT_TRUE(gpio::pin_get(gpio::lamp, level));
    EXPECT_EQ(level, HIGH);
}

TEST(PcKeypad, RepeatsTheKeyPressedLast) {
    using namespace std::chrono_literals;
    pc::Keypad keypad;
    const int fd = keypad.Open();
    const auto begin = pc::Keypad::Clock::now();

    keypad.Press(KEY_UP, begin);
    keypad.Press(KEY_UP, begin + 400ms);  // the window system's own autorepeat
    for (auto time = 0ms; time <= 705ms; time += 20ms)
        keypad.Repeat(begin + time);
    keypad.Press(KEY_DOWN, begin + 800ms);
    keypad.Repeat(begin + 1300ms);
    keypad.Release(KEY_UP);
    keypad.Repeat(begin + 2s);
    keypad.Release(KEY_UP);

    const std::vector<std::pair<int, int>> expected = {{KEY_UP, 1},   {KEY_UP, 2},   {KEY_UP, 2}, {KEY_UP, 2},
                                                       {KEY_DOWN, 1}, {KEY_DOWN, 2}, {KEY_UP, 0}};
    std::vector<input_event> records(100);
    records.resize(read(fd, records.data(), records.size() * sizeof(input_event)) / sizeof(input_event));
    std::vector<std::pair<int, int>> keys;
    for (const input_event& record : records) {
        EXPECT_EQ(record.type, EV_KEY);
        keys.emplace_back(record.code, record.value);
    }
    EXPECT_EQ(keys, expected);

    for (int i = 0; i < 10'000; ++i) {  // more than the pipe holds, and nobody reads
        keypad.Press(KEY_F1);
        keypad.Release(KEY_F1);
    }
    close(fd);
}

TEST(Keys, TypeTheirCharacters) {
    const struct {
        uint16_t code;
        const char *lower, *upper;
    } keys[] = {
        {2, "1", "1"},  {11, "0", "0"}, {16, "q", "Q"}, {25, "p", "P"}, {30, "a", "A"},
        {38, "l", "L"}, {44, "z", "Z"}, {50, "m", "M"}, {52, ".", "."}, {57, " ", " "},
        {71, "7", "7"}, {74, "-", "-"}, {78, "+", "+"}, {82, "0", "0"}, {83, ".", "."},
        {1, "", ""},    {12, "", ""},   {26, "", ""},   {28, "", ""},   {51, "", ""},
        {70, "", ""},   {84, "", ""},   {767, "", ""},  {768, "", ""},  {65535, "", ""},
    };
    const auto text = [](const char* character) { return character ? character : ""; };
    for (const auto& key : keys) {
        EXPECT_STREQ(text(keyLower(key.code)), key.lower) << key.code;
        EXPECT_STREQ(text(keyUpper(key.code)), key.upper) << key.code;
    }
}

}  // namespace
