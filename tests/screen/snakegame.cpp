#include "screen/snake/snakegame.h"

#include <gtest/gtest.h>

namespace {

using screen::SnakeGame;
using Coord = SnakeGame::Coord;

constexpr SnakeGame::Shape whole = {true, true, true, true};
constexpr SnakeGame::Shapes wholes = {whole, whole, whole, whole, whole, whole};

/// The rows of the board: o is the snake with its head O, * the food, m a monster.
std::vector<std::string> Draw(const SnakeGame& game) {
    std::vector<std::vector<std::string>> cells(game.GetRows(),
                                                std::vector<std::string>(game.GetColumns(), "."));
    const auto at = [&](Coord cell) -> std::string& { return cells.at(cell.y).at(cell.x); };
    for (const auto& [cell, wall] : game.GetWalls()) {
        constexpr const char* signs[] = {"─", "│", "┌", "┐", "└", "┘", "┬", "┼"};
        at(cell) = signs[wall];
    }
    at(game.GetFood()) = "*";
    for (const SnakeGame::SnakePart& part : game.GetSnake())
        at(part.cell) = &part == &game.GetSnake().front() ? "O" : "o";
    for (const SnakeGame::Monster& monster : game.GetMonsters()) {
        for (int i = 0; i < 4; i++) {
            if (game.GetShape(monster)[i]) at(SnakeGame::Monster::Quarter(monster.cell, i)) = "m";
        }
    }
    std::vector<std::string> rows;
    for (const auto& row : cells) {
        rows.emplace_back();
        for (const std::string& sign : row)
            rows.back() += sign;
    }
    return rows;
}

/// Numbers one after the other in the place of random ones, and then zeros.
std::function<int()> Script(std::vector<int> numbers) {
    return [numbers = std::move(numbers), next = size_t{0}]() mutable {
        return next < numbers.size() ? numbers[next++] : 0;
    };
}

TEST(SnakeGame, HasMazes) {
    const std::string expected = R"(
..............  ┌────────────┐  ..............  ┌──........──┐
..............  │............│  ..............  │............│
..............  │............│  ..............  │............│
..............  │............│  ...────────...  ...────────...
..............  │............│  ..............  ..............
oooO..........  │oooO........│  oooO..........  oooO..........
..............  │............│  ..............  ..............
.......*......  │......*.....│  ...────────*..  ...────────*..
..............  │............│  ..............  │............│
..............  │............│  ..............  │............│
..............  └────────────┘  ..............  └──........──┘

..............  ┌────────────┐  oooO..........  ..............
...│..........  │oooO........│  .......│......  ..............
...│....─────.  │...│....│...│  .......│......  ..............
...│..........  │...│....│...│  .......│......  ..............
..............  ....│....│....  .......│......  oooO..........
oooO..........  ....│....│....  .──────┼─────.  .───┬────┬───.
..............  ....│....│....  .......│......  ....│....│....
.......*..│...  │...│..*.│...│  .......│*.....  ....│..*.│....
.─────....│...  │...│....│...│  .......│......  ....│....│....
..........│...  │............│  .......│......  ....│....│....
..............  └────────────┘  ..............  ..............
)";
    std::string drawn;
    for (const int first : {0, 4}) {
        std::vector<std::string> lines(11);
        for (int maze = first; maze < first + 4; maze++) {
            SnakeGame game([] { return 7; });
            game.Init(14, 11, maze, 4, wholes);
            const std::vector<std::string> rows = Draw(game);
            for (size_t i = 0; i < lines.size(); i++)
                lines[i] += (maze > first ? "  " : "") + rows.at(i);
        }
        drawn += "\n";
        for (const std::string& line : lines)
            drawn += line + "\n";
    }
    EXPECT_EQ(drawn, expected);
}

TEST(SnakeGame, LeavesRoomForSnakeOnAnyBoard) {
    for (int maze = 0; maze < SnakeGame::mazes; maze++) {
        for (int columns = SnakeGame::minColumns; columns < 30; columns++) {
            for (int rows = SnakeGame::minRows; rows < 30; rows++) {
                SnakeGame game;
                game.Init(columns, rows, maze, 4, wholes);
                for (const SnakeGame::SnakePart& part : game.GetSnake()) {
                    ASSERT_LT(part.cell.x, columns);
                    ASSERT_FALSE(game.GetWalls().contains(part.cell))
                        << maze << " " << columns << " " << rows;
                }
            }
        }
    }
}

/// Each letter is a step, before which the player wants to go right, down, left or up, or turns to a side (<,
/// >). What stands in brackets happens within one step.
void Play(SnakeGame& game, const std::string& keys) {
    bool isStep = true;
    for (const char key : keys) {
        if (key == 'r') game.Turn(SnakeGame::Right);
        if (key == 'd') game.Turn(SnakeGame::Down);
        if (key == 'l') game.Turn(SnakeGame::Left);
        if (key == 'u') game.Turn(SnakeGame::Up);
        if (key == '<') game.TurnLeft();
        if (key == '>') game.TurnRight();
        if (key == '(' || key == ')') isStep = key == ')';
        if (isStep) game.Move(0);
    }
}

TEST(SnakeGame, FollowsPlayer) {
    const struct {
        const char* about;
        const char* keys;
        std::vector<std::string> board;  // the snake began in the third row, the food lies in the last corner
        bool over = false;
    } cases[] = {
        {"goes on by itself", ".", {"........", "........", ".oooO...", ".......*"}},
        {"leaves to the right", ".....", {"........", "........", "O....ooo", ".......*"}},
        {"leaves at the top", "uuu", {"...o....", "...o....", "...o....", "...O...*"}},
        {"cannot turn back", "l", {"........", "........", ".oooO...", ".......*"}},
        {"takes the last way that it can go", "(ul)", {"........", "...O....", ".ooo....", ".......*"}},
        {"turns aside", "<>", {"........", "...oO...", "..oo....", ".......*"}},
        {"turns aside once in a step", "(<<)", {"........", "...O....", ".ooo....", ".......*"}},
        {"waits before its tail", "uld", {"........", "..Oo....", "..oo....", ".......*"}},
        {"can turn away then", "uldl", {"........", ".Ooo....", "...o....", ".......*"}},
        {"dies at the second try", "uldd", {"........", "..Oo....", "..oo....", ".......*"}, true},
        {"is warned each time", "uldldrur", {"........", ".o......", ".ooO....", ".......*"}},
    };
    for (const auto& [about, keys, board, over] : cases) {
        SnakeGame game(Script({7, 3}));
        game.Init(8, 4, 0, 4, wholes);
        Play(game, keys);
        EXPECT_EQ(Draw(game), board) << about;
        EXPECT_EQ(game.IsOver(), over) << about;
    }
}

TEST(SnakeGame, StopsBeforeWalls) {
    SnakeGame game;
    game.Init(8, 6, 1, 4, wholes);  // in a box
    while (game.GetSnake().front().cell.x < 6)
        game.Move(0);
    game.Move(0);
    EXPECT_FALSE(game.IsOver());
    game.Move(0);
    EXPECT_TRUE(game.IsOver());
}

/// A game in which the snake has just eaten five times, at 1000 ms. A monster of this kind has come,
/// two cells ahead of it.
SnakeGame MeetMonster(int kind, int speed = 4) {
    SnakeGame game(Script({4, 7, 5, 7, 6, 7, 7, 7, 8, 7, 0, 0, kind, 10, 7}));
    game.Init(25, 15, 0, speed, wholes);
    for (int i = 0; i < 5; i++)
        game.Move(1000);
    return game;
}

TEST(SnakeGame, FeedsSnake) {
    const SnakeGame game = MeetMonster(0);
    EXPECT_EQ(game.GetScore(), 5 * 4);
    const std::vector<std::string> rows = Draw(game);
    EXPECT_EQ(rows[0], "*........................");
    EXPECT_EQ(rows[7], "ooooooooO.mm.............");
    EXPECT_EQ(rows[8], "..........mm.............");
}

TEST(SnakeGame, MonstersScoreAndChangeSpeed) {
    const struct {
        int kind, speed, period, changed;
    } cases[] = {{0, 4, 250, 350}, {1, 4, 250, 150}, {2, 4, 250, 250},
                 {0, 1, 400, 400}, {1, 8, 50, 50},   {0, 8, 50, 150}};
    for (const auto& [kind, speed, period, changed] : cases) {
        SnakeGame game = MeetMonster(kind, speed);
        EXPECT_EQ(game.GetPeriod(), period);
        game.Move(1100);
        game.Move(1200);
        EXPECT_EQ(game.GetScore(), (5 + 6) * speed);
        EXPECT_TRUE(game.GetMonsters().empty());
        EXPECT_TRUE(game.GetSnake().front().swallowed);
        EXPECT_EQ(game.GetSnake().size(), 9);
        EXPECT_EQ(game.GetPeriod(), changed);
        game.Move(6199);
        EXPECT_EQ(game.GetPeriod(), changed);
        game.Move(6200);
        EXPECT_EQ(game.GetPeriod(), period);
    }
}

TEST(SnakeGame, MonstersLeave) {
    const struct {
        int64_t age;
        int value;  // 0: it is gone
    } cases[] = {{0, 20}, {537, 20}, {538, 19}, {10'752, 1}, {10'753, 0}, {116'000, 0}, {400'000, 0}};
    for (const auto& [age, value] : cases) {
        SnakeGame game = MeetMonster(2);
        game.Move(1000 + age);
        EXPECT_EQ(game.GetMonsters().empty() ? 0 : game.GetMonsters()[0].value, value) << age;
    }
}

TEST(SnakeGame, IsOverWhenBoardIsFull) {
    SnakeGame game;
    game.Init(8, 4, 0, 4, {});                          // its monsters take no room
    for (int i = 0; i < 2000 && !game.IsOver(); i++) {  // round and round over all cells
        const auto [x, y] = game.GetSnake().front().cell;
        if (x == 0) {
            game.Turn(y == 0 ? SnakeGame::Right : SnakeGame::Up);
        } else if (y % 2 == 0) {
            game.Turn(x < 7 ? SnakeGame::Right : SnakeGame::Down);
        } else {
            game.Turn(x > 1 || y == 3 ? SnakeGame::Left : SnakeGame::Down);
        }
        game.Move(0);
    }
    EXPECT_TRUE(game.IsOver());
    EXPECT_EQ(game.GetSnake().size(), 8 * 4);
    EXPECT_EQ(game.GetScore(), 28 * 4);
}

}  // namespace
