#include <gtest/gtest.h>

#include "utils/string.h"
#include "utils/unitconverter.h"

namespace {

using namespace utils::string;
using kovra::Unit;

TEST(String, SplitsAtACharacter) {
    const struct {
        const char* text;
        char c;
        Pair suffix, split;
    } cases[] = {
        {"a.tar.gz", '.', {"a.tar", ".gz"}, {"a", "tar.gz"}},
        {"key=value=x", '=', {"key=value", "=x"}, {"key", "value=x"}},
        {"none", '.', {"none", ""}, {"none", ""}},
        {".", '.', {"", "."}, {"", ""}},
        {"", '.', {"", ""}, {"", ""}},
    };
    for (const auto& expected : cases) {
        EXPECT_EQ(pairSuffix(expected.text, expected.c), expected.suffix);
        EXPECT_EQ(splitPair(expected.text, expected.c), expected.split);
        EXPECT_EQ(first(expected.text, expected.c), expected.split.first);
    }
}

TEST(String, ReplacesTrimsAndJoins) {
    std::string text = "aaa";
    replaceAll(text, "a", "aa");
    EXPECT_EQ(text, "aaaaaa");
    replaceAll(text, "", "x");
    replaceAll(text, "aa", "");
    EXPECT_EQ(text, "");

    const std::string padded = "\t\v a b\r\f\n ";
    EXPECT_EQ(ltrim_copy(padded), "a b\r\f\n ");
    EXPECT_EQ(rtrim_copy(padded), "\t\v a b");
    EXPECT_EQ(trim_copy(padded), "a b");
    EXPECT_EQ(trim_copy(" \n "), "");

    EXPECT_EQ(concat({"", "a"}, ','), "a");
    EXPECT_EQ(concat({"a", "", "b"}, ','), "a,,b");
}

TEST(UnitConverter, ShowsAndReadsInTheOtherUnit) {
    const struct {
        Unit from, to;
        double stored, shown;
        const char* typed;
        double read;
    } cases[] = {
        {Unit::celsius, Unit::fahrenheit, 100, 212, "212", 100},
        {Unit::celsius, Unit::fahrenheit, 0, 32, "", -17.7778},  // no number counts as 0 °F
        {Unit::mm, Unit::micron, 2, 2000, " 1500 um", 1.5},
        {Unit::mm, Unit::gram, 12.5, 12.5, "12.5", 12.5},
        {Unit::mm, Unit::gram, 1, 1, "x", 0},
    };
    for (const auto& expected : cases) {
        const utils::UnitConverter converter(expected.from, expected.to);
        EXPECT_NEAR(converter.Convert(expected.stored), expected.shown, 1e-9);
        EXPECT_NEAR(converter.ConvertBack(expected.shown), expected.stored, 1e-9);
        EXPECT_NEAR(converter.GetTextToValueFn()(expected.typed), expected.read, 1e-4);
    }
    EXPECT_TRUE(utils::UnitConverter(Unit::mm, Unit::inch).IsNeeded());
    EXPECT_FALSE(utils::UnitConverter(Unit::mm, Unit::mm).IsNeeded());

    utils::UnitConverterEx named(Unit::mm, Unit::inch);
    EXPECT_EQ(named.UnitFromAsText(), Unit::mm.GetTextW());
    EXPECT_EQ(named.UnitToAsText(), Unit::inch.GetTextW());
}

}  // namespace
