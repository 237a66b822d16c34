#include "kovra/extra/balancer.h"

#include <algorithm>
#include <numbers>

#include "kovra/core/fileutils.h"
#include "kovra/core/recalculate.h"
#include "kovra/core/replacefile.h"
#include "kovra/measure/limits.h"

namespace kovra::Balancer {
namespace {

static_assert(sizeof(Residual) == 24);

/// An element of a list, or a default one where the list is too short.
template <class T>
const T& At(const std::vector<T>& list, size_t i) {
    static const T none{};
    return i < list.size() ? list[i] : none;
}

template <class T>
void GrowTo(std::vector<T>& list, size_t count) {
    if (list.size() < count) list.resize(count);
}

template <class T>
void CutTo(std::vector<T>& list, size_t count) {
    if (list.size() > count) list.resize(count);
}

void Multiply(double& value, double k) {
    if (IsDefinedValue(value)) value *= k;
}

/// The counterpart of Stream::ReadVector.
template <class T>
bool WriteVector(Stream& out, const std::vector<T>& items) {
    return out.WriteItem(static_cast<uint32_t>(items.size())) &&
           std::ranges::all_of(items, [&out](const T& item) {
               if constexpr (isVector<T>)
                   return WriteVector(out, item);
               else
                   return out.WriteItem(item);
           });
}

}  // namespace

void Head::FromOldHead(const BalancerHead& head) {
    vibrationUnit = head.amplitudeUnit;
    valueType = head.valueType;
    speedUnit = head.speedUnit;
    massUnit = head.massUnit;
    againstRotation = head.againstRotation;
}

void Head::ToOldHead(BalancerHead& head) const {
    head.amplitudeUnit = vibrationUnit;
    head.valueType = valueType;
    head.speedUnit = speedUnit;
    head.massUnit = massUnit;
    head.againstRotation = againstRotation;
}

bool Head::GetKeepTrialFinally(uint32_t plane) const {
    return plane < removeTrials.size() && removeTrials[plane] == 0;
}

bool Head::GetKeepTrialTemporarilly(uint32_t plane) const {
    return GetKeepTrialFinally(plane) ||
           (planes > 1 && plane < planes - 1 && At(keepTemporarily, plane) != 0);
}

void Head::ResizePointsAndPlanes() {
    points = std::max(points, planes);
    channels.resize(points);
    removeTrials.resize(planes, 1);
    keepTemporarily.resize(planes);
}

bool AmplitudeConversion::Convert(double& amplitude, double& phase, double speed) const {
    const double omega = speed * 2 * std::numbers::pi * toHerz;
    if (!IntegrateAps(amplitude, phase, omega, integrations, againstRotation)) return false;
    Multiply(amplitude, factor);
    return true;
}

std::complex<double> Value::ToComplex() const {
    return ap_2_complex(amplitude, phase);
}

void Value::ConvertSpeed(double k) {
    Multiply(speed, k);
}

void Trial::ConvertMass(double k) {
    Multiply(mass, k);
}

void Result::ConvertMass(double k) {
    Multiply(mass, k);
}

bool SensitivityPair::ConvertAmpls(double speed, const AmplitudeConversion& to) {
    return std::ranges::all_of(values, [&](double& value) {
        double phase = GetUndefinedValue();
        return to.Convert(value, phase, speed);
    });
}

bool Sensitivity::ConvertAmpls(double speed, const AmplitudeConversion& to) {
    return std::ranges::all_of(pairs, [&](SensitivityPair& pair) { return pair.ConvertAmpls(speed, to); });
}

uint32_t SensitivityPairs::Size() const {
    uint32_t size = 4;
    for (const SensitivityPair& pair : pairs)
        size += pair.SizeOf();
    return size;
}

bool SensitivityPairs::Write(Serializer& out) const {
    return out.WriteItem(static_cast<uint32_t>(pairs.size())) &&
           out.WriteStructArray(pairs.data(), static_cast<int>(pairs.size()));
}

bool SensitivityPairs::Read(Deserializer& in) const {
    uint32_t count = 0;
    if (!in.ReadItem(count) || !in.CheckLeft(uint64_t{count} * sizeof(uint32_t))) return false;
    pairs.assign(count, {});
    return std::ranges::all_of(pairs, [&in](SensitivityPair& pair) { return in.ReadStructure(pair); });
}

Ret Project::Open(const std::string& path) {
    *this = Project();
    StreamFileBuffered in;
    uint32_t fileVersion = 0;
    if (!in.OpenForReading(AppendPath(path, script).c_str()) || !in.ReadBuf(&fileVersion, sizeof fileVersion))
        return in.Error();
    if (fileVersion != version) return Ret::BadVersion;
    if (!m_head.Deserialize(in)) return in.Error();
    // A damaged count must not ask for memory.
    if (std::max(m_head.planes, m_head.points) > std::max<int64_t>(in.Len(), 0x1000)) {
        *this = Project();
        return Ret::StructSizeError;
    }

    // A file that was cut off still has its first runs.
    in.ReadBuf(&m_errors, sizeof m_errors);
    in.ReadBuf(&m_warnings, sizeof m_warnings);
    in.ReadStructVector(m_values);
    in.ReadStructVector(m_trials);
    in.ReadStructVector(m_results);
    in.ReadVector(m_residuals);
    in.ReadStructVector(m_sensitivities);
    m_path = path;
    return Ret::NoError;
}

bool Project::Write(Stream& out) const {
    return out.WriteItem(version) && m_head.Serialize(out) && out.WriteItem(m_errors) &&
           out.WriteItem(m_warnings) && out.WriteStructVector(m_values) && out.WriteStructVector(m_trials) &&
           out.WriteStructVector(m_results) && WriteVector(out, m_residuals) &&
           out.WriteStructVector(m_sensitivities);
}

Ret Project::Save() {
    if (m_path.empty()) return Ret::FileNotSpecified;
    return ReplaceFile(AppendPath(m_path, script), [this](Stream& out) { return Write(out); });
}

Ret Project::SaveAs(const std::string& path) {
    const Ret ret = CreateEmptyDirectory(path);
    if (ret != Ret::NoError) return ret;
    m_path = path;
    return Save();
}

Ret Project::Close() {
    m_path.clear();
    return Ret::NoError;
}

bool Project::IsEqual(const Project& other) const {
    return m_head == other.m_head && m_errors == other.m_errors && m_warnings == other.m_warnings &&
           m_values == other.m_values && m_trials == other.m_trials && m_results == other.m_results &&
           m_residuals == other.m_residuals && m_sensitivities == other.m_sensitivities;
}

uint32_t Project::GetInitRun(uint32_t run) const {
    for (uint32_t earlier = run; earlier-- > 1;) {
        if (GetKeepTrialFinally(GetTrialPlaneByRun(earlier))) return earlier;
    }
    return 0;
}

int32_t Project::GetChannel(uint32_t point) const {
    return point < m_head.channels.size() ? m_head.channels[point] : -1;
}

uint32_t Project::GroupEnd(uint32_t first) const {
    const std::vector<int32_t>& channels = m_head.channels;
    for (uint32_t i = first + 1; i < channels.size(); ++i) {
        const auto end = channels.begin() + i;
        if (channels[i] >= 0 && std::find(channels.begin() + first, end, channels[i]) != end) return i;
    }
    return static_cast<uint32_t>(channels.size());
}

bool Project::FirstGroup(uint32_t& first, uint32_t& end) const {
    first = 0;
    end = GroupEnd(0);
    return end != 0;
}

bool Project::NextGroup(uint32_t& first, uint32_t& end) const {
    if (end >= m_head.channels.size()) return false;
    first = end;
    end = GroupEnd(first);
    return true;
}

bool Project::RotateGroup(uint32_t& first, uint32_t& end) const {
    if (NextGroup(first, end)) return false;
    FirstGroup(first, end);
    return true;
}

void Project::FitGroup(uint32_t point, uint32_t& first, uint32_t& end) const {
    FirstGroup(first, end);
    while (!IsMemberOfGroup(point, first, end) && NextGroup(first, end)) {
    }
}

void Project::SetValue(uint32_t run, uint32_t point, const Value& value) {
    GrowTo(m_values, run + 1);
    GrowTo(m_values[run], point + 1);
    m_values[run][point] = value;
}

double Project::GetTypeCoef(ValueTypes type) const {
    const bool chosen = m_head.valueType != ValueTypes::Undefined;
    return GetValueTypeCoef(ValueTypes::Rms, chosen ? m_head.valueType : type);
}

Value Project::GetValueRms(uint32_t run, uint32_t point) const {
    return At(At(m_values, run), point);
}

Value Project::GetValue(uint32_t run, uint32_t point, ValueTypes type) const {
    Value value = GetValueRms(run, point);
    Multiply(value.amplitude, GetTypeCoef(type));
    return value;
}

double Project::GetMaxAmplRms(uint32_t run) const {
    double largest = 0;
    for (const Value& value : At(m_values, run)) {
        if (IsDefinedValue(value.amplitude)) largest = std::max(largest, value.amplitude);
    }
    return largest;
}

double Project::GetRefSpeed() const {
    for (const std::vector<Value>& run : m_values) {
        for (const Value& value : run) {
            if (IsDefinedValue(value.speed)) return value.speed;
        }
    }
    return GetUndefinedValue();
}

bool Project::IsRunReady(uint32_t run) const {
    uint32_t point = 0;
    while (point < m_head.points && IsDefinedValue(GetValueRms(run, point).amplitude))
        ++point;
    return point == m_head.points;
}

bool Project::HasRunAllResults(uint32_t run) const {
    uint32_t plane = 0;
    while (plane < m_head.planes && GetResult(run, 0, plane).IsComplete())
        ++plane;
    return plane == m_head.planes;
}

bool Project::IsRunComplete(uint32_t run) const {
    return HasRunAllValues(run) && (!CanRunHaveResult(run) || HasRunAllResults(run));
}

bool Project::IsGroupComplete(uint32_t run, uint32_t first, uint32_t end) const {
    while (first < end && GetValueRms(run, first).IsComplete())
        ++first;
    return first >= end;
}

bool Project::HasGroupCompleteValue(uint32_t run, uint32_t first, uint32_t end) const {
    while (first < end && !GetValueRms(run, first).IsComplete())
        ++first;
    return first < end;
}

void Project::SetTrialByPlane(uint32_t plane, double mass, double angle) {
    SetTrialByPlane_NoConvertAngles(plane, {.mass = mass, .angle = angle});
}

void Project::SetTrialByPlane_NoConvertAngles(uint32_t plane, const Trial& trial) {
    if (plane >= m_head.planes) return;
    GrowTo(m_trials, plane + 1);
    m_trials[plane] = trial;
}

Trial Project::GetTrialByPlane(uint32_t plane) const {
    Trial trial = At(m_trials, plane);
    if (IsUndefinedValue(trial.angle)) trial.angle = 0;
    return trial;
}

void Project::SetResult(uint32_t run, const Norms<Result>& results, const Norms<Residual>& residuals,
                        const std::vector<Sensitivity>& sensitivities) {
    const auto set = [run](auto& runs, const auto& entry) {
        GrowTo(runs, run + 1);
        runs[run] = entry;
    };
    set(m_results, results);
    set(m_residuals, residuals);
    set(m_sensitivities, sensitivities);
}

void Project::ResetResult(uint32_t run) {
    const auto reset = [run](auto& runs) {
        if (run < runs.size()) runs[run].clear();
    };
    reset(m_results);
    reset(m_residuals);
    reset(m_sensitivities);
}

uint32_t Project::GetNormsCnt(uint32_t run) const {
    return static_cast<uint32_t>(At(m_results, run).size());
}

std::vector<Result> Project::GetResult(uint32_t run, uint32_t norm) const {
    return At(At(m_results, run), norm);
}

Result Project::GetResult(uint32_t run, uint32_t norm, uint32_t plane) const {
    return At(At(At(m_results, run), norm), plane);
}

std::vector<Residual> Project::GetResidual(uint32_t run, uint32_t norm) const {
    return At(At(m_residuals, run), norm);
}

Residual Project::GetResidual(uint32_t run, uint32_t norm, uint32_t point, ValueTypes type) const {
    Residual residual = At(At(At(m_residuals, run), norm), point);
    Multiply(residual.amplitude, GetTypeCoef(type));
    return residual;
}

Sensitivity Project::GetSensitivity(uint32_t run, uint32_t index, ValueTypes type) const {
    Sensitivity sensitivity = At(At(m_sensitivities, run), index);
    for (SensitivityPair& pair : sensitivity.pairs) {
        for (double& value : pair.values)
            Multiply(value, GetTypeCoef(type));
    }
    return sensitivity;
}

void Project::CheckValue(const Value& value, bool tolerateMissing) {
    if (IsUndefinedValue(value.amplitude)) {
        if (!tolerateMissing) m_errors |= BalancerErrorValues;
        return;
    }
    if (IsUndefinedValue(value.phase)) m_errors |= BalancerErrorPhase;
    if (value.amplitude <= 0) m_errors |= BalancerErrorAmplitude;
}

void Project::CheckValues(uint32_t run, bool tolerateMissing) {
    for (uint32_t point = 0; point < m_head.points; ++point)
        CheckValue(GetValueRms(run, point), tolerateMissing);
}

void Project::CheckSpeedStability(uint32_t run) {
    const LimitsBalancer& limits = LimitsBalancer::def;
    const double reference = GetRefSpeed();
    if (!IsRunPrepared(run) || IsUndefinedValue(reference)) return;
    if (reference < limits.speedMin) {
        m_errors |= BalancerErrorSpeed;
        return;
    }
    const double tolerance = reference * limits.speedTolerance / 100;
    for (const Value& value : m_values[run]) {
        if (IsDefinedValue(value.speed) &&
            (value.speed > reference + tolerance || value.speed < reference - tolerance))
            m_errors |= BalancerErrorSpeedChange;
    }
}

void Project::CheckTrial(uint32_t run) {
    const LimitsBalancer& limits = LimitsBalancer::def;
    if (!IsTrialRun(run)) return;
    if (!GetTrialByRun(run).IsComplete()) m_errors |= BalancerErrorTrial;
    if (!IsRunPrepared(run)) return;

    const std::vector<Value>& with = m_values[run];
    const std::vector<Value>& without = m_values[GetInitRun(run)];
    double effect = 0;
    for (size_t point = 0; point < std::min(with.size(), without.size()); ++point) {
        if (!with[point].IsComplete() || !without[point].IsComplete()) return;
        const std::complex<double> reference = without[point].ToComplex();
        effect = std::max(effect, std::abs(with[point].ToComplex() - reference) / std::abs(reference));
    }
    if (effect < limits.trialEffectMin)
        m_errors |= BalancerErrorTrialEffect;
    else if (effect < limits.trialEffectWeak)
        m_warnings |= BalancerErrorTrialEffect;
}

void Project::CheckErrors(uint32_t run, bool tolerateMissing) {
    CheckSpeedStability(run);
    CheckValues(run, tolerateMissing);
    CheckTrial(run);
}

void Project::CheckErrorsIncludeTrials(uint32_t run) {
    for (uint32_t trial = 0; trial <= m_head.planes; ++trial)
        CheckErrors(trial, false);
    if (IsControlRun(run)) CheckErrors(run, false);
}

void Project::SetChannel(uint32_t point, int32_t channel) {
    m_head.ResizePointsAndPlanes();
    if (point < m_head.channels.size()) m_head.channels[point] = channel;
}

void Project::SetRemoveTrial(uint32_t plane, bool remove) {
    m_head.ResizePointsAndPlanes();
    if (plane < m_head.removeTrials.size()) m_head.removeTrials[plane] = remove;
}

void Project::SetTemporarilyKeepTrial(uint32_t plane, bool keep) {
    m_head.ResizePointsAndPlanes();
    if (plane < m_head.keepTemporarily.size()) m_head.keepTemporarily[plane] = keep;
}

void Project::SetAnglesAgainstRotation(bool against) {
    if (!HasData()) m_head.againstRotation = against;
}

bool Project::IsDataEraseNeeded(const Head& head) const {
    return HasData() && (head.planes != m_head.planes || head.points != m_head.points);
}

int Project::GetRecalcTrialRun(const Head& head) const {
    for (uint32_t plane = 0; plane < m_head.planes; ++plane) {
        if (GetKeepTrialFinally(plane) != head.GetKeepTrialFinally(plane) ||
            GetKeepTrialTemporarilly(plane) != head.GetKeepTrialTemporarilly(plane))
            return static_cast<int>(GetTrialRunByPlane(plane));
    }
    return -1;
}

void Project::EraseData() {
    m_values.clear();
    m_trials.clear();
    m_results.clear();
    m_residuals.clear();
    m_sensitivities.clear();
    ResetError();
}

void Project::EraseData(uint32_t run) {
    if (IsRunPrepared(run)) ResetError();
    CutTo(m_values, run);
    CutTo(m_results, run);
    CutTo(m_residuals, run);
    CutTo(m_sensitivities, run);
    if (run > 0) CutTo(m_trials, run - 1);
}

void Project::SetHead(Head head, bool& vibration, bool& speed, bool& mass, bool& converted) {
    head.ResizePointsAndPlanes();
    head.againstRotation = m_head.againstRotation;
    const int trialRun = GetRecalcTrialRun(head);
    if (IsDataEraseNeeded(head))
        EraseData();
    else if (trialRun >= 0)
        EraseData(static_cast<uint32_t>(trialRun) + 1);

    double k = 1;
    speed = head.speedUnit == m_head.speedUnit || Unit::GetRelation(&m_head.speedUnit, &head.speedUnit, k);
    if (!speed) head.speedUnit = m_head.speedUnit;
    for (std::vector<Value>& run : m_values) {
        for (Value& value : run)
            value.ConvertSpeed(k);
    }

    k = 1;
    mass = head.massUnit == m_head.massUnit || Unit::GetRelation(&m_head.massUnit, &head.massUnit, k);
    if (!mass) head.massUnit = m_head.massUnit;
    for (Trial& trial : m_trials)
        trial.ConvertMass(k);
    for (Norms<Result>& run : m_results) {
        for (std::vector<Result>& norm : run) {
            for (Result& result : norm)
                result.ConvertMass(k);
        }
    }

    vibration = converted = true;
    if (head.vibrationUnit != m_head.vibrationUnit) {
        AmplitudeConversion to{.againstRotation = m_head.againstRotation};
        double offset;
        vibration =
            Unit::GetRelation(&m_head.vibrationUnit, &head.vibrationUnit, to.factor, offset, to.integrations);
        Unit::GetRelation(&head.speedUnit, &Unit::herz, to.toHerz);
        converted = !vibration || ConvertVibrations(to);
        if (!vibration || !converted) head.vibrationUnit = m_head.vibrationUnit;
    }
    m_head = std::move(head);
}

/// Converts all vibrations, or none when that fails.
bool Project::ConvertVibrations(const AmplitudeConversion& to) {
    Runs<Value> values = m_values;
    std::vector<Norms<Residual>> residuals = m_residuals;
    Runs<Sensitivity> sensitivities = m_sensitivities;

    for (std::vector<Value>& run : values) {
        for (Value& value : run) {
            if (!value.ConvertAmplPhase(to)) return false;
        }
    }
    for (uint32_t run = 0; run < residuals.size(); ++run) {
        for (std::vector<Residual>& norm : residuals[run]) {
            for (uint32_t point = 0; point < norm.size(); ++point) {
                if (!norm[point].ConvertAmplPhase(GetValueRms(run, point).speed, to)) return false;
            }
        }
    }
    for (uint32_t run = 0; run < sensitivities.size(); ++run) {
        for (Sensitivity& sensitivity : sensitivities[run]) {
            for (SensitivityPair& pair : sensitivity.pairs) {
                for (uint32_t point = 0; point < pair.values.size(); ++point) {
                    double phase = GetUndefinedValue();
                    if (!to.Convert(pair.values[point], phase, GetValueRms(run, point).speed)) return false;
                }
            }
        }
    }
    m_values = std::move(values);
    m_residuals = std::move(residuals);
    m_sensitivities = std::move(sensitivities);
    return true;
}

}  // namespace kovra::Balancer
