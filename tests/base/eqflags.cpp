#include "base/eqflags.h"

#include <gtest/gtest.h>

namespace {

using base::EqFlag;

TEST(EqFlags, OneChannelThatDiffersHidesTheField) {
    base::EqFlags flags;
    EXPECT_TRUE(flags.IsAllFlag());
    EXPECT_FALSE(flags.IsAnyFlag() || flags.IsAnyEntered());

    flags.Init(4);
    for (const bool equal : {true, false, true}) {
        flags.SetEq(0, true);
        flags.SetEq(1, equal);
    }
    flags.SetEntered(2);
    flags.SetEq(2, true);
    flags.SetEntered(4);
    EXPECT_EQ(flags.Get(0), EqFlag::Equal);
    EXPECT_EQ(flags.Get(1), EqFlag::Hidden);
    EXPECT_EQ(flags.Get(2), EqFlag::Entered);
    EXPECT_EQ(flags.Get(3), EqFlag::NotUsed);
    EXPECT_TRUE(flags.IsAnyFlag() && flags.IsAnyEntered());
    EXPECT_FALSE(flags.IsAllFlag());

    EXPECT_TRUE(flags.IsHidden(1) && flags.IsHidden(4));
    EXPECT_FALSE(flags.IsHidden(0) || flags.IsUsed(3) || flags.IsUsed(4) || flags.IsEntered(4));

    flags.SetAllEntered();
    EXPECT_TRUE(flags.IsAllFlag() && flags.IsEntered(3));
    flags.Init(1);
    EXPECT_FALSE(flags.IsAnyFlag());
}

}  // namespace
