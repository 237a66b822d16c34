#include "wrapper/report/balancer.h"

#include <cfloat>
#include <gtest/gtest.h>
#include <map>

namespace wrapper {
namespace {

constexpr double none = DBL_MAX;

TEST(Balancer, TypedValuesAreWholeOrMissing) {
    const struct {
        APS typed;
        bool ap, aps;  // usable, without and with the speed
        APS repaired;
    } cases[] = {
        {{none, none, none}, true, true, {none, none, none}},
        {{FLT_MAX, FLT_MAX, FLT_MAX}, true, true, {none, none, none}},
        {{2, 45, 1500}, true, true, {2, 45, 1500}},
        {{2, -45, 0}, true, false, {2, -45, none}},
        {{2, 0, none}, true, false, {2, 0, none}},
        {{2, none, 1500}, false, false, {2, none, 1500}},
        {{0, 45, 1500}, false, false, {none, 45, 1500}},
        {{-1, FLT_MAX, -1}, false, false, {none, none, none}},
        {{none, none, 1500}, true, false, {none, none, 1500}},
    };
    for (const auto& [typed, ap, aps, repaired] : cases) {
        SCOPED_TRACE(&typed - &cases[0].typed);
        AP pair = {typed.amplitude, typed.phase};
        APS triple = typed;
        EXPECT_EQ(checkAp(pair), ap);
        EXPECT_EQ(checkAps(triple), aps);
        repairAp(pair);
        repairAps(triple);
        EXPECT_EQ(pair.amplitude, repaired.amplitude);
        EXPECT_EQ(pair.phase, repaired.phase);
        EXPECT_EQ(triple.amplitude, repaired.amplitude);
        EXPECT_EQ(triple.phase, repaired.phase);
        EXPECT_EQ(triple.speed, repaired.speed);
    }
}

TEST(Balancer, TrialMassesMayBeTakenAway) {
    for (const auto& [mass, isUsable] :
         std::map<double, bool>{{10, true}, {-10, true}, {0, false}, {none, false}})
        EXPECT_EQ(checkTrial(mass), isUsable) << mass;
}

}  // namespace
}  // namespace wrapper
