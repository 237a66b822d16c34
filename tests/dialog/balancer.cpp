#include <gtest/gtest.h>

#include "dialog/balancerdf.h"
#include "dialog/balancerrotor.h"
#include "dialog/balancersettings.h"
#include "dialog/balancertrial.h"
#include "dialog/balancerunits.h"
#include "dialog/balancervalues.h"
#include "dialog/user.h"
#include "instrument/global.h"
#include "kovra/project/balancing.h"

namespace {

using namespace gui::key;
using dialog::BalancerSetup;
using kovra::BalancerHead;
using kovra::BalancerMachine;
using kovra::Unit;
using enum BalancerMachine;
using Rows = std::vector<std::string>;

BalancerHead MakeHead(BalancerMachine machine) {
    BalancerHead head;
    head.machine = machine;
    return head;
}

/// The captions of a dialog.
std::string Captions(const gui::Dialog& dialog) {
    std::string captions;
    for (const std::string& row : GetRows(dialog))
        captions += row.substr(0, row.find('|')) + ", ";
    return captions;
}

TEST(BalancerSettings, RowsSuitTheMachine) {
    const std::string last = "Meas Mode, Avg, Resolution, ";
    const std::string one = "Rotation, Point Channel, Remove Trial Weight, Correction Weights, Components, ";
    const std::string two =
        "Planes, Rotation (Plane 1), Point A Channel, Point B Channel, Remove Trial Weight (Plane 1), "
        "Remove Trial Weight (Plane 2), Correction Weights, Components (Plane 1), Components (Plane 2), ";
    const std::pair<BalancerMachine, std::string> cases[] = {
        {IntermediateRotor1, "Planes, Image, Look, " + one + last},
        {OverhungRotor1, "Planes, Image, Look, " + one + last},
        {Undefined1, "Planes, Image, " + one + last},
        {IntermediateRotor2, two + last},
        {OutsideRotors2, two + last},
        {Undefined2, two + last},
        {OverhungRotor2, two + last},
    };
    for (const auto& [machine, captions] : cases) {
        kovra::Job job(MakeHead(machine));
        dialog::BalancerSettings dialog{BalancerSetup(job)};
        EXPECT_FALSE(Use(dialog, 0, {F3}));
        EXPECT_EQ(Captions(dialog), captions);
        EXPECT_EQ(dialog.Get().head.machine, machine);
    }
}

TEST(BalancerSettings, EditEverySetting) {
    const struct {
        BalancerMachine machine;
        int row;
        Keys keys;
        void (*change)(BalancerSetup&);
        bool refused = false;
    } cases[] = {
        {OverhungRotor1,
         0,
         {Enter, Down, Enter},
         [](auto& s) { s.planesCnt = 2, s.head.machine = Undefined2; }},
        {OverhungRotor1,
         0,
         {Enter, Down, Enter, Enter, Up, Enter},
         [](auto& s) { s.head.machine = Undefined1, s.head.keepTrials = 0xF1, s.removeTrial[1] = true; }},
        {OverhungRotor1, 1, {Enter, Up, Enter}, [](auto& s) { s.head.machine = IntermediateRotor1; }},
        {OverhungRotor1, 2, {Enter, Up, Enter}, [](auto& s) { s.head.look = kovra::BalancerLook::Left; }},
        {OverhungRotor1,
         3,
         {Enter, Up, Enter},
         [](auto& s) { s.head.rotation = kovra::BalancerRotation::Ccw; }},
        {OverhungRotor1, 4, {Enter, Down, Enter}, [](auto& s) { s.planes[0].channel = 1; }},
        {OverhungRotor1,
         5,
         {Enter, Up, Enter},
         [](auto& s) { s.removeTrial[0] = true, s.head.keepTrials = 0xF2; }},
        {OverhungRotor1, 6, {Enter, Down, Enter}, [](auto& s) { s.head.removal = true; }},
        {OverhungRotor1, 7, Keys{Enter, Down, Enter} + Typing("12"), [](auto& s) { s.head.blades1 = 12; }},
        {OverhungRotor1, 7, Keys{Enter, Down, Enter} + Typing("300"), [](auto&) {}, true},
        {OverhungRotor1,
         8,
         {Enter, Up, Enter},
         [](auto& s) { s.head.stopMode = kovra::BalancerStopMode::OnlineMeter; }},
        {OverhungRotor1, 9, Keys{Enter, Down, Enter} + Typing("70000"),
         [](auto& s) { s.head.averages = 70000; }},
        {OverhungRotor1, 10, {Enter, Up, Enter}, [](auto& s) { s.head.resolutionIndex = 8; }},
        {Undefined2, 2, {Enter, Down, Enter}, [](auto& s) { s.planes[0].channel = 1; }},
        {Undefined2, 3, {Enter, Down, Enter}, [](auto& s) { s.planes[1].channel = 2; }},
        {Undefined2,
         5,
         {Enter, Up, Enter},
         [](auto& s) { s.removeTrial[1] = true, s.head.keepTrials = 0xF1; }},
        {Undefined2, 8, {Enter, Down, Enter}, [](auto& s) { s.head.blades2 = 1; }},
        {Undefined2, 8, Keys{Enter, Up, Enter} + Typing("5"), [](auto& s) { s.head.blades2 = 5; }},
    };
    for (const auto& [machine, row, keys, change, refused] : cases) {
        SCOPED_TRACE(std::to_string(int(machine)) + "/" + std::to_string(row));
        BalancerHead head = MakeHead(machine);
        head.keepTrials = 0xF3;
        BalancerSetup expected{kovra::Job(head)};
        EXPECT_FALSE(expected.removeTrial[0] || expected.removeTrial[1]);
        dialog::BalancerSettings dialog(expected);
        EXPECT_EQ(Use(dialog, row, keys), refused);
        change(expected);
        const BalancerSetup& edited = dialog.Get();
        EXPECT_EQ(edited.head, expected.head);
        for (int plane = 0; plane < 2; plane++) {
            EXPECT_EQ(edited.planes[plane].channel, expected.planes[plane].channel);
            EXPECT_EQ(edited.removeTrial[plane], expected.removeTrial[plane]);
        }
        EXPECT_EQ(edited.planesCnt, expected.planesCnt);
    }
}

TEST(BalancerSettings, ShowTheComponentsThatHold) {
    const struct {
        uint8_t blades1, blades2;
        std::string shown1, shown2;
    } cases[] = {{12, 0, "12", "12"}, {12, 1, "12", "not used"}, {2, 7, "not used", "7"}};
    for (const auto& [blades1, blades2, shown1, shown2] : cases) {
        BalancerHead head = MakeHead(Undefined2);
        head.blades1 = blades1;
        head.blades2 = blades2;
        dialog::BalancerSettings dialog{BalancerSetup(kovra::Job(head))};
        Use(dialog, 0, {});
        EXPECT_EQ(GetRows(dialog)[7], "Components (Plane 1)|" + shown1 + "|");
        EXPECT_EQ(GetRows(dialog)[8], "Components (Plane 2)|" + shown2 + "|");
    }
}

TEST(BalancerRotor, IsTypedInTheUnitsOfTheJob) {
    BalancerHead head = MakeHead(Undefined2);
    head.rotorMass = 100;
    head.radius1 = 25.4;
    head.operatingSpeed = 25;
    head.qualityGrade = 6.3;
    head.radiusUnit = Unit::inch;
    const kovra::Job job(head);
    const struct {
        int row;
        Keys keys;
        double BalancerHead::*field;
        double value;
        std::string shown;
        bool refused = false;
    } cases[] = {
        {0, {}, &BalancerHead::operatingSpeed, 25, "Operating Speed [RPM]|1500|"},
        {0, Keys{Enter, Enter} + Typing("3000"), &BalancerHead::operatingSpeed, 50,
         "Operating Speed [RPM]|3000|"},
        {0,
         {Enter, Up, Enter},
         &BalancerHead::operatingSpeed,
         0,
         "Operating Speed [RPM]|same as balancing speed|"},
        {0, Keys{Enter, Enter} + Typing("."), &BalancerHead::operatingSpeed, 25,
         "Operating Speed [RPM]|1500|", true},
        {1, {Enter, Up, Enter}, &BalancerHead::rotorMass, 0, "Rotor Mass [kg]|-|"},
        {2, Keys{Enter, Enter} + Typing("10"), &BalancerHead::radius1, 254, "Correction Radius 1 [in]|10|"},
        {3, {}, &BalancerHead::radius2, 0, "Correction Radius 2 [in]|1|"},
        {3, Keys{Enter, Down, Enter} + Typing("2"), &BalancerHead::radius2, 50.8,
         "Correction Radius 2 [in]|2|"},
        {4,
         {Enter, Down, Enter},
         &BalancerHead::qualityGrade,
         16,
         "Quality Grade|G 16|Perm. Unbalance: 10.2 g⋅m"},
        {4, {Enter, Tab, F4, Enter}, &BalancerHead::qualityGrade, 0, "Quality Grade|-|"},
    };
    for (const auto& [row, keys, field, value, shown, refused] : cases) {
        SCOPED_TRACE(shown);
        dialog::BalancerRotor dialog(job);
        EXPECT_EQ(Use(dialog, row, keys), refused);
        EXPECT_NEAR(dialog.Get().*field, value, 1e-9);
        EXPECT_EQ(GetRows(dialog)[row], shown);
    }
    const kovra::Job one(MakeHead(Undefined1));
    dialog::BalancerRotor dialog(one);
    Use(dialog, 0, {});
    EXPECT_EQ(Captions(dialog),
              "Operating Speed [RPM], Rotor Mass [kg], Correction Radius [mm], Quality Grade, ");
}

TEST(BalancerUnits, AreThoseOfTheQuantity) {
    using kovra::ImperialMetric;
    const struct {
        int row;
        Keys keys;
        ImperialMetric system;
        void (*change)(BalancerHead&);
    } cases[] = {
        {0, {Enter, Down, Enter}, ImperialMetric::Metric, [](auto& h) { h.amplitudeUnit = Unit::micron; }},
        {0,
         {Enter, Down, Enter},
         ImperialMetric::Imperial,
         [](auto& h) { h.amplitudeUnit = Unit::inch_in_sec; }},
        {0, {Enter, Down, Enter}, ImperialMetric::Both, [](auto& h) { h.amplitudeUnit = Unit::inch_in_sec; }},
        {1,
         {Enter, Down, Enter},
         ImperialMetric::Metric,
         [](auto& h) { h.valueType = kovra::ValueTypes::ZeroPeak; }},
        {2, {Enter, Down, Enter}, ImperialMetric::Metric, [](auto& h) { h.speedUnit = Unit::herz; }},
        {3, {Enter, Down, Enter}, ImperialMetric::Metric, [](auto& h) { h.massUnit = Unit::ounce; }},
        {4, {Enter, Up, Enter}, ImperialMetric::Metric, [](auto& h) { h.rotorMassUnit = Unit::gram; }},
        {5, {Enter, Up, Enter}, ImperialMetric::Metric, [](auto& h) { h.radiusUnit = Unit::foot; }},
        {6,
         {Enter, Down, Enter},
         ImperialMetric::Metric,
         [](auto& h) { h.unbalanceUnit = Unit::ouncemeter; }},
    };
    for (const auto& [row, keys, system, change] : cases) {
        SCOPED_TRACE(row);
        instrument::SetGlobal({.units = system}, false);
        dialog::BalancerUnits dialog{BalancerHead()};
        EXPECT_FALSE(Use(dialog, row, keys));
        BalancerHead expected;
        change(expected);
        EXPECT_EQ(dialog.Get(), expected);
    }
    instrument::SetGlobal({}, false);
}

TEST(BalancerTrial, ReachesThePositionThroughItsOwner) {
    // Twelve components, every 30 degrees.
    const dialog::BalancerTrial::Position position = {
        .caption = [](text::formater& out) { out.AddStr("Component"); },
        .value = [](double angle, text::formater& out) { out.Add("%.0f", angle / 30 + 1); },
        .parse = [](const char* text) { return (std::atof(text) - 1) * 30; },
    };
    const BalancerHead head;
    for (const double recommended : {18.2, DBL_MAX}) {
        dialog::BalancerTrial dialog({.amplitude = 20, .phase = 30}, recommended, head, position);
        Use(dialog, 0, Keys{Enter} + Typing("12.5") + Keys{Down, Enter} + Typing("4"));
        EXPECT_EQ(dialog.Get().amplitude, 12.5);
        EXPECT_EQ(dialog.Get().phase, 90);
        const std::string note = recommended < DBL_MAX ? "Recommended: 18.2 g" : "";
        EXPECT_EQ(GetRows(dialog),
                  (Rows{"Trial Weight [g]|12.5|" + note, "Component|4|Angles with rotation"}));
    }
}

TEST(BalancerValues, TypingWalksDownTheList) {
    const BalancerHead head;
    dialog::BalancerValues two({{0, {}}, {1, {.phase = 5}}}, head);
    Use(two, 0,
        Keys{Enter} + Typing("1.5") + Keys{Enter} + Typing("-90") + Keys{Enter} + Typing("1500") +  //
            Keys{Enter} + Typing("2") + Keys{Enter} + Typing("1501") + Keys{Enter} + Typing("1502"));
    EXPECT_EQ(GetRows(two), (Rows{"Amplitude 1 [mm/s RMS]|1.5|", "Phase 1 [°]|-90|", "Speed 1 [RPM]|1500|",
                                  "Amplitude 2 [mm/s RMS]|2|", "Phase 2 [°]|5|", "Speed 2 [RPM]|1502|"}));
    EXPECT_EQ(two.Get().at(0).phase, -90);
    EXPECT_EQ(two.Get().at(1).speed, 1502);

    dialog::BalancerValues one({{0, {}}}, head);
    Use(one, 0, {});
    EXPECT_EQ(Captions(one), "Amplitude [mm/s RMS], Phase [°], Speed [RPM], ");
}

TEST(BalancerDf, IsTypedOrShown) {
    BalancerHead head;
    for (const bool readonly : {false, true}) {
        dialog::BalancerDf dialog({{0, {}}, {1, {3, 4}}}, 1, head);
        dialog.m_readonly = readonly;
        Use(dialog, 0, Keys{Enter} + Typing("300") + Keys{Enter} + Typing("45"));
        const std::string angles = "|Angles with rotation";
        const Rows typed = {"DFA21|300|", "DFP21 [°]|45" + angles, "DFA22|3|", "DFP22 [°]|4" + angles};
        const Rows shown = {"DFA21|-|", "DFP21 [°]|-" + angles, "DFA22|3|", "DFP22 [°]|4" + angles};
        EXPECT_EQ(GetRows(dialog), readonly ? shown : typed);
    }
    head.againstRotation = true;
    dialog::BalancerDf one({{0, {}}}, 0, head);
    Use(one, 0, {});
    EXPECT_EQ(GetRows(one), (Rows{"DFA|-|", "DFP [°]|-|Angles against rotation"}));
}

}  // namespace
