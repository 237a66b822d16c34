#pragma once

#include <cstddef>
#include <vector>

// Mathematics over arrays and vectors of samples. Vector forms give their output the length of the first
// input; where a second input is shorter, its missing values count as 0. Names ending in _I work in place.
namespace kovra {

struct SignalAbscissa;

void Copy(const double* source, double* target, size_t n);
void Copy(const std::vector<double>& source, std::vector<double>& target);

void MulC(const double* source, double k, double* target, size_t n);
void MulC(const std::vector<double>& source, double k, std::vector<double>& target);
void MulC_I(double k, double* values, size_t n);
void MulC_I(double k, std::vector<double>& values);

void AddC(const double* source, double c, double* target, size_t n);
void AddC(const std::vector<double>& source, double c, std::vector<double>& target);
void AddC_I(double c, double* values, size_t n);
void AddC_I(double c, std::vector<double>& values);

void MulKAddQ(const double* source, double k, double q, double* target, size_t n);
void MulKAddQ(const std::vector<double>& source, double k, double q, std::vector<double>& target);

/// Amplitudes and phases, here in radians, as real and imaginary parts.
void RealImag(const double* ampl, const double* phase, double* re, double* im, size_t n);
void RealImag(const std::vector<double>& ampl, const std::vector<double>& phase, std::vector<double>& re,
              std::vector<double>& im);

void Ampl(const double* re, const double* im, double* ampl, size_t n);
void Ampl(const std::vector<double>& re, const std::vector<double>& im, std::vector<double>& ampl);

void PhaseDeg(const double* re, const double* im, double* phase, size_t n);
void PhaseDeg(const std::vector<double>& re, const std::vector<double>& im, std::vector<double>& phase);

// Extremes, which are 0 when there are no values. AbsMax gives the largest distance from 0.

void Max(const double* values, size_t n, double& max);
void Max(const std::vector<double>& values, double& max);
void MinMax(const double* values, size_t n, double& min, double& max);
void MinMax(const std::vector<double>& values, double& min, double& max);
void AbsMax(const double* values, size_t n, double& max);
void AbsMax(const std::vector<double>& values, double& max);

// Spectra integrated n times over time; n < 0 differentiates. An integration adds 90 degrees to a phase when
// it is `positive`, else it takes them away.

void IntegrateAmplitude_I(std::vector<double>& values, const SignalAbscissa& frequencies, int n);
void IntegratePhase_I(std::vector<double>& degrees, int n, bool positive);

// The spectrum of the reciprocal response. Where there is no amplitude there is none afterwards.

void InvertAmlitude_I(std::vector<double>& values);
void InvertPhase_I(std::vector<double>& values);

/// What is too small for an amplitude has no level, and becomes "not set".
void Decibel_I(double* values, size_t n);
void Decibel_I(std::vector<double>& values);
double Decibel(double value);

}  // namespace kovra
