#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <cstdlib>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace screen {

/// The rules of the snake game. It knows neither display nor keys: its owner calls Move whenever GetPeriod
/// has passed, and draws what there is. Times are in ms, of any clock that never goes back.
class SnakeGame {
public:
    /// A column and a row, counted from the top left corner. Each edge leads to the opposite one.
    struct Coord {
        int x = 0;
        int y = 0;

        auto operator<=>(const Coord&) const = default;
    };

    enum Direction { Right, Down, Left, Up };

    struct SnakePart {
        Coord cell;
        bool swallowed = false;       // something was eaten here
        Direction direction = Right;  // in which the snake has entered the cell
    };

    /// A monster lies in a square of two by two cells, its quarters. This tells which of them a kind of
    /// monster fills: first the upper two, then the lower two.
    using Shape = std::array<bool, 4>;
    static constexpr int kinds = 6;  // the first slows the snake down, the second drives it
    using Shapes = std::array<Shape, kinds>;

    struct Monster {
        int kind = 0;
        Coord cell;  // where its first quarter is
        int64_t since = 0;
        int value = 20;  // runs down; at 0 the monster is gone

        static Coord Quarter(Coord cell, int quarter) { return {cell.x + quarter % 2, cell.y + quarter / 2}; }
    };

    enum Wall { Horizontal, Vertical, TopLeft, TopRight, BottomLeft, BottomRight, Junction, Crossing };
    using Walls = std::map<Coord, Wall>;

    static constexpr int mazes = 8;
    static constexpr int minColumns = 8;
    static constexpr int minRows = 4;

    explicit SnakeGame(std::function<int()> random = std::rand) : m_random(std::move(random)) {}

    /// A new game, with speeds from 1 to 8 and mazes from 0 to 7. A maze that leaves no room for the snake on
    /// a small board is left out.
    void Init(int columns, int rows, int maze, int speed, const Shapes& shapes);

    /// One step of the snake. Before an obstacle it waits once, so that the player can still turn away.
    void Move(int64_t now);

    // What the player wants. The way back is refused. TurnLeft and TurnRight do nothing while another turn
    // waits for the next step.
    void Turn(Direction direction);
    void TurnLeft() { TurnAside(3); }
    void TurnRight() { TurnAside(1); }

    /// The time from one step to the next.
    int GetPeriod() const { return GetPeriod(m_haste ? m_haste->speed : m_speed); }
    /// Ends what a monster did to the speed.
    void ResetSpeed() { m_haste.reset(); }

    bool IsOver() const { return m_over; }
    int GetScore() const { return m_score; }
    int GetColumns() const { return m_columns; }
    int GetRows() const { return m_rows; }
    const Walls& GetWalls() const { return m_walls; }
    const std::deque<SnakePart>& GetSnake() const { return m_snake; }       // the head first
    const std::vector<Monster>& GetMonsters() const { return m_monsters; }  // the oldest first
    Coord GetFood() const { return m_food; }
    const Shape& GetShape(const Monster& monster) const { return m_shapes[monster.kind]; }

    /// Something lies ahead of the head, good or bad.
    bool IsFacing() const;

private:
    struct Haste {
        int speed;
        int64_t since;
    };

    static int GetPeriod(int speed);

    bool IsSnake(Coord cell) const;
    bool IsObstacle(Coord cell) const { return m_walls.contains(cell) || IsSnake(cell); }
    bool IsCrash(Coord cell) const;
    bool IsFree(Coord cell) const;
    bool IsOn(const Monster& monster, Coord cell) const;

    Coord Next(Coord cell, Direction direction) const;
    void TurnAside(int quarters);

    int FirstFreeOnRow(int row) const;
    int FreeCountOnRow(int row) const;
    int StartingRow() const;
    void PlaceSnake();

    template <class Fits>
    std::optional<Coord> FindPlace(Fits fits);
    void PutFood();
    int GetRandomMonster();
    void PlaceMonster(int64_t now);
    bool CheckMonster(Coord head, int64_t now);

    const std::function<int()> m_random;
    std::vector<int> m_bag;  // the kinds that come next; what is left serves the next game

    int m_columns = 0;
    int m_rows = 0;
    int m_speed = 1;
    Shapes m_shapes = {};
    Walls m_walls;

    std::deque<SnakePart> m_snake;
    std::vector<Monster> m_monsters;
    Coord m_food;
    Direction m_direction = Right;
    Direction m_requested = Right;
    std::optional<Haste> m_haste;  // another speed for a while
    bool m_warned = false;         // the snake has waited before an obstacle
    bool m_over = false;
    int m_score = 0;
};

}  // namespace screen
