#include "mathm/nice.h"

#include <gtest/gtest.h>

namespace {

using namespace mathm::nice;

TEST(Nice, RoundsUpAndDown) {
    const double up[][2] = {{0.7, 0.8},   {1.2, 1.5}, {3.3, 4}, {7, 8},     {9, 10},
                            {1000, 1000}, {-3.3, -3}, {0, 0},   {0.3, 0.3}, {2.4e-7, 2.5e-7}};
    for (const auto& [value, nice] : up) {
        EXPECT_DOUBLE_EQ(getupper(value), nice) << value;
        EXPECT_DOUBLE_EQ(getupper(getupper(value)), nice) << value;
    }
    const double down[][2] = {{3.3, 3}, {9.9, 8}, {1.2, 1}, {-3.3, -4}, {0.3, 0.3}, {0, 0}, {1000, 1000}};
    for (const auto& [value, nice] : down)
        EXPECT_DOUBLE_EQ(getlower(value), nice) << value;
}

TEST(Nice, TakesMantissasOfOnesOwn) {
    const double list[] = {1, 2, 5};
    EXPECT_DOUBLE_EQ(getupper(7, list, 3), 7);
    EXPECT_DOUBLE_EQ(getupper(3, list, 3), 5);
    EXPECT_DOUBLE_EQ(getlower(7, list, 3), 5);
    EXPECT_DOUBLE_EQ(getlower(0.7, list, 3), 0.5);
    EXPECT_DOUBLE_EQ(getupper(7, list, 0), 8);
    EXPECT_DOUBLE_EQ(getupper(7, nullptr, 3), 8);
}

TEST(Nice, HasGridsForDecibelsAndPhases) {
    const double db[][2] = {{0, 20},  {19.9, 20}, {20, 40},   {-0.5, 20}, {-5, 0},
                            {-20, 0}, {-21, -20}, {-40, -20}, {-41, -40}};
    for (const auto& [value, nice] : db)
        EXPECT_EQ(getupperdb(value), nice) << value;
    const double phases[][2] = {{0.5, 1}, {12, 15}, {180, 180}, {200, 360}, {400, 400}};
    for (const auto& [value, nice] : phases)
        EXPECT_EQ(getupperphase(value), nice) << value;
}

}  // namespace
