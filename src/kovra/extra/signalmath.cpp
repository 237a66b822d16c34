#include "kovra/extra/signalmath.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "kovra/extra/signal.h"

namespace kovra {
namespace {

constexpr double nothing = 1e-18;  // what is smaller is no amplitude

template <class F>
void Combine(std::span<const double> a, std::span<const double> b, double* target, F function) {
    for (size_t i = 0; i < a.size(); ++i)
        target[i] = function(a[i], i < b.size() ? b[i] : 0);
}

double RealPart(double ampl, double phase) {
    return ampl * std::cos(phase);
}

double ImaginaryPart(double ampl, double phase) {
    return ampl * std::sin(phase);
}

double Modulus(double re, double im) {
    return std::sqrt(re * re + im * im);
}

double ArgumentDeg(double re, double im) {
    return std::atan2(im, re) * (180 / std::numbers::pi);
}

}  // namespace

void Copy(const double* source, double* target, size_t n) {
    std::copy_n(source, n, target);
}

void Copy(const std::vector<double>& source, std::vector<double>& target) {
    target = source;
}

void MulC(const double* source, double k, double* target, size_t n) {
    MulKAddQ(source, k, 0, target, n);
}

void MulC(const std::vector<double>& source, double k, std::vector<double>& target) {
    MulKAddQ(source, k, 0, target);
}

void MulC_I(double k, double* values, size_t n) {
    MulKAddQ(values, k, 0, values, n);
}

void MulC_I(double k, std::vector<double>& values) {
    MulKAddQ(values, k, 0, values);
}

void AddC(const double* source, double c, double* target, size_t n) {
    MulKAddQ(source, 1, c, target, n);
}

void AddC(const std::vector<double>& source, double c, std::vector<double>& target) {
    MulKAddQ(source, 1, c, target);
}

void AddC_I(double c, double* values, size_t n) {
    MulKAddQ(values, 1, c, values, n);
}

void AddC_I(double c, std::vector<double>& values) {
    MulKAddQ(values, 1, c, values);
}

void MulKAddQ(const double* source, double k, double q, double* target, size_t n) {
    std::transform(source, source + n, target, [=](double value) { return k * value + q; });
}

void MulKAddQ(const std::vector<double>& source, double k, double q, std::vector<double>& target) {
    target.resize(source.size());
    MulKAddQ(source.data(), k, q, target.data(), source.size());
}

void RealImag(const double* ampl, const double* phase, double* re, double* im, size_t n) {
    Combine({ampl, n}, {phase, n}, re, RealPart);
    Combine({ampl, n}, {phase, n}, im, ImaginaryPart);
}

void RealImag(const std::vector<double>& ampl, const std::vector<double>& phase, std::vector<double>& re,
              std::vector<double>& im) {
    re.resize(ampl.size());
    im.resize(ampl.size());
    Combine(ampl, phase, re.data(), RealPart);
    Combine(ampl, phase, im.data(), ImaginaryPart);
}

void Ampl(const double* re, const double* im, double* ampl, size_t n) {
    Combine({re, n}, {im, n}, ampl, Modulus);
}

void Ampl(const std::vector<double>& re, const std::vector<double>& im, std::vector<double>& ampl) {
    ampl.resize(re.size());
    Combine(re, im, ampl.data(), Modulus);
}

void PhaseDeg(const double* re, const double* im, double* phase, size_t n) {
    Combine({re, n}, {im, n}, phase, ArgumentDeg);
}

void PhaseDeg(const std::vector<double>& re, const std::vector<double>& im, std::vector<double>& phase) {
    phase.resize(re.size());
    Combine(re, im, phase.data(), ArgumentDeg);
}

void Max(const double* values, size_t n, double& max) {
    max = n ? *std::max_element(values, values + n) : 0;
}

void Max(const std::vector<double>& values, double& max) {
    Max(values.data(), values.size(), max);
}

void MinMax(const double* values, size_t n, double& min, double& max) {
    const auto [least, greatest] = std::minmax_element(values, values + n);
    min = n ? *least : 0;
    max = n ? *greatest : 0;
}

void MinMax(const std::vector<double>& values, double& min, double& max) {
    MinMax(values.data(), values.size(), min, max);
}

void AbsMax(const double* values, size_t n, double& max) {
    double min;
    MinMax(values, n, min, max);
    max = std::max(std::abs(min), std::abs(max));
}

void AbsMax(const std::vector<double>& values, double& max) {
    AbsMax(values.data(), values.size(), max);
}

void IntegrateAmplitude_I(std::vector<double>& values, const SignalAbscissa& frequencies, int n) {
    if (n == 0 || n < -2 || n > 2) return;
    for (size_t i = 0; i < values.size(); ++i) {
        const double omega = std::abs(2 * std::numbers::pi * (frequencies.start + frequencies.step * i));
        const double factor = std::abs(n) == 1 ? omega : omega * omega;
        if (n < 0)
            values[i] *= factor;
        else if (omega >= 1e-15)  // a value at 0 Hz has no finite integral, and stays
            values[i] /= factor;
    }
}

void IntegratePhase_I(std::vector<double>& degrees, int n, bool positive) {
    if (n >= -2 && n <= 2) AddC_I(positive ? 90 * n : -90 * n, degrees);
}

void InvertAmlitude_I(std::vector<double>& values) {
    for (double& value : values)
        value = value < nothing ? 0 : 1 / value;
}

void InvertPhase_I(std::vector<double>& values) {
    MulC_I(-1, values);
}

double Decibel(double value) {
    return value < nothing ? GetUndefinedValue() : 20 * std::log10(value);
}

void Decibel_I(double* values, size_t n) {
    std::transform(values, values + n, values, Decibel);
}

void Decibel_I(std::vector<double>& values) {
    Decibel_I(values.data(), values.size());
}

}  // namespace kovra
