#include "kovra/extra/marks.h"

#include <gtest/gtest.h>
#include <stdexcept>

using namespace kovra;

TEST(Marks, KeepsPairs) {
    MarksFamily family;
    const auto mark = [](uint32_t id) { return Mark(id * 10., 0, MarkId{id}, "", false); };
    family.PushPair(mark(1), mark(2));
    family.PushPair(mark(3), mark(4));
    EXPECT_EQ(family.GetPairs(), (MarksFamily::Pairs{{0, 1}, {2, 3}}));

    Mark& third = family.GetMark(MarkId{3});
    third.SetValue(-5);
    EXPECT_EQ(family.GetMark(MarkId{3}).m_value, -5);
    third.SetValue(0);
    EXPECT_EQ(third.m_value, 30);

    family.Enable(false);
    family.clear();
    EXPECT_TRUE(family.GetPairs().empty());
    EXPECT_FALSE(family.IsEnabled());
    EXPECT_THROW(family.GetMark(MarkId{3}), std::out_of_range);
}

TEST(Marks, BuffersKeepTheirMemory) {
    SimpleTime buffer;
    buffer.Alloc(4);
    buffer.first[3] = 7;
    buffer.Alloc(2);
    EXPECT_EQ(buffer.length, 2u);
    EXPECT_EQ(buffer.first[3], 7);
    SimpleTime copy = buffer;
    buffer.Alloc(5);
    EXPECT_EQ(buffer.first, std::vector<double>(5));
    EXPECT_EQ(copy.first[3], 7);
    buffer.Close();
    EXPECT_EQ(buffer.length, 0u);
    EXPECT_TRUE(buffer.second.empty());
}
