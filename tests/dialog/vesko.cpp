#include "dialog/vesko.h"

#include <gtest/gtest.h>

#include "dialog/user.h"

namespace {

using namespace gui::key;
using kovra::Alarms;
using kovra::VeskoParam;
using Rows = std::vector<std::string>;

TEST(Vesko, EditsEverySetting) {
    const struct {
        bool meter;
        int row;
        Keys keys;
        void (*change)(VeskoParam&);
        bool refused = false;
    } cases[] = {
        {false, 0, {Enter, Down, Down, Enter}, [](auto& v) { v.vesko_channel = 2; }},
        {false, 1, {Enter, Up, Enter}, [](auto& v) { v.vesko_velHighpass = 2; }},
        {false, 1, Keys{Enter, Down, Enter} + Typing("1"), [](auto& v) { v.vesko_velHighpass = 1; }},
        {false, 1, Keys{Enter, Down, Enter} + Typing("11"), [](auto&) {}, true},
        {false, 1, Keys{Enter, Down, Enter} + Typing("0"), [](auto&) {}, true},
        {false, 2, {Enter, Down, Enter}, [](auto& v) { v.vesko_accHighpass = 5000; }},
        {false, 2, Keys{Enter, Up, Enter} + Typing("0"), [](auto& v) { v.vesko_accHighpass = 0; }},
        {false, 2, Keys{Enter, Up, Enter} + Typing("12801"), [](auto&) {}, true},
        {false, 3, Keys{Enter} + Typing("0.5"), [](auto& v) { v.vesko_velLimitCoef = 0.5; }},
        {false, 4, Keys{Enter} + Typing("3"), [](auto& v) { v.vesko_accLimitCoef = 3; }},
        {false, 4, Keys{Enter} + Typing("0"), [](auto&) {}, true},
        {false, 4, Keys{Enter} + Typing("-1"), [](auto&) {}, true},
        {true, 3, {Enter, Up, Enter}, [](auto& v) { v.vesko_alarms = Alarms::F24; }},
    };
    for (const auto& [meter, row, keys, change, refused] : cases) {
        SCOPED_TRACE(&meter - &cases[0].meter);
        dialog::Vesko dialog(VeskoParam::def, meter);
        EXPECT_EQ(Use(dialog, row, keys), refused);
        VeskoParam after = VeskoParam::def;
        change(after);
        EXPECT_EQ(dialog.Get(), after);
    }
}

TEST(Vesko, ShowsTheLimitsThatHold) {
    const VeskoParam record = {.vesko_alarms = Alarms::Maker, .vesko_velLimitCoef = 2};
    dialog::Vesko diagnosis(record, false);
    Use(diagnosis, 0, {});
    EXPECT_EQ(GetRows(diagnosis), (Rows{"Channel|1|", "Vel fmin [Hz]|10|", "Acc fmin [Hz]|500|",
                                        "Vel Limits Multiplier|2|", "Acc Limits Multiplier|1|"}));
    dialog::Vesko meter(record, true);
    Use(meter, 3, {});
    EXPECT_EQ(meter.GetCount(), 6);
    Use(meter, 0, {Enter, Up, Enter});  // no alarms
    EXPECT_EQ(meter.GetCount(), 4);
    Use(meter, 0, {Enter, Up, Up, Up, Up, Up, Enter});
    ASSERT_EQ(meter.GetCount(), 6);
    EXPECT_EQ(GetRows(meter)[4], "Vel Limits Multiplier|2|");
}

}  // namespace
