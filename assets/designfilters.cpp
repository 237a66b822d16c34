// Writes the design files of the IIR filters into the folder named on the command line. They are Butterworth
// filters for a sampling rate of 65536 Hz. The program takes the one with the nearest cut-off frequency.

#include <array>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <string>
#include <vector>

namespace {

constexpr double rate = 65536;
constexpr double pi = std::numbers::pi;

/// b0 b1 b2 a0 a1 a2
using Section = std::array<double, 6>;
using Filter = std::array<Section, 5>;

/// A section with the poles of this frequency and quality, scaled so that a0 is 1.
Section MakeSection(double f, double q, double b0, double b1, double b2) {
    const double k = std::tan(pi * f / rate);
    const double d = 1 + k / q + k * k;
    return {b0 / d, b1 / d, b2 / d, 1, 2 * (k * k - 1) / d, (1 - k / q + k * k) / d};
}

double Quality(int section, int order) {
    return 1 / (2 * std::sin((2 * section + 1) * pi / (2 * order)));
}

Filter LowPass(double f) {
    const double k2 = std::pow(std::tan(pi * f / rate), 2);
    Filter filter;
    for (int i = 0; i < 5; ++i)
        filter[i] = MakeSection(f, Quality(i, 10), k2, 2 * k2, k2);
    return filter;
}

/// A high-pass of the sixth order. Each integration takes one of its zeros at 0 Hz away; the last two
/// sections correct the gain towards high frequencies.
Filter HighPass(double f, int integrations) {
    constexpr double last[3][3] = {{1, -2, 1}, {1, -1, 0}, {1, 0, 0}};
    constexpr double corrections[3][2] = {
        {}, {6.734028474538327, -13.864451118831369}, {4.492677582478858, -13.505905340458764}};
    const auto& [b0, b1, b2] = last[integrations];

    Filter filter = {MakeSection(f, Quality(0, 6), 1, -2, 1),
                     MakeSection(f, Quality(1, 6), 1, -2, 1),
                     MakeSection(f, Quality(2, 6), b0, b1, b2),
                     {1, 0, 0, 1, 0, 0},
                     {1, 0, 0, 1, 0, 0}};
    for (int i = 0; integrations && i < 2; ++i) {
        const double x = corrections[integrations][i];
        filter[3 + i] = {1 / (2 + x), x / (2 + x), 1 / (2 + x), 1, 0, 0};
    }
    return filter;
}

template <class Design>
bool Write(const std::string& path, const std::vector<double>& frequencies, double scaleOut, Design design) {
    std::FILE* file = std::fopen(path.c_str(), "w");
    if (!file) return false;
    for (const double f : frequencies) {
        std::fprintf(file, "%.17g\n", f);
        for (const auto& [b0, b1, b2, a0, a1, a2] : design(f))
            std::fprintf(file, "%.17g %.17g %.17g %.17g %.17g %.17g\n", b0, b1, b2, a0, a1, a2);
        std::fprintf(file, "scale in, scale out\n1\n%.17g\n\n", scaleOut);
    }
    const bool written = !std::ferror(file);
    return std::fclose(file) == 0 && written;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) return 2;
    const std::string folder = argv[1];

    std::vector<double> low, high;
    for (int f = 50; f <= 26250; f += 50)
        low.push_back(f);
    // 48 an octave from 0.3 to 25433 Hz; 10 Hz, where most velocities begin, is one of them.
    for (int i = -243; i <= 543; ++i)
        high.push_back(10 * std::exp2(i / 48.));

    const auto highPass = [](int integrations) {
        return [=](double f) { return HighPass(f, integrations); };
    };
    const bool written = Write(folder + "/lp.txt", low, 1, LowPass) &&
                         Write(folder + "/hp.txt", high, 1, highPass(0)) &&
                         Write(folder + "/ihp.txt", high, 1 / rate, highPass(1)) &&
                         Write(folder + "/iihp.txt", high, 1 / (rate * rate), highPass(2));
    if (!written) std::perror(folder.c_str());
    return written ? 0 : 1;
}
