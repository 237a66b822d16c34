#include "kovra/core/recalculate.h"

#include <cfloat>
#include <cmath>
#include <gtest/gtest.h>
#include <stdexcept>

using namespace kovra;

namespace {

constexpr double omega10Hz = 62.83185307179586;

struct Aps {
    double amplitude, phase, speed;

    bool Convert(const Unit& from, const Unit& to, bool againstRotation = false,
                 ValueTypes typeFrom = ValueTypes::Rms, ValueTypes typeTo = ValueTypes::Rms) {
        return RecalculateAPS_I(amplitude, phase, speed, &from, &to, &Unit::herz, &Unit::RPM, &typeFrom,
                                &typeTo, againstRotation);
    }
};

}  // namespace

TEST(Recalculate, ConvertsUnitAndDetectorTogether) {
    const ValueTypes rms = ValueTypes::Rms, peakPeak = ValueTypes::PeakPeak;
    double value;
    EXPECT_TRUE(RecalculateValue(10, value, &Unit::mm_in_sec, &Unit::inch_in_sec, &rms, &peakPeak));
    EXPECT_DOUBLE_EQ(value, 10 * 0.03937007874015748 * 2.8284271247461903);
    EXPECT_TRUE(RecalculateValue(100, value, &Unit::celsius, &Unit::fahrenheit));
    EXPECT_NEAR(value, 212, 1e-9);
    EXPECT_TRUE(RecalculateValueInverse(212, value, &Unit::celsius, &Unit::fahrenheit));
    EXPECT_NEAR(value, 100, 1e-9);
    EXPECT_TRUE(RecalculateValType(3, value, &peakPeak, &rms));
    EXPECT_DOUBLE_EQ(value, 3 * 0.35355339059327373);
    EXPECT_FALSE(RecalculateValType(3, value, &peakPeak, nullptr));
    EXPECT_EQ(value, 3);
}

TEST(Recalculate, RefusesWhatIsNotRelated) {
    const ValueTypes rms = ValueTypes::Rms, peakPeak = ValueTypes::PeakPeak;
    double value;
    EXPECT_FALSE(RecalculateValue(5, value, &Unit::mm_in_sec, &Unit::micron));
    EXPECT_EQ(value, DBL_MAX);
    EXPECT_FALSE(RecalculateValue(5, value, nullptr, &Unit::micron, &rms, &peakPeak));
    EXPECT_EQ(value, 5);
    // The conversion in place still converts the detector when the units are not related.
    EXPECT_FALSE(RecalculateValue_I(value, Unit::mm_in_sec, Unit::micron, rms, peakPeak));
    EXPECT_DOUBLE_EQ(value, 5 * 2.8284271247461903);
    EXPECT_THROW(RecalculateVal(5, Unit::mm_in_sec, Unit::micron), std::runtime_error);
    EXPECT_DOUBLE_EQ(RecalculateVal(5, Unit::mm, Unit::micron), 5000);
}

TEST(Recalculate, LeavesValuesInTheSameUnit) {
    // "No unit" is related to nothing, not even to itself.
    EXPECT_EQ(RecalculateVal(5, Unit::no_unit, Unit::no_unit), 5);
    EXPECT_EQ(RecalculateAmpl(5, 0, Unit::no_unit, Unit::no_unit), 5);
    Aps aps{5, 30, 10};
    EXPECT_TRUE(aps.Convert(Unit::no_unit, Unit::no_unit));
    EXPECT_EQ(aps.amplitude, 5);
}

TEST(Recalculate, NeverTakesABrokenValueForOneNotSet) {
    double value;
    EXPECT_TRUE(RecalculateValue(NAN, value, &Unit::mm, &Unit::micron));
    EXPECT_TRUE(std::isnan(value));
    EXPECT_FALSE(RecalculateValType(NAN, value, nullptr, nullptr));
    EXPECT_TRUE(std::isnan(value));
}

TEST(Recalculate, KeepsNotSetValuesNotSet) {
    const ValueTypes rms = ValueTypes::Rms, peakPeak = ValueTypes::PeakPeak;
    for (const double notSet : {DBL_MAX, double{FLT_MAX}, double{INFINITY}}) {
        double value;
        EXPECT_TRUE(RecalculateValue(notSet, value, &Unit::mm, &Unit::celsius, &peakPeak, &rms));
        EXPECT_EQ(value, DBL_MAX);
        EXPECT_TRUE(RecalculateValType(notSet, value, nullptr, nullptr));
        EXPECT_EQ(value, DBL_MAX);
        EXPECT_EQ(RecalculateVal(notSet, Unit::micron, Unit::mm), DBL_MAX);

        Aps aps{notSet, 30, 10};
        EXPECT_TRUE(aps.Convert(Unit::mm, Unit::mm_in_sec));
        EXPECT_EQ(aps.amplitude, DBL_MAX);
        EXPECT_EQ(aps.phase, 120);
        EXPECT_EQ(ap_2_complex(1.0, notSet), std::complex<double>(DBL_MAX, DBL_MAX));
        EXPECT_EQ(ap_2_complex(notSet, 1.0), std::complex<double>(DBL_MAX, DBL_MAX));
        double amplitude = 1, phase = 1;
        EXPECT_FALSE(IntegrateAps(amplitude, phase, notSet, 1, true));
        EXPECT_EQ(amplitude, DBL_MAX);
    }
}

TEST(Recalculate, IntegratesAtTheSpeed) {
    const struct {
        double phase;
        Unit from, to;
        bool againstRotation;
        double amplitude, turned;
    } cases[] = {
        {30, Unit::m_in_sec2, Unit::mm_in_sec, false, 1000 / omega10Hz, -60},
        {-120, Unit::m_in_sec2, Unit::mm_in_sec, false, 1000 / omega10Hz, 150},
        {170, Unit::m_in_sec2, Unit::mm_in_sec, true, 1000 / omega10Hz, -100},
        {90, Unit::m_in_sec2, Unit::mm_in_sec, true, 1000 / omega10Hz, 180},
        {-90, Unit::m_in_sec2, Unit::mm_in_sec, false, 1000 / omega10Hz, 180},
        {0, Unit::g, Unit::micron, false, 9806650 / omega10Hz / omega10Hz, 180},
        {10, Unit::mm, Unit::mm_in_sec, false, omega10Hz, 100},
        {10, Unit::mm, Unit::m_in_sec2, true, omega10Hz * omega10Hz / 1000, -170},
        {200, Unit::mm, Unit::micron, true, 1000, 200},
    };
    for (const auto& c : cases) {
        Aps aps{1, c.phase, 10};
        EXPECT_TRUE(aps.Convert(c.from, c.to, c.againstRotation));
        EXPECT_NEAR(aps.amplitude, c.amplitude, 1e-9 * c.amplitude);
        EXPECT_DOUBLE_EQ(aps.phase, c.turned);
        EXPECT_EQ(aps.speed, 600);
    }

    Aps peak{1, 0, 10};
    EXPECT_TRUE(peak.Convert(Unit::mm, Unit::mm, false, ValueTypes::ZeroPeak, ValueTypes::PeakPeak));
    EXPECT_EQ(peak.amplitude, 2);
}

TEST(Recalculate, NeedsASpeedOnlyToIntegrate) {
    for (const double speed : {0.0, -10.0, DBL_MAX}) {
        Aps aps{1, 30, speed};
        EXPECT_TRUE(aps.Convert(Unit::mm, Unit::micron));
        EXPECT_DOUBLE_EQ(aps.amplitude, 1000);

        aps = {1, 30, speed};
        EXPECT_FALSE(aps.Convert(Unit::mm, Unit::mm_in_sec));
        EXPECT_EQ(aps.amplitude, DBL_MAX);
        EXPECT_EQ(aps.phase, DBL_MAX);
        EXPECT_EQ(aps.speed, DBL_MAX);
        EXPECT_THROW(RecalculateAmpl(1, speed, Unit::mm, Unit::mm_in_sec), std::runtime_error);
    }
    EXPECT_NEAR(RecalculateAmpl(1, 10, Unit::mm, Unit::mm_in_sec), omega10Hz, 1e-9);
    EXPECT_THROW(RecalculateAmpl(1, 10, Unit::mm, Unit::celsius), std::runtime_error);

    Aps unrelated{1, 30, 10};
    EXPECT_FALSE(unrelated.Convert(Unit::mm, Unit::celsius));
    EXPECT_EQ(unrelated.speed, DBL_MAX);
}

TEST(Recalculate, TakesRelationsThatAreLookedUp) {
    double amplitude, phase, speed;
    // 600 RPM, to be shown in Hz
    EXPECT_TRUE(RecalculateAPS(1, 0, 600, amplitude, phase, speed, 1000, 1, 1 / 60., 1 / 60., true));
    EXPECT_NEAR(amplitude, 1000 / omega10Hz, 1e-9);
    EXPECT_EQ(phase, 90);
    EXPECT_DOUBLE_EQ(speed, 10);
    EXPECT_TRUE(RecalculateAPS(1, 0, DBL_MAX, amplitude, phase, speed, 1000, 0, 1 / 60., 1 / 60., true));
    EXPECT_EQ(amplitude, 1000);
    EXPECT_EQ(speed, DBL_MAX);
    EXPECT_FALSE(RecalculateAPS(1, 0, 600, amplitude, phase, speed, DBL_MAX, 0, 1, 1, true));
    EXPECT_EQ(speed, DBL_MAX);
    EXPECT_FALSE(RecalculateAPS(1, 0, 600, amplitude, phase, speed, 1, 0, DBL_MAX, 1, true));
    EXPECT_FALSE(RecalculateAPS(1, 0, 600, amplitude, phase, speed, 1, 1, 1, FLT_MAX, true));
    EXPECT_EQ(amplitude, DBL_MAX);
}

TEST(Recalculate, TellsWhatCouldNotBeConverted) {
    double amplitude, phase, speed;
    bool amplitudeOk, speedOk, integrationOk;
    const auto convert = [&](double s, const Unit& to, const Unit& speedTo) {
        return RecalculateApsEx(1, 30, s, amplitude, phase, speed, Unit::mm, to, Unit::RPM, speedTo,
                                amplitudeOk, speedOk, integrationOk, false);
    };
    EXPECT_TRUE(convert(600, Unit::mm_in_sec, Unit::herz));
    EXPECT_NEAR(amplitude, omega10Hz, 1e-9);
    EXPECT_EQ(phase, 120);
    EXPECT_DOUBLE_EQ(speed, 10);

    EXPECT_FALSE(convert(DBL_MAX, Unit::m_in_sec, Unit::herz));
    EXPECT_TRUE(amplitudeOk && speedOk && !integrationOk);
    EXPECT_EQ(amplitude, 1);

    EXPECT_FALSE(convert(600, Unit::celsius, Unit::herz));
    EXPECT_TRUE(!amplitudeOk && speedOk && integrationOk);

    EXPECT_FALSE(convert(600, Unit::micron, Unit::mm));
    EXPECT_TRUE(amplitudeOk && !speedOk && integrationOk);
    EXPECT_DOUBLE_EQ(amplitude, 1000);
    EXPECT_EQ(speed, DBL_MAX);
}

TEST(Recalculate, IntegratesFloatsWithinTheirOwnLimits) {
    float amplitude = 8, phase = 170;
    EXPECT_TRUE(IntegrateAps(amplitude, phase, 2, 2, true));
    EXPECT_EQ(amplitude, 2);
    EXPECT_EQ(phase, -10);
    EXPECT_FALSE(IntegrateAps(amplitude, phase, 2, 3, true));
    EXPECT_EQ(amplitude, 2);
    EXPECT_EQ(phase, -10);
    EXPECT_FALSE(IntegrateAps(amplitude, phase, FLT_MIN, 1, true));
    EXPECT_EQ(amplitude, FLT_MAX);
    EXPECT_EQ(phase, FLT_MAX);
    EXPECT_TRUE(IntegrateAps(amplitude, phase, 2, 1, true));
    EXPECT_EQ(amplitude, FLT_MAX);
    EXPECT_EQ(phase, FLT_MAX);

    const std::complex<double> up = ap_2_complex(2.0, 90.0);
    EXPECT_NEAR(up.real(), 0, 1e-15);
    EXPECT_EQ(up.imag(), 2);
}
