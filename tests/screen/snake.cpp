#include "screen/snake/snake.h"

#include <gtest/gtest.h>
#include <optional>

#include "base/paths.h"
#include "gui/keys.h"
#include "screen/session.h"
#include "screen/snake/snakesettings.h"
#include "shipped.h"
#include "wrapper/texts/exceptions.h"

namespace {

using namespace gui::key;
using screen::Snake;
using Coord = screen::SnakeGame::Coord;

/// The board of the shipped skins on the display.
struct Board {
    static constexpr int tile = 12, columns = 17, rows = 20;
    static constexpr int left = 3 + 15, top = 14 + 36;

    /// The first cell with so many pixels of a colour.
    std::optional<Coord> Find(uint32_t color, int count) const {
        for (int cell = 0; cell < columns * rows; cell++) {
            const Coord place = {cell % columns, cell / columns};
            int found = 0;
            for (int i = 0; i < tile * tile; i++)
                found +=
                    session.Pixel(left + place.x * tile + i % tile, top + place.y * tile + i / tile) == color;
            if (found >= count) return place;
        }
        return {};
    }
    std::optional<Coord> Head() const { return Find(0xFFFFFF, 4); }  // its eyes
    std::optional<Coord> Food() const { return Find(0xD8352A, 20); }

    const Session& session;
};

TEST(Snake, IsPlayedByKeys) {
    const Device device;
    Session session(device);
    const Board board{session};
    ASSERT_TRUE(session.HasStarted());
    session.Press({F1, Lamp, F3});
    ASSERT_TRUE(Session::Await([&] { return board.Head() && board.Food(); }));

    constexpr uint32_t green = 0x24452F;  // the colour of the help, and around the board
    session.Press({F2});
    EXPECT_TRUE(session.ShowsBox(green, false));
    session.Press({Down, Down, Down, Enter});
    EXPECT_TRUE(session.ShowsBox(green));
    session.Press({F1, Up, Up, Up, Enter, Down, Down, Down, Down, Enter, F3});  // from speed 4 to 8
    ASSERT_TRUE(Session::Await([&] { return device.folder.Read("data/had/settings.json") != "-"; }));
    EXPECT_NE(device.folder.Read("data/had/settings.json").find("\"Speed\" : 8"), std::string::npos);

    // Anywhere else F4 would open the stroboscope, since the lamp is on.
    ASSERT_TRUE(Session::Await([&] { return board.Head().has_value(); }));
    const int row = board.Head()->y;
    session.Press({F3, F4});
    EXPECT_TRUE(Session::Await([&] { return board.Head().value_or(Coord{0, row}).y != row; }));

    const Coord food = board.Food().value();
    EXPECT_TRUE(Session::Await([&] {
        const std::optional<Coord> head = board.Head();
        if (head) session.Press({head->y == food.y ? Right : Down});
        return board.Food() && board.Food() != food;
    }));

    // Enter hides the game while somebody is there.
    session.Press({Enter});
    EXPECT_TRUE(session.ShowsBox(0x000000));
    session.Press({Enter});
    EXPECT_TRUE(Session::Await([&] { return board.Head().has_value(); }));

    session.Press({F1, F3, Up, F3});  // gives up, and enters the name "a"
    EXPECT_TRUE(Session::Await([&] { return device.folder.Read("data/had/score.json") != "-"; }));
    EXPECT_NE(device.folder.Read("data/had/score.json").find("\"name\" : \"a\""), std::string::npos);
    EXPECT_TRUE(Session::Await([&] { return !board.Head(); }));
    session.Press({F3});
    EXPECT_TRUE(Session::Await([&] { return board.Head().has_value(); }));

    session.Press({Enter, F3, F3});  // somebody stays; the main menu asks whether to switch off
    EXPECT_TRUE(session.ShowsBox(Session::question));
}

TEST(Snake, ShowsPicturesOfSkin) {
    const Device device;
    const auto add = [&device](const std::string& skin, const char* name, const std::string& shipped) {
        const std::string folder = device.folder.Path("disk/rxb/had/skin/" + skin);
        std::filesystem::create_directories(folder);
        std::filesystem::copy(Shipped("had/" + shipped), folder + "/" + name);
        device.folder.Write("data/had/settings.json",
                            R"({"Settings": {"Skin": {"user": true, "name": ")" + skin + "\"}}}");
    };
    add("mine", "sprites.png", "skin/blocks/sprites.png");
    add("mine", "splash.png", "help.png");
    add("mine", "game_over.png", "bosskey.png");
    {
        Session session(device);
        ASSERT_TRUE(session.HasStarted());
        session.Press({F1, F3});
        EXPECT_TRUE(session.ShowsBox(0x24452F));
        session.Press({Enter, Enter});  // hides the first picture, which ends it
        EXPECT_TRUE(session.ShowsBox(0x10131A));
        session.Press({F3, F1});
        EXPECT_TRUE(session.ShowsBox(0x000000));
    }
    add("large", "sprites.png", "help.png");
    Session session(device);
    ASSERT_TRUE(session.HasStarted());
    session.Press({F1, F3});
    EXPECT_TRUE(session.Logs("no room to play"));
    Answer(session, Session::error, F3);
    session.Press({F3});  // the main menu is back
    EXPECT_TRUE(session.ShowsBox(Session::question));
}

/// The folders of a game without a display, and the errors that it would show.
struct SnakeFiles : testing::Test {
    SnakeFiles() {
        base::paths::datadir = folder.Path("data");
        std::filesystem::create_directory(base::paths::datadir);
        wrapper::ShowException = [this](const std::string& caption, const std::exception&) {
            errors.push_back(caption);
        };
    }
    ~SnakeFiles() override {
        wrapper::ShowException = [](const std::string&, const std::exception&) {};
    }

    const TempFolder folder;
    std::vector<std::string> errors;
};

TEST_F(SnakeFiles, SettingsSurviveDamage) {
    const struct {
        const char* file;
        const char* settings;  // the skin, the maze and the speed
        bool fails = false;
    } cases[] = {
        {R"({"Settings": {"Speed": 8, "Maze": "room", "Skin": {"user": true, "name": "x"}}})",
         "user/x room 8"},
        {R"({"Settings": {"Speed": 1, "Maze": 5}})", "factory/had room 1"},
        {R"({"Settings": {"Speed": "7", "Maze": "???", "Skin": "train"}})", "factory/had no maze 4"},
        {R"({"Settings": {"Speed": 9, "Maze": 8, "Skin": {"user": 1, "name": "train"}}})",
         "factory/train no maze 4"},
        {R"({"Settings": {"Speed": 0, "Maze": -1}})", "factory/had no maze 4"},
        {R"({"Settings": [8]})", "factory/had no maze 4"},
        {R"([8])", "factory/had no maze 4", true},
        {R"({"Settings": {"Speed": 8)", "factory/had no maze 4", true},
    };
    for (const auto& [file, expected, fails] : cases) {
        folder.Write("data/had/settings.json", file);
        errors.clear();
        Snake::Settings settings;
        settings.Load();
        EXPECT_EQ(settings.m_skin.ToCfgString() + " " + settings.m_maze.ToString() + " " +
                      settings.m_speed.ToString(),
                  expected);
        EXPECT_EQ(errors.size(), fails) << file;

        settings.Save();
        Snake::Settings saved;
        saved.Load();
        EXPECT_EQ(saved.ToJson(), settings.ToJson());
    }
}

std::string List(const Snake::HighScore& scores) {
    std::string text;
    for (const auto& [name, score] : scores.GetRecords())
        text += name + std::to_string(score) + " ";
    return text;
}

TEST_F(SnakeFiles, KeepBestPlayers) {
    folder.Write("data/had/score.json", R"({"factory/had": {"no maze": {"4": [
        {"name": "e", "score": 5}, {"name": "b", "score": 20}, {"name": "", "score": 70}, 8, {"score": 60},
        {"name": "c", "score": 20}, {"name": "a", "score": 30}, {"name": "d", "score": 10}],
        "5": [{"name": "other", "score": 1}]}}})");
    Snake::Settings settings;
    Snake::HighScore scores(settings);
    scores.Load();
    EXPECT_EQ(List(scores), "a30 b20 c20 d10 e5 ");
    EXPECT_FALSE(scores.IsGood(0));
    EXPECT_FALSE(scores.IsGood(5));
    EXPECT_TRUE(scores.IsGood(6));
    scores.Add({"new", 20});
    EXPECT_EQ(List(scores), "a30 b20 c20 new20 d10 ");

    Snake::HighScore again(settings);
    again.Load();
    EXPECT_EQ(List(again), List(scores));
    settings.m_speed.m_value = 5;
    Snake::HighScore other(settings);
    other.Load();
    EXPECT_EQ(List(other), "other1 ");
    EXPECT_TRUE(errors.empty());
}

TEST_F(SnakeFiles, DamagedScoresAreKeptAside) {
    const struct {
        const char* file;
        bool fails;
    } cases[] = {{"{\"factory/had\": {", true}, {"[]", true}, {"{\"factory/had\": 5}", false}, {"{}", false}};
    for (const auto& [file, fails] : cases) {
        std::filesystem::remove_all(folder.Path("data/had"));
        folder.Write("data/had/score.json", file);
        errors.clear();
        Snake::HighScore scores{Snake::Settings()};
        scores.Load();
        EXPECT_EQ(errors.size(), fails) << file;
        EXPECT_EQ(folder.Read("data/had/score.json"), file);
        scores.Add({"new", 20});
        scores.Add({"second", 10});
        EXPECT_EQ(folder.Read("data/had/score.json.bad"), fails ? file : "-");
        EXPECT_EQ(errors.size(), fails) << file;

        Snake::HighScore saved{Snake::Settings()};
        saved.Load();
        EXPECT_EQ(List(saved), "new20 second10 ");
    }
}

}  // namespace
