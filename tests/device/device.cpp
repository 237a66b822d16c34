#include "device/device.h"

#include <cmath>

#include "device/temperature.h"
#include "events/gpio.h"
#include "link.h"

namespace {

using namespace device;
using Settings = SimBoard::Settings;
using Codes = std::vector<int>;

double Celsius(uint16_t word) {
    float celsius = 0;
    bool error = false;
    bool busError = false;
    return engine::frame2temperature(word, celsius, error, busError) && !error ? celsius : NAN;
}

/// Reads frames from the captured board, as a measurement does. False when one fails or is missing.
bool Measure(int frames) {
    StreamParam param;
    if (!board.Setup({.chon = {true}}, param) || !board.SetChunkSize(param.frameLen)) return false;
    std::vector<uint8_t> frame(param.frameLen);
    if (!board.StartTransfer() || !board.Read(frame.data(), 16)) return false;
    for (uint8_t counter = frame[3] + 1; frames > 0; --frames, ++counter) {
        if (!board.Read(frame.data(), param.frameLen) || frame[param.frameLen - 13] != counter) return false;
    }
    return true;
}

TEST_F(Link, ComesUpAndComesBack) {
    timeScale = 1;
    const auto hasValues = [] { return isInitialized() && GetTempExt() != 0; };
    EXPECT_LT(Seconds([&] {
                  Start();
                  Await(hasValues);
              }),
              2);
    EXPECT_FALSE(isLoader() || IsError() || isCaptured());
    EXPECT_EQ(GetSerial(), "SIM000001");
    EXPECT_EQ(GetInfo().size(), 58);
    EXPECT_EQ(GetFwVersion(), 1443330);
    EXPECT_NEAR(BatteryVolts(GetBattery()), 7.7, 0.001);
    EXPECT_NEAR(Celsius(GetTempInt()), 31, 0.02);
    EXPECT_NEAR(Celsius(GetTempExt()), 25, 0.02);
    EXPECT_EQ(Pending(), SourceList{events::SOURCE_BATTERY});

    SetBatteryInterval(1);
    sim.Plug(false);
    EXPECT_TRUE(Await([] { return IsError() && !isInitialized(); }));
    EXPECT_TRUE(Await([] { return GetBattery() == 0xFFFF && GetTempInt() == 0 && GetTempExt() == 0; }));
    sim.Plug(true);
    EXPECT_TRUE(Await([] { return isInitialized() && !IsError(); }));

    TurnOnTemp();
    EXPECT_TRUE(Await([] { return GetSpeed() > 0; }));
    sim.Set({.silent = true});
    EXPECT_LT(Seconds(Stop), 5);
}

/// The program was killed, and is started again.
TEST_F(Link, TakesABoardThatStillSends) {
    Start();
    ASSERT_TRUE(Await([] { return GetBattery() != 0xFFFF; }));
    CaptureBoard();
    EXPECT_TRUE(Measure(5));
    board.Close();
    SetBattery(0xFFFF);
    ReleaseBoard();
    EXPECT_TRUE(Await([] { return GetBattery() != 0xFFFF; }));
}

/// Settings come from a file that anybody can edit.
TEST_F(Link, OutlivesASettingThatTheBoardRefuses) {
    device::Setup({.th1 = 12}, 1);
    SetBatteryInterval(0);  // the board is asked again and again
    Start();
    for (int i = 0; i < 3; ++i) {
        SetBattery(0xFFFF);
        EXPECT_TRUE(Await([] { return GetBattery() != 0xFFFF; }));
    }
    EXPECT_FALSE(IsError());
    std::string log;
    base::lg::GetOpenedPath(log);
    const std::string text = folder.Read(log);
    EXPECT_NE(text.find("error setup"), text.npos);
    EXPECT_EQ(text.find("error setup"), text.rfind("error setup"));
    device::Setup({}, 1);
}

TEST_F(Link, SpeaksInOrder) {
    /// The commands to the board until it has answered how it is: 0xBE checks the loader, 0xCA asks for the
    /// serial number, 0x05 sets it up, 0x00 stops and 0xDE starts the data, 0x09 asks how it is.
    const auto codes = [this] {
        EXPECT_TRUE(Await([] { return GetBattery() != 0xFFFF; }));
        SetBattery(0xFFFF);
        return sim.Codes();
    };
    Start();
    EXPECT_EQ(codes(), (Codes{0xBE, 0xCA, 0x05, 0x00, 0x09}));

    CaptureBoard();
    EXPECT_TRUE(isCaptured());
    EXPECT_FALSE(IsSleepEnabled());
    EXPECT_TRUE(Measure(2));
    EXPECT_EQ(sim.Codes(), (Codes{0x05, 0xDE}));

    ReleaseBoard();
    EXPECT_FALSE(isCaptured());
    EXPECT_EQ(codes(), (Codes{0x00, 0x05, 0x00, 0x09}));
    ReleaseBoard();  // a second release does nothing

    device::Setup({.fsc = 65536, .chon = {true, true}}, 1);
    EXPECT_EQ(codes(), (Codes{0x05, 0x00, 0x09}));
    SetBatteryInterval(60);
    EXPECT_EQ(codes(), (Codes{0x09}));
}

/// Whatever is wrong with the board, nothing hangs, and all is well when the fault is gone.
TEST_F(Link, LivesWithEveryFault) {
    const struct {
        const char* name;
        Settings settings;
        bool plugged, connects, measures;
    } faults[] = {
        {"none", {}, true, true, true},
        {"unplugged", {}, false, false, false},
        {"silent", {.silent = true}, true, false, false},
        {"wrong answers", {.wrongSum = true}, true, false, false},
        {"in its loader", {.loader = true}, true, true, false},
        {"loses frames", {.losesFrames = true}, true, true, false},
        {"no sensor", {.openIcp = {true}}, true, true, true},
    };
    for (const auto& fault : faults) {
        SCOPED_TRACE(fault.name);
        const auto strike = [&] {
            sim.Set(fault.settings);
            sim.Plug(fault.plugged);
        };
        const auto mend = [this] {
            sim.Set({});
            sim.Plug(true);
        };

        // Begin without the error that the last fault has left.
        mend();
        Start();
        EXPECT_TRUE(Await([] { return isInitialized() && !IsError(); }));
        Stop();

        strike();
        Start();
        EXPECT_TRUE(Await([&] { return fault.connects ? isInitialized() : IsError(); }));
        EXPECT_EQ(isInitialized(), fault.connects);
        CaptureBoard();
        EXPECT_EQ(Measure(5), fault.measures);
        ReleaseBoard();

        mend();
        if (isLoader()) skipLoader();
        SetSpeed(0);
        TurnOnTemp();
        EXPECT_TRUE(Await([] { return GetSpeed() > 0; }));
        EXPECT_TRUE(isInitialized() && !isLoader() && !IsError());

        // The fault strikes a board that is busy: Stop must not hang.
        strike();
        Stop();
        TurnOffTemp();
    }
}

TEST_F(Link, LeavesTheLoader) {
    sim.Set({.loader = true});
    sim.Plug(true);
    Start();
    EXPECT_TRUE(Await([] { return isInitialized(); }));
    EXPECT_TRUE(isLoader());
    skipLoader();
    EXPECT_FALSE(isInitialized());
    EXPECT_TRUE(Await([] { return isInitialized(); }));
    EXPECT_FALSE(isLoader() || IsError());
}

TEST_F(Link, DrivesTheStrobe) {
    device::Setup({}, 2);
    Start();
    EXPECT_TRUE(Await([] { return isInitialized(); }));

    using Strobe = std::vector<int>;
    /// Waits for the next command to the strobe: its flags, frequency and pulses per revolution.
    const auto next = [this] {
        SpiedBoard::Command last;
        Await([&] {
            for (const SpiedBoard::Command& command : sim.Commands()) {
                if (command[0] == CMD_EXTENSIONS) last = command;
            }
            return !last.empty();
        });
        return Strobe(last.begin() + 4, last.begin() + 10);
    };
    next();
    ModeStrobo(16);
    EXPECT_EQ(next(), (Strobe{0x41, 0x41, 0x80, 0, 0, 0}));
    TurnOnTemp();
    ModeOff();
    EXPECT_EQ(next(), (Strobe{1, 0, 0, 0, 0, 0})) << "the thermometer needs no strobe";
    ModeStrobo(2);
    TurnOffTemp();
    EXPECT_EQ(next(), (Strobe{0x41, 0x40, 0, 0, 0, 0}));
    ModeExternalStrobo();
    EXPECT_EQ(next(), (Strobe{0x81, 0, 0, 0, 0, 2}));
    EXPECT_TRUE(Await([] { return std::abs(GetSpeed() - 25) < 0.2; }));

    EXPECT_FALSE(IsSleepEnabled());
    events::gpio::HighLow lamp;
    Light();
    EXPECT_TRUE(events::gpio::pin_get(events::gpio::lamp, lamp));
    EXPECT_EQ(lamp, events::gpio::HIGH) << "off, the strobe is on";

    // A measurement may come at any time; the strobe is back after it.
    CaptureBoard();
    EXPECT_EQ(next(), (Strobe{0, 0, 0, 0, 0, 0}));
    ReleaseBoard();
    EXPECT_EQ(next(), (Strobe{0x81, 0, 0, 0, 0, 2}));
    ModeOff();
    EXPECT_EQ(next(), (Strobe{0, 0, 0, 0, 0, 0}));
    EXPECT_TRUE(IsSleepEnabled());
    Light();
    events::gpio::pin_get(events::gpio::lamp, lamp);
    EXPECT_EQ(lamp, events::gpio::LOW);
    Light();
}

TEST_F(Link, FindsTheTachoThreshold) {
    const struct {
        const char* name;
        Settings settings;
        TachoThResult result;
        uint16_t time;
    } boards[] = {
        {"right", {}, TACHO_TH_OK, 1500},
        {"old firmware", {.firmware = 0x160601}, TACHO_TH_OK, 1000},
        {"standstill", {.machine = {.running = false, .rampTime = 0.01}}, TACHO_TH_SMALL_SWING, 1500},
        {"wrong answers", {.wrongSum = true}, TACHO_TH_BAD_ANSWER, 1500},
        {"silent", {.silent = true}, TACHO_TH_NO_ANSWER, 1500},
    };
    for (const auto& row : boards) {
        SCOPED_TRACE(row.name);
        sim.Set({.firmware = row.settings.firmware});
        sim.Plug(true);
        Start();
        EXPECT_TRUE(Await([] { return isInitialized(); }));
        CaptureBoard();
        sim.Set(row.settings);

        double level = 0;
        double minimum = 0;
        double maximum = 0;
        std::atomic<uint16_t> time = 1500;
        const double took =
            Seconds([&] { EXPECT_EQ(autoTachoTh(level, minimum, maximum, time), row.result); });
        EXPECT_EQ(time, row.time);
        EXPECT_GE(took, time / 1000.0 * timeScale);
        EXPECT_LT(took, 5) << "it gives up";
        if (row.result == TACHO_TH_OK) {
            EXPECT_NEAR(minimum, 0.8, 0.01);
            EXPECT_NEAR(level, 4.4, 0.01);
            EXPECT_NEAR(maximum, 8, 0.01);
        }
        ReleaseBoard();
        Stop();
    }
}

TEST(Battery, VoltsAndPercent) {
    EXPECT_EQ(BatteryVolts(0xFFFF), 8.55);
    EXPECT_EQ(BatteryVolts(0x7FFF), 8.55);
    EXPECT_EQ(BatteryVolts(0x8000), 4.275000095367432);

    setBatteryValues({});
    EXPECT_FALSE(hasBatteryValues());
    EXPECT_EQ(BatteryPercent(7.5), 0);
    setBatteryValues({{6, 0}, {7, 50}, {8, 100}});
    EXPECT_TRUE(hasBatteryValues());
    EXPECT_EQ(BatteryPercent(7.5), 50);
    EXPECT_EQ(BatteryPercent(8.2), 100);
    EXPECT_EQ(BatteryPercent(5.9), -1);
}

}  // namespace
