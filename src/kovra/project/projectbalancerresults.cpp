#include <algorithm>
#include <cfloat>
#include <cmath>
#include <numbers>

#include "kovra/core/recalculate.h"
#include "kovra/project/projectbalancer.h"

namespace kovra {
namespace {

constexpr double pi = std::numbers::pi;

double SinDegrees(double angle) {
    return std::sin(angle * pi / 180);
}

}  // namespace

bool ProjectBalancer::GetResultInternal(int run, int plane, double& mass, double& angle) const {
    SetUndefinedValue(mass);
    SetUndefinedValue(angle);
    const BalancerData* data = GetData(run, plane);
    if (!data || !data->HasResult() || !RecalculateValue(data->mass, mass, &data->massUnit, &m_head.massUnit))
        return false;
    angle = data->angle;
    if (m_head.removal) {
        mass = -mass;
        angle = ValidatePhase(angle + 180);
    }
    return true;
}

bool ProjectBalancer::GetResult(int run, int plane, Result& result) const {
    result = {};
    if (!GetResultInternal(run, plane, result.mass, result.angle)) return false;

    const BalancerData& data = *GetData(run, plane);
    if (IsBladesUsed(plane)) {
        result.kind = Result::Blades;
        result.firstBlade = data.splitBlades[0];
        result.secondBlade = data.splitBlades[1];
        const auto split = IsResultBladesDefined(run, plane) ? SplitToBladesEntered : SplitToBlades;
        split(result.angle, result.mass, m_head.GetBlades(plane), result.firstBlade, result.secondBlade,
              result.firstMass, result.secondMass);
    } else if (IsResultAnglesDefined(run, plane)) {
        result.kind = Result::Angles;
        result.firstAngle = data.splitAngles[0];
        result.secondAngle = data.splitAngles[1];
        SplitToAnglesEntered(result.angle, result.mass, result.firstAngle, result.secondAngle,
                             result.firstMass, result.secondMass);
    }
    return true;
}

void ProjectBalancer::GetTotalMass(int plane, Result& result) const {
    result = {};
    Complex sum = 0;
    double mass, angle;
    for (int run = GetPlanesCnt(); GetResultInternal(run, plane, mass, angle); ++run)
        sum += ap_2_complex(mass, angle);
    if (KeepTrialFinally(plane) && GetTrial(plane, mass, angle) && IsDefinedValue(mass))
        sum += ap_2_complex(mass, angle);

    // As in the results of single runs, what is to be removed is a negative mass.
    const double sign = m_head.removal ? -1 : 1;
    result.mass = sign * std::abs(sum);
    result.angle = ValidatePhase(std::arg(sign * sum) * 180 / pi);
    if (IsBladesUsed(plane)) {
        result.kind = Result::Blades;
        SplitToBlades(result.angle, result.mass, m_head.GetBlades(plane), result.firstBlade,
                      result.secondBlade, result.firstMass, result.secondMass);
    }
}

void ProjectBalancer::SplitToAnglesEntered(double angle, double mass, double first, double second,
                                           double& firstMass, double& secondMass) {
    const double sine = SinDegrees(first - second);
    SetUndefinedValue(firstMass);
    SetUndefinedValue(secondMass);
    if (std::abs(sine) < 1e-9) return;
    firstMass = mass * SinDegrees(angle - second) / sine;
    secondMass = -mass * SinDegrees(angle - first) / sine;
    // A mass at one of the two angles leaves a rounding error for the other angle.
    for (double* part : {&firstMass, &secondMass}) {
        if (std::abs(*part) < 1e-9 * std::abs(mass)) *part = 0;
    }
}

void ProjectBalancer::SplitToBladesEntered(double angle, double mass, int count, int& first, int& second,
                                           double& firstMass, double& secondMass) {
    const double step = 360. / count;
    SplitToAnglesEntered(angle, mass, first++ * step, second++ * step, firstMass, secondMass);
}

void ProjectBalancer::SplitToBlades(double angle, double mass, int count, int& first, int& second,
                                    double& firstMass, double& secondMass) {
    const double turn = std::fmod(angle, 360);
    const double blade = (turn < 0 ? turn + 360 : turn) / (360. / count);
    first = blade < count ? static_cast<int>(blade) : 0;
    second = (first + 1) % count;
    SplitToBladesEntered(angle, mass, count, first, second, firstMass, secondMass);
}

bool ProjectBalancer::GetEffect(int run, int plane, double& initialAmplitude, double& percent) const {
    SetUndefinedValue(initialAmplitude);
    SetUndefinedValue(percent);
    if (run <= GetPlanesCnt() || !IsRunCompleted(run)) return false;
    double initial, amplitude, phase, speed;
    if (!GetAps(0, plane, initial, phase, speed) || !IsDefinedValue(initial) || initial == 0 ||
        !GetAps(run, plane, amplitude, phase, speed) || !IsDefinedValue(amplitude))
        return false;
    initialAmplitude = initial;
    percent = 100 - amplitude * 100 / initial;
    return true;
}

bool ProjectBalancer::GetOperatingSpeed_hz(int run, int plane, double& speed) const {
    return GetOperatingSpeed_hz(run, plane, speed, m_head);
}

bool ProjectBalancer::GetOperatingSpeed_hz(int run, int plane, double& speed,
                                           const BalancerHead& head) const {
    speed = head.operatingSpeed;
    const BalancerData* data = GetData(run, plane);
    if (!IsDefinedNotZero(speed) && data) RecalculateValue(data->speed, speed, &data->speedUnit, &Unit::herz);
    if (!IsDefinedNotZero(speed)) speed = head.balancingSpeed;
    return IsDefinedValue(speed) && speed > DBL_MIN;
}

bool ProjectBalancer::GetPermissibleUnbalance_gm(int run, int plane, double& unbalance) const {
    return GetPermissibleUnbalance_gm(run, plane, unbalance, m_head);
}

bool ProjectBalancer::GetPermissibleUnbalance_gm(int run, int plane, double& unbalance,
                                                 const BalancerHead& head) const {
    SetUndefinedValue(unbalance);
    double speed;
    if (!IsDefinedNotZero(head.qualityGrade) || !IsDefinedNotZero(head.rotorMass) ||
        !GetOperatingSpeed_hz(run, plane, speed, head))
        return false;
    unbalance = head.rotorMass * head.qualityGrade / (2 * pi * speed);
    return true;
}

double ProjectBalancer::GetPermissibleUnbalance(int run, int plane) const {
    return GetPermissibleUnbalance(run, plane, m_head);
}

double ProjectBalancer::GetPermissibleUnbalance(int run, int plane, const BalancerHead& head) const {
    double unbalance;
    GetPermissibleUnbalance_gm(run, plane, unbalance, head);
    RecalculateValue(unbalance, unbalance, &Unit::grammeter, &head.unbalanceUnit);
    return unbalance;
}

double ProjectBalancer::GetMaxQuality() const {
    return m_head.qualityGrade == 0 ? GetUndefinedValue() : m_head.qualityGrade;
}

bool ProjectBalancer::GetRecomendedTrial(double& mass, int plane) const {
    SetUndefinedValue(mass);
    const double radius = m_head.GetRadius(plane);
    double unbalance;
    // Eight times what may stay on each plane. g*m / mm = kg
    return IsDefinedNotZero(radius) && GetPermissibleUnbalance_gm(0, plane, unbalance) &&
           RecalculateValue(8 * unbalance / GetPlanesCnt() / radius, mass, &Unit::kilo_gram,
                            &m_head.massUnit);
}

bool ProjectBalancer::GetRemainingMassKg(int run, int plane, double& mass) const {
    if (IsTrialRun(run) && m_head.keepTrials != 0) {
        // The trial masses that stay on the rotor are part of its correction.
        ProjectBalancer bare = *this;
        bare.CalculateResult(run, true);
        bare.m_head.keepTrials = 0;
        return bare.GetRemainingMassKg(run, plane, mass);
    }
    SetUndefinedValue(mass);
    const BalancerData* data = GetData(run, plane);
    if (!data || !data->HasResult()) return false;
    if (!IsTrialRun(run) && std::ranges::any_of(GetRun(run), &BalancerData::IsStill)) {
        // A run without a phase has the correction 0. In one plane the amplitude tells what is left.
        double amplitude, phase, speed;
        Complex influence;
        if (GetPlanesCnt() > 1 || !GetAps(run, plane, amplitude, phase, speed) ||
            !GetDF_viewunit(0, 0, speed, influence))
            return false;
        mass = amplitude / std::abs(influence);
        return true;
    }
    return RecalculateValue(data->mass, mass, &data->massUnit, &Unit::kilo_gram);
}

bool ProjectBalancer::GetRemainingUnbalance_gm(int run, int plane, double& unbalance) const {
    const double radius = m_head.GetRadius(plane);
    double mass;
    if (!IsDefinedNotZero(radius) || !GetRemainingMassKg(run, plane, mass)) return false;
    unbalance = radius * mass;
    return true;
}

/// Gives an unbalance in the head's unit, and its quality when the rotor's mass is shared by `planes` planes.
void ProjectBalancer::RateUnbalance(int run, int plane, double gramMeters, int planes, double& quality,
                                    double& unbalance) const {
    RecalculateValue(gramMeters, unbalance, &Unit::grammeter, &m_head.unbalanceUnit);
    double speed;
    if (IsDefinedNotZero(m_head.rotorMass) && GetOperatingSpeed_hz(run, plane, speed))
        quality = gramMeters / (m_head.rotorMass / planes) * 2 * pi * speed;
}

bool ProjectBalancer::GetQuality(int run, int plane, double& quality, double& unbalance) const {
    SetUndefinedValue(quality);
    SetUndefinedValue(unbalance);
    if (!NeedsRunResult(run) || !IsRunCompleted(run)) return false;
    double gramMeters;
    if (GetRemainingUnbalance_gm(run, plane, gramMeters))
        RateUnbalance(run, plane, gramMeters, GetPlanesCnt(), quality, unbalance);
    return true;
}

bool ProjectBalancer::GetTotalQuality(int run, double& quality, double& unbalance) const {
    SetUndefinedValue(quality);
    SetUndefinedValue(unbalance);
    if (!NeedsRunResult(run) || !IsRunCompleted(run)) return false;
    double sum = 0;
    const bool known = EveryPlane([&](int plane) {
        double gramMeters = 0;
        const bool ok = GetRemainingUnbalance_gm(run, plane, gramMeters);
        sum += gramMeters;
        return ok;
    });
    if (known) RateUnbalance(run, 0, sum, 1, quality, unbalance);
    return true;
}

void ProjectBalancer::GetBalancingVector(BalancingVector& vector) const {
    vector.Init(GetPlanesCnt(), m_head.amplitudeUnit, m_head.GetValueType());
    for (int plane = 0; plane < GetPlanesCnt(); ++plane) {
        double speed;
        Complex vibration;
        for (int run = 0; GetComplex(run, plane, vibration, speed) && IsDefinedValue(vibration.real()) &&
                          IsDefinedValue(speed);
             ++run)
            vector.Push(plane, vibration);
    }
}

}  // namespace kovra
