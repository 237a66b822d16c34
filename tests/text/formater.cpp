#include "text/formater.h"

#include <cstring>
#include <gtest/gtest.h>

namespace {

using text::formater;
using text::formaterex;

TEST(Formater, CutsWhatDoesNotFitAndCountsOn) {
    char buffer[8];
    std::memset(buffer, '#', sizeof buffer);
    formater builder(buffer, sizeof buffer);
    EXPECT_STREQ(buffer, "");

    EXPECT_TRUE(builder.AddC('-'));
    EXPECT_STREQ(buffer, "-");
    EXPECT_TRUE(builder.Add("%d%s", 12, "ab"));
    EXPECT_TRUE(builder.AddStr(std::string("cd")));
    EXPECT_STREQ(buffer, "-12abcd");
    EXPECT_EQ(builder.Length(), 7);

    EXPECT_FALSE(builder.AddC('e')) << "no room for the terminator";
    EXPECT_FALSE(builder.Add("%d", 7));
    EXPECT_FALSE(builder.AddStr("fgh"));
    EXPECT_STREQ(buffer, "-12abcd");
    EXPECT_EQ(builder.Length(), 12);
    builder.TrimUnsafe('d');
    EXPECT_STREQ(buffer, "-12abcd") << "a cut text is not trimmed";

    EXPECT_STREQ(builder.Finish(), "-12abcd");
    EXPECT_TRUE(builder.AddStr("next"));
    EXPECT_STREQ(buffer, "next");
    builder.Clear();
    EXPECT_STREQ(buffer, "");

    EXPECT_FALSE(builder.AddStr("0123456789"));
    EXPECT_STREQ(builder.Finish(), "0123456");
    EXPECT_FALSE(builder.Add("%s", "9876543210"));
    EXPECT_STREQ(builder.Finish(), "9876543");
}

TEST(Formater, ReplacesAnOverflowingTextWhenAsked) {
    char buffer[4];
    formater builder(buffer, sizeof buffer, true);
    EXPECT_FALSE(builder.AddStr("12345"));
    EXPECT_STREQ(builder.Finish(), "");
    builder.SetChr('*');
    EXPECT_FALSE(builder.AddStr("12345"));
    EXPECT_STREQ(builder.Finish(), "*");
}

TEST(Formater, WithoutBufferOnlyCounts) {
    formater builder;
    EXPECT_FALSE(builder.Add("%s", "abc"));
    EXPECT_FALSE(builder.AddStr("abc"));
    EXPECT_FALSE(builder.AddC('a'));
    EXPECT_EQ(builder.Length(), 7);
    EXPECT_TRUE(builder.IsZero());
    EXPECT_EQ(builder.Finish(), nullptr);
}

TEST(Formater, LeavesOutWhatCannotBeConverted) {
    formaterex builder(16);
    builder.AddStr("ab");
    EXPECT_TRUE(builder.Add("cd%lc", static_cast<wint_t>(0x7fffffff)));
    EXPECT_EQ(builder.Length(), 2);
    EXPECT_STREQ(builder.Finish(), "ab");
}

TEST(Formater, TrimsNumbers) {
    formaterex builder(32);
    for (auto [value, shown] : {std::pair{12.5, "12.5"}, {3.0, "3"}, {0.125, "0.125"}}) {
        builder.Add("%.3f", value);
        builder.TrimUnsafe('0');
        builder.TrimUnsafe('.');
        EXPECT_TRUE(builder.AddStr(" V"));
        EXPECT_EQ(builder.Finish(), std::string(shown) + " V");
    }
}

TEST(Formater, RecognisesZero) {
    formaterex builder(32);
    for (const char* zero : {"", "0", "-0.00", "+0", "0 mm", "0.0e+00", "."}) {
        builder.AddStr(zero);
        EXPECT_TRUE(builder.IsZero()) << zero;
        builder.Clear();
    }
    for (const char* number : {"0.001", "-0.1", "1e-05", "10"}) {
        builder.AddStr(number);
        EXPECT_FALSE(builder.IsZero()) << number;
        builder.Clear();
    }
}

TEST(Formater, FindsTheDecimalsThatAValueNeeds) {
    struct {
        double value;
        int max, capacity, decimals;
    } const cases[] = {
        {1.5, 2, 16, 1},  {2.0, 2, 16, 0},   {1.2345, 2, 16, 2},
        {3.25, 6, 16, 2}, {100.0, 0, 16, 0}, {3.25, 6, 8, 6},
    };
    char buffer[16];
    for (const auto& c : cases)
        EXPECT_EQ(formater::GetNumPrecision(c.value, c.max, buffer, c.capacity), c.decimals) << c.value;
}

}  // namespace
