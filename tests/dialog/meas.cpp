#include "dialog/meas.h"

#include <gtest/gtest.h>

#include "dialog/user.h"
#include "instrument/sensors.h"

namespace {

using namespace gui::key;
using kovra::DataCellTypeParam;
using kovra::DataType;
using kovra::RXC_Subtype;
using kovra::Unit;
using Rows = std::vector<std::string>;

TEST(Meas, EditsDefinitions) {
    const struct {
        const char* name;
        DataType kind;
        int row;
        Keys keys;
        void (*change)(DataCellTypeParam&);
        bool refused = false;
    } cases[] = {
        {"another kind", DataType::Stat, 0, {Enter, Up, Enter}, [](auto& m) { m = Define(DataType::Vesko); }},
        {"A takes B's channel",
         DataType::Orbit,
         1,
         {Enter, Down, Enter},
         [](auto& m) { m.orbit.orbit_channel1 = 1, m.orbit.orbit_channel2 = 0; }},
        {"B takes A's channel",
         DataType::Smax,
         2,
         {Enter, Up, Enter},
         [](auto& m) { m.smax.smax_channel1 = 1, m.smax.smax_channel2 = 0; }},
        {"B takes A's DC channel",
         DataType::Gaps,
         2,
         {Enter, Up, Enter},
         [](auto& m) { m.gaps.gaps_channel1 = 1, m.gaps.gaps_channel2 = 0; }},
        {"a free channel",
         DataType::PhaseShift,
         1,
         {Enter, Up, Enter},
         [](auto& m) { m.pshift.pshift_channel1 = 2; }},
        {"unit", DataType::Stat, 2, {Enter, Up, Enter}, [](auto& m) { m.stat.stat_unit = Unit::m_in_sec2; }},
        {"fmin, integrated",
         DataType::Stat,
         4,
         {Enter, Up, Up, Enter},
         [](auto& m) { m.stat.stat_highpass = 1; }},
        {"typed fmax", DataType::Stat, 5, Keys{Enter, Enter} + Typing("700"),
         [](auto& m) { m.stat.stat_lowpass = 700; }},
        {"fmin above fmax", DataType::Stat, 4, Keys{Enter, Down, Enter} + Typing("3000"), [](auto&) {}, true},
        {"fmin too low to integrate", DataType::Stat, 4, Keys{Enter, Down, Enter} + Typing("0.5"),
         [](auto& m) { m.stat.stat_highpass = 1; }},
        {"lines", DataType::Spec, 6, {Enter, Up, Enter}, [](auto& m) { m.spec.spec_lines = 800; }},
        {"averages", DataType::Spec, 8, Keys{Enter, Down, Enter} + Typing("8"),
         [](auto& m) { m.spec.spec_avg = 8; }},
        {"a time-synchronous average",
         DataType::Spec,
         7,
         {Enter, Up, Enter},
         [](auto& m) { m.spec.spec_avgType = kovra::SpecAveragingTypesEx::TimeSynchro; }},
        {"averaging of smax",
         DataType::Smax,
         7,
         {Enter, Down, Enter},
         [](auto& m) { m.smax.smax_avgTypeMask = 1; }},
        {"revolutions", DataType::Aps, 5, {Enter, Down, Enter}, [](auto& m) { m.aps.aps_revolutions = 8; }},
        {"limits multiplier", DataType::Vesko, 4, Keys{Enter} + Typing("1.5"),
         [](auto& m) { m.vesko.vesko_velLimitCoef = 1.5; }},
        {"no limits multiplier", DataType::Vesko, 4, Keys{Enter} + Typing("0"), [](auto&) {}, true},
        {"manual entry",
         DataType::Dc,
         1,
         {Enter, Down, Enter},
         [](auto& m) { m.subtype = RXC_Subtype::ManualEntry; }},
        {"manual entry in a unit of the user's", DataType::Dc, 1,
         Keys{Enter, Down, Enter, Down, Enter, Down, Down, Enter} + Typing("bananas per hour and tree"),
         [](auto& m) {
             m.subtype = RXC_Subtype::ManualEntry;
             m.dc.dc_unit.SetUser("bananas per hour an");
         }},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        DataCellTypeParam definition = Define(test.kind);
        if (test.kind == DataType::Dc) definition.dc.dc_unit = Unit::mV;
        dialog::Meas dialog(definition);
        EXPECT_EQ(Use(dialog, test.row, test.keys), test.refused);
        test.change(definition);
        EXPECT_EQ(dialog.Get(), definition);
    }
}

TEST(Meas, ShowsWhatAppliesNow) {
    const struct {
        DataType kind;
        void (*change)(DataCellTypeParam&);
        Rows rows;
        kovra::TrigEnum trigger = kovra::TrigEnum::Freerun;
    } cases[] = {
        {DataType::Spec,
         [](auto& m) { m.spec.spec_window.type = kovra::SpecWindows::Exponential, m.spec.spec_avg = 4; },
         {"Type|spectrum|", "Channel|1|", "Window|exponential|", "   Shift [ms]|0|", "   Length [ms]|100|",
          "Unit|mm/s|", "Fmin [Hz]|10|", "Fmax [Hz]|1600|fs = 4096 Hz", "Lines|1600|t = 1 s,df = 1 Hz",
          "Averaging|linear|", "Avg|4|total t = 4 s", "Overlap|0%|"}},
        {DataType::EnvSpec,
         [](auto& m) { m.espec.espec_overlap = 50; },
         {"Type|g-demod spectrum|", "Channel|1|", "Window|hanning|", "Unit|g|", "DEMOD fmin [Hz]|500|",
          "DEMOD fmax [Hz]|25600|", "Fmax [Hz]|1600|", "Lines|1600|t = 1 s,df = 1 Hz", "Averaging|linear|",
          "Avg|off|total t = 1 s", "-Overlap|0%|"},
         kovra::TrigEnum::Amplitude},
        {DataType::Time,
         [](auto& m) { m.time.time_ns = 2048, m.time.time_highpass = 0.5; },
         {"Type|time|", "Channel|1|", "Unit|mm/s|", "Fmin [Hz]|1|", "Fmax [Hz]|1000|fs = 4096 Hz",
          "Samples|2048|t = 500 ms", "Avg|off|total t = 500 ms"}},
        {DataType::Time,
         [](auto& m) { m.time.time_speedControled = true, m.time.time_ns = 64; },
         {"Type|time|", "Channel|1|", "Unit|mm/s|", "Fmin [Hz]|10|", "Fmax [Hz]|1000|fs = 4096 Hz",
          "Samples|64|", "Avg|off|"}},
        {DataType::PhaseShift,
         [](auto&) {},
         {"Type|phase shift|", "A channel number|1|", "B channel number|2|", "Avg|off|",
          "Frequency [Hz]|speed|", "Resolution|speed / 4|"}},
        {DataType::PhaseShift,
         [](auto& m) { m.pshift.pshift_freq = 50; },
         {"Type|phase shift|", "A channel number|1|", "B channel number|2|", "Avg|off|", "Frequency [Hz]|50|",
          "Resolution|frequency / 4|"}},
        {DataType::Stat,
         [](auto& m) { m.subtype = RXC_Subtype::ManualEntry; },
         {"Type|overall|", "Manual Entry|on|", "Unit|mm/s|"}},
        {DataType::Ultrasound, [](auto&) {}, {"Type|ultrasound|"}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.rows.front());
        DataCellTypeParam definition = Define(test.kind);
        test.change(definition);
        instrument::GetTrig()->source = test.trigger;
        dialog::Meas dialog(definition);
        Use(dialog, 0, {});
        EXPECT_EQ(GetRows(dialog), test.rows);
    }
    instrument::GetTrig()->source = kovra::TrigEnum::Freerun;
}

TEST(Meas, OnlyShows) {
    const DataCellTypeParam definition = Define(DataType::Orbit);
    dialog::Meas dialog(definition);
    dialog.m_readonly = true;
    Use([&dialog] { EXPECT_EQ(dialog.DoModal(), 1); }, 1, {Enter, Down, Enter, F3});
    EXPECT_EQ(dialog.Get(), definition);
}

// --- Recordings ---

enum Row { Kind, Fs, Ac1, Ac2, Ac3, Dc1, Dc2, Dc3, Tacho, Length, Trigger };

TEST(Recording, IsEdited) {
    using kovra::RecordParam;
    using enum kovra::RXC_RecorderTrigger;
    constexpr int level = Trigger + 1;
    constexpr int pretrigger = Trigger + 3;
    const struct {
        const char* name;
        int row;
        Keys keys;
        void (*change)(RecordParam&);
        bool refused = false;
    } cases[] = {
        {"the highest rate", Fs, {Enter, Up, Enter}, [](auto& r) { r.signalSettings.fs = 196608; }},
        {"an input", Dc2, {Enter, Up, Enter}, [](auto& r) { r.signalSettings.dcUsed[1] = 1; }},
        {"minutes", Length, Keys{Enter, Enter} + Typing("3"),
         [](auto& r) { r.recordSettings.length = 3, r.recordSettings.showLengthInSeconds = 0; }},
        {"seconds", Length, Keys{Enter, Down, Enter} + Typing("90"),
         [](auto& r) { r.recordSettings.length = 1.5, r.recordSettings.showLengthInSeconds = 1; }},
        {"until stopped", Length, {Enter, Up, Enter}, [](auto& r) { r.recordSettings.length = 0; }},
        {"start at once", Trigger, {Enter, Down, Enter}, [](auto& r) { r.recordSettings.trigger = Freerun; }},
        {"level", level, Keys{Enter} + Typing("-2.5"), [](auto& r) { r.recordSettings.triggerLevel = -2.5; }},
        {"pretrigger", pretrigger, Keys{Enter, Down, Down, Enter} + Typing("30"),
         [](auto& r) { r.recordSettings.pretrigger = 0.5, r.recordSettings.showPretriggerInSeconds = 1; }},
        {"a long pretrigger", pretrigger, Keys{Enter, Down, Enter} + Typing("11"), [](auto&) {}, true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        DataCellTypeParam definition = Define(DataType::Record);
        definition.record.recordSettings = {.length = 2, .trigger = Amplitude, .showLengthInSeconds = 1};
        dialog::Meas dialog(definition);
        EXPECT_EQ(Use(dialog, test.row, test.keys), test.refused);
        test.change(definition.record);
        EXPECT_EQ(dialog.Get(), definition);
    }
}

/// A recording has 1,000,000,000 bytes at most.
TEST(Recording, IsShortened) {
    const struct {
        const char* name;
        kovra::RecordSettings settings;
        float length;
        const char* row;  // how the dialog shows the length
        int inputs = 1;
        int fs = 65536;
        bool readonly = false;
    } cases[] = {
        {"too long", {.length = 100}, 81, "Length [minutes]|81|"},
        {"in seconds", {.length = 100, .showLengthInSeconds = 1}, 4878 / 60.f, "Length [seconds]|4878|"},
        {"as long as can be",
         {.length = 4878 / 60.f, .showLengthInSeconds = 1},
         4878 / 60.f,
         "Length [seconds]|4878|"},
        {"more inputs", {.length = 30}, 27, "Length [minutes]|27|", 3},
        {"until stopped", {.length = 0, .showLengthInSeconds = 1}, 0, "Length|manually stopped|"},
        {"only shown", {.length = 100}, 100, "Length [minutes]|100|", 1, 65536, true},
        {"slow", {.length = 100}, 100, "Length [minutes]|100|", 1, 64},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        DataCellTypeParam definition = Define(DataType::Record);
        definition.record.recordSettings = test.settings;
        definition.record.signalSettings.fs = test.fs;
        std::fill_n(definition.record.signalSettings.acUsed, test.inputs, 1);
        dialog::Meas dialog(definition);
        dialog.m_readonly = test.readonly;
        EXPECT_EQ(Use(dialog, 0, {}, warningFrame), test.length != test.settings.length);
        EXPECT_EQ(dialog.Get().record.recordSettings.length, test.length);
        EXPECT_EQ(GetRows(dialog)[Length], test.row);
    }
}

TEST(Recording, TellsTheRoomForIt) {
    dialog::Meas dialog(Define(DataType::Record));
    Use(dialog, 0, {});
    EXPECT_EQ(GetRows(dialog)[Length], "Length|manually stopped|");
    const Disk disk;
    Use(dialog, 0, {});
    const std::string row = GetRows(dialog)[Length];
    EXPECT_TRUE(row.starts_with("Length|manually stopped|Available space: ")) << row;
}

}  // namespace
