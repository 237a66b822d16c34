#include "engine/filter.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

#include "failedchecks.h"
#include "mathm/iircoefreader.h"
#include "shipped.h"

namespace {

using namespace engine;

constexpr double pi = std::numbers::pi;

class Filters : public Instrument {
protected:
    Filters() {
        const std::string iir = Shipped("iir/");
        mathm::SetIirCoefPaths(iir + "lp.txt", iir + "hp.txt", iir + "ihp.txt", iir + "iihp.txt");
    }

    /// The last logged line tells of this failed check.
    void ExpectLogged(const std::string& check, const std::string& function) {
        const Lines lines = FailedChecks(Logged());
        ASSERT_FALSE(lines.empty()) << check;
        EXPECT_EQ(lines.back(), check + " in " + function + ", engine/filter");
    }

    /// The amplitude of a sine of 1 at `f` behind the filter, once it has settled.
    template <class Filter>
    static double Gain(Filter& filter, double fs, double f) {
        PinSignal in;
        std::vector<float> samples(8192);
        in.data = samples.data();
        in.datalen = in.readylen = 8192;
        EXPECT_TRUE(filter.Set({&in, fs, 50}));
        return Gain(filter, samples, fs, f);
    }
    static double Gain(Filter& filter, std::vector<float>& samples, double fs, double f) {
        const auto& signal = dynamic_cast<SignalFilter&>(filter);
        const PinSignal* out = nullptr;
        EXPECT_TRUE(signal.GetOutput(out));
        float peak = 0;
        for (int64_t i = 0, block = 0; block < 12; ++block) {
            for (float& sample : samples)
                sample = static_cast<float>(std::sin(2 * pi * f * static_cast<double>(i++) / fs));
            EXPECT_TRUE(filter.Process());
            if (block == 11) peak = *std::max_element(out->data, out->data + out->readylen);
        }
        return peak;
    }

    PinSignal signal;
    PinTrig trig;
};

TEST_F(Filters, IntegrateAtEveryRate) {
    for (const double fs : {2048., 16384., 32768., 65536., 196608.}) {
        SCOPED_TRACE(fs);
        const double f = 800, omega = 2 * pi * f;
        FilterLp lp;
        FilterHp hp;
        FilterHpi hpi;
        FilterHpii hpii;
        EXPECT_LT(Gain(lp, fs, f), 1e-3);
        EXPECT_NEAR(Gain(hp, fs, f), 1, 0.005);
        EXPECT_NEAR(Gain(hpi, fs, f) * omega, 1, 0.01);
        EXPECT_NEAR(Gain(hpii, fs, f) * omega * omega, 1, 0.015);
        EXPECT_EQ(hp.GetIntegrals() + 10 * hpi.GetIntegrals() + 100 * hpii.GetIntegrals(), 210);
    }
}

/// A result is marked as long as an overload can still be in it.
TEST_F(Filters, TellForHowLongTheyRememberAnOverload) {
    constexpr double fs = 2048, f = 50, omega = 2 * pi * f;
    std::vector<float> samples(256);
    signal.data = samples.data();
    signal.datalen = signal.readylen = 256;
    FilterHp hp;
    FilterHpi hpi;
    FilterHpii hpii;
    for (const auto& [filter, gain] :
         {std::pair<FilterIir*, double>{&hp, 1}, {&hpi, 1 / omega}, {&hpii, 1 / omega / omega}}) {
        const PinSignal* out = nullptr;
        ASSERT_TRUE(filter->Set({&signal, fs, 1}) && filter->GetOutput(out));
        for (double time = 0; time < 0.2 + out->initSeconds;) {
            for (float& sample : samples) {
                sample = time < 0.2 ? 14000 : static_cast<float>(100 * std::sin(omega * time));
                time += 1 / fs;
            }
            ASSERT_TRUE(filter->Process());
        }
        float peak = 0;
        for (int i = 0; i < out->readylen; ++i)
            peak = std::max(peak, std::abs(out->data[i]));
        EXPECT_NEAR(peak / gain, 100, 10) << filter->Type();
    }
}

TEST_F(Filters, TakeTheCalibrationOfTheirIntegrationOnly) {
    std::vector<float> samples(8192);
    signal.data = samples.data();
    signal.datalen = signal.readylen = 8192;
    FilterHp hp;
    FilterHpi hpi;
    FilterHpii hpii;
    const double omega = 2 * pi * 500;
    for (const auto& [filter, gain] :
         {std::pair<FilterIir*, double>{&hp, 1}, {&hpi, 3 / omega}, {&hpii, 5 / omega / omega}}) {
        ASSERT_TRUE(filter->Set({&signal, 8192, 1}));
        filter->SetCalInt1(2);
        filter->SetCalInt2(7);
        filter->SetCalInt1(3);
        filter->SetCalInt2(5);
        EXPECT_NEAR(Gain(*filter, samples, 8192, 500) / gain, 1, 0.01) << filter->Type();
    }
}

TEST_F(Filters, OfDesignFilesCheckWhatTheyGet) {
    std::vector<float> samples(100);
    signal.data = samples.data();
    signal.datalen = 100;
    signal.readylen = 30;
    FilterLp filter;
    EXPECT_FALSE(filter.Set({nullptr, 65536, 1000}));
    ExpectLogged("pinSignal", "Set");
    EXPECT_FALSE(filter.Set({&signal, 0, 1000}));
    ExpectLogged("fs > 0.0", "Set");
    EXPECT_FALSE(filter.Set({&signal, 1000, 1000}));
    ExpectLogged("fcut < fs", "Set");
    const PinSignal* out = nullptr;
    EXPECT_FALSE(filter.GetOutput(out));
    ExpectLogged("pinSignal->IsInitialized()", "GetOutput");

    ASSERT_TRUE(filter.Set({&signal, 65536, 0.5}));
    EXPECT_TRUE(filter.IsEq({&signal, 65536, 0.5}));
    EXPECT_FALSE(filter.IsEq({&signal, 65536, 0.6}));
    EXPECT_DOUBLE_EQ(filter.GetInitSeconds(), 6);
    ASSERT_TRUE(filter.GetOutput(out));
    EXPECT_EQ(out->readylen, 0);
    EXPECT_TRUE(filter.Process());
    EXPECT_EQ(out->readylen, 30) << "a part of a frame is no fault here";
    filter.Reset();
    EXPECT_EQ(out->readylen, 0);
    EXPECT_EQ(filter.Description(), "LP: fs = 65536, fcut = 0.5, pinIn = " + std::to_string(signal.id) +
                                        ", pinOut = " + std::to_string(out->id));

    mathm::pathLp = folder.Path("none");
    EXPECT_FALSE(filter.Set({&signal, 65536, 1000}));
    ExpectLogged("OnSet(fs, fcut)", "Set");
}

TEST_F(Filters, KeepMarksInStep) {
    std::vector<uint8_t> marks(9);
    trig.data = marks.data();
    trig.datalen = trig.readylen = 9;
    trig.delay = 5;
    trig.numerator = 2;

    TrigDelayer delayer;
    DecimatorTrig decimator;
    const PinTrig *delayed = nullptr, *out = nullptr;
    ASSERT_TRUE(delayer.Set({&trig, 2}));
    ASSERT_TRUE(delayer.GetOutput(delayed));
    ASSERT_TRUE(decimator.Set({delayed, 3}));
    ASSERT_TRUE(decimator.GetOutput(out));
    EXPECT_EQ(delayer.GetTrigDelay(), 9);
    EXPECT_EQ(decimator.GetTrigDelay(), 9);
    EXPECT_EQ(out->numerator, 6);
    EXPECT_EQ(out->datalen, 3);

    const auto process = [&](const std::vector<uint8_t>& frame) {
        std::ranges::copy(frame, marks.begin());
        EXPECT_TRUE(delayer.Process());
        EXPECT_TRUE(decimator.Process());
        return std::vector<uint8_t>(out->data, out->data + out->readylen);
    };
    using Marks = std::vector<uint8_t>;
    EXPECT_EQ(process({0, 1, 0, 0, 0, 0, 0, 1, 0}), (Marks{0, 1, 0}));
    EXPECT_EQ(process({0, 0, 0, 0, 0, 0, 0, 0, 1}), (Marks{1, 0, 0}));
    EXPECT_FALSE(out->merged);
    EXPECT_EQ(process({1, 0, 0, 0, 1, 2, 0, 0, 1}), (Marks{1, 0, 3}));
    EXPECT_TRUE(out->merged);

    decimator.Reset();
    delayer.Reset();
    EXPECT_EQ(process({0, 0, 0, 0, 0, 0, 0, 0, 0}), (Marks{0, 0, 0})) << "forgotten";
    EXPECT_TRUE(out->merged);

    trig.readylen = 4;
    EXPECT_TRUE(delayer.Process());
    EXPECT_EQ(delayed->readylen, 4);
    EXPECT_FALSE(decimator.Process());
    ExpectLogged("m_pinIn->readylen == m_pinIn->datalen", "Process");

    ASSERT_TRUE(delayer.Set({&trig, 0}));
    marks = {1, 0, 0, 1, 0, 0, 0, 0, 0};
    EXPECT_TRUE(delayer.Process());
    EXPECT_EQ(Marks(delayed->data, delayed->data + 4), (Marks{1, 0, 0, 1}));

    EXPECT_FALSE(delayer.Set({&trig, -1}));
    ExpectLogged("m_filter.Set(cnt)", "Set");
    EXPECT_FALSE(decimator.Set({&trig, 2}));
    ExpectLogged("pin->datalen % factor == 0", "Set");

    // Marks of an interpolated signal that is decimated again get a reduced fraction: 2/2, not 6/6.
    trig.denominator = 6;
    ASSERT_TRUE(decimator.Set({&trig, 3}));
    EXPECT_EQ(out->numerator, 2);
    EXPECT_EQ(out->denominator, 2);
}

/// The filters shift a signal. With the delay that chains give it, a mark meets its sample again.
TEST_F(Filters, ChangeTheRate) {
    std::vector<float> samples(8190);
    std::vector<uint8_t> marks(8190);
    signal.data = samples.data();
    trig.data = marks.data();
    signal.datalen = signal.readylen = trig.datalen = trig.readylen = 8190;
    for (const int factor : {2, 3}) {
        SCOPED_TRACE(factor);
        const int at = 4002;
        std::ranges::fill(samples, 0);
        std::ranges::fill(marks, 0);
        samples[at] = marks[at] = 1;

        FirDecimator down;
        FirInterpolator up;
        TrigDelayer delayer;
        DecimatorTrig decimator;
        const PinSignal *low = nullptr, *high = nullptr;
        const PinTrig *delayed = nullptr, *mark = nullptr;
        ASSERT_TRUE(down.Set({&signal, factor}));
        ASSERT_TRUE(down.GetOutput(low));
        ASSERT_TRUE(up.Set({low, factor}));
        ASSERT_TRUE(up.GetOutput(high));
        ASSERT_TRUE(delayer.Set({&trig, factor == 2 ? 43 : 65}));
        ASSERT_TRUE(delayer.GetOutput(delayed));
        ASSERT_TRUE(decimator.Set({delayed, factor}));
        ASSERT_TRUE(decimator.GetOutput(mark));
        for (Filter* filter : {static_cast<Filter*>(&down), static_cast<Filter*>(&up),
                               static_cast<Filter*>(&delayer), static_cast<Filter*>(&decimator)})
            EXPECT_TRUE(filter->Process());

        ASSERT_EQ(low->readylen, 8190 / factor);
        ASSERT_EQ(high->readylen, 8190);
        const auto peak = std::max_element(low->data, low->data + low->readylen) - low->data;
        const auto marked = std::max_element(mark->data, mark->data + mark->readylen) - mark->data;
        EXPECT_LE(std::abs(peak - marked), 1);
        const auto back = std::max_element(high->data, high->data + high->readylen) - high->data;
        EXPECT_NEAR(static_cast<double>(back), at + (factor == 2 ? 86 : 129), 1);

        EXPECT_TRUE(down.IsEq({&signal, factor}));
        EXPECT_FALSE(down.IsEq({&signal, 5 - factor}));
        signal.readylen = 4095;
        EXPECT_FALSE(down.Process());
        ExpectLogged("m_pinIn->readylen == m_pinIn->datalen", "Process");
        signal.readylen = 0;
        EXPECT_TRUE(down.Process());
        EXPECT_EQ(low->readylen, 0);
        signal.readylen = 8190;
    }
    signal.datalen = 8192;
    FirDecimator down;
    EXPECT_FALSE(down.Set({&signal, 3}));
    ExpectLogged("pinSignal->datalen % factor == 0", "Set");
    EXPECT_FALSE(down.Set({&signal, 4}));
    ExpectLogged("m_filter.Set(pinSignal->datalen, factor)", "Set");
}

TEST_F(Filters, FollowTheEnvelope) {
    std::vector<float> samples = {-1, 5, 1, 4.99f, 6, 0};
    signal.data = samples.data();
    signal.datalen = signal.readylen = 6;
    Enveloper enveloper;
    const PinSignal* out = nullptr;
    ASSERT_TRUE(enveloper.Set({&signal, 65536}));
    ASSERT_TRUE(enveloper.GetOutput(out));
    EXPECT_TRUE(enveloper.Process());
    const double decay = std::exp(-212.7659574468085 / 65536);
    const double expected[] = {0, 5, 5 * decay, 4.99, 6, 6 * decay};
    for (int i = 0; i < 6; ++i)
        EXPECT_NEAR(out->data[i], expected[i], 1e-5) << i;
    samples[0] = 0;
    enveloper.Reset();
    EXPECT_TRUE(enveloper.Process());
    EXPECT_NEAR(out->data[0], 6 * decay * decay, 1e-5) << "held from frame to frame";

    signal.datalen = 5;
    EXPECT_FALSE(enveloper.Set({&signal, 65536}));
    ExpectLogged("pinSignal->datalen % 2 == 0", "Set");
}

}  // namespace
