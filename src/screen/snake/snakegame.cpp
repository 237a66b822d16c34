#include "screen/snake/snakegame.h"

#include <algorithm>

namespace screen {

namespace {

constexpr int startLength = 4;
constexpr int hasteTime = 5000;
constexpr int monsterValue = 20;

/// Builds the mazes, each for boards of any size.
struct Builder {
    Builder(int columns, int rows) : W(columns), H(rows), maxX(W - 1), maxY(H - 1) {}

    void Row(int y, int x1, int x2) {
        for (int x = x1; x <= x2; x++)
            walls[{x, y}] = SnakeGame::Horizontal;
    }
    void Column(int x, int y1, int y2) {
        for (int y = y1; y <= y2; y++)
            walls[{x, y}] = SnakeGame::Vertical;
    }
    void Corners() {
        walls[{0, 0}] = SnakeGame::TopLeft;
        walls[{maxX, 0}] = SnakeGame::TopRight;
        walls[{0, maxY}] = SnakeGame::BottomLeft;
        walls[{maxX, maxY}] = SnakeGame::BottomRight;
    }

    void Box() {
        Corners();
        for (const int y : {0, maxY})
            Row(y, 1, maxX - 1);
        for (const int x : {0, maxX})
            Column(x, 1, maxY - 1);
    }
    void Tunnel() {
        const int margin = H / 3;
        for (const int y : {margin, maxY - margin})
            Row(y, margin, maxX - margin);
    }
    void TunnelWithCorners() {
        Tunnel();
        Corners();
        for (const int y : {0, maxY}) {
            Row(y, 1, 2);
            Row(y, maxX - 2, maxX - 1);
        }
        for (const int x : {0, maxX}) {
            Column(x, 1, 2);
            Column(x, maxY - 2, maxY - 1);
        }
    }
    void Spiral() {
        Row(maxY - H / 4, 1, W / 2 - 2);
        Row(H / 4, maxX - (W / 2 - 2), maxX - 1);
        Column(W / 4, 1, H / 2 - 2);
        Column(maxX - W / 4, maxY - (H / 2 - 2), maxY - 1);
    }
    void Room() {
        Corners();
        for (const int y : {0, maxY})
            Row(y, 1, maxX - 1);
        const int side = (H - 4) / 2;  // the wall above and below a door
        for (const int x : {0, maxX}) {
            Column(x, 1, side);
            Column(x, maxY - side, maxY - 1);
        }
        for (const int x : {W / 3, maxX - W / 3})
            Column(x, maxY / 4, maxY - maxY / 4);
    }
    void Cross() {
        Row(H / 2, 1, maxX - 1);
        Column(W / 2, 1, maxY - 1);
        walls[{W / 2, H / 2}] = SnakeGame::Crossing;
    }
    void Fences() {
        Row(H / 2, 1, maxX - 1);
        for (const int x : {W / 3, maxX - W / 3}) {
            Column(x, H / 2 + 1, maxY - 1);
            walls[{x, H / 2}] = SnakeGame::Junction;
        }
    }

    const int W, H, maxX, maxY;
    SnakeGame::Walls walls;
};

SnakeGame::Walls Build(int maze, int columns, int rows) {
    constexpr void (Builder::*builders[SnakeGame::mazes])() = {
        nullptr,          &Builder::Box,  &Builder::Tunnel, &Builder::TunnelWithCorners,
        &Builder::Spiral, &Builder::Room, &Builder::Cross,  &Builder::Fences};
    Builder builder(columns, rows);
    if (builders[maze]) (builder.*builders[maze])();
    return std::move(builder.walls);
}

}  // namespace

void SnakeGame::Init(int columns, int rows, int maze, int speed, const Shapes& shapes) {
    m_columns = columns;
    m_rows = rows;
    m_speed = speed;
    m_shapes = shapes;
    m_monsters.clear();
    m_direction = m_requested = Right;
    m_haste.reset();
    m_warned = m_over = false;
    m_score = 0;

    m_snake.clear();
    m_walls = Build(maze, columns, rows);
    if (FreeCountOnRow(StartingRow()) < startLength) m_walls.clear();
    PlaceSnake();
    PutFood();
}

// --- Where the snake begins ---

int SnakeGame::FirstFreeOnRow(int row) const {
    int x = 0;
    while (x < m_columns && IsObstacle({x, row}))
        x++;
    return x;
}

int SnakeGame::FreeCountOnRow(int row) const {
    const int first = FirstFreeOnRow(row);
    int x = first;
    while (x < m_columns && !IsObstacle({x, row}))
        x++;
    return x - first;
}

/// The row with most room, and of equal ones the one nearest to the middle.
int SnakeGame::StartingRow() const {
    const int middle = m_rows / 2;
    int best = middle;
    for (int distance = 1; distance <= middle; distance++) {
        for (const int row : {middle - distance, middle + distance}) {
            if (row < m_rows && FreeCountOnRow(row) > FreeCountOnRow(best)) best = row;
        }
    }
    return best;
}

void SnakeGame::PlaceSnake() {
    const int row = StartingRow();
    const int first = FirstFreeOnRow(row);
    for (int i = 0; i < startLength; i++)
        m_snake.push_front({{first + i, row}});
}

// --- What stands where ---

bool SnakeGame::IsSnake(Coord cell) const {
    return std::any_of(m_snake.begin(), m_snake.end(),
                       [cell](const SnakePart& part) { return part.cell == cell; });
}

bool SnakeGame::IsCrash(Coord cell) const {
    return cell.x < 0 || cell.x >= m_columns || cell.y < 0 || cell.y >= m_rows || IsObstacle(cell);
}

bool SnakeGame::IsOn(const Monster& monster, Coord cell) const {
    for (int i = 0; i < 4; i++) {
        if (GetShape(monster)[i] && Monster::Quarter(monster.cell, i) == cell) return true;
    }
    return false;
}

bool SnakeGame::IsFree(Coord cell) const {
    return cell != m_food && !IsCrash(cell) &&
           std::none_of(m_monsters.begin(), m_monsters.end(),
                        [&](const Monster& monster) { return IsOn(monster, cell); });
}

SnakeGame::Coord SnakeGame::Next(Coord cell, Direction direction) const {
    constexpr Coord steps[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    const Coord step = steps[direction];
    return {(cell.x + step.x + m_columns) % m_columns, (cell.y + step.y + m_rows) % m_rows};
}

bool SnakeGame::IsFacing() const {
    const SnakePart& head = m_snake.front();
    return head.direction == m_direction && !IsFree(Next(head.cell, m_direction));
}

// --- Moving ---

void SnakeGame::Turn(Direction direction) {
    if (direction != (m_direction + 2) % 4) m_requested = direction;
}

void SnakeGame::TurnAside(int quarters) {
    if (m_requested == m_direction) m_requested = Direction((m_direction + quarters) % 4);
}

int SnakeGame::GetPeriod(int speed) {
    return 50 * std::clamp(9 - speed, 1, 8);
}

void SnakeGame::Move(int64_t now) {
    if (m_over) return;
    if (m_haste && now - m_haste->since >= hasteTime) m_haste.reset();

    m_direction = m_requested;
    const Coord next = Next(m_snake.front().cell, m_direction);
    if (IsObstacle(next)) {
        m_over = m_warned;
        m_warned = true;
        return;
    }
    m_warned = false;

    const bool isFood = next == m_food;
    const bool isEating = isFood || CheckMonster(next, now);
    m_snake.push_front({next, isEating, m_direction});
    if (!isFood) {
        m_snake.pop_back();
        return;
    }
    m_score += m_speed;
    PutFood();
    if ((m_snake.size() - startLength) % 5 == 0) PlaceMonster(now);
}

// --- Food and monsters ---

/// The first cell that fits, from a random one on in reading order.
template <class Fits>
std::optional<SnakeGame::Coord> SnakeGame::FindPlace(Fits fits) {
    const int x = m_random() % m_columns;
    const int y = m_random() % m_rows;
    const int cells = m_columns * m_rows;
    for (int i = 0; i < cells; i++) {
        const int index = (y * m_columns + x + i) % cells;
        const Coord cell = {index % m_columns, index / m_columns};
        if (fits(cell)) return cell;
    }
    return {};
}

void SnakeGame::PutFood() {
    const std::optional<Coord> place = FindPlace([this](Coord cell) { return IsFree(cell); });
    if (place) {
        m_food = *place;
    } else {
        m_over = true;
    }
}

/// Draws from a bag that holds each kind three times.
int SnakeGame::GetRandomMonster() {
    if (m_bag.empty()) {
        for (int i = 0; i < 3 * kinds; i++)
            m_bag.push_back(i % kinds);
    }
    const auto drawn = m_bag.begin() + m_random() % m_bag.size();
    const int kind = *drawn;
    m_bag.erase(drawn);
    return kind;
}

void SnakeGame::PlaceMonster(int64_t now) {
    Monster monster{.kind = GetRandomMonster(), .since = now, .value = monsterValue};
    const std::optional<Coord> place = FindPlace([&](Coord cell) {
        for (int i = 0; i < 4; i++) {
            if (GetShape(monster)[i] && !IsFree(Monster::Quarter(cell, i))) return false;
        }
        return true;
    });
    if (!place) return;
    monster.cell = *place;
    m_monsters.push_back(monster);
}

/// Lets the monsters age. True when the head has caught one.
bool SnakeGame::CheckMonster(Coord head, int64_t now) {
    bool isEaten = false;
    for (auto monster = m_monsters.rbegin(); monster != m_monsters.rend(); ++monster) {
        if (IsOn(*monster, head)) {
            isEaten = true;
            m_score += 6 * m_speed;
            monster->value = 0;
            if (monster->kind == 0) m_haste = {m_speed - 2, now};
            if (monster->kind == 1) m_haste = {m_speed + 2, now};
        } else {
            const int64_t lifetime = int64_t{50'000} * (m_columns + m_rows) * (9 - m_speed);
            monster->value =
                int(std::max<int64_t>(monsterValue - 18'600 * (now - monster->since) / lifetime, 0));
        }
    }
    std::erase_if(m_monsters, [](const Monster& monster) { return monster.value <= 0; });
    return isEaten;
}

}  // namespace screen
