#include "dialog/sensors.h"

#include <filesystem>
#include <gtest/gtest.h>

#include "base/eqflags.h"
#include "base/paths.h"
#include "dialog/user.h"
#include "files.h"
#include "instrument/sensors.h"

namespace {

using namespace gui::key;
using kovra::ACSensorParam;
using kovra::DCSensorParam;
using kovra::Unit;
using Rows = std::vector<std::string>;

constexpr const char* file = "sensors/sensors.json";
constexpr const char* library = R"({"sensors": [
    {"name": "fan", "icp": true, "sensitivity": 50, "offset": 0, "unit": {"id": 5, "prefix": 5, "user": ""}},
    {"name": "gap", "icp": false, "sensitivity": 8, "offset": -10, "unit": {"id": 2, "prefix": 6, "user": ""}}]})";

class Sensors : public testing::Test {
protected:
    Sensors() { base::paths::datadir = folder.Path(); }

    /// Lets a user edit the sensor of an AC input. Answers whether an error is shown in the end.
    bool Edit(ACSensorParam& sensor, int row, const Keys& keys, base::EqFlags* flags = nullptr) {
        dialog::SensorAc dialog(sensor);
        dialog.m_eqFlags = flags;
        const bool error = Use(dialog, row, keys);
        sensor = dialog.Get();
        rows = GetRows(dialog);
        return error;
    }

    const TempFolder folder;
    Rows rows;
};

enum AcRow { Icp, Sensitivity, UnitRow, Name, Position };

const ACSensorParam fan = {.sensitivity = 50, .unit = Unit::mm_in_sec, .name = "fan"};

TEST_F(Sensors, AreEdited) {
    const struct {
        const char* name;
        int row;
        Keys keys;
        ACSensorParam after;
        bool refused = false;
    } cases[] = {
        {"no supply", Icp, {Enter, Down, Enter}, {.icp = false}},
        {"sensitivity", Sensitivity, Keys{Enter, Down, Enter} + Typing("9.81"), {.sensitivity = 9.81f}},
        {"no sensitivity", Sensitivity, Keys{Enter, Down, Enter} + Typing("0"), {}, true},
        {"unit", UnitRow, {Enter, Down, Enter}, {.unit = Unit::m_in_sec2}},
        {"angle", Position, {Enter, Down, Down, Enter}, {.angle = 45}},
        {"no angle", Position, Keys{Enter, Up, Enter} + Typing("400"), {}, true},
        {"a new name", Name, Keys{Enter, Up, Enter} + Typing("acc 7"), {.name = "acc 7"}},
        {"a known name", Name, {Enter, Down, Enter}, fan},
        {"one without supply",
         Name,
         {Enter, Down, Down, Enter},
         {.icp = false, .sensitivity = 8, .unit = Unit::micron, .name = "gap"}},
        {"typed, and taken", Name, Keys{Enter, Up, Enter} + Typing("fan") + Keys{F3}, fan},
        {"typed, and not taken", Name, Keys{Enter, Up, Enter} + Typing("fan") + Keys{F1}, {.name = "fan"}},
        {"typed before the power went", Name, Keys{Enter, Up, Enter} + Typing("fan"), {.name = "fan"}},
    };
    folder.Write(file, library);
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        ACSensorParam sensor;
        EXPECT_EQ(Edit(sensor, test.row, test.keys), test.refused);
        EXPECT_EQ(sensor, test.after);
    }
    EXPECT_EQ(folder.Read(file), library);

    ACSensorParam bananas;
    Edit(bananas, UnitRow, Keys{Enter, Up, Enter} + Typing("bananas per hour and tree"));
    EXPECT_EQ(bananas.unit.GetTextW(), "bananas per hour an");
    EXPECT_EQ(rows, (Rows{"ICP|on|", "Sensitivity [mV / bananas per hour an]|100|",
                          "Unit|bananas per hour an|user", "Name|undef|", "Position[°]|undef|"}));

    ACSensorParam longName;
    Edit(longName, Name, Keys{Enter, Up, Enter} + Typing(std::string(140, 'x')));
    EXPECT_EQ(longName.name, std::string(127, 'x'));
}

TEST_F(Sensors, OfDcInputs) {
    folder.Write(file, library);
    const struct {
        int row;
        Keys keys;
        DCSensorParam after;
    } cases[] = {
        {1, Keys{Enter, Down, Enter} + Typing("-7"), {.offset = -7}},
        {3, {Enter, Down, Enter}, {.sensitivity = 50, .unit = Unit::mm_in_sec, .name = "fan"}},
        {3,
         {Enter, Down, Down, Enter},
         {.sensitivity = 8, .offset = -10, .unit = Unit::micron, .name = "gap"}},
    };
    for (const auto& [row, keys, after] : cases) {
        dialog::SensorDc dialog(DCSensorParam{});
        EXPECT_FALSE(Use(dialog, row, keys));
        EXPECT_EQ(dialog.Get(), after);
        const std::string name = *after.name ? after.name : "undef";
        EXPECT_EQ(GetRows(dialog)[3], "Name|" + name + "|") << "the library's supply is no difference";
    }
}

TEST_F(Sensors, AreKeptByName) {
    // The list of names is "undef", "user", "save": it ends with what can be done.
    ACSensorParam sensor = {.sensitivity = 12, .name = "pump"};
    Edit(sensor, 0, {});
    EXPECT_EQ(rows[Name], "Name|pump|save…");
    EXPECT_FALSE(Edit(sensor, Name, {Enter, Down, Enter}));
    EXPECT_EQ(rows[Name], "Name|pump|");
    EXPECT_NE(folder.Read(file).find("\"pump\""), std::string::npos);

    // Now the sensor is known, and there is nothing to save: "undef", "pump", "user", "delete".
    ACSensorParam other = sensor;
    EXPECT_FALSE(Edit(other, Name, {Enter, Up, Up, Enter}));
    EXPECT_EQ(folder.Read(file).find("\"pump\""), std::string::npos);
    EXPECT_EQ(other, sensor);

    // A sensor with other properties than the known one: "undef", "fan", "gap", "user", "save", "delete".
    const struct {
        Keys answer;
        bool saved;
    } answers[] = {{{F1}, false}, {{}, false}, {{F3}, true}};
    for (const auto& [answer, saved] : answers) {
        folder.Write(file, library);
        ACSensorParam changed = {.sensitivity = 12, .name = "fan"};
        Edit(changed, Name, Keys{Enter, Up, Up, Up, Enter} + answer);
        EXPECT_EQ(folder.Read(file) != library, saved);
    }
}

TEST_F(Sensors, KeepWhatTheOtherKindOfInputNeeds) {
    folder.Write(file, library);
    // The list of names is "undef", "fan", "gap", "user", "save", "delete".
    ACSensorParam ac = {.icp = false, .sensitivity = 7.9f, .unit = Unit::micron, .name = "gap"};
    Edit(ac, Name, {Enter, Down, Down, Enter, F3});
    EXPECT_EQ(rows[Name], "Name|gap|");
    dialog::SensorDc dialog({.sensitivity = 49, .unit = Unit::mm_in_sec, .name = "fan"});
    Use(dialog, 3, {Enter, Down, Down, Down, Enter, F3});
    EXPECT_EQ(GetRows(dialog)[3], "Name|fan|");

    dialog::SensorLibrary saved;
    EXPECT_EQ(saved.Read(), "");
    DCSensorParam gap = {.name = "gap"};
    EXPECT_TRUE(saved.LoadSensor(gap, false));
    EXPECT_EQ(gap, (DCSensorParam{.sensitivity = 7.9f, .offset = -10, .unit = Unit::micron, .name = "gap"}));
    ACSensorParam fed = {.icp = false, .name = "fan"};
    EXPECT_TRUE(saved.LoadSensor(fed, false));
    EXPECT_EQ(fed, (ACSensorParam{.sensitivity = 49, .unit = Unit::mm_in_sec, .name = "fan"}));
}

TEST_F(Sensors, SurviveADamagedLibrary) {
    folder.Write(file, R"({"sensors": [{"name": "fan")");
    ACSensorParam sensor = {.name = "pump"};
    EXPECT_TRUE(Edit(sensor, 0, {}));
    EXPECT_EQ(folder.List(), "sensors sensors/sensors.json");

    dialog::SensorLibrary opened;
    EXPECT_NE(opened.Read(), "");
    opened.SaveSensor(sensor);
    EXPECT_EQ(folder.Read("sensors/sensors.json.bad"), R"({"sensors": [{"name": "fan")");
    EXPECT_NE(folder.Read(file).find("\"pump\""), std::string::npos);
}

TEST_F(Sensors, TellThatTheLibraryIsNotWritten) {
    folder.Write("sensors", "a file in the place of the folder");
    ACSensorParam sensor = {.name = "pump"};
    EXPECT_TRUE(Edit(sensor, Name, {Enter, Down, Enter}));
}

TEST_F(Sensors, OfAllInputsAtOnce) {
    folder.Write(file, library);
    using Id = pelta::ParamsAc;
    const auto edit = [this](int row, const Keys& keys, ACSensorParam sensor = {}) {
        base::EqFlags flags;
        instrument::GetAcEq(flags);
        flags.SetEq(static_cast<int>(Id::Sensitivity), false);
        Edit(sensor, row, keys, &flags);
        std::string entered;
        for (int id = 0; id <= static_cast<int>(Id::GapChannel); id++)
            if (flags.IsEntered(id)) entered += std::to_string(id);
        return entered;
    };
    EXPECT_EQ(edit(0, {}), "");
    EXPECT_EQ(rows, (Rows{"ICP|on|", "Sensitivity [mV / g]|...|", "Unit|g|", "Name|undef|"}));
    EXPECT_EQ(edit(Icp, {Enter, Down, Enter}), "4");
    EXPECT_EQ(edit(Name, {Enter, Down, Enter}), "0234");
    EXPECT_EQ(rows.size(), 4);

    // An entry that changes nothing doesn't go to all inputs.
    EXPECT_EQ(edit(Sensitivity, Keys{Enter, Down, Enter} + Typing("0")), "");
    EXPECT_EQ(edit(Sensitivity, Keys{Enter, Down, Enter} + Typing("-")), "");
    EXPECT_EQ(edit(Name, {Enter, Down, Enter}, {.name = "pump"}), "");  // "save"
    EXPECT_NE(folder.Read(file).find("\"pump\""), std::string::npos);
    folder.Write(file, R"({"sensors": [{"name": "dead", "sensitivity": 0}]})");
    EXPECT_EQ(edit(Name, {Enter, Down, Enter}), "");
    EXPECT_EQ(edit(Name, Keys{Enter, Up, Enter} + Typing("dead") + Keys{F3}), "");
}

TEST_F(Sensors, TellWhenTheyAreLinearized) {
    folder.Write("sensors/fan.lin", "");
    ACSensorParam sensor = fan;
    Edit(sensor, 0, {});
    EXPECT_EQ(rows[Name], "Name|fan|linearized, save…");
}

}  // namespace
