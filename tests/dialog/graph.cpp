#include "dialog/graph.h"

#include <gtest/gtest.h>

#include "dialog/user.h"

namespace {

using namespace gui::key;
using kovra::AxeMetrics;
using kovra::DataType;
using kovra::GraphProperties;
using kovra::GraphScale;

TEST(Graph, EditsEverySetting) {
    const GraphProperties before = {.scale = GraphScale::User,
                                    .scaleMax = 40,
                                    .yMetric = AxeMetrics::Db,
                                    .lines = kovra::GraphLines::Discrete};
    const struct {
        DataType kind;
        int row;
        Keys keys;
        void (*change)(GraphProperties&);
        bool refused = false;
    } cases[] = {
        {DataType::Time, 0, Keys{Enter, Enter} + Typing("2.5"), [](auto& g) { g.scaleMax = 2.5; }},
        {DataType::Time, 0, Keys{Enter, Enter} + Typing("0"), [](auto&) {}, true},
        {DataType::Time, 0, {Enter, Enter, KEY_3, F1}, [](auto&) {}},
        {DataType::Time, 0, {Enter, Up, Up, Enter}, [](auto& g) { g.scale = GraphScale::Max; }},
        {DataType::Orbit, 0, {Enter, Up, Enter}, [](auto& g) { g.orbitView = kovra::GraphViewOrbit::XY; }},
        {DataType::Spec, 1, {Enter, Up, Enter}, [](auto& g) { g.xMetric = AxeMetrics::Logarithmic; }},
        {DataType::Spec,
         2,
         {Enter, Up, Enter},
         [](auto& g) {
             g.yMetric = AxeMetrics::Logarithmic;
             g.scale = GraphScale::Max;  // 40 dB are not 40 mm/s
         }},
        {DataType::Spec, 3, Keys{Enter} + Typing("60"), [](auto& g) { g.dbRange = 60; }},
        {DataType::Spec, 3, Keys{Enter} + Typing("0"), [](auto&) {}, true},
        {DataType::Spec, 4, {Enter, Down, Enter}, [](auto& g) { g.valueType = kovra::ValueTypes::ZeroPeak; }},
        {DataType::EnvSpec, 5, {Enter, Up, Enter}, [](auto& g) { g.lines = kovra::GraphLines::Continuous; }},
        {DataType::EnvSpec, 6, {Enter, Up, Enter}, [](auto& g) { g.peaksList = true; }},
        {DataType::Orda, 1, {Enter, Up, Enter}, [](auto& g) { g.valueType = kovra::ValueTypes::PeakPeak; }},
    };
    for (const auto& [kind, row, keys, change, refused] : cases) {
        SCOPED_TRACE(&keys - &cases[0].keys);
        dialog::Graph dialog(before, kind);
        EXPECT_EQ(Use(dialog, row, keys), refused);
        GraphProperties after = before;
        change(after);
        EXPECT_EQ(dialog.Get(), after);
    }
}

TEST(Graph, HasTheSettingsOfItsKind) {
    std::string enabled;
    for (int kind = 0; kind <= 36; kind++)
        if (dialog::Graph::IsEnabled(DataType(kind))) enabled += std::to_string(kind) + " ";
    EXPECT_EQ(enabled, "2 3 4 7 9 10 13 14 ");

    dialog::Graph linear({.scale = GraphScale::User, .scaleMax = 2.5}, DataType::Spec);
    Use(linear, 0, {});
    EXPECT_EQ(GetRows(linear),
              (std::vector<std::string>{"Scale|2.5|", "Axe X|lin|", "Axe Y|lin|", "Value Type|RMS|",
                                        "Graph Lines|continuous|", "Peaks List|no|"}));
}

TEST(Graph, OnlySpectraCountInDecibels) {
    const std::pair<DataType, std::string> cases[] = {
        {DataType::Spec, "Scale|40 dB|"},
        {DataType::EnvSpec, "Scale|40 dB|"},
        {DataType::Time, "Scale|40|"},
        {DataType::Orda, "Scale|40|"},
    };
    for (const auto& [kind, row] : cases) {
        dialog::Graph dialog({.scale = GraphScale::User, .scaleMax = 40, .yMetric = AxeMetrics::Db}, kind);
        Use(dialog, 0, {});
        EXPECT_EQ(GetRows(dialog).at(0), row);
    }
}

}  // namespace
