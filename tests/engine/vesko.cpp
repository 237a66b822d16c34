#include "engine/vesko.h"

#include <cmath>
#include <cstring>
#include <gtest/gtest.h>

namespace engine::vesko {
namespace {

using kovra::VeskoVal;

TEST(Vesko, AlertLimitsFollowTheSpeed) {
    const struct {
        double rpm;
        int curve;
        double scale;
        double limit;
    } cases[] = {
        {0, 0, 1, 0.15},    {400, 0, 1, 0.15},  {401, 0, 1, 0.152027}, {2300, 0, 1, 2.4821},
        {2301, 0, 1, 2.5},  {400, 1, 1, 0.15},  {7000, 1, 1, 1.496},   {7001, 1, 1, 1.5},
        {100000, 1, 2, 3.}, {12001, 0, 1, 2.5},
    };
    for (const auto& c : cases)
        EXPECT_NEAR(kovra::getAlert(c.rpm, c.curve, c.scale), c.limit, 1e-9) << c.rpm << " " << c.curve;
}

TEST(Vesko, CodesValuesInAByte) {
    EXPECT_EQ(codePercent(1, 3), 85);
    EXPECT_EQ(codePercent(3, 3), 255);
    EXPECT_EQ(codePercent(-1, 3), 0);
    EXPECT_EQ(codePercent(1, 0), 255);
    EXPECT_EQ(codePercent(0, 0), 0);
    EXPECT_EQ(codePercent(DBL_MAX, 0), 0);
    EXPECT_EQ(decodePercent(255), 100);
    EXPECT_EQ(temperaturePercent(DBL_MAX), 0);
    EXPECT_EQ(temperaturePercent(50), 127);
    EXPECT_EQ(temperaturePercent(150), 255);
}

TEST(Vesko, FindsTheFault) {
    const struct {
        const char* name;
        double e1, e2, e37, total;
        double unbalance, misalignment, looseness, other;
    } cases[] = {
        {"unbalance", 9, 0.5, 0, 12, 9.5, 0, 0, 2.5},
        {"many harmonics", 9, 1, 0, 12, 9, 0, 10, 2},
        {"twice the speed too", 9, 5, 1, 12, 9, 6, 15, 0},
        {"twice the speed above all", 1, 2, 1, 12, 0, 4, 0, 8},
        {"silence", 0, 0, 0, 0, 0, 0, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        double unbalance, misalignment, looseness, other;
        EXPECT_EQ(vesko(c.e1, c.e2, c.e37, c.total, unbalance, misalignment, looseness, other), c.unbalance);
        EXPECT_EQ(misalignment, c.misalignment);
        EXPECT_EQ(looseness, c.looseness);
        EXPECT_EQ(other, c.other);

        VeskoVal value{.vel = 3};
        vesko(c.e1, c.e2, c.e37, c.total, value);
        const auto velocity = [](double energy) { return std::min(std::sqrt(energy), 3.); };
        EXPECT_DOUBLE_EQ(value.unbalance, velocity(c.unbalance));
        EXPECT_DOUBLE_EQ(value.misalignment, velocity(c.misalignment));
        EXPECT_DOUBLE_EQ(value.looseness, velocity(c.looseness));
        EXPECT_DOUBLE_EQ(value.other, velocity(c.other));
    }
}

TEST(Vesko, SharesMakeTheWhole) {
    using Shares = std::array<double, 4>;
    const struct {
        VeskoVal value;
        Shares ofEnergy, ofSum;
    } cases[] = {
        {{}, {}, {}},
        {{.unbalance = 1}, {}, {100}},
        {{.vel = 2, .other = 2}, {0, 0, 0, 100}, {0, 0, 0, 100}},
        {{.vel = 2, .unbalance = 2, .looseness = 2, .other = 1}, {37.5, 0, 37.5, 25}, {40, 0, 40, 20}},
        {{.vel = 5, .misalignment = 3, .other = 1}, {0, 96, 0, 4}, {0, 75, 0, 25}},
    };
    for (const auto& [value, ofEnergy, ofSum] : cases) {
        for (const bool isSum : {false, true}) {
            Shares s;
            (isSum ? kovra::pie : pie)(value, s[0], s[1], s[2], s[3]);
            for (int i = 0; i < 4; ++i)
                EXPECT_NEAR(s[i], (isSum ? ofSum : ofEnergy)[i], 1e-9) << &value - &cases[0].value << i;
        }
    }
}

TEST(Vesko, HasItsLimitsAndPercents) {
    VeskoVal value{.acc = 1, .vel = 2, .unbalance = 1.5, .misalignment = 1.25, .looseness = 1, .other = 0.5};
    calcAlertsAndPercent(value, 3000, 1);
    EXPECT_EQ(value.velPct, 68);
    EXPECT_EQ(value.unbalancePct, 51);
    EXPECT_EQ(value.misalignmentPct, 42);
    EXPECT_EQ(value.loosenessPct, 34);
    EXPECT_EQ(value.otherPct, 17);
    EXPECT_EQ(value.accPct, 125);
    kovra::calcAlertsAndPercent(value, 3000, 2, 0.5);
    EXPECT_EQ(value.velAlert, 5);
    EXPECT_DOUBLE_EQ(value.accAlert, 0.34);
    EXPECT_EQ(value.velPct, 34);
    EXPECT_EQ(value.accPct, 250);
}

TEST(Vesko, StandsInFilesFieldByField) {
    const VeskoVal value{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16};
    base::MemoryOutput out;
    write(out, value);
    ASSERT_EQ(out.bytes.size(), VeskoVal::SizeOf());
    const std::pair<int, double VeskoVal::*> doubles[] = {
        {0, &VeskoVal::acc},        {8, &VeskoVal::vel},        {22, &VeskoVal::velAlert},
        {30, &VeskoVal::accAlert},  {38, &VeskoVal::unbalance}, {46, &VeskoVal::misalignment},
        {54, &VeskoVal::looseness}, {62, &VeskoVal::other},     {70, &VeskoVal::temperature},
    };
    for (const auto& [offset, field] : doubles) {
        double stored;
        std::memcpy(&stored, &out.bytes[offset], sizeof stored);
        EXPECT_EQ(stored, value.*field) << offset;
    }
    const std::pair<int, uint8_t VeskoVal::*> percents[] = {
        {16, &VeskoVal::velPct},         {17, &VeskoVal::accPct},          {18, &VeskoVal::unbalancePct},
        {19, &VeskoVal::loosenessPct},   {20, &VeskoVal::misalignmentPct}, {21, &VeskoVal::otherPct},
        {78, &VeskoVal::temperaturePct},
    };
    for (const auto& [offset, field] : percents)
        EXPECT_EQ(out.bytes[offset], value.*field) << offset;

    base::MemoryInput in(out.bytes);
    VeskoVal read;
    vesko::read(in, read);
    EXPECT_TRUE(in.ok);
    EXPECT_TRUE(read.Fields() == VeskoVal(value).Fields());

    base::MemoryInput cut({out.bytes.begin(), out.bytes.begin() + 10});
    VeskoVal part{.vel = 7, .velPct = 7};
    vesko::read(cut, part);
    EXPECT_FALSE(cut.ok);
    EXPECT_EQ(part.acc, 1);
    EXPECT_EQ(part.vel, 7);
    EXPECT_EQ(part.velPct, 7);
}

}  // namespace
}  // namespace engine::vesko
