#include "screen/recordertable.h"

#include <gtest/gtest.h>

#include "events/poller.h"
#include "gui/keys.h"
#include "instrument/sensors.h"
#include "screen/bench.h"
#include "screen/recorder2.h"
#include "screen/session.h"

namespace {

namespace key = gui::key;
using kovra::ProjectRecorder;
using kovra::Ret;

TEST(RecorderTable, TellsWhatTheSensorsMeasure) {
    const auto sensors = [](double time) {
        const double wave = M_SQRT2 * std::sin(2 * M_PI * 160 * time);
        return std::array{100 * wave, 200 * wave, 20'000 * wave, 0.};  // mV
    };
    EXPECT_FALSE(WithDisplay([&] {
        Bench bench(sensors);
        instrument::SetAc(1, {.sensitivity = 10, .unit = kovra::Unit::mm_in_sec});
        instrument::SetDc(1, {.sensitivity = 100, .offset = 500, .unit = kovra::Unit::micron});
        const TempFolder folder;
        ProjectRecorder recording;
        EXPECT_EQ(ProjectRecorder::New(folder.Path(), "1"), Ret::NoError);
        EXPECT_EQ(recording.Open(folder.Path(), "1"), Ret::NoError);
        kovra::RecordHeader header;
        header.settings = {.acUsed = {1, 1, 1}, .dcUsed = {1, 1}, .tachoUsed = 1};
        recording.SetHeader(&header);

        screen::Recorder2 screen(recording);
        // The screen begins with the settings, which F1 closes.
        events::eventsBuf = {{.source = events::SOURCE_KEYBOARD, .code = key::F1, .value = 1}};
        screen.BeginModeless();
        Bench::Follow(screen, {{key::Tab,
                                "AC1: 100 mV / g, ICP AC2: 10 mV / mm/s, ICP AC3: 100 mV / g, ICP DC1: 1 mV "
                                "/ mV, 0 mV DC2: 100 mV / µm, 500 mV"},
                               {key::F3,
                                "AC1: 1 g RMS AC2: 20 mm/s RMS AC3: Overload "
                                "DC1: 5000 mV DC2: 20 µm DC3: off Tacho: 1500 RPM AC1 ±1.5 g ICP"},
                               {key::Down, "RPM AC2 ±30 mm/s ICP"}});
        device::SimBoard::Settings broken = bench.sim.Get();
        broken.openIcp[2] = true;
        bench.sim.Set(broken);
        Bench::Follow(screen, {{key::Tab, "AC2: 20 mm/s RMS AC3: ICP Error"},
                               {key::F3, "AC1: 100 mV / g, ICP AC2: 10 mV / mm/s, ICP AC3: ICP Error DC1:"},
                               {key::Tab, "AC1 ±1.5 g"},
                               {key::Down, "AC2 ±30 mm/s"},
                               {key::Down, "AC3"},
                               {key::Down, "DC1 4000 ... 6000 mV"},
                               {key::Down, "DC2 15 ... 25 µm"},
                               {key::Down, "Tacho 1000 ... 2000 RPM"}});

        // A start that records nothing leaves the recording, and what is known of it.
        bench.sim.Plug(false);
        events::eventsBuf = {
            {.source = events::SOURCE_KEYBOARD, .code = key::F1, .value = 1}};  // yes, rewrite it
        Bench::Follow(
            screen,
            {{key::F3,
              "AC3: ICP Error DC1: 1 mV / mV, 0 mV DC2: 100 mV / µm, 500 mV DC3: off Tacho: on AC1 ±1.5 g"}});
        return testing::Test::HasFailure();
    }));
}

}  // namespace
