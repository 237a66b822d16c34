#include "kovra/measure/isosettings.h"

#include <gtest/gtest.h>

namespace kovra {
namespace {

TEST(IsoSettings, Borders) {
    const struct {
        uint8_t group, foundation;
        double ab, bc, cd;
        bool alarms;
    } cases[] = {
        {1, 0, 2.3, 4.5, 7.1, true}, {2, 0, 1.4, 2.8, 4.5, true},  {3, 1, 3.5, 7.1, 11, true},
        {4, 1, 2.3, 4.5, 7.1, true}, {7, 1, 2.3, 4.5, 7.1, false}, {0, 2, 1.4, 2.8, 4.5, false},
    };
    for (const auto& c : cases) {
        const IsoSettings iso{.group = c.group, .foundation = c.foundation};
        EXPECT_EQ(iso.GetBorderAB(), c.ab) << int{c.group};
        EXPECT_EQ(iso.GetBorderBC(), c.bc) << int{c.group};
        EXPECT_EQ(iso.GetBorderCD(), c.cd) << int{c.group};
        EXPECT_EQ(iso.UseAlarms(), c.alarms) << int{c.group};
    }
    IsoSettings iso;
    iso.SetFromDataHeadByte(0x43);
    EXPECT_TRUE(iso == IsoSettings({.group = 3, .foundation = 1}));
    EXPECT_EQ(iso.GetDataHeadByte(), 0x43);
    iso.SetFromDataHeadByte(5);
    EXPECT_TRUE(iso == IsoSettings::def);
}

}  // namespace
}  // namespace kovra
