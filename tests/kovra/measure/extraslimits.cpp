#include "kovra/measure/extraslimits.h"

#include <gtest/gtest.h>

#include "parsejson.h"

namespace kovra::Ex {

class ExtrasLimitsTest : public testing::Test {
protected:
    /// The default definition is the overall velocity that ISO 10816 is about.
    std::unique_ptr<LimitsSetup> Open(const std::string& limits, const IsoSettings* iso = nullptr) {
        return std::make_unique<LimitsSetup>(ParseJson(limits), alarms, definition, iso);
    }

    static std::string Names(LimitsSetup& setup, bool readonly = false) {
        std::string names;
        for (const auto& row : setup.GetParams(readonly))
            names += (names.empty() ? "" : ", ") + row->Name();
        return names;
    }

    static std::vector<std::string> EnabledTypes(LimitsSetup& setup) {
        const auto type = setup.GetParams(false)[0];
        std::vector<std::string> enabled;
        for (const Json::Value& choice : type->Menu())
            if (type->CheckValue(choice)) enabled.push_back(choice.asString());
        return enabled;
    }

    static std::string Text(const Json::Value& value) {
        std::string text;
        Json::ValueAsString(value, text);
        return text;
    }

    const Json::Value alarms = ParseJson(R"([{"id": 3, "severity": 3, "name": "Alert"},
                                             {"id": 1, "severity": 1, "name": "Ok"},
                                             {"id": 4, "severity": 4}, "rubbish",
                                             {"id": 2, "severity": 2, "name": "Warning"}])");
    DataCellTypeParam definition;
};

TEST_F(ExtrasLimitsTest, AlarmsBySeverity) {
    const ParamAlarm alarm(alarms);
    EXPECT_EQ(alarm.Menu(), (std::vector<Json::Value>{1u, 2u, 3u, 4u}));
    EXPECT_EQ(alarm.Intial(), 1u);
    EXPECT_EQ(alarm.GetSorted().size(), 5u);
    EXPECT_EQ(alarm.ValueToString(3), "Alert");
    EXPECT_EQ(alarm.ValueToString(9), "???");
    EXPECT_EQ(alarm.ValueToString("3"), "???");

    EXPECT_EQ(ParamAlarm(ParseJson(R"([{"id": 7, "severity": 1}, {"id": 8}])")).Intial(), 8u);
    EXPECT_EQ(ParamAlarm("no list").Intial(), 0u);
}

TEST_F(ExtrasLimitsTest, TypesFollowTheDefinition) {
    EXPECT_EQ(Names(*Open("null")), "type");
    using Types = std::vector<std::string>;
    EXPECT_EQ(EnabledTypes(*Open("null")), (Types{"none", "lumbo", "iso10816", "user"}));
    EXPECT_EQ(Names(*Open(R"({"type": "lumbo"})")), "type, coef");

    // A stored kind that no longer fits becomes none.
    definition.type = DataType::Spec;
    definition.ResetRecord();
    const auto setup = Open(R"({"type": "iso10816", "lim_vals": [1], "alarm_ids": [1, 2], "coef": 2})");
    EXPECT_EQ(EnabledTypes(*setup), (Types{"none", "user"}));
    EXPECT_EQ(setup->value, ParseJson(R"({"type": "none", "coef": 2})"));
}

TEST_F(ExtrasLimitsTest, MachineOfTheCellOrOfItsInput) {
    const IsoSettings none, chosen{.group = 2};
    auto setup = Open(R"({"type": "iso10816", "mach_grp": 3})");
    EXPECT_EQ(Names(*setup), "type, mach_grp, mach_fnd");
    EXPECT_EQ(setup->value["mach_grp"], 3);
    EXPECT_EQ(setup->value["mach_fnd"], "rigid");

    EXPECT_EQ(Names(*Open(R"({"type": "iso10816", "mach_grp": 3})", &chosen)), "type");
    EXPECT_EQ(Names(*Open(R"({"type": "iso10816", "mach_grp": 3, "mach_fnd": "rigid"})", &chosen)),
              "type, mach_grp, mach_fnd");

    setup = Open("null", &chosen);
    EXPECT_NO_THROW(setup->GetParams(false)[0]->PutValue(setup->value, "iso10816"));
    setup = Open("null", &none);
    EXPECT_THROW(setup->GetParams(false)[0]->PutValue(setup->value, "iso10816"), Warning);
    EXPECT_EQ(setup->value["type"], "iso10816");
}

TEST_F(ExtrasLimitsTest, OwnLimits) {
    auto setup = Open(R"({"type": "none"})");
    setup->GetParams(false)[0]->PutValue(setup->value, "user");
    EXPECT_EQ(Names(*setup), "type, lim_unit, alarm_ids 1, add_limit");
    EXPECT_EQ(Text(setup->value["alarm_ids"]), "[1]");

    auto rows = setup->GetParams(false);
    std::string units;
    for (const Json::Value& unit : rows[1]->Menu())
        units += rows[1]->ValueToString(unit) + " ";
    EXPECT_EQ(units, "mm/s m/s ips ");
    EXPECT_EQ(rows[1]->ValueToString(rows[1]->TakeValue(setup->value)), "mm/s");

    rows.back()->PutUserValue(setup->value, "4.5");
    rows.back()->PutUserValue(setup->value, "2.5");
    EXPECT_THROW(rows.back()->PutUserValue(setup->value, "7,1"), Error);
    EXPECT_EQ(Text(setup->value["lim_vals"]), "[2.5,4.5]");
    EXPECT_EQ(Text(setup->value["alarm_ids"]), "[1,2,2]");
    EXPECT_EQ(Names(*setup, true),
              "type, lim_unit, alarm_ids 1, lim_vals 1, alarm_ids 2, lim_vals 2, alarm_ids 3");

    rows = setup->GetParams(false);
    std::string typed;
    for (const auto& row : rows)
        if (row->hasUserEntry && row->isNumber) typed += row->Name() + " ";
    EXPECT_EQ(typed, "lim_vals 1 lim_vals 2 add_limit ");

    // A limit stays between its neighbours.
    for (const char* text : {"0", "-1", "x", "4.5", "5"})
        EXPECT_THROW(rows[3]->PutUserValue(setup->value, text), Error) << text;
    for (const char* text : {"2", "2.5"})
        EXPECT_THROW(rows[5]->PutUserValue(setup->value, text), Error) << text;
    rows[5]->PutUserValue(setup->value, "1e6");
    rows[5]->PutUserValue(setup->value, "3");
    EXPECT_EQ(Text(setup->value["lim_vals"]), "[2.5,3.0]");

    setup->value["alarm_ids"] = ParseJson("[1, 2, 3]");
    rows[3]->actions.at(0).run(setup->value);
    EXPECT_EQ(Text(setup->value["lim_vals"]), "[3.0]");
    EXPECT_EQ(Text(setup->value["alarm_ids"]), "[1,3]");
}

TEST_F(ExtrasLimitsTest, AddedLimitGetsAnAlarm) {
    const struct {
        const char *limits, *alarms;
        float added;
        const char *limitsAfter, *alarmsAfter;
    } cases[] = {
        {"[1]", "[1, 4]", 2, "[1,2.0]", "[1,4,4]"},            // the most severe alarm again
        {"[1, 3]", "[1, 2, 3]", 3, "[1,3,3.0]", "[1,2,3,4]"},  // behind its equal
        {"[1]", "[1, 9]", 2, "[1,2.0]", "[1,9,4]"},            // an unknown alarm
        {"[1, 3]", "[1]", 2, "[1,2.0,3]", "[1,1,2,1]"},        // too few alarms
        {"null", "null", 2, "[2.0]", "[1,2]"},                 // none at all
        {"\"rubbish\"", "{\"a\": 1}", 2, "[2.0]", "[1,2]"},
        {"[\"rubbish\", 3]", "[1, 2, 3]", 2, "[\"rubbish\",2.0,3]", "[1,2,3,3]"},
    };
    const auto setup = Open("null");
    for (const auto& c : cases) {
        Json::Value json;
        json["lim_vals"] = ParseJson(c.limits);
        json["alarm_ids"] = ParseJson(c.alarms);
        setup->AddLimitFloat(json, c.added);
        EXPECT_EQ(Text(json["lim_vals"]), c.limitsAfter) << c.limits << c.alarms;
        EXPECT_EQ(Text(json["alarm_ids"]), c.alarmsAfter) << c.limits << c.alarms;
    }

    Json::Value json;
    LimitsSetup("", "no alarms", definition, nullptr).AddLimitFloat(json, 2);
    EXPECT_EQ(Text(json["alarm_ids"]), "[0,0]");
}

TEST_F(ExtrasLimitsTest, LimitsFollowTheUnitOfTheCell) {
    Json::Value limits = ParseJson(R"({"type": "user", "lim_vals": [1, "x", 2], "alarm_ids": [1, 2, 3, 4]})");
    limits["lim_unit"] = Unit::inch_in_sec.ToJson();
    const LimitsSetup converted(limits, alarms, definition, nullptr);
    EXPECT_FLOAT_EQ(converted.value["lim_vals"][0].asFloat(), 25.4f);
    EXPECT_EQ(converted.value["lim_vals"][1], "x");
    EXPECT_FLOAT_EQ(converted.value["lim_vals"][2].asFloat(), 50.8f);
    EXPECT_EQ(converted.value["lim_unit"], Unit::mm_in_sec.ToJson());

    // Limits of another quantity keep their numbers.
    definition.stat.stat_unit = Unit::g;
    const LimitsSetup kept(limits, alarms, definition, nullptr);
    EXPECT_EQ(kept.value["lim_vals"], limits["lim_vals"]);
    EXPECT_EQ(kept.value["lim_unit"], Unit::g.ToJson());

    // A factor has no unit, whatever stands beside its limits.
    definition.stat.stat_detect = DetectTypes::Crest;
    LimitsSetup plain(limits, alarms, definition, nullptr);
    EXPECT_EQ(plain.value["lim_vals"], limits["lim_vals"]);
    EXPECT_EQ(Names(plain, true),
              "type, alarm_ids 1, lim_vals 1, alarm_ids 2, lim_vals 2, alarm_ids 3, lim_vals 3, alarm_ids 4");
    definition.stat.stat_detect = DetectTypes::Rms;

    // For a quantity that the menu lacks, the unit of the cell is the only choice.
    definition.stat.stat_unit = Unit::deg;
    const auto rows = LimitsSetup(limits, alarms, definition, nullptr).GetParams(true);
    EXPECT_EQ(rows[1]->Menu(), std::vector{Unit::deg.ToJson()});
}

TEST_F(ExtrasLimitsTest, DamagedLimitsCountAsMissing) {
    for (const char* limits : {"5", "\"user\"", "[1, 2]", R"({"type": 5})"})
        EXPECT_EQ(Names(*Open(limits)), "type") << limits;
    for (const char* limits :
         {R"({"type": "user", "lim_vals": "x", "alarm_ids": 7, "lim_unit": []})", R"({"type": "user"})"})
        EXPECT_EQ(Names(*Open(limits), true), "type, lim_unit, alarm_ids 1") << limits;
}

}  // namespace kovra::Ex
