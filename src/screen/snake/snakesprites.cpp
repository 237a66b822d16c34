#include "screen/snake/snakesprites.h"

#include <utility>

namespace screen {

namespace {

constexpr int columns = 8;
constexpr int directionRows[] = {1, 3, 0, 2};  // by SnakeGame::Direction

}  // namespace

SnakeSprites::Tile SnakeSprites::Head(Direction direction, bool facing, int phase) {
    return {1 + phase + (facing ? 2 : 0), directionRows[direction]};
}

SnakeSprites::Tile SnakeSprites::Tail(Direction direction) {
    return {7, directionRows[direction]};
}

SnakeSprites::Tile SnakeSprites::Body(Direction entered, Direction left, bool swallowed) {
    using Game = SnakeGame;
    constexpr std::pair<Direction, Direction> turns[2][4] = {{{Game::Up, Game::Right},
                                                              {Game::Right, Game::Down},
                                                              {Game::Left, Game::Down},
                                                              {Game::Up, Game::Left}},
                                                             {{Game::Left, Game::Up},
                                                              {Game::Down, Game::Left},
                                                              {Game::Down, Game::Right},
                                                              {Game::Right, Game::Up}}};
    for (int row = 0; row < 2; row++) {
        for (int column = 0; column < 4; column++) {
            if (turns[row][column] == std::pair(entered, left))
                return {column + (swallowed ? 4 : 0), row + 4};
        }
    }
    return {swallowed ? 6 : 5, directionRows[entered]};
}

SnakeSprites::Tile SnakeSprites::Wall(SnakeGame::Wall wall) {
    constexpr Tile tiles[] = {{4, 6}, {3, 7}, {3, 6}, {5, 6}, {3, 8}, {5, 8}, {6, 7}, {7, 8}};
    return tiles[wall];
}

SnakeSprites::Tile SnakeSprites::Monster(int kind, int quarter) {
    return {2 * (kind % 4) + quarter % 2, 9 + 2 * (kind / 4) + quarter / 2};
}

void SnakeSprites::Load(graphic::Picture sheet) {
    m_sheet = std::move(sheet);
    m_size = m_sheet.GetWidth() / columns;
    if (!m_size) return;

    const graphic::Filter pixels(m_sheet.GetSurface());
    const uint32_t color = pixels.GetColor(0, m_size);
    m_textColor = {uint8_t(color >> 16), uint8_t(color >> 8), uint8_t(color)};
    for (int kind = 0; kind < SnakeGame::kinds; kind++) {
        for (int quarter = 0; quarter < 4; quarter++)
            m_shapes[kind][quarter] = !pixels.IsSingleColor(Place(Monster(kind, quarter)));
    }
}

void SnakeSprites::Draw(graphic::Painter& painter, int x, int y, Tile tile) const {
    const graphic::Rectangle place = Place(tile);
    painter.DrawPicture(x, y, m_sheet, &place);
}

}  // namespace screen
