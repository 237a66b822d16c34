#include <gtest/gtest.h>

#include "dialog/strobo.h"
#include "dialog/ultrasound.h"
#include "dialog/user.h"

namespace {

using namespace gui::key;
using instrument::StroboSources;

TEST(StroboSettings, ChooseTheSource) {
    const struct {
        StroboSources before;
        Keys keys;
        StroboSources after;
    } cases[] = {
        {StroboSources::User, {Enter, Down, Enter}, StroboSources::Tacho},
        {StroboSources::Tacho, {Enter, Enter}, StroboSources::Tacho},  // the present choice is selected
        {StroboSources::Tacho, {Enter, Up, Enter}, StroboSources::User},
    };
    for (const auto& [before, keys, after] : cases) {
        dialog::Strobo dialog({before, 120});
        EXPECT_FALSE(Use(dialog, 0, keys));
        EXPECT_EQ(dialog.Get().source, after);
        EXPECT_EQ(dialog.Get().rpm, 120);
    }
}

TEST(UltrasoundSettings, TakeAnyScale) {
    dialog::Ultrasound dialog(instrument::UltrasoundSettings{});
    EXPECT_FALSE(Use(dialog, 0, Keys{Enter} + Typing("-10") + Keys{Down, Enter} + Typing("-20")));
    EXPECT_EQ(dialog.Get().scaleMin, -10);
    EXPECT_EQ(dialog.Get().scaleMax, -20);
}

}  // namespace
