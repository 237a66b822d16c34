#include "kovra/extra/borders.h"

#include <cfloat>
#include <gtest/gtest.h>
#include <sstream>
#include <stdexcept>

#include "kovra/extra/signaltransform.h"

using namespace kovra;

namespace {

using Samples = std::vector<double>;

struct BordersTest : testing::Test {
    Ret Load(const std::string& text) {
        std::istringstream file(text);
        return borders.Load(file);
    }

    Signal signal{"A", SignalCharacteristicsAmpl::Create()};
    Borders borders{{"a", "b"}, signal, 0.5, 6};
    std::vector<bool> result;
};

}  // namespace

TEST_F(BordersTest, HoldsEachEntryUpToTheNext) {
    ASSERT_EQ(Load("f;min;max\n-0.5;1;2;remark\n1.9;3;4\n"), Ret_OK);
    EXPECT_EQ(signal.GetSamples(packetIndexBordersMin), (Samples{-DBL_MAX, 1, 1, 1, 3, -DBL_MAX}));
    EXPECT_EQ(signal.GetSamples(packetIndexBordersMax), (Samples{DBL_MAX, 2, 2, 2, 4, DBL_MAX}));

    signal.GetSamplesForEdit(0) = {-100, 1, 2, 1.5, 4, 100};
    EXPECT_TRUE(borders.Check(result));
    signal.GetSamplesForEdit(0) = {0, 0.9, 2.1, 1.5, 4};  // the last sample is missing
    EXPECT_FALSE(borders.Check(result));
    EXPECT_EQ(result, (std::vector<bool>{true, false, false, true, true, false}));

    EXPECT_EQ(Load("header only"), Ret_OK);
    EXPECT_EQ(signal.GetSamples(packetIndexBordersMin), Samples(6, -DBL_MAX));
}

TEST_F(BordersTest, RefusesBadFiles) {
    const struct {
        const char* text;
        Ret expected;
        uint32_t line;
    } cases[] = {
        {"", Ret::NoData, 0},
        {"h\n1;1;2\n1.1;1;2\n", Ret::CompatibilityError, 3},  // both borders are for one spectral line
        {"h\n1;1\n", Ret::CompatibilityError, 2},
        {"h\n1;1;2\n\n", Ret::CompatibilityError, 3},
        {"h\n1e300;1;2\n", Ret::CompatibilityError, 2},
    };
    for (const auto& c : cases) {
        ASSERT_EQ(Load("h\n1;1;2\n"), Ret_OK);
        EXPECT_EQ(Load(c.text), c.expected) << c.text;
        if (c.expected == Ret::CompatibilityError) {
            EXPECT_EQ(borders.ErrorLine(), c.line) << c.text;
        }
        EXPECT_TRUE(borders.Check(result));
        EXPECT_TRUE(result.empty());
    }
    ASSERT_EQ(Load("h\n1;1;2\n"), Ret_OK);
    EXPECT_EQ(borders.Load(), Ret::FileDescriptor);
    EXPECT_TRUE(borders.Check(result));
}

TEST_F(BordersTest, TellsAFailedReadFromTheEnd) {
    struct Failing : std::stringbuf {
        using std::stringbuf::stringbuf;
        int_type underflow() override { throw std::runtime_error("the disk is gone"); }
    } file("h\n1;1;2\n");
    std::istream input(&file);
    EXPECT_EQ(borders.Load(input), Ret::Read);
    EXPECT_TRUE(borders.Check(result));
    EXPECT_TRUE(result.empty());
}

TEST(Borders, StandBesideTheValuesThatATransformMakes) {
    for (const Unit& unit : {Unit::m_in_sec, Unit::mm_in_sec}) {
        for (const bool shownBefore : {false, true}) {
            Signal source("v", SignalCharacteristicsAmpl::Create());
            source.SetUnit(std::make_shared<SignalUnitCommon>(Unit::m_in_sec));
            source.GetSamplesForEdit(0) = {1, 2};
            TransformViewUnit view(source);
            view.Set(std::make_shared<SignalUnitCommon>(unit));
            if (shownBefore) view.Output().ValidateSamples(0);

            Borders borders({}, view.Output(), 1, 2);
            std::istringstream file("h\n0;0;1\n1;1500;2000\n");
            ASSERT_EQ(borders.Load(file), Ret_OK);
            const bool milli = unit == Unit::mm_in_sec;
            for (int i = 0; i < 2; ++i) {
                std::vector<bool> result;
                EXPECT_FALSE(borders.Check(result));
                EXPECT_EQ(result, (std::vector<bool>{!milli, milli}));
                source.Invalidate();
            }
        }
    }
}

TEST_F(BordersTest, GoesThroughItsFiles) {
    EXPECT_EQ(borders.GetCurrentPath(), "a");
    borders.ShiftPath();
    EXPECT_EQ(borders.GetCurrentPath(), "b");
    borders.ShiftPath();
    EXPECT_EQ(borders.GetCurrentPath(), "a");
    Borders none({}, signal, 1, 1);
    none.ShiftPath();
    EXPECT_EQ(none.GetCurrentPath(), "");
}
