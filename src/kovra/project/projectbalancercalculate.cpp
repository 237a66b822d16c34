#include <algorithm>
#include <numbers>

#include "kovra/core/recalculate.h"
#include "kovra/project/projectbalancer.h"

// Balancing by influence coefficients: a known mass on the rotor shows how much each kilogram changes the
// vibration, and so which masses take away what there is.
namespace kovra {
namespace {

using Complex = ProjectBalancer::Complex;

double PhaseOf(const Complex& value) {
    return ValidatePhase(std::arg(value) * 180 / std::numbers::pi);
}

void SetCorrection(BalancerData& data, const Complex& mass) {
    data.massUnit = Unit::kilo_gram;
    constexpr double ROUNDING = 1e-12;  // kg
    data.mass = std::abs(mass) < ROUNDING ? 0 : std::abs(mass);
    data.angle = data.mass == 0 ? 0 : PhaseOf(mass);
}

}  // namespace

bool ProjectBalancer::GetAps(int run, int plane, double& amplitude, double& phase, double& speed) const {
    const BalancerData* data = GetData(run, plane);
    if (data)
        return RecalculateAPS(data->amplitude, data->phase, data->speed, amplitude, phase, speed,
                              data->amplitudeUnit, m_head.amplitudeUnit, data->speedUnit, m_head.speedUnit,
                              data->valueType, m_head.GetValueType(), m_head.againstRotation);
    SetUndefinedValue(amplitude);
    SetUndefinedValue(phase);
    SetUndefinedValue(speed);
    return false;
}

bool ProjectBalancer::GetNoErrorAps(int run, int plane, double& amplitude, double& phase,
                                    double& speed) const {
    return GetAps(run, plane, amplitude, phase, speed) && IsDefinedDataPlane(run, plane);
}

bool ProjectBalancer::GetComplex(int run, int plane, Complex& vibration) const {
    double speed;
    return GetComplex(run, plane, vibration, speed);
}

bool ProjectBalancer::GetComplex(int run, int plane, Complex& vibration, double& speed) const {
    double amplitude, phase;
    const bool ok = GetAps(run, plane, amplitude, phase, speed);
    vibration = ok && !GetData(run, plane)->IsStill() ? ap_2_complex(amplitude, phase) : 0;
    if (!ok) speed = 0;
    return ok;
}

bool ProjectBalancer::GetNoErrorComplex(int run, int plane, Complex& vibration) const {
    double speed;
    return GetNoErrorComplex(run, plane, vibration, speed);
}

bool ProjectBalancer::GetNoErrorComplex(int run, int plane, Complex& vibration, double& speed) const {
    if (IsDefinedDataPlane(run, plane)) return GetComplex(run, plane, vibration, speed);
    vibration = 0;
    speed = 0;
    return false;
}

bool ProjectBalancer::GetMaxAmpl(int run, double& amplitude) const {
    amplitude = 0;
    return EveryPlane([&](int plane) {
        double value, phase, speed;
        const bool ok = GetAps(run, plane, value, phase, speed);
        if (ok) amplitude = std::max(amplitude, value);
        return ok;
    });
}

double ProjectBalancer::GetTotalMaxAmpl() const {
    double largest = 0;
    for (int run = 0; run < GetRuns(); ++run) {
        for (int plane = 0; plane < GetPlanesCnt(); ++plane) {
            double amplitude, phase, speed;
            if (GetAps(run, plane, amplitude, phase, speed) && IsDefinedValue(amplitude))
                largest = std::max(largest, amplitude);
        }
    }
    return largest;
}

bool ProjectBalancer::GetTrial(int plane, double& mass, double& angle) const {
    angle = GetTrialAngle(plane);
    SetUndefinedValue(mass);
    const BalancerData* initial = GetData(0, plane);
    return initial && RecalculateValue(initial->mass, mass, &initial->massUnit, &m_head.massUnit);
}

double ProjectBalancer::GetTrialAngle(int plane) const {
    const BalancerData* initial = GetData(0, plane);
    return initial && IsDefinedValue(initial->angle) ? initial->angle : 0;
}

bool ProjectBalancer::GetTrialKg(int plane, Complex& mass) const {
    const BalancerData* initial = GetData(0, plane);
    double kilograms;
    if (!initial || !RecalculateValue(initial->mass, kilograms, &initial->massUnit, &Unit::kilo_gram))
        return false;
    mass = ap_2_complex(kilograms, GetTrialAngle(plane));
    return true;
}

int ProjectBalancer::GetReferenceRun(int trialRun) const {
    int run = trialRun - 1;
    while (run > 0 && !IsTrialMounted(trialRun, GetTrialPlaneByRun(run)))
        --run;
    return run;
}

bool ProjectBalancer::GetTrialWeightEffect(int run, int plane, double& percent) const {
    SetUndefinedValue(percent);
    if (!IsDefinedTrialByRun(run)) return false;
    const int reference = GetReferenceRun(run);
    Complex with, without;
    double largest;
    if (!GetComplex(run, plane, with) || !GetComplex(reference, plane, without) ||
        !GetMaxAmpl(reference, largest))
        return false;
    percent = std::abs(with - without) / largest * 100;
    return IsDefinedValue(percent);
}

bool ProjectBalancer::GetDynamicFactor_mm_per_sec_per_kg(int trialPlane, int plane, double& amplitude,
                                                         double& phase) const {
    const bool defined = IsDynamicFactorDefined(trialPlane, plane);
    const BalancerData& data = defined ? *GetData(GetTrialRunByPlane(trialPlane), plane) : BalancerData::def;
    data.GetDF(amplitude, phase);
    return defined;
}

bool ProjectBalancer::GetDF_viewunit(int trialPlane, int plane, double speed, double& amplitude,
                                     double& phase) const {
    return GetDynamicFactor_mm_per_sec_per_kg(trialPlane, plane, amplitude, phase) &&
           RecalculateAPS(amplitude, phase, speed, amplitude, phase, speed, Unit::mm_in_sec,
                          m_head.amplitudeUnit, m_head.speedUnit, m_head.speedUnit, ValueTypes::Rms,
                          m_head.GetValueType(), m_head.againstRotation);
}

bool ProjectBalancer::GetDF_viewunit(int trialPlane, int plane, double speed, Complex& factor) const {
    double amplitude, phase;
    const bool ok = GetDF_viewunit(trialPlane, plane, speed, amplitude, phase);
    factor = ap_2_complex(amplitude, phase);
    return ok;
}

bool ProjectBalancer::SetDF_viewunit(int trialPlane, int plane, double amplitude, double phase) {
    BalancerData* data = GetEditableData(GetTrialRunByPlane(trialPlane), plane);
    if (!data) return false;
    double speed = data->speed;
    if (RecalculateAPS(amplitude, phase, speed, amplitude, phase, speed, m_head.amplitudeUnit,
                       Unit::mm_in_sec, data->speedUnit, data->speedUnit, m_head.GetValueType(),
                       ValueTypes::Rms, m_head.againstRotation))
        data->SetDF(amplitude, phase);
    return true;
}

bool ProjectBalancer::SetDF_viewunit(int trialPlane, int plane, const Complex& factor) {
    return SetDF_viewunit(trialPlane, plane, std::abs(factor), PhaseOf(factor));
}

bool ProjectBalancer::CalcMassBalance(BalancerData* data, const Complex& vibration,
                                      const Complex& influence) {
    if (std::abs(influence) < 1e-40) {
        data->errors |= BalancerErrorDynamicFactor;
        return false;
    }
    SetCorrection(*data, -vibration / influence);
    return true;
}

bool ProjectBalancer::CalcMassBalance(BalancerData* data1, BalancerData* data2, const Complex& vibration1,
                                      const Complex& vibration2, const Complex& h11, const Complex& h21,
                                      const Complex& h12, const Complex& h22) {
    const Complex direct = h11 * h22;
    const Complex det = direct - h12 * h21;
    // Planes that act alike leave a rest of rounding errors, which is no solution either.
    if (std::abs(det) < std::max(1e-40, 1e-12 * std::abs(direct))) {
        data1->errors |= BalancerErrorDynamicFactor;
        data2->errors |= BalancerErrorDynamicFactor;
        return false;
    }
    SetCorrection(*data1, -(h22 * vibration1 - h21 * vibration2) / det);
    SetCorrection(*data2, -(h11 * vibration2 - h12 * vibration1) / det);
    return true;
}

void ProjectBalancer::CheckValues(int run) {
    for (int plane = 0; BalancerData & data : GetRun(run)) {
        if (data.IsDefinedAnyVal()) {
            CheckAmplitude(&data);
            if (data.IsInitial()) CheckPhase(&data);  // SetAps has done it for later runs
            CheckSpeed(&data);
            // No trial mass is needed where the influences were typed in.
            if (IsTrialRun(run) && plane < run && !AllPlanesDefinedByDf(GetTrialRunByPlane(plane)))
                CheckTrialDefined(&data, plane);
            CheckTrialEffect(&data, run, plane);  // checks only trial runs whose mass is known
        }
        ++plane;
    }
}

/// Gives the vibration of a run without errors. A missing one is an error of `data`, which is being computed.
bool ProjectBalancer::NeedVibration(BalancerData& data, int run, int plane, Complex& vibration,
                                    double& speed) const {
    const bool ok = GetNoErrorComplex(run, plane, vibration, speed);
    if (!ok) data.errors |= BalancerErrorValues;
    return ok;
}

/// The influences of all trial masses up to this run, from the vibration with and without them, or as they
/// were typed in.
bool ProjectBalancer::GetMeasuredInfluences(int run, double speed, Influences& influences) {
    const std::span<BalancerData> records = GetRun(run);
    for (int trial = 0; trial < std::min(run, GetPlanesCnt()); ++trial) {
        if (AllPlanesDefinedByDf(GetTrialRunByPlane(trial))) {
            if (!GetStoredInfluences(run, trial, speed, influences)) return false;
            continue;
        }
        Complex mass;
        if (!GetTrialKg(trial, mass)) {
            records[trial].errors |= BalancerErrorTrial;
            return false;
        }
        const int trialRun = GetTrialRunByPlane(trial);
        const bool ok = EveryPlane([&](int plane) {
            Complex with, without;
            double ignored;
            if (!NeedVibration(records[plane], trialRun, plane, with, ignored) ||
                !NeedVibration(records[plane], GetReferenceRun(trialRun), plane, without, ignored))
                return false;
            influences[trial][plane] = (with - without) / mass;
            return true;
        });
        if (!ok) return false;
    }
    return true;
}

bool ProjectBalancer::GetStoredInfluences(int run, int trial, double speed, Influences& influences) {
    const std::span<BalancerData> records = GetRun(run);
    return EveryPlane([&](int plane) {
        const bool ok = GetDF_viewunit(trial, plane, speed, influences[trial][plane]);
        if (!ok) records[plane].errors |= BalancerErrorValues;
        return ok;
    });
}

/// Adds to the vibration of the initial run what the trial masses cause that stay on the rotor for good.
void ProjectBalancer::AddKeptTrials(const Influences& influences, std::array<Complex, 2>& vibration) const {
    for (int trial = 0; trial < GetPlanesCnt(); ++trial) {
        Complex mass;
        if (!KeepTrialFinally(trial) || !IsDefinedTrialByPlane(trial) || !GetTrialKg(trial, mass)) continue;
        for (int plane = 0; plane < GetPlanesCnt(); ++plane)
            vibration[plane] += influences[trial][plane] * mass;
    }
}

void ProjectBalancer::CalculateResult(int run, bool fromInitialRun) {
    const std::span<BalancerData> records = GetRun(run);
    if (records.empty()) return;
    const bool whole = std::ranges::all_of(records, &BalancerData::IsDefinedAnyVal);
    for (BalancerData& data : records) {
        // In a later run only SetAps finds a missing phase, so that error stays.
        data.errors &= data.IsInitial() ? 0 : BalancerErrorPhase;
        data.warnings = 0;
        if (run > 0) data.ResetResult();
        if (whole) data.ResetDF();  // the influence of a trial run comes from its values then
    }
    const int planes = GetPlanesCnt();
    const bool lastTrial = run == planes;

    // The influences are measured in the trial runs, or they were typed in. With typed ones the last trial
    // run gives a result without any values.
    const bool measured = whole && (IsTrialRun(run) || CheckTrialValues());
    const bool typed = !measured && (whole || lastTrial) && IsDynamicFactorDefinedAll();
    if (whole || !typed) CheckValues(run);
    if (run == 0 || !(measured || typed) || HasRunErrors(run)) return;

    std::array<Complex, 2> vibration;
    double speed = 0;
    const int corrected = run > planes ? run : 0;  // trial runs correct what the initial run found
    if (!EveryPlane([&](int plane) {
            return NeedVibration(records[plane], corrected, plane, vibration[plane], speed);
        }))
        return;

    Influences h;
    const auto getStored = [&](int trial) { return GetStoredInfluences(run, trial, speed, h); };
    if (!(measured ? GetMeasuredInfluences(run, speed, h) : EveryPlane(getStored))) return;

    if (lastTrial && !fromInitialRun) AddKeptTrials(h, vibration);

    if (run >= planes) {  // an earlier run lacks the influence of the other plane
        const bool solved = planes == 1 ? CalcMassBalance(&records[0], vibration[0], h[0][0])
                                        : CalcMassBalance(&records[0], &records[1], vibration[0],
                                                          vibration[1], h[0][0], h[1][0], h[0][1], h[1][1]);
        if (!solved) return;
    }
    if (!measured) return;
    for (int trial = 0; trial < std::min(run, planes); ++trial) {
        if (AllPlanesDefinedByDf(GetTrialRunByPlane(trial))) continue;
        for (int plane = 0; plane < planes; ++plane)
            SetDF_viewunit(trial, plane, h[trial][plane]);
    }
}

}  // namespace kovra
