#pragma once

#include "graphic/painter.h"
#include "graphic/picture.h"
#include "screen/snake/snakegame.h"

namespace screen {

/// The sheet with the tiles of a skin, which are square: 8 in a row and 13 in a column.
class SnakeSprites {
public:
    using Direction = SnakeGame::Direction;

    /// A column and a row of the sheet.
    struct Tile {
        int column;
        int row;
    };

    static constexpr Tile background = {0, 0};  // around the board
    static constexpr Tile floor = {0, 2};
    static constexpr Tile food = {0, 3};
    static constexpr Tile frame = {1, 7};  // its edges and corners lie around this tile

    static Tile Head(Direction direction, bool facing, int phase);
    /// A part of the body, by the directions in which the snake entered and left its cell.
    static Tile Body(Direction entered, Direction left, bool swallowed);
    static Tile Tail(Direction direction);
    static Tile Wall(SnakeGame::Wall wall);
    static Tile Monster(int kind, int quarter);

    void Load(graphic::Picture sheet);
    void Draw(graphic::Painter& painter, int x, int y, Tile tile) const;

    int GetSize() const { return m_size; }  // the width of a tile; 0 for a sheet without tiles
    const graphic::Color& GetTextColor() const { return m_textColor; }
    const SnakeGame::Shapes& GetShapes() const { return m_shapes; }

private:
    graphic::Rectangle Place(Tile tile) const {
        return {tile.column * m_size, tile.row * m_size, m_size, m_size};
    }

    graphic::Picture m_sheet;
    int m_size = 0;
    graphic::Color m_textColor;
    SnakeGame::Shapes m_shapes;
};

}  // namespace screen
