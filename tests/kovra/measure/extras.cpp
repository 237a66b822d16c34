#include "kovra/measure/extras.h"

#include <gtest/gtest.h>

#include "kovra/core/unit.h"

namespace kovra::Ex {

class ExtrasTest : public testing::Test {
protected:
    ~ExtrasTest() override { translator = {}; }

    template <class Function>
    static std::string MessageOf(Function function) {
        try {
            function();
        } catch (const Error& error) {
            return "error: " + error.Message();
        } catch (const Warning& warning) {
            return "warning: " + warning.Message();
        }
        return "";
    }

    Json::Value json;
};

TEST_F(ExtrasTest, TranslatorFollowsTheLanguage) {
    std::string text = "Limits";
    translator.AddLine(Tags::limits, text);
    EXPECT_EQ(translator.Translate("limits"), "Limits");
    text = "Limity";
    EXPECT_EQ(translator.Translate("limits"), "Limity");
    EXPECT_EQ(translator.Translate("other"), "other");
}

TEST_F(ExtrasTest, ExceptionAppendsTheInnerMessage) {
    EXPECT_EQ(Exception("outer", Error("inner")).Message(), "outer\ninner");
}

TEST_F(ExtrasTest, MembersOfWhatIsNoObject) {
    for (const Json::Value& value : {Json::Value(), Json::Value("text"), Json::Value(Json::arrayValue)}) {
        Json::Value changed = value;
        bool removed = false;
        RemoveValue(changed, "key", removed);
        RemoveValue(changed, "key", "inner", removed);
        EXPECT_FALSE(removed);
        EXPECT_TRUE(TakeValueById(changed, 12).isNull());
        PutValueById(changed, 12, "x");
        EXPECT_EQ(TakeValue(changed, "12"), "x");
    }

    PutValue(json["borders"], "5", "file");
    bool removed = false;
    RemoveValue(json, "borders", "6", removed);
    EXPECT_FALSE(removed);
    RemoveValue(json, "borders", "5", removed);
    EXPECT_TRUE(removed);
    EXPECT_TRUE(json["borders"].empty());
}

TEST_F(ExtrasTest, ValueAsUint) {
    EXPECT_EQ(ValueAsUint(7, 1), 7u);
    EXPECT_EQ(ValueAsUint(-7, 1), 1u);
    EXPECT_EQ(ValueAsUint("7", 1), 1u);
    EXPECT_EQ(ValueAsUint(1e10, 1), 1u);
}

TEST_F(ExtrasTest, TextOutOfAFew) {
    ParamEnum param("type", "none", {"none", "user", "iso"});
    param.SetValidValues({"none", "user"}, "not here");
    param.SetWarnings({"user"}, "really?");
    std::string word = "own";
    translator.AddLine("user", word);

    // The menu offers what the check refuses.
    EXPECT_EQ(param.Menu(), (std::vector<Json::Value>{"none", "user", "iso"}));
    EXPECT_FALSE(param.CheckValue("iso"));
    EXPECT_EQ(MessageOf([&] { param.PutValue(json, "iso"); }), "error: not here");
    EXPECT_TRUE(json.isNull());

    EXPECT_EQ(MessageOf([&] { param.PutValue(json, "user"); }), "warning: really?");
    EXPECT_EQ(json["type"], "user") << "stored before the warning";
    EXPECT_EQ(param.ValueToString(param.TakeValue(json)), "own");
    EXPECT_EQ(param.ValueToString(5), "none") << "the initial value in place of another type";
    EXPECT_EQ(param.ValueIndexFrom(json), 1u);

    std::string invalid = "invalid value", missing = "no value";
    translator.AddLine(Tags::invalid_value, invalid);
    translator.AddLine(Tags::null_value, missing);
    EXPECT_EQ(MessageOf([&] { param.TryError(Json::Value()); }), "error: no value");
    EXPECT_EQ(MessageOf([&] { param.TryError(1); }), "error: invalid value");
    json["type"] = "soft";
    EXPECT_EQ(MessageOf([&] { param.ValueIndexFrom(json); }), "error: invalid value");

    param.SetValidValues({}, "nothing");
    EXPECT_FALSE(param.CheckValue("none"));
}

TEST_F(ExtrasTest, Numbers) {
    const ParamTemplate<unsigned> count("count", 3);
    EXPECT_EQ(count.StringToValue("12"), 12u);
    EXPECT_FALSE(count.CheckValue(-1));

    ParamTemplate<float> factor("factor", 1);
    EXPECT_EQ(factor.StringToValue("-2.5"), -2.5);
    EXPECT_EQ(factor.StringToValue("1e+06"), 1e6);
    for (const char* text : {"", "twelve", "7,1", "3mm", "-", ".", " 4", "1e99", "nan"}) {
        EXPECT_EQ(MessageOf([&] { factor.StringToValue(text); }), "error: invalid_value") << text;
        EXPECT_EQ(MessageOf([&] { count.StringToValue(text); }), "error: invalid_value") << text;
    }
    EXPECT_EQ(factor.ValueToString(0.1f), "0.1");
    EXPECT_EQ(factor.ValueToString(1234567.0), "1.23457e+06");
    EXPECT_TRUE(factor.CompareValues(2, 2.0));
    EXPECT_FALSE(factor.CompareValues(2, "2"));
    EXPECT_TRUE(factor.CheckValue(-1e6));
}

TEST_F(ExtrasTest, UnitsNeedNoWholeObject) {
    const ParamTemplate<Unit> param("lim_unit", Unit::mm_in_sec, {Unit::mm_in_sec, Unit::inch_in_sec});
    EXPECT_EQ(param.ValueToString(param.Menu()[1]), Unit::inch_in_sec.GetTextW());
    EXPECT_EQ(param.ValueToString(Json::Value()), "mm/s");
    Json::Value unit;
    unit["id"] = Unit::g.id;
    EXPECT_EQ(param.ValueToString(unit), "mg") << "the prefix of the initial unit";
    EXPECT_EQ(MessageOf([&] { param.PutValue(json, "text"); }), "");
    EXPECT_EQ(param.ValueToString(param.StringToValue("bolts per hour and more")), "bolts per hour and ");
    EXPECT_TRUE(param.CompareValues(Json::Value(), Unit::mm_in_sec.ToJson()));
}

TEST_F(ExtrasTest, ElementsOfAnArray) {
    std::string title = "Limit Value";
    translator.AddLine(Tags::lim_vals, title);
    const auto element = std::make_shared<ParamTemplate<float>>(Tags::lim_vals, 0);
    element->SetValid([](float value) { return value > 0; }, "too low");

    const ParamInArray first(element, 0), third(element, 2);
    EXPECT_EQ(first.Title(), "Limit Value 1");
    EXPECT_EQ(first.Name(), "lim_vals 1");
    EXPECT_TRUE(third.TakeValue(json).isNull());
    third.PutUserValue(json, "4.5");
    EXPECT_EQ(json[Tags::lim_vals].size(), 3u);
    EXPECT_EQ(third.TakeValue(json), 4.5);
    EXPECT_EQ(MessageOf([&] { third.PutUserValue(json, "-1"); }), "error: too low");
    EXPECT_EQ(third.TakeValue(json), 4.5);

    json[Tags::lim_vals] = "no array";
    EXPECT_TRUE(first.TakeValue(json).isNull());
    first.PutValue(json, 1.5);
    EXPECT_EQ(first.TakeValue(json), 1.5);
}

TEST_F(ExtrasTest, TypedTextForAFunction) {
    const ActionOnUserEntry row("add", [](Json::Value& json, const std::string& text) { json = text; });
    EXPECT_TRUE(row.hasUserEntry);
    row.PutUserValue(json, "typed");
    EXPECT_EQ(json, "typed");
}

}  // namespace kovra::Ex
