#include "screen/snake/param.h"

#include <climits>
#include <gtest/gtest.h>
#include <json/writer.h>

namespace {

using namespace param;

struct Speed : IntParam {
    using IntParam::IntParam;
    using IntParam::IsValidValue;

    std::string Name() const override { return "Speed"; }
    std::vector<std::unique_ptr<Param>> Menu() const override { return {}; }
    bool EnablesUserEntry() const override { return true; }
    bool IsValidValue(const int& value) const override { return value > 0; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Speed>(*this); }
    std::string Tag() const override { return "Speed"; }
};

struct Maze : EnumParam {
    using EnumParam::EnumParam;

    std::string Name() const override { return "Maze"; }
    std::vector<std::unique_ptr<Param>> Menu() const override { return {}; }
    bool EnablesUserEntry() const override { return false; }
    bool IsValidValue(const int&) const override { return true; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Maze>(*this); }
    std::string Tag() const override { return "Maze"; }
    const std::vector<std::string>& GetValuesStrings() const override {
        static const std::vector<std::string> texts = {"none", "box", "true"};
        return texts;
    }
};

struct Game : Structure {
    using Structure::AllParams;

    std::string Name() const override { return "Game"; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Game>(*this); }
    std::string Tag() const override { return "Game"; }
    std::vector<const Param*> AllParams() const override { return {&speed, &maze}; }

    Speed speed{3};
    Maze maze{1};
};

TEST(Param, AStructureIsAnObjectInJson) {
    Game game;
    const Json::Value json = game.ToJson();
    EXPECT_EQ(json.getMemberNames(), (std::vector<std::string>{"Maze", "Speed"}));
    EXPECT_EQ(json["Speed"], 3);
    EXPECT_EQ(json["Maze"], "box");

    Game other;
    other.speed.m_value = 8;
    other.maze.m_value = 2;
    for (const Json::Value& foreign : {Json::Value(), Json::Value(5), Json::Value(Json::arrayValue)}) {
        other.FromJson(foreign);
        EXPECT_EQ(other.speed.m_value, 8);
        EXPECT_EQ(other.maze.m_value, 2);
    }
    other.FromJson(json);
    EXPECT_EQ(other.speed.m_value, 3);
    EXPECT_EQ(other.maze.m_value, 1);
    EXPECT_THROW(game.IsEq(&other), std::runtime_error);
}

TEST(Param, AnEnumTakesOnlyItsValues) {
    const std::pair<Json::Value, int> cases[] = {
        {"none", 0},
        {"box", 1},
        {true, 2},
        {2, 2},
        {2.0, 2},
        {3, 1},
        {-1, 1},
        {"x", 1},
        {2.5, 1},
        {Json::Value(), 1},
        {Json::Value(Json::arrayValue), 1},
        {Json::Value(Json::objectValue), 1},
    };
    for (const auto& [json, expected] : cases) {
        Maze maze(1);
        maze.FromJson(json);
        EXPECT_EQ(maze.m_value, expected) << json;
    }
    EXPECT_THROW(Maze(3).ToJson(), std::out_of_range);
}

TEST(Param, AnIntegerReadsItsText) {
    const std::pair<const char*, int> cases[] = {
        {"12 mm", 12}, {"x", 0}, {"", 7}, {"  ", 7}, {"99999999999", INT_MAX}, {"-99999999999", INT_MIN},
    };
    for (const auto& [text, expected] : cases) {
        Speed speed(7);
        speed.FromString(text);
        EXPECT_EQ(speed.m_value, expected) << text;
    }
    EXPECT_EQ(Speed(-5).ToString(), "-5");
    EXPECT_EQ(Speed(5).ToCfgString(), "5");
}

TEST(Param, OthersOfTheKindCompareAndAssign) {
    const Game game;
    const Maze maze(3);
    Speed speed(3);
    EXPECT_TRUE(speed.IsEq(&maze));  // both hold an integer
    EXPECT_FALSE(speed.IsEq(nullptr));
    EXPECT_FALSE(speed.IsEq(&game));
    EXPECT_FALSE(speed.IsValidValue(nullptr));
    const Maze none(0);
    EXPECT_FALSE(speed.IsValidValue(&none));
    speed.Assign(&game);
    speed.Assign(nullptr);
    EXPECT_EQ(speed.m_value, 3);
    speed.Assign(&none);
    EXPECT_EQ(speed.m_value, 0);
}

}  // namespace
