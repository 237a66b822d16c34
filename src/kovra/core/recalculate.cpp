#include "kovra/core/recalculate.h"

#include <cmath>
#include <numbers>
#include <stdexcept>

namespace kovra {
namespace {

constexpr double pi = std::numbers::pi;

double Scale(double value, double k, double q = 0) {
    if (!IsUndefinedValue(value)) value = k * value + q;
    return IsUndefinedValue(value) ? GetUndefinedValue() : value;
}

/// IntegrateAps at a speed in any unit.
bool IntegrateAtSpeed(double& amplitude, double& phase, double speed, const Unit& speedUnit, int n,
                      bool againstRotation) {
    return n == 0 || (!IsUndefinedValue(speed) && RecalculateValue_I(speed, &speedUnit, &Unit::herz) &&
                      IntegrateAps(amplitude, phase, 2 * pi * speed, n, againstRotation));
}

bool FailAps(double& amplitude, double& phase, double& speed) {
    SetUndefinedValue(amplitude);
    SetUndefinedValue(phase);
    SetUndefinedValue(speed);
    return false;
}

}  // namespace

bool RecalculateValType(double value, double& result, const ValueTypes* from, const ValueTypes* to) {
    result = value;
    return RecalculateValType_I(result, from, to);
}

bool RecalculateValType_I(double& value, const ValueTypes* from, const ValueTypes* to) {
    if (from && to) return RecalculateValType_I(value, *from, *to);
    if (!IsUndefinedValue(value)) return false;
    SetUndefinedValue(value);
    return true;
}

bool RecalculateValType_I(double& value, const ValueTypes& from, const ValueTypes& to) {
    value = Scale(value, GetValueTypeCoef(from, to));
    return true;
}

bool RecalculateValue(double value, double& result, const Unit* from, const Unit* to,
                      const ValueTypes* typeFrom, const ValueTypes* typeTo) {
    result = value;
    if (RecalculateValue_I(result, from, to, typeFrom, typeTo)) return true;
    if (from && to) SetUndefinedValue(result);
    return false;
}

bool RecalculateValue_I(double& value, const Unit* from, const Unit* to, const ValueTypes* typeFrom,
                        const ValueTypes* typeTo) {
    if (!from || !to) return false;
    double k = 1, q = 0;
    const bool related = IsUndefinedValue(value) || *from == *to || Unit::GetRelation(from, to, k, q);
    value = Scale(value, k, q);
    RecalculateValType_I(value, typeFrom, typeTo);
    return related;
}

bool RecalculateValue_I(double& value, const Unit& from, const Unit& to, const ValueTypes& typeFrom,
                        const ValueTypes& typeTo) {
    return RecalculateValue_I(value, &from, &to, &typeFrom, &typeTo);
}

double RecalculateVal(double value, const Unit& from, const Unit& to) {
    if (!RecalculateValue_I(value, &from, &to)) throw std::runtime_error("Error while recalculating value.");
    return value;
}

bool RecalculateValueInverse(double value, double& result, const Unit* first, const Unit* second) {
    double k, q;
    const bool related = Unit::GetRelation(second, first, k, q);
    result = k * value + q;
    return related;
}

bool RecalculateAPS(double amplitude, double phase, double speed, double& amplitudeOut, double& phaseOut,
                    double& speedOut, const Unit* amplitudeFrom, const Unit* amplitudeTo,
                    const Unit* speedFrom, const Unit* speedTo, const ValueTypes* typeFrom,
                    const ValueTypes* typeTo, bool againstRotation) {
    return amplitudeFrom && amplitudeTo && speedFrom && speedTo && typeFrom && typeTo &&
           RecalculateAPS(amplitude, phase, speed, amplitudeOut, phaseOut, speedOut, *amplitudeFrom,
                          *amplitudeTo, *speedFrom, *speedTo, *typeFrom, *typeTo, againstRotation);
}

bool RecalculateAPS(double amplitude, double phase, double speed, double& amplitudeOut, double& phaseOut,
                    double& speedOut, const Unit& amplitudeFrom, const Unit& amplitudeTo,
                    const Unit& speedFrom, const Unit& speedTo, ValueTypes typeFrom, ValueTypes typeTo,
                    bool againstRotation) {
    double k = 1, q = 0;
    int n = 0;
    if (RecalculateValue(speed, speedOut, &speedFrom, &speedTo) &&
        (amplitudeFrom == amplitudeTo || Unit::GetRelation(&amplitudeFrom, &amplitudeTo, k, q, n))) {
        amplitudeOut = Scale(amplitude, k * GetValueTypeCoef(typeFrom, typeTo));
        phaseOut = phase;
        if (IntegrateAtSpeed(amplitudeOut, phaseOut, speed, speedFrom, n, againstRotation)) return true;
    }
    return FailAps(amplitudeOut, phaseOut, speedOut);
}

bool RecalculateAPS(double amplitude, double phase, double speed, double& amplitudeOut, double& phaseOut,
                    double& speedOut, double amplitudeFactor, int integrations, double speedFactor,
                    double herzFactor, bool againstRotation) {
    if (IsDefinedValue(amplitudeFactor) && IsDefinedValue(speedFactor)) {
        amplitudeOut = Scale(amplitude, amplitudeFactor);
        phaseOut = phase;
        speedOut = Scale(speed, speedFactor);
        if (integrations == 0) return true;
        if (IsDefinedValue(speed) && IsDefinedValue(herzFactor) &&
            IntegrateAps(amplitudeOut, phaseOut, speed * herzFactor * 2 * pi, integrations, againstRotation))
            return true;
    }
    return FailAps(amplitudeOut, phaseOut, speedOut);
}

bool RecalculateAPS_I(double& amplitude, double& phase, double& speed, const Unit* amplitudeFrom,
                      const Unit* amplitudeTo, const Unit* speedFrom, const Unit* speedTo,
                      const ValueTypes* typeFrom, const ValueTypes* typeTo, bool againstRotation) {
    return RecalculateAPS(amplitude, phase, speed, amplitude, phase, speed, amplitudeFrom, amplitudeTo,
                          speedFrom, speedTo, typeFrom, typeTo, againstRotation);
}

bool RecalculateApsEx(double amplitude, double phase, double speed, double& amplitudeOut, double& phaseOut,
                      double& speedOut, const Unit& amplitudeFrom, const Unit& amplitudeTo,
                      const Unit& speedFrom, const Unit& speedTo, bool& amplitudeOk, bool& speedOk,
                      bool& integrationOk, bool againstRotation) {
    double k, q;
    int n;
    amplitudeOut = amplitude;
    phaseOut = phase;
    speedOk = RecalculateValue(speed, speedOut, &speedFrom, &speedTo);
    amplitudeOk = Unit::GetRelation(&amplitudeFrom, &amplitudeTo, k, q, n);
    integrationOk = IntegrateAtSpeed(amplitudeOut, phaseOut, speed, speedFrom, n, againstRotation);
    if (integrationOk) amplitudeOut = Scale(amplitudeOut, k);
    return amplitudeOk && speedOk && integrationOk;
}

double RecalculateAmpl(double amplitude, double speed, const Unit& from, const Unit& to) {
    if (from == to) return amplitude;
    double k, q, phase = 0;
    int n;
    if (!Unit::GetRelation(&from, &to, k, q, n) ||
        !IntegrateAtSpeed(amplitude, phase, speed, Unit::herz, n, false))
        throw std::runtime_error("Error while recalculating amplitude.");
    return Scale(amplitude, k);
}

template <std::floating_point T>
bool IntegrateAps(T& amplitude, T& phase, std::type_identity_t<T> omega, int n, bool againstRotation) {
    if (n == 0) return true;
    if (!(omega > std::numeric_limits<T>::min()) || IsUndefinedValue(omega)) {
        SetUndefinedValue(amplitude);
        SetUndefinedValue(phase);
        return false;
    }
    const bool known = n >= -2 && n <= 2;
    const int turn = known ? 90 * n : 0;
    if (IsDefinedValue(phase)) phase = ValidatePhase(phase + (againstRotation ? turn : -turn));
    if (known && IsDefinedValue(amplitude)) {
        const T factor = std::abs(n) == 1 ? omega : omega * omega;
        amplitude = n > 0 ? amplitude / factor : amplitude * factor;
    }
    return known;
}

template bool IntegrateAps(float&, float&, float, int, bool);
template bool IntegrateAps(double&, double&, double, int, bool);

template <std::floating_point T>
std::complex<T> ap_2_complex(T amplitude, T phase) {
    if (IsUndefinedValue(amplitude) || IsUndefinedValue(phase))
        return {std::numeric_limits<T>::max(), std::numeric_limits<T>::max()};
    const T radians = phase * T(pi / 180);
    return {amplitude * std::cos(radians), amplitude * std::sin(radians)};
}

template std::complex<float> ap_2_complex(float, float);
template std::complex<double> ap_2_complex(double, double);

}  // namespace kovra
