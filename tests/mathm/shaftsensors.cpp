#include "mathm/shaftsensors.h"

#include <gtest/gtest.h>

namespace {

using mathm::ShaftSensors;

TEST(ShaftSensors, SeeTheShaftFrom30DegreesOn) {
    const struct {
        float angle1, angle2;
        bool atZero, see;
        float x, y;  // where the shaft is when the sensors measure 1 and 2
    } cases[] = {
        {0, 90, false, true, -2, -1},
        {90, 0, false, true, -1, -2},
        {30, 0, false, true, 2 * 1.7320508f - 2, -2},
        {60, 30, false, true, 2 - 1.7320508f, 1 - 2 * 1.7320508f},
        {0, 150, false, true, -4 - 1.7320508f, -1},
        {-360, 330, false, true, 4 - 1.7320508f, -1},
        {0, 29.9f, false, false, FLT_MAX, FLT_MAX},
        {10, 190, false, false, FLT_MAX, FLT_MAX},
        {FLT_MAX, 90, false, false, FLT_MAX, FLT_MAX},
        {0, 0, true, false, FLT_MAX, FLT_MAX},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.angle1 << " and " << c.angle2);
        const ShaftSensors sensors(c.angle1, c.angle2);
        EXPECT_EQ(sensors.AreAtZero(), c.atZero);
        EXPECT_EQ(sensors.SeePlace(), c.see);
        const auto [x, y] = sensors.GetPlace(1, 2);
        EXPECT_NEAR(x, c.x, 1e-5);
        EXPECT_NEAR(y, c.y, 1e-5);
    }
    EXPECT_EQ(ShaftSensors(0, 90).GetPlace(FLT_MAX, 2).x, FLT_MAX);
    EXPECT_EQ(ShaftSensors(0, 90).GetPlace(1, FLT_MAX).y, FLT_MAX);
}

}  // namespace
