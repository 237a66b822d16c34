#pragma once

#include <array>
#include <complex>
#include <span>
#include <string>
#include <vector>

#include "kovra/measure/limits.h"
#include "kovra/project/balancerrecords.h"
#include "kovra/project/project.h"

namespace kovra {

inline constexpr uint32_t BALANCER_VERSION = 4;  // what is written; version 3 is read too

/// A job of field balancing in one or two planes: one file. Its runs, with P planes, are
///
///     0          the initial run; its records also hold the trial mass of each plane
///     1 to P     a trial run with the trial mass of each plane in turn, or its influence typed in by hand
///     P on       have a result, the correction of each plane: the last trial run and the runs behind it
///
/// Whatever changes a run erases those behind it, which stood on it. Planes and runs count from 0; values are
/// given and answered in the units of the head, where no other unit is named. What is not there is answered
/// as false, null or not set.
class ProjectBalancer : public Project {
public:
    /// The source is the instrument's value type, see BalancerHead.
    explicit ProjectBalancer(const ValueTypes* valueTypeSource = nullptr) : m_head(valueTypeSource) {}

    // Files. A job is the file `name` in `folder`.

    Ret Open(const std::string& folder, const std::string& name);
    Ret Save();
    void Close();
    Ret Serialize(Stream& stream);
    Ret Deserialize(Stream& stream);
    bool IsEqual(const ProjectBalancer& other) const;

    static Ret New(const std::string& folder, const std::string& name, const BalancerHead& head);
    /// Makes a job with the settings of another one, without its runs.
    static Ret Copy(const std::string& folder, const std::string& newName, const std::string& name);
    static Ret Clear(const std::string& folder, const std::string& name);
    static Ret Delete(const std::string& folder, const std::string& name);
    static bool HasData(const std::string& folder, const std::string& name);

    // Settings.

    const BalancerHead& GetHead() const { return m_head; }
    bool SetHead(const BalancerHead* head);
    bool IsDataEraseNeeded(const BalancerHead* head) const;  // all runs go when this head is set
    /// A new head can say that a trial mass stays on the rotor which was taken off before, or the other way
    /// round. Answers the trial run of the first such mass, -1 for none.
    int GetRecalcTrialRun(const BalancerHead* head) const;
    void SetAnglesAgainstRotation(bool against);  // does nothing when there are data
    void SetTemporarilyKeepTrial(bool keep);

    void AllocPlanes(unsigned count);
    bool SetPlanesParams(const BalancerPlane* planes);  // one for each plane of the head
    const BalancerPlane* GetPlanesParams() const { return m_planes.empty() ? nullptr : m_planes.data(); }
    const BalancerPlane* GetPlanesParams(int plane) const;
    uint8_t GetPlaneChannel(int plane) const;
    int GetActivePlanesCnt() const;  // two planes on one channel count once

    bool IsBladesUsed(int plane) const { return m_head.GetBlades(plane) > 2; }
    bool IsBladesUsed() const;
    BalancerRotation GetResultRotation(int plane) const;  // the rotation seen from the side of the plane

    LimitsBalancer::Extremes GetAmplitudeExtremes() const;
    LimitsBalancer::Extremes GetPhaseExtremes() const;
    LimitsBalancer::Extremes GetSpeedExtremes() const;
    LimitsBalancer::Extremes GetTrialMassExtremes() const;
    std::vector<std::shared_ptr<Extreme<int>>> GetBladesExtremes(int plane) const;

    // Runs.

    int GetRuns() const { return static_cast<int>(m_data.size()) / GetPlanesCnt(); }
    int GetLastRun() const { return GetRuns() - 1; }
    void GetRunNumAndType(int run, unsigned& number, BalancerDataType& type) const;
    int GetTrialPlaneByRun(int run) const { return IsTrialRun(run) ? run - 1 : -1; }
    int GetTrialRunByPlane(int plane) const { return plane + 1; }
    bool NeedsRunResult(int run) const { return run >= GetPlanesCnt(); }

    const BalancerData* GetData(int run, int plane) const;
    BalancerData* GetEditableData(int run, int plane);
    const BalancerTrend* GetTrend(int run, int plane) const;
    BalancerTrend* GetTrend(int run, int plane);

    bool AddRun();  // false when the last run is not complete
    bool SetAps(int run, int plane, const _FILETIME& time, bool entered, double amplitude, double phase,
                double speed);
    bool SetDynamicFactor_mm_per_sec_per_kg(int trialPlane, int plane, const _FILETIME& time,
                                            double amplitude, double phase);
    void SetTrial(int plane, double mass, double angle);
    void SetResultAnglesDegrees(int run, int plane, double first, double second);
    void SetResultBlades(int run, int plane, unsigned char first, unsigned char second);
    void ClearPlane(int run, int plane);
    void ClearRun(int run);
    void EraseData() { m_data.clear(); }
    void EraseData(int run);  // erases the run and all behind it

    /// Numbers the runs anew and erases all behind the first incomplete one. With `recalculate`, incomplete
    /// runs without errors are computed first.
    void MakeDataConsistent(bool recalculate);

    // What a run has, in projectbalancerchecks.cpp.

    bool HasData() const;
    bool HasRunData(int run) const;
    bool HasPlaneData(int run, int plane) const;
    bool HasRunResult(int run) const;
    bool IsResultBladesDefined(int run, int plane) const;
    bool IsResultAnglesDefined(int run, int plane) const;

    bool IsDefinedDataPlane(int run, int plane) const;
    bool IsDefinedDataRun(int run) const;
    bool IsDefinedDataTrials() const;
    bool CheckTrialValues() const;  // all trial masses are known, and their runs measured

    bool IsDynamicFactorDefined(int trialPlane, int plane) const;
    bool IsDynamicFactorDefinedAll() const;
    bool IsAnyDfInRunDefined(int run) const;
    bool IsPlaneDefinedByDf(int run, int plane) const;  // the influence was typed in, not measured
    bool AllPlanesDefinedByDf(int run) const;

    bool IsDefinedTrialByPlane(int plane) const;
    bool IsDefinedTrialByRun(int run) const;
    bool IsTrialError(int run) const { return IsTrialRun(run) && !IsDefinedTrialByRun(run); }
    bool WasTrialMounted(int plane) const;  // false when its influence was typed in

    bool CheckPlaneCompleted(int run, int plane) const;
    bool CheckRunCompleted(int run) const;
    bool IsRunCompleted(int run) const { return CheckRunCompleted(run); }
    bool CheckTrialsCompleted() const;
    int GetLastCompletedRun() const;

    // Errors and warnings, as bits of BalancerErrors; 255 without a record.

    bool GetErrors(int run, int plane, unsigned char& bits) const;
    bool GetWarnings(int run, int plane, unsigned char& bits) const;
    void GetErrors(int run, int plane, bool& amplitude, bool& phase, bool& speed, bool& dynamicFactor) const;
    bool IsError(int run, int plane) const;
    bool HasPlaneErrors(int run, int plane) const { return IsError(run, plane); }
    bool HasRunErrors(int run) const;
    void WarningsToErrors(int run);
    bool WarningsToErrors(int run, int plane);  // true when the run is still complete

    bool NeedsPhase(int run, int plane, double amplitude) const;  // whether a missing phase is an error here
    void CheckAmplitude(BalancerData* data) const;
    void CheckPhase(BalancerData* data) const;
    void CheckSpeed(BalancerData* data) const;
    void CheckTrialDefined(BalancerData* data, int plane) const;
    bool CheckTrialEffect(BalancerData* data, int run, int plane) const;

    // Trial masses that stay on the rotor: for good, or while the next one is measured.

    enum TrialInfo { NoTrialInfo = 0, KeepTrial = 1, RemoveTrial = 2, AskToKeepTrial = 3 };

    bool KeepTrialFinally(int plane) const { return KeepTrialFinally(m_head, plane); }
    bool KeepTrialTemporarilly(int plane) const;
    /// Whether the trial mass of a plane is on the rotor during a run.
    bool IsTrialMounted(int run, int plane) const;
    /// What to do with the trial mass of each plane after a run.
    std::vector<TrialInfo> GetTrialInfo(int run) const;

    // Values, in projectbalancercalculate.cpp.

    using Complex = std::complex<double>;

    bool GetAps(int run, int plane, double& amplitude, double& phase, double& speed) const;
    bool GetNoErrorAps(int run, int plane, double& amplitude, double& phase, double& speed) const;
    bool GetComplex(int run, int plane, Complex& vibration) const;
    bool GetComplex(int run, int plane, Complex& vibration, double& speed) const;
    bool GetNoErrorComplex(int run, int plane, Complex& vibration) const;
    bool GetNoErrorComplex(int run, int plane, Complex& vibration, double& speed) const;
    bool GetMaxAmpl(int run, double& amplitude) const;
    double GetTotalMaxAmpl() const;

    bool GetTrial(int plane, double& mass, double& angle) const;
    double GetTrialAngle(int plane) const;
    bool GetTrialKg(int plane, Complex& mass) const;
    bool GetTrialWeightEffect(int run, int plane, double& percent) const;

    bool GetDynamicFactor_mm_per_sec_per_kg(int trialPlane, int plane, double& amplitude,
                                            double& phase) const;
    bool GetDF_viewunit(int trialPlane, int plane, double speed, double& amplitude, double& phase) const;
    bool GetDF_viewunit(int trialPlane, int plane, double speed, Complex& factor) const;
    bool SetDF_viewunit(int trialPlane, int plane, double amplitude, double phase);
    bool SetDF_viewunit(int trialPlane, int plane, const Complex& factor);

    // The computation. The influence h21 says how a mass on plane 2 changes the vibration of plane 1.

    /// Checks a run and computes what it allows: influences, corrections. With `fromInitialRun` the
    /// correction after the last trial run is that of the rotor without any trial mass.
    void CalculateResult(int run, bool fromInitialRun);

    static bool CalcMassBalance(BalancerData* data, const Complex& vibration, const Complex& influence);
    static bool CalcMassBalance(BalancerData* data1, BalancerData* data2, const Complex& vibration1,
                                const Complex& vibration2, const Complex& h11, const Complex& h21,
                                const Complex& h12, const Complex& h22);

    // Results, in projectbalancerresults.cpp.

    /// A correction as the user is told it. A negative mass is one to remove.
    struct Result {
        enum Kind { Mass = 0, Angles = 1, Blades = 2 };

        Kind kind = Mass;  // Angles and Blades: the mass is split onto two of them
        double mass = GetUndefinedValue();
        double angle = GetUndefinedValue();
        double firstAngle = GetUndefinedValue();
        double secondAngle = GetUndefinedValue();
        int firstBlade = 0;  // components count from 1 here
        int secondBlade = 0;
        double firstMass = GetUndefinedValue();
        double secondMass = GetUndefinedValue();
    };

    bool GetResultInternal(int run, int plane, double& mass, double& angle) const;
    bool GetResult(int run, int plane, Result& result) const;
    void GetTotalMass(int plane, Result& result) const;  // all that the runs put on the rotor

    // These split a correction onto two places. Neither mass is set when the places lie in one line with the
    // axis. Components are given counted from 0, where number k of n is at the angle k * 360 / n, and
    // answered counted from 1.
    static void SplitToAnglesEntered(double angle, double mass, double first, double second,
                                     double& firstMass, double& secondMass);
    static void SplitToBladesEntered(double angle, double mass, int count, int& first, int& second,
                                     double& firstMass, double& secondMass);
    /// Chooses the two components next to the angle.
    static void SplitToBlades(double angle, double mass, int count, int& first, int& second,
                              double& firstMass, double& secondMass);

    bool GetEffect(int run, int plane, double& initialAmplitude, double& percent) const;
    bool GetOperatingSpeed_hz(int run, int plane, double& speed) const;
    bool GetOperatingSpeed_hz(int run, int plane, double& speed, const BalancerHead& head) const;
    bool GetPermissibleUnbalance_gm(int run, int plane, double& unbalance) const;
    bool GetPermissibleUnbalance_gm(int run, int plane, double& unbalance, const BalancerHead& head) const;
    double GetPermissibleUnbalance(int run, int plane) const;
    double GetPermissibleUnbalance(int run, int plane, const BalancerHead& head) const;
    double GetMaxQuality() const;
    bool GetRecomendedTrial(double& mass, int plane) const;
    bool GetRemainingMassKg(int run, int plane, double& mass) const;
    bool GetQuality(int run, int plane, double& quality, double& unbalance) const;
    bool GetTotalQuality(int run, double& quality, double& unbalance) const;
    void GetBalancingVector(BalancingVector& vector) const;

private:
    using Influences = std::array<std::array<Complex, 2>, 2>;  // [plane of the trial mass][plane measured]

    int GetPlanesCnt() const { return m_head.GetPlanesCnt(); }
    bool IsTrialRun(int run) const { return run >= 1 && run <= GetPlanesCnt(); }
    static bool KeepTrialFinally(const BalancerHead& head, int plane);
    Ret SaveAs(const std::string& folder, const std::string& name);  // never replaces another job
    void RecalculateTrialRun(int run);  // to be called when other trial masses than before stay on the rotor
    void FinishRun(int run);            // to be called when the run has new values

    template <class Test>
    bool EveryPlane(Test test) const {
        int plane = 0;
        while (plane < GetPlanesCnt() && test(plane))
            ++plane;
        return plane == GetPlanesCnt();
    }

    /// The records of a run, one for each plane; none when there is no such run.
    std::span<const BalancerData> GetRun(int run) const;
    std::span<BalancerData> GetRun(int run);

    void CheckValues(int run);
    int GetReferenceRun(int trialRun) const;  // the earlier run that lacks only the mass of this trial run
    bool NeedVibration(BalancerData& data, int run, int plane, Complex& vibration, double& speed) const;
    bool GetMeasuredInfluences(int run, double speed, Influences& influences);
    bool GetStoredInfluences(int run, int trial, double speed, Influences& influences);
    void AddKeptTrials(const Influences& influences, std::array<Complex, 2>& vibration) const;

    bool GetRemainingUnbalance_gm(int run, int plane, double& unbalance) const;
    void RateUnbalance(int run, int plane, double gramMeters, int planes, double& quality,
                       double& unbalance) const;

    BalancerHead m_head;
    std::vector<BalancerPlane> m_planes;  // one for each plane of the head, or none
    std::vector<BalancerData> m_data;     // the records of run 0, one for each plane, then those of run 1
};

}  // namespace kovra
