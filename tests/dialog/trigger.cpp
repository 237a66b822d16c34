#include "dialog/trigger.h"

#include <gtest/gtest.h>

#include "dialog/user.h"
#include "instrument/sensors.h"

namespace {

using namespace gui::key;
using kovra::RunupModeEnum;
using kovra::TrigEnum;
using kovra::TriggerParam;

enum Row {
    Mode,
    RunupMode,
    Speed,
    Time,
    Source,
    UseTacho,
    Level,
    Channel,
    Hysteresis,
    Edge,
    External,
    Pretrig
};

/// Settings that enable every row but those of an external trigger.
constexpr TriggerParam all = {.source = TrigEnum::Amplitude,
                              .runupMode = RunupModeEnum::TimeOrSpeed,
                              .useAmplTacho = true,
                              .reserved1 = 7};

TEST(Trigger, EditsEverySetting) {
    constexpr TriggerParam external = {.source = TrigEnum::External};
    const struct {
        const TriggerParam& before;
        int steps;  // how often Down is pressed, which passes over disabled rows
        Keys keys;
        void (*change)(TriggerParam&);
        bool refused = false;
    } cases[] = {
        {all, 0, {Enter, Up, Enter}, [](auto& t) { t.mode = kovra::TrigModeEnum::Single; }},
        {all, 1, {Enter, Down, Enter}, [](auto& t) { t.runupMode = RunupModeEnum::Asap; }},
        {all, 2, Keys{Enter} + Typing("0.25"), [](auto& t) { t.speedChange = 0.25; }},
        {all, 2, Keys{Enter} + Typing("0"), [](auto&) {}, true},
        {all, 3, Keys{Enter} + Typing("10"), [](auto& t) { t.timeChange = 10; }},
        {all, 4, {Enter, Up, Enter}, [](auto& t) { t.source = TrigEnum::ManualSequential; }},
        {all, 5, {Enter, Down, Enter}, [](auto& t) { t.useAmplTacho = false; }},
        {all, 6, Keys{Enter} + Typing("-3"), [](auto& t) { t.amplLevel = -3; }},
        {all, 7, {Enter, Up, Enter}, [](auto& t) { t.amplChannel = 2; }},
        {all, 8, Keys{Enter} + Typing("0"), [](auto&) {}, true},
        {all, 9, {Enter, Up, Enter}, [](auto& t) { t.pretrig = 10; }},
        {all, 9, Keys{Enter, Up, Up, Up, Up, Up, Enter} + Typing("-33"), [](auto& t) { t.pretrig = -33; }},
        {all, 9, Keys{Enter, Up, Up, Up, Up, Up, Enter} + Typing("150"), [](auto&) {}, true},
        {external, 5, {Enter, Down, Enter}, [](auto& t) { t.externalEdge = kovra::Edges::Falling; }},
        {external, 6, Keys{Enter, Down, Enter} + Typing("12"), [](auto&) {}, true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        dialog::Trigger dialog(test.before);
        EXPECT_EQ(Use(dialog, test.steps, test.keys), test.refused);
        TriggerParam after = test.before;
        test.change(after);
        EXPECT_EQ(dialog.Get(), after);
    }
}

TEST(Trigger, EnablesWhatHasAnEffect) {
    const struct {
        TriggerParam trigger;
        std::vector<Row> disabled;
    } cases[] = {
        {all, {Edge, External}},
        {{.runupMode = RunupModeEnum::Manual},
         {Speed, Time, Level, Channel, Hysteresis, Edge, External, Pretrig}},
        {{.source = TrigEnum::External, .runupMode = RunupModeEnum::Speed},
         {Time, Level, Channel, Hysteresis}},
        {{.source = TrigEnum::Amplitude}, {Speed, Hysteresis, Edge, External}},
    };
    for (const auto& [trigger, disabled] : cases) {
        SCOPED_TRACE(&disabled - &cases[0].disabled);
        dialog::Trigger dialog(trigger);
        Use(dialog, 0, {});
        std::vector<Row> found;
        for (int row = 0; row < dialog.GetCount(); row++)
            if (!dialog.GetItem(row)->m_enabled) found.push_back(Row(row));
        EXPECT_EQ(found, disabled);
    }
}

TEST(Trigger, NamesTheUnitOfItsSensor) {
    instrument::GetAc(1)->unit = kovra::Unit::mm_in_sec;
    const struct {
        uint8_t channel;
        const char* row;
    } cases[] = {{0, "Ampl Trig Level [g]|1|"}, {1, "Ampl Trig Level [mm/s]|1|"}, {3, "Ampl Trig Level|1|"}};
    for (const auto& [channel, row] : cases) {
        dialog::Trigger dialog({.source = TrigEnum::Amplitude, .amplChannel = channel});
        Use(dialog, 0, {});
        EXPECT_EQ(GetRows(dialog)[Level], row);
    }
    *instrument::GetAc(1) = {};
}

}  // namespace
