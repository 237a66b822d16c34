#include "dialog/globals.h"

#include <gtest/gtest.h>

#include "base/paths.h"
#include "dialog/user.h"
#include "files.h"
#include "text/text.h"

namespace {

using namespace gui::key;
using instrument::GlobalSettings;
using kovra::Unit;

TEST(Globals, EditEverySetting) {
    const TempFolder folder;
    folder.Write("deu.txt", "");
    folder.Write("eng.txt", "");
    base::paths::langdir = folder.Path();
    ASSERT_TRUE(text::init());

    const struct {
        int row;
        Keys keys;
        void (*change)(GlobalSettings&);
    } cases[] = {
        {0, {Enter, Down, Enter}, [](auto& s) { s.routeAutosave = false; }},
        {1, {Enter, Up, Enter}, [](auto& s) { s.routeAutoforward = true; }},
        {2, {Right, Down, Enter}, [](auto& s) { s.checkRouteSensors = false; }},
        {3, {Enter, Up, Enter}, [](auto& s) { s.language = "deu"; }},
        {4, {Enter, Down, Enter}, [](auto& s) { s.units = kovra::ImperialMetric::Imperial; }},
        {5, {Enter, Down, Enter}, [](auto& s) { s.valType = kovra::ValueTypes::ZeroPeak; }},
        {6, {Enter, Down, Enter}, [](auto& s) { s.speedUnit = Unit::RPM.id; }},
        {7, {Enter, Up, Enter}, [](auto& s) { s.freqUnit = Unit::CPM.id; }},
        {8, {Enter, Down, Enter}, [](auto& s) { s.phaseRange = instrument::PhaseRanges::From0To360; }},
        {9, {Enter, Down, Enter}, [](auto& s) { s.dateFormat = text::DateFormats::YearMonthDay; }},
        {10, {Enter, Up, Enter}, [](auto& s) { s.screenshots = true; }},
        {11, {Enter, Up, Enter}, [](auto& s) { s.poweroff = 0; }},
        {12, {Enter, Down, Enter}, [](auto& s) { s.background = instrument::Backgrounds::White; }},
        {13, {Enter, Up, Enter}, [](auto& s) { s.anglesAgainstRotation = true; }},
        {14, {Enter, KEY_3, F3}, [](auto& s) { s.advanced = 3; }},
        {14, {Enter, KEY_3, F1}, [](auto&) {}},
    };
    const GlobalSettings before = {.checkOffRouteSensors = true};  // no row shows this one
    for (const auto& [row, keys, change] : cases) {
        SCOPED_TRACE(row);
        dialog::Globals dialog(before);
        EXPECT_FALSE(Use(dialog, row, keys));
        GlobalSettings after = before;
        change(after);
        EXPECT_EQ(dialog.Get(), after);
    }
}

TEST(Globals, RefuseImpossiblePowerOffTimes) {
    const struct {
        const char* minutes;
        bool valid;
    } cases[] = {{"0", true}, {"45", true}, {"35791394", true}, {"35791395", false}, {"-1", false}};
    for (const auto& [minutes, valid] : cases) {
        SCOPED_TRACE(minutes);
        dialog::Globals dialog({.poweroff = 20});
        Keys keys = Typing(minutes);
        keys.insert(keys.begin(), {Enter, Enter});
        EXPECT_EQ(Use(dialog, 11, keys), !valid);
        EXPECT_EQ(dialog.Get().poweroff, valid ? std::stoi(minutes) : 20);
    }
}

}  // namespace
