#include <algorithm>

#include "kovra/core/recalculate.h"
#include "kovra/project/projectbalancer.h"

namespace kovra {
namespace {

bool HasAnything(const BalancerData& data) {
    return data.IsDefinedAnyVal() || data.HasDF() || data.HasResult();
}

}  // namespace

bool ProjectBalancer::HasPlaneData(int run, int plane) const {
    const BalancerData* data = GetData(run, plane);
    return data && HasAnything(*data);
}

bool ProjectBalancer::HasRunData(int run) const {
    return std::ranges::any_of(GetRun(run), HasAnything);
}

bool ProjectBalancer::HasData() const {
    return std::ranges::any_of(m_data, HasAnything);
}

bool ProjectBalancer::HasRunResult(int run) const {
    const BalancerData* data = GetData(run, 0);
    return data && NeedsRunResult(run) && IsDefinedValue(data->mass);
}

bool ProjectBalancer::IsResultBladesDefined(int run, int plane) const {
    const BalancerData* data = GetData(run, plane);
    return data && data->splitBlades[0] != data->splitBlades[1];
}

bool ProjectBalancer::IsResultAnglesDefined(int run, int plane) const {
    const BalancerData* data = GetData(run, plane);
    return data && IsDefinedValue(data->splitAngles[0]) && IsDefinedValue(data->splitAngles[1]) &&
           data->splitAngles[0] != data->splitAngles[1];
}

bool ProjectBalancer::IsDefinedDataPlane(int run, int plane) const {
    const BalancerData* data = GetData(run, plane);
    return data && data->IsMeasured();
}

bool ProjectBalancer::IsDefinedDataRun(int run) const {
    return EveryPlane([&](int plane) { return IsDefinedDataPlane(run, plane); });
}

bool ProjectBalancer::IsDefinedDataTrials() const {
    return EveryPlane([&](int plane) { return IsDefinedDataRun(GetTrialRunByPlane(plane)); });
}

bool ProjectBalancer::CheckTrialValues() const {
    return EveryPlane([&](int plane) { return IsDefinedTrialByPlane(plane); }) && IsDefinedDataTrials();
}

bool ProjectBalancer::IsDynamicFactorDefined(int trialPlane, int plane) const {
    const BalancerData* data = GetData(GetTrialRunByPlane(trialPlane), plane);
    return data && data->HasDF();
}

bool ProjectBalancer::IsDynamicFactorDefinedAll() const {
    return EveryPlane([&](int trialPlane) {
        return EveryPlane([&](int plane) { return IsDynamicFactorDefined(trialPlane, plane); });
    });
}

bool ProjectBalancer::IsAnyDfInRunDefined(int run) const {
    return IsTrialRun(run) && std::ranges::any_of(GetRun(run), &BalancerData::HasDF);
}

bool ProjectBalancer::IsPlaneDefinedByDf(int run, int plane) const {
    return IsTrialRun(run) && IsDynamicFactorDefined(run - 1, plane) &&
           !(IsDefinedDataPlane(run, plane) && IsDefinedTrialByRun(run));
}

bool ProjectBalancer::AllPlanesDefinedByDf(int run) const {
    return EveryPlane([&](int plane) { return IsPlaneDefinedByDf(run, plane); });
}

bool ProjectBalancer::IsDefinedTrialByPlane(int plane) const {
    const BalancerData* initial = GetData(0, plane);
    return initial && IsDefinedValue(initial->mass) && initial->mass != 0;
}

bool ProjectBalancer::IsDefinedTrialByRun(int run) const {
    return IsTrialRun(run) && IsDefinedTrialByPlane(run - 1);
}

bool ProjectBalancer::WasTrialMounted(int plane) const {
    return std::ranges::any_of(GetRun(GetTrialRunByPlane(plane)), &BalancerData::IsDefinedAnyVal);
}

bool ProjectBalancer::CheckPlaneCompleted(int run, int plane) const {
    const BalancerData* data = GetData(run, plane);
    if (!data) return false;
    if (run == 0) return data->IsMeasured();
    return (!IsTrialRun(run) || data->HasDF()) && (!NeedsRunResult(run) || data->HasResult());
}

bool ProjectBalancer::CheckRunCompleted(int run) const {
    return EveryPlane([&](int plane) { return CheckPlaneCompleted(run, plane); });
}

bool ProjectBalancer::CheckTrialsCompleted() const {
    return EveryPlane([&](int plane) { return CheckRunCompleted(GetTrialRunByPlane(plane)); });
}

int ProjectBalancer::GetLastCompletedRun() const {
    int run = GetLastRun();
    while (run >= 0 && !CheckRunCompleted(run))
        --run;
    return run;
}

bool ProjectBalancer::GetErrors(int run, int plane, unsigned char& bits) const {
    const BalancerData* data = GetData(run, plane);
    bits = data ? data->errors : 255;
    return data != nullptr;
}

bool ProjectBalancer::GetWarnings(int run, int plane, unsigned char& bits) const {
    const BalancerData* data = GetData(run, plane);
    bits = data ? data->warnings : 255;
    return data != nullptr;
}

void ProjectBalancer::GetErrors(int run, int plane, bool& amplitude, bool& phase, bool& speed,
                                bool& dynamicFactor) const {
    constexpr int all = BalancerErrorValues | BalancerErrorTrial;
    constexpr int vibration = all | BalancerErrorTrialEffect;
    unsigned char bits;
    GetErrors(run, plane, bits);
    amplitude = bits & (vibration | BalancerErrorAmplitude);
    phase = bits & (vibration | BalancerErrorPhase);
    speed = bits & (vibration | BalancerErrorSpeed | BalancerErrorSpeedChange);
    dynamicFactor = bits & (all | BalancerErrorDynamicFactor);
}

bool ProjectBalancer::IsError(int run, int plane) const {
    const BalancerData* data = GetData(run, plane);
    return data && data->errors != 0;
}

bool ProjectBalancer::HasRunErrors(int run) const {
    return std::ranges::any_of(GetRun(run), [](const BalancerData& data) { return data.errors != 0; });
}

void ProjectBalancer::WarningsToErrors(int run) {
    for (int plane = 0; plane < GetPlanesCnt(); ++plane)
        WarningsToErrors(run, plane);
}

bool ProjectBalancer::WarningsToErrors(int run, int plane) {
    BalancerData* data = GetEditableData(run, plane);
    if (!data) return false;
    data->WarningsToError();
    if (IsRunCompleted(run)) return true;
    EraseData(run + 1);
    return false;
}

void ProjectBalancer::CheckAmplitude(BalancerData* data) const {
    if (!IsDefinedNotZero(data->amplitude)) data->errors |= BalancerErrorAmplitude;
}

/// A well balanced rotor leaves only noise, which has no steady phase and needs none. That holds for a trial
/// run, too, when its mass happens to balance the rotor. But a plane that was quiet before the trial run
/// needs a phase, since this tells how the mass acts there.
bool ProjectBalancer::NeedsPhase(int run, int plane, double amplitude) const {
    double before, phase, speed;
    const bool isKnown = IsTrialRun(run) ? GetAps(GetReferenceRun(run), plane, before, phase, speed)
                                         : run > 0 && GetMaxAmpl(0, before);
    return !isKnown || !(amplitude < before / 20);
}

void ProjectBalancer::CheckPhase(BalancerData* data) const {
    if (!IsDefinedValue(data->phase)) data->errors |= BalancerErrorPhase;
}

void ProjectBalancer::CheckSpeed(BalancerData* data) const {
    const LimitsBalancer& limits = LimitsBalancer::def;
    double speed;
    RecalculateValue(data->speed, speed, &data->speedUnit, &Unit::herz);
    if (!IsDefinedValue(speed) || speed < limits.speedMin)
        data->errors |= BalancerErrorSpeed;
    else if (std::abs(speed - m_head.balancingSpeed) > m_head.balancingSpeed * limits.speedTolerance / 100)
        data->errors |= BalancerErrorSpeedChange;
}

void ProjectBalancer::CheckTrialDefined(BalancerData* data, int plane) const {
    if (!IsDefinedTrialByPlane(plane)) data->errors |= BalancerErrorTrial;
}

bool ProjectBalancer::CheckTrialEffect(BalancerData* data, int run, int plane) const {
    const LimitsBalancer& limits = LimitsBalancer::def;
    double percent;
    if (!GetTrialWeightEffect(run, plane, percent)) return false;
    if (percent < limits.trialEffectMin * 100)
        data->errors |= BalancerErrorTrialEffect;
    else if (percent < limits.trialEffectWeak * 100)
        data->warnings |= BalancerErrorTrialEffect;
    return true;
}

bool ProjectBalancer::KeepTrialFinally(const BalancerHead& head, int plane) {
    return plane >= 0 && (head.keepTrials >> plane & 1);
}

bool ProjectBalancer::KeepTrialTemporarilly(int plane) const {
    return KeepTrialFinally(plane) || (plane == 0 && m_head.keepTrialTemporarily);
}

bool ProjectBalancer::IsTrialMounted(int run, int plane) const {
    const int own = GetTrialRunByPlane(plane);
    if (run <= own) return run == own && IsDefinedTrialByPlane(plane);
    const bool stays = IsTrialRun(run) ? KeepTrialTemporarilly(plane) : KeepTrialFinally(plane);
    return stays && WasTrialMounted(plane);
}

std::vector<ProjectBalancer::TrialInfo> ProjectBalancer::GetTrialInfo(int run) const {
    std::vector<TrialInfo> info(GetPlanesCnt(), NoTrialInfo);
    if (!IsTrialRun(run) || !IsRunCompleted(run)) return info;
    for (int plane = 0; plane < run; ++plane) {
        if (!WasTrialMounted(plane) || !IsTrialMounted(run, plane)) continue;
        info[plane] = IsTrialMounted(run + 1, plane) ? KeepTrial : RemoveTrial;
        if (run < GetPlanesCnt() && !KeepTrialFinally(plane)) info[plane] = AskToKeepTrial;
    }
    return info;
}

}  // namespace kovra
