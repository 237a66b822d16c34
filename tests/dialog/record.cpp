#include "dialog/record.h"

#include <gtest/gtest.h>

#include "dialog/user.h"

namespace {

using namespace gui::key;

TEST(Record, OffersWhatItsStartNeeds) {
    using enum kovra::RXC_RecorderTrigger;
    constexpr int start = 9;
    const struct {
        kovra::RXC_RecorderTrigger trigger;
        std::vector<std::string> rows;  // from "Start of Rec" on
    } cases[] = {
        {Freerun, {"Start of Rec|freerun|"}},
        {External, {"Start of Rec|external|", "Pretrig|0|"}},
        {Amplitude,
         {"Start of Rec|amplitude|", "Ampl Trig Level [g]|1|", "Ampl Trig Channel|1|", "Pretrig|0|"}},
    };
    for (const auto& test : cases) {
        kovra::RecordParam param;
        param.recordSettings.trigger = test.trigger;
        dialog::Record dialog(param, "/");
        EXPECT_FALSE(Use(dialog, 0, {}));
        EXPECT_EQ(dialog.Get(), param);
        std::vector<std::string> rows = GetRows(dialog);
        EXPECT_TRUE(rows[start - 1].starts_with("Length|manually stopped|Available space: "))
            << rows[start - 1];
        rows.erase(rows.begin(), rows.begin() + start);
        EXPECT_EQ(rows, test.rows);
    }
}

/// When the list of choices for an input closes, the row of this input is still selected.
TEST(Record, SwitchesInputs) {
    dialog::Record dialog(kovra::RecordParam(), "/");
    const Keys on = {Enter, Up, Enter};
    EXPECT_FALSE(Use(dialog, 2, on + Keys{Down, Down} + on + Keys{Down, Down, Down} + on));
    const kovra::SignalSourceSettings& settings = dialog.Get().signalSettings;
    EXPECT_EQ(settings.GetUsedAcCnt(), 2);
    EXPECT_TRUE(settings.acUsed[1]);
    EXPECT_TRUE(settings.dcUsed[0]);
    EXPECT_TRUE(settings.tachoUsed);
}

}  // namespace
