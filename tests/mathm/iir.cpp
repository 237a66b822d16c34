#include "mathm/iir.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <gtest/gtest.h>
#include <numbers>

#include "base/instrument.h"
#include "mathm/iircoefreader.h"
#include "shipped.h"

namespace {

using namespace mathm;
using Complex = std::complex<double>;

constexpr double pi = std::numbers::pi;
const std::string designs = Shipped("iir/");

/// The gain of an analogue Butterworth high-pass after the bilinear transform. For a low-pass, exchange `f`
/// and `cutoff`.
double Butterworth(double f, double cutoff, int order) {
    return 1 / std::sqrt(1 + std::pow(std::tan(pi * cutoff / 65536) / std::tan(pi * f / 65536), 2 * order));
}

/// What a block of the file does with a sine.
Complex Response(const IirCoefReader& reader, double f) {
    const Complex z = std::polar(1., -2 * pi * f / 65536);
    Complex gain = reader.GetScaleIn() * reader.GetScaleOut();
    for (const auto& [b0, b1, b2, a0, a1, a2] : reader.GetSections())
        gain *= (b0 + z * (b1 + z * b2)) / (1. + z * (a1 + z * a2));
    return gain;
}

TEST(Designs, HaveTheGainThatTheirNameSays) {
    struct Case {
        const char* file;
        int integrations;
        double tolerance;
    };
    for (const Case& c : {Case{"hp.txt", 0, 1e-6}, Case{"ihp.txt", 1, 0.006}, Case{"iihp.txt", 2, 0.009}})
        for (const double cutoff : {0.5, 10., 300., 4000.}) {
            SCOPED_TRACE(testing::Message() << c.file << " " << cutoff);
            IirCoefReader reader;
            ASSERT_TRUE(reader.Read(designs + c.file, cutoff));
            // The nearest design is at most half a step away.
            const double nearest = 10 * std::exp2(std::round(48 * std::log2(cutoff / 10)) / 48);
            for (const double f : {cutoff / 2, cutoff, 2 * cutoff, 2000., 12000., 0.39 * 65536}) {
                const double expected = Butterworth(f, nearest, 6) / std::pow(2 * pi * f, c.integrations);
                EXPECT_NEAR(std::abs(Response(reader, f)) / expected, 1, c.tolerance) << f;
            }
        }

    for (const double cutoff : {2000., 8550., 12800., 25600., 26250.}) {
        IirCoefReader reader;
        ASSERT_TRUE(reader.Read(designs + "lp.txt", cutoff));
        for (const double f : {10., cutoff / 2, cutoff, 1.2 * cutoff})
            EXPECT_NEAR(std::abs(Response(reader, f)), Butterworth(cutoff, f, 10), 1e-6)
                << cutoff << " " << f;
    }

    for (const char* file : {"lp.txt", "hp.txt", "ihp.txt", "iihp.txt"})
        EXPECT_TRUE(HasPlainNumbers(designs + file)) << file;
}

/// The cascade as it is defined, sample by sample.
std::vector<double> Reference(const IirCoefReader& reader, const std::vector<float>& in) {
    std::vector<double> signal(in.begin(), in.end());
    for (double& x : signal)
        x *= reader.GetScaleIn();
    for (const auto& [b0, b1, b2, a0, a1, a2] : reader.GetSections()) {
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
        for (double& x : signal) {
            const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
            x2 = x1, x1 = x, y2 = y1, y1 = y;
            x = y;
        }
    }
    for (double& x : signal)
        x *= reader.GetScaleOut();
    return signal;
}

TEST(Iir, IsTheCascadeWhateverTheBlocks) {
    std::vector<float> in(3000);
    for (size_t i = 0; i < in.size(); ++i)
        in[i] = static_cast<float>(std::sin(i * i * 0.001) + (i == 700));
    for (const char* file : {"lp.txt", "hp.txt", "ihp.txt", "iihp.txt"})
        for (const size_t block : {1, 2, 7, 11, 12, 1000, 3000}) {
            SCOPED_TRACE(testing::Message() << file << " " << block);
            IirCoefReader reader;
            Iir iir;
            ASSERT_TRUE(reader.Read(designs + file, 3000));
            ASSERT_TRUE(iir.SetCoef(designs + file, 3000));
            const std::vector<double> expected = Reference(reader, in);
            const double peak =
                std::abs(*std::ranges::max_element(expected, {}, [](double x) { return std::abs(x); }));

            std::vector<float> out = in;
            for (size_t i = 0; i < out.size(); i += block)
                iir.Process(&out[i], &out[i], static_cast<int>(std::min(block, out.size() - i)));
            for (size_t i = 0; i < out.size(); ++i)
                ASSERT_NEAR(out[i], expected[i], 1e-7 * peak) << i;
        }
}

TEST(Iir, GainCountsOnTopOfTheDesign) {
    Iir iir;
    ASSERT_TRUE(iir.SetCoef(designs + "lp.txt", 8000));
    std::vector<float> out(500, 1);
    for (const double gain : {4., 0., 3.}) {
        iir.SetGain(gain);
        std::ranges::fill(out, 1);
        iir.Process(out.data(), out.data(), 500);
        EXPECT_NEAR(out.back(), gain, 1e-5);
    }
}

// Reading the design files.

class Reader : public Instrument {
protected:
    static std::string Block(const std::string& key) {
        std::string text = key + " Hz\n";
        for (int i = 0; i < 5; ++i)
            text += key + " 2 3 1 5 6\n\n";
        return text + "  \t\r\nanything\n1\n0.5\n";
    }

    /// The key of the chosen block; 0 when none was.
    double Choose(const std::string& text, double f) {
        folder.Write("filters.txt", text);
        IirCoefReader reader;
        return reader.Read(folder.Path("filters.txt"), f) ? reader.GetSections()[4][0] : 0;
    }
};

TEST_F(Reader, ChoosesTheNearestBlock) {
    const std::string file = "\n \n" + Block("10") + "\n" + Block("20") + Block("40");
    const double cases[][2] = {{5, 10},    {10, 10}, {15, 10}, {16, 20}, {20, 20},
                               {29.9, 20}, {30, 20}, {31, 40}, {40, 40}, {100, 40}};
    for (const auto& [f, key] : cases)
        EXPECT_EQ(Choose(file, f), key) << f;
    EXPECT_TRUE(Logged().empty());

    // An open file stays open, and is read from where it stands.
    folder.Write("filters.txt", file);
    std::FILE* open = std::fopen(folder.Path("filters.txt").c_str(), "r");
    IirCoefReader reader;
    EXPECT_TRUE(reader.Read(open, 9));
    EXPECT_TRUE(reader.Read(9));
    EXPECT_EQ(reader.GetSections()[0][0], 20);
    EXPECT_EQ(std::fclose(open), 0);
}

TEST_F(Reader, SaysWhatIsWrongWithAFile) {
    std::string shortSection = Block("10"), cut = Block("10"), noScale = Block("10"), comma = Block("10");
    shortSection.replace(shortSection.find("10 2 3 1 5 6"), 12, "10 2 3 1 5");
    cut.resize(cut.size() - 4);
    noScale.replace(noScale.size() - 4, 3, "off");
    comma.replace(comma.size() - 4, 3, "0,5");
    std::string notANumber = Block("10"), infinite = Block("10");
    notANumber.replace(notANumber.size() - 4, 3, "nan");
    infinite.replace(infinite.size() - 6, 1, "inf");
    const std::pair<std::string, std::string> cases[] = {
        {Block("10") + Block("10"), "fc order: fclast = 10; fcnow = 10; file"},
        {Block("10") + Block("x"), "frequency line err fc: 50"},
        {Block("-10"), "frequency line err fc: 50"},
        {shortSection, "convert err line: 10 2 3 1 5; fc: 50"},
        {noScale, "convert err line scale in: off; fc: 50"},
        {comma, "convert err line scale in: 0,5; fc: 50"},
        {notANumber, "convert err line scale in: nan; fc: 50"},
        {infinite, "convert err line scale in: inf; fc: 50"},
        {"", "convert err line: ; fc: 50"},
        {cut, ""},
    };
    for (const auto& [text, message] : cases) {
        EXPECT_EQ(Choose(text, 50), 0) << message;
        const Lines lines = Logged();
        ASSERT_EQ(lines.size(), !message.empty()) << message;
        if (!message.empty()) {
            EXPECT_NE(lines[0].find("3 IIR READ COEF ERR " + message), std::string::npos) << lines[0];
        }
    }
    Iir iir;
    EXPECT_FALSE(iir.SetCoef(folder.Path("none.txt"), 50));
    EXPECT_NE(Logged().at(0).find("none.txt, r - error: 2 (No such file or directory); function: Read; file: "
                                  "mathm/iircoefreader;"),
              std::string::npos);
}

}  // namespace
