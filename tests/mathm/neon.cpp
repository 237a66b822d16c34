#include "mathm/neon.h"

#include <cfloat>
#include <cmath>
#include <complex>
#include <gtest/gtest.h>
#include <numbers>
#include <random>

#include "mathm/fft.h"
#include "mathm/fir.h"

namespace {

constexpr double pi = std::numbers::pi;

std::vector<float> Noise(int count) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> value(-1, 1);
    std::vector<float> noise(count);
    for (float& sample : noise)
        sample = value(random);
    return noise;
}

/// One line of the transform, by its definition.
std::complex<double> Line(const std::vector<float>& samples, int k) {
    std::complex<double> sum;
    const auto n = static_cast<int64_t>(samples.size());
    for (int64_t i = 0; i < n; ++i)
        sum += double(samples[i]) * std::polar(1., -2 * pi * static_cast<double>(i * k % n) / n);
    return sum;
}

TEST(Fft, IsTheTransformByItsDefinition) {
    neon::Fft fft;
    for (const int n : {64, 1024, 65536, 64, 524288}) {
        SCOPED_TRACE(n);
        ASSERT_TRUE(fft.Set(n));
        const std::vector<float> in = Noise(n), copy = in;
        std::vector<float> out(n + 2);
        fft.Process(in.data(), out.data());
        EXPECT_EQ(in, copy);
        EXPECT_EQ(out[1], 0);
        EXPECT_EQ(out[n + 1], 0);
        for (const int k : {0, 1, 7, n / 4, n / 2 - 1, n / 2}) {
            const std::complex<double> line = Line(in, k);
            EXPECT_NEAR(out[2 * k], line.real(), 1e-5 * std::sqrt(n)) << k;
            EXPECT_NEAR(out[2 * k + 1], line.imag(), 1e-5 * std::sqrt(n)) << k;
        }
    }
    for (const int n : {0, -2, 65})
        EXPECT_FALSE(fft.Set(n)) << n;
}

TEST(Fft, ReadsRmsValuesAndTheMean) {
    constexpr int n = 256;
    std::vector<float> in(n), out(n + 2);
    for (int i = 0; i < n; ++i)
        in[i] = static_cast<float>(3 + 2 * std::cos(2 * pi * 5 * i / n + pi / 3));
    for (const bool against : {false, true}) {
        mathm::Fft fft;
        ASSERT_TRUE(fft.Set(n, against));
        fft.Process(in, out);
        EXPECT_NEAR(out[0], 3, 1e-5);
        EXPECT_NEAR(std::hypot(out[10], out[11]), std::numbers::sqrt2, 1e-5);
        EXPECT_NEAR(std::atan2(out[11], out[10]), against ? -pi / 3 : pi / 3, 1e-5);
    }
}

/// y[i] = sum of taps[t] x[i - t], nothing before the first sample.
std::vector<double> Filtered(std::span<const float> taps, const std::vector<float>& in) {
    std::vector<double> out(in.size());
    for (size_t i = 0; i < in.size(); ++i)
        for (size_t t = 0; t < taps.size() && t <= i; ++t)
            out[i] += static_cast<double>(taps[t]) * in[i - t];
    return out;
}

TEST(Fir, ChangesTheRateByItsDefinitionAcrossBlocks) {
    constexpr int blocks = 5;
    for (const int factor : {2, 3})
        // Blocks shorter and longer than the filter. Outputs are computed 32 at a time, and only 768 divides
        // evenly.
        for (const int length : {6, 60, 768, 8190}) {
            SCOPED_TRACE(testing::Message() << factor << " " << length);
            const auto taps = mathm::GetFirTaps(factor);
            const std::vector<float> in = Noise(blocks * length);

            neon::FirDecimator down;
            down.Set(taps, factor, length);
            std::vector<float> out(in.size() / factor);
            for (int i = 0; i < blocks; ++i)
                down.Process(&in[i * length], &out[i * length / factor]);
            std::vector<double> expected = Filtered(taps, in);
            for (size_t i = 0; i < out.size(); ++i)
                ASSERT_NEAR(out[i], expected[i * factor], 2e-6) << i;

            std::vector<float> spread(in.size() * factor);
            for (size_t i = 0; i < in.size(); ++i)
                spread[i * factor] = in[i] * factor;
            neon::FirInterpolator up;
            up.Set(taps, factor, length);
            out.resize(spread.size());
            for (int i = 0; i < blocks; ++i)
                up.Process(&in[i * length], &out[i * length * factor]);
            expected = Filtered(taps, spread);
            for (size_t i = 0; i < out.size(); ++i)
                ASSERT_NEAR(out[i], expected[i], 4e-6) << i;
        }
}

TEST(Fir, TapsPassTheBandAndStopWhatWouldFoldIntoIt) {
    struct Case {
        int factor, length;
        double gain, pass, stop, rejection;
    };
    for (const Case& c :
         {Case{2, 87, 0.999312, 0.199, 0.25, -98.2}, Case{3, 130, 0.999343, 0.1327, 1 / 6., -97.7}}) {
        SCOPED_TRACE(c.factor);
        const auto taps = mathm::GetFirTaps(c.factor);
        ASSERT_EQ(taps.size(), c.length);
        const auto level = [&](double f) {
            std::complex<double> sum;
            for (int t = 0; t < c.length; ++t)
                sum += double(taps[t]) * std::polar(1., -2 * pi * f * t);
            return std::abs(sum);
        };
        EXPECT_NEAR(level(0), c.gain, 1e-6);
        for (double f = 0; f <= 0.5; f += 1 / 4096.) {
            const double db = 20 * std::log10(level(f) / c.gain);
            if (f <= c.pass) {
                EXPECT_NEAR(db, 0, 0.1) << f;
            }
            if (f >= c.stop) {
                EXPECT_LT(db, c.rejection) << f;
            }
        }
    }
    EXPECT_TRUE(mathm::GetFirTaps(4).empty());
}

TEST(Neon, TakesTheSmallestNumbersForZeroWhenAsked) {
    neon::flushDenormals();
    volatile float small = FLT_MIN;
    small = small / 2;
    EXPECT_EQ(small, 0);
}

}  // namespace
