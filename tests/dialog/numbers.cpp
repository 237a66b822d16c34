#include "dialog/numbers.h"

#include <gtest/gtest.h>

#include "dialog/user.h"
#include "kovra/core/values.h"

namespace {

using gui::key::Enter;

/// One of twelve components.
struct Component : dialog::Numbers {
    double number = 7;

private:
    void DoMenu() override {
        Row(number, UserEntryTypes::SignedDecimal, [](const char* text) {
            const int typed = std::atoi(text);
            return typed >= 1 && typed <= 12 ? typed : kovra::GetUndefinedValue();
        });
    }
};

TEST(Numbers, StayWhenTheTypedOneDoesNotExist) {
    const struct {
        const char* typed;
        double number;
        bool refused;
    } cases[] = {{"12", 12, false}, {"13", 7, true}, {"0", 7, true}, {"-", 7, true}};
    for (const auto& [typed, number, refused] : cases) {
        Component dialog;
        EXPECT_EQ(Use(dialog, 0, Keys{Enter} + Typing(typed)), refused) << typed;
        EXPECT_EQ(dialog.number, number) << typed;
    }
}

}  // namespace
