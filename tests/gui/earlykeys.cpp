#include <algorithm>
#include <array>
#include <gtest/gtest.h>
#include <linux/input-event-codes.h>
#include <random>

#include "gui/dialog.h"
#include "gui/interrupted.h"

namespace {

namespace key = gui::key;

/// Settings that no key of the keypad closes. Each can be typed, every other one also chosen.
class Settings : public gui::Dialog {
public:
    static constexpr uint16_t close = KEY_ESC;

    bool ProcessEvent(const events::Event& event) override {
        if (gui::IsPress(event) && event.code == close) Quit(1);
        if (event.code == key::F1 || event.code == key::F3) return true;
        return Dialog::ProcessEvent(event);
    }

    std::array<double, 5> values = {};

private:
    void DoMenu() override {
        for (size_t i = 0; i < values.size(); i++)
            Add(i, &values[i]);
    }
    void DoSubmenu(const MenuItem& row) override {
        for (int choice = 0; row.m_id % 2 && choice < 4; choice++)
            AddSub<double>("choice", -choice);
        AddSubEntry("", UserEntryTypes::UnsignedInteger);
    }
};

/// Whatever is typed behind the box of a job acts as it would without one.
TEST_F(Interrupted, RandomKeysActAsWithoutABox) {
    const uint16_t keys[] = {key::Enter, key::Enter, key::Enter, key::F3,   key::F3,
                             key::F3,    key::Up,    key::Down,  key::Down, key::Right,
                             key::Tab,   key::Lamp,  key::F2,    key::Left, key::F1};
    int entered = 0;
    for (unsigned seed = 0; seed < 15; ++seed) {
        std::mt19937 random(seed);
        std::vector<Record> typed;
        for (int i = 0; i < 100; ++i) {
            const uint16_t code = keys[random() % std::size(keys)];
            typed.push_back({code, 1});
            if (random() % 8 == 0) typed.push_back({code, 2});
            typed.push_back({code, 0});
        }
        for (const Record& last : Taps({key::F1, Settings::close}))
            typed.push_back(last);

        const auto enter = [&](const std::function<void()>& type) {
            Settings settings;
            Run(type, [&] { settings.DoModal(); });
            return settings.values;
        };
        const auto expected = enter([&] { Type(typed); });

        auto next = typed.begin();
        const auto take = [&] {  // a part that ends anywhere, also while a key is held
            const auto begin = next;
            next += std::min<ptrdiff_t>(random() % 60, typed.end() - begin);
            return std::vector<Record>(begin, next);
        };
        const auto values = enter([&] {
            Job saving([&] {
                TypeAndWait(take());
                Type(take());  // while the box closes
                if (next != typed.end()) events::signalFlash();
            });
            saving.m_title = "Saving...";
            gui::RunJob(saving);
        });
        EXPECT_EQ(values, expected) << "seed " << seed;
        entered += std::ranges::count_if(expected, [](double value) { return value != 0; });
    }
    EXPECT_GT(entered, 15);
}

}  // namespace
