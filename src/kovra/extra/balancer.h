#pragma once

#include <complex>
#include <string>
#include <vector>

#include "kovra/core/fields.h"
#include "kovra/core/unit.h"
#include "kovra/project/balancerrecords.h"

// A general model of a balancing job, with any number of planes and measuring points. The computation is the
// caller's, who hands its results to the model. The balancer module has its own, see ProjectBalancer.
//
// Amplitudes are RMS values in the head's vibration unit, speeds and masses in the head's units, angles in
// degrees. Runs, planes and points count from 0: run 0 is without trial mass, run p + 1 has the trial mass of
// plane p. The last trial run and all runs behind it can have results.
namespace kovra::Balancer {

inline const std::string script = "script";  // the file in the job's folder
inline constexpr uint32_t version = 1;

struct Head : Record<Head> {
    static const Head def;

    uint32_t planes = 1;
    uint32_t points = 1;
    std::vector<int32_t> channels = {0};  // a channel for each point; a negative one begins no new group
    Unit vibrationUnit = Unit::mm_in_sec;
    /// Amplitudes are answered as this type; Undefined: as the type that the caller asks for.
    ValueTypes valueType = ValueTypes::Undefined;
    Unit massUnit = Unit::gram;
    Unit speedUnit = Unit::herz;
    uint32_t settings[3] = {1, 1, 4};            // without a meaning here, kept for the caller
    std::vector<uint8_t> removeTrials = {1};     // for each plane; 0: its trial mass stays on the rotor
    bool againstRotation = false;                // angles are counted against the rotation
    std::vector<uint8_t> keepTemporarily = {0};  // for each plane; its trial mass stays for later trial runs

    auto Fields() {
        return std::tie(planes, points, channels, vibrationUnit, valueType, massUnit, speedUnit, settings,
                        removeTrials, againstRotation, keepTemporarily);
    }

    void FromOldHead(const BalancerHead& head);
    void ToOldHead(BalancerHead& head) const;
    bool GetKeepTrialFinally(uint32_t plane) const;
    bool GetKeepTrialTemporarilly(uint32_t plane) const;
    void ResizePointsAndPlanes();  // gives the lists the lengths that `points` and `planes` say
};
inline const Head Head::def;

/// Turns amplitudes into another unit: integrates them `integrations` times, at the speed that `toHerz`
/// brings into Hz, and multiplies them by the factor.
struct AmplitudeConversion {
    double factor = 1;
    double toHerz = 1;
    int integrations = 0;
    bool againstRotation = false;

    bool Convert(double& amplitude, double& phase, double speed) const;
};

/// What one point shows in one run.
struct Value : Record<Value> {
    static const Value def;

    double amplitude = GetUndefinedValue();
    double phase = GetUndefinedValue();
    double speed = GetUndefinedValue();

    auto Fields() { return std::tie(amplitude, phase, speed); }

    bool IsComplete() const { return IsDefinedValue(amplitude) && IsDefinedValue(phase); }
    std::complex<double> ToComplex() const;
    void ConvertSpeed(double k);
    bool ConvertAmplPhase(const AmplitudeConversion& to) { return to.Convert(amplitude, phase, speed); }
};
inline constexpr Value Value::def{};

struct Trial : Record<Trial> {
    static const Trial def;

    double mass = GetUndefinedValue();
    double angle = 0;

    auto Fields() { return std::tie(mass, angle); }

    bool IsComplete() const { return IsDefinedValue(mass); }
    void ConvertMass(double k);
};
inline constexpr Trial Trial::def{};

/// A correction of one plane.
struct Result : Record<Result> {
    static const Result def;

    double mass = GetUndefinedValue();
    double angle = GetUndefinedValue();

    auto Fields() { return std::tie(mass, angle); }

    bool IsComplete() const { return IsDefinedValue(mass) && IsDefinedValue(angle); }
    void ConvertMass(double k);
};
inline constexpr Result Result::def{};

/// The vibration that a correction leaves at one point. The project's file holds it as its bytes in memory.
struct Residual : Record<Residual> {
    static const Residual def;

    uint32_t reserved[2] = {};
    double amplitude = GetUndefinedValue();
    double phase = GetUndefinedValue();

    auto Fields() { return std::tie(amplitude, phase); }

    bool ConvertAmplPhase(double speed, const AmplitudeConversion& to) {
        return to.Convert(amplitude, phase, speed);
    }
};
inline constexpr Residual Residual::def{};

/// An amplitude for each point. What the key means is up to the caller.
struct SensitivityPair : Record<SensitivityPair> {
    static const SensitivityPair def;

    float key = 0;
    std::vector<double> values;

    auto Fields() { return std::tie(key, values); }

    bool ConvertAmpls(double speed, const AmplitudeConversion& to);
};
inline constinit const SensitivityPair SensitivityPair::def{};

/// The pairs of a sensitivity in a file: their number and the records.
struct SensitivityPairs {
    std::vector<SensitivityPair>& pairs;

    uint32_t Size() const;
    bool Write(Serializer& out) const;
    bool Read(Deserializer& in) const;
    friend bool operator==(const SensitivityPairs& a, const SensitivityPairs& b) {
        return a.pairs == b.pairs;
    }
};

struct Sensitivity : Record<Sensitivity> {
    static const Sensitivity def;

    std::vector<SensitivityPair> pairs;

    auto Fields() { return ListFields(SensitivityPairs{pairs}); }

    bool ConvertAmpls(double speed, const AmplitudeConversion& to);
};
inline constinit const Sensitivity Sensitivity::def{};

/// A job. What it does not have is answered as a default record.
class Project {
public:
    Project() = default;
    explicit Project(const Head& head) : m_head(head) {}

    static double UndefinedValue() { return GetUndefinedValue(); }
    static bool IsUndefined(double value) { return IsUndefinedValue(value); }
    static void SetUndefined(double& value) { SetUndefinedValue(value); }

    const Head& GetHead() const { return m_head; }

    Ret Open(const std::string& path);
    Ret Save();
    Ret SaveAs(const std::string& path);  // into a new folder
    Ret Close();                          // keeps the data
    bool IsEqual(const Project& other) const;

    // Runs.

    uint32_t GetPlanesCnt() const { return m_head.planes; }
    uint32_t GetPointsCnt() const { return m_head.points; }
    static bool IsTestRun(uint32_t run) { return run == 0; }
    bool IsTrialRun(uint32_t run) const { return run >= 1 && run <= m_head.planes; }
    bool IsLastTrialRun(uint32_t run) const { return run == m_head.planes; }
    bool IsControlRun(uint32_t run) const { return run > m_head.planes; }
    bool CanRunHaveResult(uint32_t run) const { return run >= m_head.planes; }
    uint32_t GetLastTrialRun() const { return m_head.planes; }
    static uint32_t GetTrialPlaneByRun(uint32_t run) { return run - 1; }
    static uint32_t GetTrialRunByPlane(uint32_t plane) { return plane + 1; }
    uint32_t GetInitRun(uint32_t run) const;  // the run that a trial run is compared with
    bool GetRemoveTrialByRun(uint32_t run) const { return !GetKeepTrialFinally(run - 1); }
    bool GetKeepTrialFinally(uint32_t plane) const { return m_head.GetKeepTrialFinally(plane); }
    bool GetKeepTrialTemporarilly(uint32_t plane) const { return m_head.GetKeepTrialTemporarilly(plane); }

    // Points on one channel are measured one after the other: a group, from `first` to before `end`, is what
    // can be measured together.

    int32_t GetChannel(uint32_t point) const;
    uint32_t GroupEnd(uint32_t first) const;
    bool HasGroups() const { return GroupEnd(0) < m_head.channels.size(); }
    bool FirstGroup(uint32_t& first, uint32_t& end) const;
    bool NextGroup(uint32_t& first, uint32_t& end) const;
    bool RotateGroup(uint32_t& first, uint32_t& end) const;  // true when it begins again with the first group
    static bool IsMemberOfGroup(uint32_t point, uint32_t first, uint32_t end) {
        return first <= point && point < end;
    }
    void FitGroup(uint32_t point, uint32_t& first, uint32_t& end) const;  // finds the group of the point

    // Values.

    void SetValue(uint32_t run, uint32_t point, const Value& value);
    Value GetValueRms(uint32_t run, uint32_t point) const;
    Value GetValue(uint32_t run, uint32_t point, ValueTypes type) const;
    double GetMaxAmplRms(uint32_t run) const;
    double GetRefSpeed() const;  // the first speed that was measured

    bool HasData() const { return !m_values.empty(); }
    uint32_t GetNumOfRuns() const { return static_cast<uint32_t>(m_values.size()); }
    uint32_t GetLastRunNum() const { return HasData() ? GetNumOfRuns() - 1 : 0; }
    bool IsRunPrepared(uint32_t run) const { return run < m_values.size(); }
    bool HasRunAnyValues(uint32_t run) const { return IsRunPrepared(run) && !m_values[run].empty(); }
    bool IsRunReady(uint32_t run) const;  // all amplitudes are there
    bool HasRunAllValues(uint32_t run) const { return IsGroupComplete(run, 0, m_head.points); }
    bool HasRunAllResults(uint32_t run) const;
    bool IsRunComplete(uint32_t run) const;
    bool IsGroupComplete(uint32_t run, uint32_t first, uint32_t end) const;
    bool HasGroupCompleteValue(uint32_t run, uint32_t first, uint32_t end) const;

    // Trial masses.

    void SetTrialByPlane(uint32_t plane, double mass, double angle);
    void SetTrialByRun(uint32_t run, double mass, double angle) { SetTrialByPlane(run - 1, mass, angle); }
    void SetTrialByPlane_NoConvertAngles(uint32_t plane, const Trial& trial);
    void SetTrialByRun_NoConvertAngles(uint32_t run, const Trial& trial) {
        SetTrialByPlane_NoConvertAngles(run - 1, trial);
    }
    Trial GetTrialByPlane(uint32_t plane) const;
    Trial GetTrialByRun(uint32_t run) const { return GetTrialByPlane(run - 1); }

    // Results of a run: for each norm a list by plane or by point. What a norm is, is up to the caller.

    template <class T>
    using Norms = std::vector<std::vector<T>>;

    void SetResult(uint32_t run, const Norms<Result>& results, const Norms<Residual>& residuals,
                   const std::vector<Sensitivity>& sensitivities);
    void ResetResult(uint32_t run);
    uint32_t GetNormsCnt(uint32_t run) const;
    std::vector<Result> GetResult(uint32_t run, uint32_t norm) const;
    Result GetResult(uint32_t run, uint32_t norm, uint32_t plane) const;
    std::vector<Residual> GetResidual(uint32_t run, uint32_t norm) const;
    Residual GetResidual(uint32_t run, uint32_t norm, uint32_t point, ValueTypes type) const;
    Sensitivity GetSensitivity(uint32_t run, uint32_t index, ValueTypes type) const;
    bool IsResidualUsed() const { return m_head.planes < m_head.points; }

    // Checks. They add bits of BalancerErrors.

    void ResetError() { m_errors = m_warnings = 0; }
    void SetError(uint32_t bits) { m_errors = bits; }
    bool IsError() const { return m_errors != 0; }
    uint32_t GetError() const { return m_errors; }
    uint32_t GetWarning() const { return m_warnings; }

    void CheckValue(const Value& value, bool tolerateMissing);
    void CheckValues(uint32_t run, bool tolerateMissing);
    void CheckSpeedStability(uint32_t run);
    void CheckTrial(uint32_t run);
    void CheckErrors(uint32_t run, bool tolerateMissing);
    void CheckErrorsIncludeTrials(uint32_t run);

    // Settings.

    void SetChannel(uint32_t point, int32_t channel);
    void SetRemoveTrial(uint32_t plane, bool remove);
    void SetRemoveTrialByRun(uint32_t run, bool remove) { SetRemoveTrial(run - 1, remove); }
    void SetTemporarilyKeepTrial(uint32_t plane, bool keep);
    void SetAnglesAgainstRotation(bool against);  // only while there are no runs

    bool IsDataEraseNeeded(const Head& head) const;
    /// A new head can say that a trial mass stays on the rotor which was taken off before, or the other way
    /// round. Answers the trial run of the first such mass, -1 for none.
    int GetRecalcTrialRun(const Head& head) const;
    void EraseData();
    void EraseData(uint32_t run);  // also erases the data of the runs behind it

    /// Erases what does not fit the new head and converts the rest into its units. A flag is false when the
    /// new unit is of another kind, and `converted` when the vibrations could not be integrated: the old unit
    /// stays.
    void SetHead(Head head, bool& vibration, bool& speed, bool& mass, bool& converted);

private:
    template <class T>
    using Runs = std::vector<std::vector<T>>;

    bool Write(Stream& out) const;
    double GetTypeCoef(ValueTypes type) const;
    bool ConvertVibrations(const AmplitudeConversion& to);

    std::string m_path;
    Head m_head;
    uint32_t m_errors = 0;
    uint32_t m_warnings = 0;
    Runs<Value> m_values;
    std::vector<Trial> m_trials;
    std::vector<Norms<Result>> m_results = std::vector<Norms<Result>>(2);
    std::vector<Norms<Residual>> m_residuals = std::vector<Norms<Residual>>(2);
    Runs<Sensitivity> m_sensitivities;
};

}  // namespace kovra::Balancer
