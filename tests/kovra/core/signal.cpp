#include <cfloat>
#include <gtest/gtest.h>
#include <typeinfo>

#include "kovra/core/Kovra_Signal.h"
#include "kovra/core/Kovra_SignalMath.h"
#include "kovra/core/Kovra_SignalTransform.h"

using namespace kovra;

namespace {

using Samples = std::vector<double>;

std::shared_ptr<SignalUnit> In(const Unit& unit) {
    return std::make_shared<SignalUnitCommon>(unit);
}

/// An amplitude signal of one packet.
struct Source : Signal {
    Source(const char* label, const Samples& samples,
           std::shared_ptr<SignalUnit> unit = SignalUnitCommon::none)
        : Signal(label, SignalCharacteristicsAmpl::Create()) {
        SetUnit(std::move(unit));
        GetSamplesForEdit(0) = samples;
    }
};

void ExpectNear(const Samples& actual, const Samples& expected) {
    ASSERT_EQ(actual.size(), expected.size());
    for (size_t i = 0; i < actual.size(); ++i)
        EXPECT_NEAR(actual[i], expected[i], 1e-9 * std::max(1., std::abs(expected[i]))) << i;
}

}  // namespace

TEST(Signal, DerivedSignalReadsThroughItsLinks) {
    Source source("A", {1, 2}, In(Unit::mm));
    Signal derived(source, nullptr), last(derived, nullptr);
    EXPECT_EQ(last.GetLabel(), "A");
    EXPECT_TRUE(last.GetUnit().GetUnit() == Unit::mm);
    EXPECT_EQ(last.GetSamples(0), (Samples{1, 2}));
    EXPECT_EQ(last.GetFront(0), source.GetFront(0));
    EXPECT_EQ(last.GetFront(7), nullptr);
    EXPECT_EQ(&std::as_const(last).GetPacket(0), &SignalPacket::def);

    last.SetSameSamples(&last);
    EXPECT_TRUE(last.GetSamples(0).empty());
    last.Zeroes(4, 0);
    EXPECT_EQ(last.GetSamples(0), Samples(4));
    EXPECT_EQ(source.GetSamples(0).size(), 2u);
}

TEST(Signal, PacketsGetTheCharacteristicsOfTheFirst) {
    Source source("A", {1});
    EXPECT_EQ(typeid(source.GetCharacteristics(5)), typeid(SignalCharacteristicsAmpl));
    EXPECT_THROW(SignalCharacteristicsTime::Retype(source.GetCharacteristics(5)), std::bad_cast);
    EXPECT_EQ(source.GetCharacteristics(5).GetMax(), 0);

    Signal derived(source, nullptr);
    EXPECT_EQ(derived.GetPacket(5).GetCharacteristics().GetMax(), 0);
}

TEST(Signal, RemembersTheLargestPeakUntilReset) {
    Source source("A", {-3, 2});
    SignalCharacteristics& peaks = source.GetCharacteristics(0);
    EXPECT_EQ(peaks.GetMax(), 3);
    source.GetSamplesForEdit(0) = {1, -1};
    EXPECT_EQ(peaks.GetMax(), 1);
    EXPECT_EQ(peaks.GetMaxMax(), 3);
    source.ResetMaxMax();
    EXPECT_EQ(peaks.GetMaxMax(), -DBL_MAX);
    source.Invalidate();
    EXPECT_EQ(peaks.GetMaxMax(), 1);
}

TEST(Signal, ComputesOnlyWhatIsAskedFor) {
    struct Counting : SignalTransform {
        explicit Counting(Signal& input) : output(input, this) {}
        void ValidateSetup() override { m_setupValid = true; }
        void ValidateSamples(uint32_t index) override {
            if (!IsInvalidSamples(index)) return;
            ++computed;
            m_samplesValid[index] = true;
        }
        Signal output;
        int computed = 0;
    };
    Source source("A", {1});
    Counting first(source), second(first.output);
    const auto pull = [&](uint32_t index) {
        first.output.ValidateSamples(index);
        second.output.ValidateSamples(index);
        return second.computed;
    };
    EXPECT_EQ(pull(0), 1);
    EXPECT_EQ(pull(0), 1);
    EXPECT_EQ(pull(1), 2);
    source.InvalidateSamples(0);
    EXPECT_EQ(pull(1), 2);
    EXPECT_EQ(pull(0), 3);
    source.SetUnit(SignalUnitCommon::none);  // as it is
    EXPECT_EQ(pull(0), 3);
    source.SetUnit(SignalUnitCommon::deg);
    EXPECT_TRUE(second.IsInvalidSetup());
    EXPECT_EQ(pull(0), 4);
    first.output.InvalidateSamples(7);  // was never computed, so nothing depends on it
    second.output.GetSamplesForEdit(7) = {5};
    first.output.InvalidateSamples(7);
    EXPECT_FALSE(second.IsInvalidSamples(7));
}

TEST(SignalTransform, ShowsAnotherUnit) {
    Source source("v", {1, 2}, In(Unit::m_in_sec));
    TransformViewUnit view(source);
    EXPECT_EQ(view.Output().GetValidatedSamples(0), (Samples{1, 2}));

    view.Set(In(Unit::mm_in_sec));
    ExpectNear(view.Output().GetValidatedSamples(0), {1000, 2000});
    EXPECT_TRUE(view.Output().HasOwnSamples());
    EXPECT_EQ(view.Output().GetLabel(), "v");
    source.GetSamplesForEdit(0) = {3};
    ExpectNear(view.Output().GetValidatedSamples(0), {3000});

    view.Set(In(Unit::celsius));  // not related
    EXPECT_EQ(view.Output().GetValidatedSamples(0), (Samples{3}));
    EXPECT_FALSE(view.Output().HasOwnSamples());
}

TEST(SignalTransform, IntegratesSpectraAndTurnsTheirPhase) {
    Source ampl("A", {5, 1, 1}, In(Unit::m_in_sec));
    Source phase("P", {100, -90, DBL_MAX}, SignalUnitCommon::deg);
    TransformAmplViewUnit view(ampl);
    TransformPhaseViewUnit phaseView(phase, view);
    phaseView.SetSignalProperties(true);
    EXPECT_EQ(phaseView.Output().GetValidatedSamples(0), (Samples{100, -90, DBL_MAX}));

    view.Set(In(Unit::mm));
    ExpectNear(view.Output().GetValidatedSamples(0), {5000, 159.15494309189535, 79.57747154594767});
    EXPECT_EQ(phaseView.Output().GetValidatedSamples(0), (Samples{-170, 0, DBL_MAX}));
    phaseView.Set(true);
    EXPECT_EQ(phaseView.Output().GetValidatedSamples(0), (Samples{190, 0, DBL_MAX}));
    view.Set(In(Unit::m_in_sec));
    EXPECT_EQ(phaseView.Output().GetValidatedSamples(0), (Samples{100, 270, DBL_MAX}));
}

TEST(SignalTransform, InvertsFrequencyResponses) {
    const auto frf = [](const Unit& input, const Unit& output) {
        return std::make_shared<SignalUnitFrf>(input, output, AxeMetrics::Linear);
    };
    const Unit metre = Unit::Create(2, PrefixNone);
    Source ampl("A", {0, 4}, frf(Unit::newton, Unit::m_in_sec2));
    Source phase("P", {30, FLT_MAX}, SignalUnitCommon::deg);
    TransformFrfViewUnit view(ampl);
    TransformPhaseViewUnit phaseView(phase, view);
    TransformSwapSignals swap(ampl, phase, view);
    EXPECT_EQ(swap.Output1().ValidateSetup().GetLabel(), "A");

    view.Set(frf(metre, Unit::newton));
    EXPECT_EQ(view.GetNumIntegrations(), 2);
    EXPECT_TRUE(view.GetInvert());
    ExpectNear(view.Output().GetValidatedSamples(0), {0, 9.869604401089358});
    EXPECT_EQ(phaseView.Output().GetValidatedSamples(0), (Samples{150, FLT_MAX}));
    EXPECT_EQ(swap.Output1().GetValidatedSamples(0), phase.GetSamples(0));
    EXPECT_EQ(swap.Output1().GetLabel(), "P");
    EXPECT_EQ(swap.Output2().GetLabel(), "A");

    view.Set(frf(Unit::celsius, Unit::newton));  // not related
    EXPECT_EQ(view.Output().GetValidatedSamples(0), (Samples{0, 4}));
    EXPECT_FALSE(view.GetInvert());
}

TEST(SignalTransform, DisplaysDetectorAndDecibels) {
    Source source("A", {1, 0}, In(Unit::mm));
    TransformAmplDisplayUnit display(source);
    const auto show = [&](AxeMetrics metric) {
        display.Set(std::make_shared<SignalUnitAmpl>(Unit::mm, ValueTypes::PeakPeak, metric, 1, FftOutput{}));
        return display.Output().GetValidatedSamples(0);
    };
    ExpectNear(show(AxeMetrics::Linear), {2.8284271247461903, 0});
    ExpectNear(show(AxeMetrics::Db), {9.030899869919436, DBL_MAX});

    // The peaks follow those of the input, the largest one too.
    SignalCharacteristics& peaks = display.Output().GetCharacteristics(0);
    EXPECT_NEAR(peaks.GetMaxMax(), 9.030899869919436, 1e-9);
    source.GetSamplesForEdit(0) = {10};
    EXPECT_NEAR(peaks.GetMaxMax(), 29.030899869919436, 1e-9);
    source.GetSamplesForEdit(0) = {1};
    EXPECT_NEAR(peaks.GetMax(), 9.030899869919436, 1e-9);
    EXPECT_NEAR(peaks.GetMaxMax(), 29.030899869919436, 1e-9);
}

TEST(SignalTransform, ConvertsBetweenPolarAndCartesian) {
    Source re("Re", {0, 3, 2}), im("Im", {-1, 4});  // a missing value counts as 0
    TransformAmplPhase polar(re, im);
    TransformRealImag cartesian(polar.OutputAmpl(), polar.OutputPhase());
    ExpectNear(cartesian.OutputReal().GetValidatedSamples(0), {0, 3, 2});
    ExpectNear(cartesian.OutputImag().GetValidatedSamples(0), {-1, 4, 0});
    ExpectNear(polar.OutputAmpl().GetValidatedSamples(0), {1, 5, 2});
    ExpectNear(polar.OutputPhase().GetValidatedSamples(0), {-90, 53.13010235415598, 0});
    EXPECT_TRUE(polar.OutputPhase().GetUnit() == SignalUnitCommon::deg.get());
    EXPECT_EQ(polar.OutputAmpl().GetLabel(), "A");
    EXPECT_EQ(cartesian.OutputImag().GetLabel(), "Im");
}

TEST(SignalTransform, AChangeReachesWhatDependsOnAnyOutput) {
    Source re("Re", {1}), im("Im", {0});
    TransformAmplPhase polar(re, im);
    Signal& phase = polar.OutputPhase();
    SignalCharacteristics& peak = phase.GetCharacteristics(0);
    TransformViewUnit view(phase);
    view.Set(In(Unit::Create(41, PrefixNone)));  // radians
    const auto expect = [&](double degrees) {
        peak.GetMax();  // of the result before
        ExpectNear(view.Output().GetValidatedSamples(0), {degrees * 0.017453292519943295});
        EXPECT_NEAR(peak.GetMax(), degrees, 1e-9);
    };
    expect(0);
    im.GetSamplesForEdit(0) = {1};
    expect(45);
    im.GetPacket(0).m_samples = {0};
    im.InvalidateAllSamples();
    expect(0);
    im.GetPacket(0).m_samples = {1};
    im.Invalidate();
    expect(45);
}

TEST(SignalMath, MeetsItsBounds) {
    Samples values{1, 10, 0, 1e-19};
    Decibel_I(values);
    EXPECT_EQ(values, (Samples{0, 20, DBL_MAX, DBL_MAX}));
    values = {-2, 4, 0};
    InvertAmlitude_I(values);
    EXPECT_EQ(values, (Samples{0, 0.25, 0}));
    IntegratePhase_I(values, -2, false);
    EXPECT_EQ(values, (Samples{180, 180.25, 180}));
    IntegratePhase_I(values, 3, false);
    EXPECT_EQ(values, (Samples{180, 180.25, 180}));

    values = {1, 1};
    IntegrateAmplitude_I(values, {.start = 0, .step = 1}, -2);
    ExpectNear(values, {0, 39.47841760435743});

    double min = 5, max = 5, peak = 5;
    MinMax(Samples(), min, max);
    AbsMax(Samples(), peak);
    EXPECT_EQ(min, 0);
    EXPECT_EQ(max, 0);
    EXPECT_EQ(peak, 0);
    AbsMax(Samples{-3, 2}, peak);
    EXPECT_EQ(peak, 3);
}
