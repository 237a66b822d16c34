#include "kovra/extra/signal.h"

#include <cfloat>
#include <gtest/gtest.h>
#include <typeinfo>

#include "kovra/extra/signalmath.h"
#include "kovra/extra/signaltransform.h"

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

    last.SetUnit(SignalUnitCommon::none);
    EXPECT_TRUE(last.GetUnit().GetUnit() == Unit::no_unit);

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
    source.SetUnit(SignalUnitCommon::none);  // the unit that the source has already
    EXPECT_EQ(pull(0), 3);
    source.SetUnit(SignalUnitCommon::deg);
    EXPECT_TRUE(second.IsInvalidSetup());
    EXPECT_EQ(pull(0), 4);
    first.output.InvalidateSamples(7);  // nothing depends on a packet that was never computed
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
    source.GetPacket(0).m_samples = {4};  // computed again only when something is marked as changed
    ExpectNear(view.Output().GetValidatedSamples(0), {3000});
    source.GetSamplesForEdit(0) = {3};

    // Peaks in one unit say nothing about those in the next.
    SignalCharacteristics& peaks = SignalCharacteristicsAmpl::Retype(view.Output().GetCharacteristics(0));
    view.Output().ValidateSamples(0);
    EXPECT_NEAR(peaks.GetMaxMax(), 3000, 1e-9);
    view.Set(In(Unit::inch_in_sec));
    view.Output().ValidateSamples(0);
    EXPECT_NEAR(peaks.GetMaxMax(), 3 / 0.0254, 1e-9);
    source.ResetMaxMax();
    EXPECT_EQ(peaks.GetMaxMax(), -DBL_MAX);

    Signal milli("", SignalCharacteristicsAmpl::Create());
    milli.SetUnit(In(Unit::mm_in_sec));
    view.Output().SetSameUnit(&milli);
    ExpectNear(view.Output().GetValidatedSamples(0), {3000});

    view.Set(In(Unit::celsius));  // not related
    EXPECT_EQ(view.Output().GetValidatedSamples(0), (Samples{3}));
    EXPECT_FALSE(view.Output().HasOwnSamples());

    source.SetUnit(In(Unit::herz));
    view.Set(In(Unit::CPS));  // the same unit under another name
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
    const auto wider = std::make_shared<SignalAbscissa>(SignalAbscissa{.start = 0, .step = 2});
    ampl.SetAbscissa(wider);
    ExpectNear(view.Output().GetValidatedSamples(0), {5000, 79.57747154594767, 39.78873577297384});
    view.Output().SetAbscissa(std::make_shared<SignalAbscissa>());
    ExpectNear(view.Output().GetValidatedSamples(0), {5000, 159.15494309189535, 79.57747154594767});
    view.Output().SetSameAbscissa(&ampl);
    ExpectNear(view.Output().GetValidatedSamples(0), {5000, 79.57747154594767, 39.78873577297384});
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

    const double omega = 6.283185307179586;
    const Unit kilonewton = Unit::Create(21, PrefixKilo);
    ampl.SetUnit(frf(Unit::mm, Unit::newton));
    const struct {
        std::shared_ptr<SignalUnit> unit;
        int n;
        bool invert;
        double value;
    } cases[] = {
        {frf(Unit::newton, Unit::m_in_sec2), 2, true, omega * omega / 4000},
        {frf(Unit::newton, metre), 0, true, 1. / 4000},
        {frf(Unit::m_in_sec, Unit::newton), 1, false, 4000 / omega},
        {frf(metre, kilonewton), 0, false, 4},
        {frf(metre, Unit::newton), 0, false, 4000},
    };
    for (const auto& c : cases) {
        view.Set(c.unit);
        EXPECT_EQ(view.GetNumIntegrations(), c.n);
        EXPECT_EQ(view.GetInvert(), c.invert);
        EXPECT_NEAR(view.Output().GetValidatedSamples(0)[1], c.value, 1e-9 * c.value);
    }

    ampl.SetUnit(frf(metre, Unit::m_in_sec2));
    view.Set(frf(Unit::m_in_sec, metre));  // phases are turned for up to two integrations only
    EXPECT_EQ(view.GetNumIntegrations(), 3);
    EXPECT_EQ(phaseView.Output().GetValidatedSamples(0), (Samples{30, FLT_MAX}));
}

TEST(SignalTransform, DisplaysDetectorAndDecibels) {
    Source source("A", {1, 0}, In(Unit::mm));
    TransformAmplDisplayUnit display(source);
    const auto unit = [](AxeMetrics metric, ValueTypes type = ValueTypes::PeakPeak, double dbRef = 1) {
        return std::make_shared<SignalUnitAmpl>(Unit::mm, type, metric, dbRef, FftOutput{});
    };
    const auto show = [&](std::shared_ptr<SignalUnit> wanted) {
        display.Set(std::move(wanted));
        return display.Output().GetValidatedSamples(0);
    };
    ExpectNear(show(unit(AxeMetrics::Linear, ValueTypes::ZeroPeak)), {1.4142135623730951, 0});
    ExpectNear(show(unit(AxeMetrics::Db, ValueTypes::Rms, 0.1)), {20, DBL_MAX});
    ExpectNear(show(unit(AxeMetrics::Linear)), {2.8284271247461903, 0});
    EXPECT_NEAR(display.Output().GetCharacteristics(0).GetMax(), 2.8284271247461903, 1e-9);
    ExpectNear(show(unit(AxeMetrics::Db)), {9.030899869919436, DBL_MAX});

    // The peaks follow those of the input, the largest one too.
    SignalCharacteristics& peaks = display.Output().GetCharacteristics(0);
    EXPECT_NEAR(peaks.GetMaxMax(), 9.030899869919436, 1e-9);
    source.GetSamplesForEdit(0) = {10};
    EXPECT_NEAR(peaks.GetMaxMax(), 29.030899869919436, 1e-9);
    source.GetSamplesForEdit(0) = {1};
    EXPECT_NEAR(peaks.GetMax(), 9.030899869919436, 1e-9);
    EXPECT_NEAR(peaks.GetMaxMax(), 29.030899869919436, 1e-9);

    source.SetUnit(unit(AxeMetrics::Db));  // the unit that it shall be shown in
    EXPECT_EQ(show(unit(AxeMetrics::Db)), (Samples{1}));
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
        peak.GetMax();  // the peak of the old samples, which must not stay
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

    InvertPhase_I(values);
    EXPECT_EQ(values, (Samples{-180, -180.25, -180}));

    values = {1, 1};
    IntegrateAmplitude_I(values, {.start = 0, .step = 1}, 3);
    EXPECT_EQ(values, (Samples{1, 1}));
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

TEST(SignalMath, WorksOnArraysAndVectorsAlike) {
    const Samples source{1, -2, 3};
    Samples array(3), vector;
    Copy(source.data(), array.data(), 3);
    EXPECT_EQ(array, source);
    AddC(source.data(), 5, array.data(), 3);
    AddC(source, 5, vector);
    EXPECT_EQ(array, (Samples{6, 3, 8}));
    EXPECT_EQ(vector, array);
    AddC_I(3, array.data(), 2);
    EXPECT_EQ(array, (Samples{9, 6, 8}));
    MulC_I(2, array.data(), 2);
    EXPECT_EQ(array, (Samples{18, 12, 8}));
    double max;
    Max(source, max);
    EXPECT_EQ(max, 3);
}
