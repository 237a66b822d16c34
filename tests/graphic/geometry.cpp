#include "graphic/geometry.h"

#include <gtest/gtest.h>
#include <vector>

namespace graphic {

TEST(Splitter, CellsCoverEveryPixelOnce) {
    const Region all = {0, 30, 233, 319};
    for (const auto& [rows, columns] : {std::pair(3, 3), std::pair(7, 5)}) {
        Splitter grid(all);
        grid.Split(rows, columns, 0, 0);
        std::vector<int> hits(all.Width() * all.Height());
        for (int row = 0; row < rows; row++) {
            for (int column = 0; column < columns; column++) {
                Region cell;
                ASSERT_TRUE(grid.GetRegion(row, column, cell));
                for (int y = cell.y1; y <= cell.y2; y++) {
                    for (int x = cell.x1; x <= cell.x2; x++)
                        hits.at((y - all.y1) * all.Width() + x)++;
                }
            }
        }
        EXPECT_EQ(hits, std::vector(hits.size(), 1)) << rows << " x " << columns;
    }
}

TEST(Splitter, LeavesGapsBetweenCellsOnly) {
    Splitter grid({10, 10, 30, 20});  // 21 x 11
    grid.Split(2, 3, 1, 3);
    Region cell;
    ASSERT_TRUE(grid.GetRegion(0, 0, cell));
    EXPECT_EQ(cell, (Region{10, 10, 14, 14}));
    ASSERT_TRUE(grid.GetRegion(1, 2, cell));
    EXPECT_EQ(cell, (Region{26, 16, 30, 20}));

    EXPECT_FALSE(grid.GetRegion(2, 0, cell));
    EXPECT_FALSE(grid.GetRegion(0, -1, cell));
}

}  // namespace graphic
