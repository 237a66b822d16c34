#include "dialog/sensortacho.h"

#include <gtest/gtest.h>

#include "device/link.h"
#include "dialog/user.h"

namespace {

using namespace gui::key;
using kovra::TachoSensorParam;
using Machine = device::Machine::Settings;

TEST(SensorTacho, EditsEverySetting) {
    const struct {
        int row;
        Keys keys;
        TachoSensorParam after;
        bool refused = false;
    } cases[] = {
        {0, {Enter, Up, Enter}, {.threshold = 6}},
        {0, Keys{Enter, Enter} + Typing("2.5"), {.threshold = 2.5}},
        {0, Keys{Enter, Enter} + Typing("12"), {.threshold = 3}, true},
        {0, Keys{Enter, Enter} + Typing("0"), {.threshold = 3}, true},
        {1, Keys{Enter, Down, Enter} + Typing("60"), {.threshold = 3, .pulsesPerRotation = 60}},
        {2, Keys{Enter, Down, Enter} + Typing("2"), {.threshold = 3, .minSpeed = 2}},
        {2, Keys{Enter, Down, Enter} + Typing("101"), {.threshold = 3}, true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        dialog::SensorTacho dialog({.threshold = 3});
        EXPECT_EQ(Use(dialog, test.row, test.keys), test.refused);
        EXPECT_EQ(dialog.Get(), test.after);
    }
}

class TachoDetection : public Link {
protected:
    TachoDetection() {
        device::Start();
        Await([] { return device::isInitialized(); });
    }
};

TEST_F(TachoDetection, TakesTheLevelFromTheBoard) {
    dialog::SensorTacho dialog({.threshold = 3});
    EXPECT_FALSE(Use(dialog, 0, {Enter, Down, Enter}));
    EXPECT_NEAR(dialog.Get().threshold, 4.4, 0.01);
    EXPECT_FALSE(device::isCaptured());
    const std::string level = "Tacho Trig Level [V]|4.4|";
    EXPECT_EQ(GetRows(dialog)[0], level + "min = 0.801 V, max = 8 V");

    Use(dialog, 0, {Enter, Up, Enter});
    EXPECT_EQ(GetRows(dialog)[0], "Tacho Trig Level [V]|6|");

    sim.Set({.machine = {.running = false, .rampTime = 0.01}});
    Use(dialog, 0, {Enter, Up, Enter});
    EXPECT_EQ(dialog.Get().threshold, 6);
    std::string log;
    base::lg::GetOpenedPath(log);
    std::ifstream lines(log);
    EXPECT_NE(std::string(std::istreambuf_iterator<char>(lines), {}).find("Signal swing is too small"),
              std::string::npos);
    EXPECT_FALSE(device::isCaptured());
}

}  // namespace
