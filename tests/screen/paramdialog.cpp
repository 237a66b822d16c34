#include "screen/snake/paramdialog.h"

#include <gtest/gtest.h>
#include <linux/input-event-codes.h>

#include "gui/keys.h"
#include "gui/stage.h"
#include "screen/session.h"

namespace {

namespace key = gui::key;

struct Number : param::IntParam {
    using IntParam::IntParam;
    using IntParam::IsValidValue;

    std::string Name() const override { return "Number"; }
    std::vector<std::unique_ptr<Param>> Menu() const override {
        std::vector<std::unique_ptr<Param>> menu;
        for (const int value : {1, 2, 3})
            menu.push_back(std::make_unique<Number>(value));
        return menu;
    }
    bool EnablesUserEntry() const override { return true; }
    bool IsValidValue(const int& value) const override { return value < 10; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Number>(*this); }
    std::string Tag() const override { return "number"; }
};

struct Numbers : param::Structure {
    std::string Name() const override { return "Numbers"; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Numbers>(*this); }
    std::string Tag() const override { return "numbers"; }
    std::vector<const Param*> AllParams() const override { return {&first, &second}; }

    Number first{2};
    Number second{7};
};

TEST(ParamDialog, EditsACopy) {
    EXPECT_TRUE(WithDisplay([] {
        const Numbers numbers;
        gui::ParamDialog dialog(numbers);
        int calls = 0;
        dialog.AddFunctionItem("run", [&calls] {
            calls++;
            throw std::runtime_error("failed");
        });
        Stage::Run([&] {
            Press({key::Enter, key::Down, key::Enter});                      // chooses 3, below the present 2
            Press({key::Down, key::Enter, key::Enter, key::Left, key::F3});  // types 4 in place of 7
            Press({key::F3});
            EXPECT_EQ(dialog.DoModal(), 1);
        });
        for (const uint16_t typed : {KEY_4, KEY_MINUS}) {  // 44 and "-" are refused
            Stage::Run([&] {
                Press({key::Enter, key::Enter, typed, typed, key::F3});
                dialog.DoModal();
            });
        }
        Stage::Run([&] {
            Press({key::Down, key::Enter});
            dialog.DoModal();
        });
        const auto& edited = dynamic_cast<const Numbers&>(dialog.Get());
        EXPECT_EQ(edited.first.m_value, 3);
        EXPECT_EQ(edited.second.m_value, 4);
        EXPECT_EQ(numbers.first.m_value, 2);
        EXPECT_EQ(calls, 1);
        return !testing::Test::HasFailure();
    }));
}

}  // namespace
