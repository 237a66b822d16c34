#pragma once

#include <complex>
#include <concepts>
#include <type_traits>

#include "kovra/core/unit.h"

// Converts values from one unit and detector to another. A value that is not set stays so. Functions whose
// names end in _I work in place.
namespace kovra {

bool RecalculateValType(double value, double& result, const ValueTypes* from, const ValueTypes* to);
bool RecalculateValType_I(double& value, const ValueTypes* from, const ValueTypes* to);
bool RecalculateValType_I(double& value, const ValueTypes& from, const ValueTypes& to);

/// Converts between units of one type; detectors may be left out. Units that are not related give an
/// undefined value.
bool RecalculateValue(double value, double& result, const Unit* from, const Unit* to,
                      const ValueTypes* typeFrom = nullptr, const ValueTypes* typeTo = nullptr);

/// RecalculateValue in place. Between units that are not related it converts the detector only.
bool RecalculateValue_I(double& value, const Unit* from, const Unit* to, const ValueTypes* typeFrom = nullptr,
                        const ValueTypes* typeTo = nullptr);
bool RecalculateValue_I(double& value, const Unit& from, const Unit& to, const ValueTypes& typeFrom,
                        const ValueTypes& typeTo);

/// Throws std::runtime_error when the units are not related.
double RecalculateVal(double value, const Unit& from, const Unit& to);

/// Back from `second` to `first`. Here a value that is not set is converted like a number.
bool RecalculateValueInverse(double value, double& result, const Unit* first, const Unit* second);

// Amplitude, phase in degrees and speed together: between displacement, velocity and acceleration the
// amplitude is integrated or differentiated at the speed, which turns the phase. It turns by +90 degrees for
// each integration when angles count against the rotation, else by -90. Offsets of units are not applied to
// amplitudes. Where the units or the speed don't allow the conversion, all three become undefined.

bool RecalculateAPS(double amplitude, double phase, double speed, double& amplitudeOut, double& phaseOut,
                    double& speedOut, const Unit* amplitudeFrom, const Unit* amplitudeTo,
                    const Unit* speedFrom, const Unit* speedTo, const ValueTypes* typeFrom,
                    const ValueTypes* typeTo, bool againstRotation);
bool RecalculateAPS(double amplitude, double phase, double speed, double& amplitudeOut, double& phaseOut,
                    double& speedOut, const Unit& amplitudeFrom, const Unit& amplitudeTo,
                    const Unit& speedFrom, const Unit& speedTo, ValueTypes typeFrom, ValueTypes typeTo,
                    bool againstRotation);

/// RecalculateAPS with the relations already looked up: the factors of amplitude and speed, the number of
/// integrations, and the factor that turns the given speed into Hz.
bool RecalculateAPS(double amplitude, double phase, double speed, double& amplitudeOut, double& phaseOut,
                    double& speedOut, double amplitudeFactor, int integrations, double speedFactor,
                    double herzFactor, bool againstRotation);

bool RecalculateAPS_I(double& amplitude, double& phase, double& speed, const Unit* amplitudeFrom,
                      const Unit* amplitudeTo, const Unit* speedFrom, const Unit* speedTo,
                      const ValueTypes* typeFrom, const ValueTypes* typeTo, bool againstRotation);

/// Converts what can be converted and tells what could not.
bool RecalculateApsEx(double amplitude, double phase, double speed, double& amplitudeOut, double& phaseOut,
                      double& speedOut, const Unit& amplitudeFrom, const Unit& amplitudeTo,
                      const Unit& speedFrom, const Unit& speedTo, bool& amplitudeOk, bool& speedOk,
                      bool& integrationOk, bool againstRotation);

/// Converts an amplitude alone, at a speed in Hz. Throws std::runtime_error when it cannot be converted.
double RecalculateAmpl(double amplitude, double speed, const Unit& from, const Unit& to);

/// Integrates a sine n times over time (n < 0: differentiates) at the angular frequency omega. For float and
/// double.
template <std::floating_point T>
bool IntegrateAps(T& amplitude, T& phase, std::type_identity_t<T> omega, int n, bool againstRotation);

/// An amplitude and its phase in degrees as a complex number. For float and double.
template <std::floating_point T>
std::complex<T> ap_2_complex(T amplitude, T phase);

}  // namespace kovra
