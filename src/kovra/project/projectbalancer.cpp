#include "kovra/project/projectbalancer.h"

#include <algorithm>
#include <set>
#include <utility>

#include "kovra/core/fileutils.h"
#include "kovra/core/recalculate.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/time.h"

namespace kovra {

Ret ProjectBalancer::Open(const std::string& folder, const std::string& name) {
    Close();
    StreamFileBuffered in;
    if (!in.OpenForReading(AppendPath(folder, name).c_str())) return in.Error();
    const Ret ret = Deserialize(in);
    if (ret != Ret::NoError) return ret;
    m_root = folder;
    m_name = name;
    return Ret::NoError;
}

Ret ProjectBalancer::Save() {
    if (!HasPath()) return Ret::FileNotSpecified;
    return ReplaceFile(GetPath(), [this](Stream& out) { return Serialize(out) == Ret::NoError; });
}

Ret ProjectBalancer::SaveAs(const std::string& folder, const std::string& name) {
    if (!IsValidFileName(name)) return Ret::InvalidName;
    const std::string path = AppendPath(folder, name);
    if (ExistsPath(path) && !IsEmptyFile(path)) return Ret::ItemExists;
    m_root = folder;
    m_name = name;
    return Save();
}

void ProjectBalancer::Close() {
    m_data.clear();
    m_planes.clear();
    m_opened = false;
    m_root.clear();
    m_name.clear();
}

Ret ProjectBalancer::Serialize(Stream& stream) {
    const auto write = [&stream](auto& record) { return record.Serialize(stream); };
    AllocPlanes(GetPlanesCnt());
    const bool ok = stream.WriteItem(BALANCER_VERSION) && write(m_head) &&
                    std::ranges::all_of(m_planes, write) && std::ranges::all_of(m_data, write);
    return ok ? Ret::NoError : stream.Error();
}

Ret ProjectBalancer::Deserialize(Stream& stream) {
    Close();
    uint32_t version = 0;
    if (!stream.ReadBuf(&version, sizeof version)) return stream.Error();
    if (version < 3) return Ret::BadVersionConvertable;
    if (version > BALANCER_VERSION) return Ret::BadVersion;
    if (!m_head.Deserialize(stream)) return stream.Error();

    std::vector<BalancerPlane> planes(GetPlanesCnt());
    for (int32_t i = 0; BalancerPlane & plane : planes) {
        if (!plane.Deserialize(stream)) return stream.Error();
        plane.index = i++;
    }
    std::vector<BalancerData> data;
    for (BalancerData record; record.Deserialize(stream);)
        data.push_back(record);
    if (stream.Error() != Ret::Eof) return stream.Error();

    m_planes = std::move(planes);
    m_data = std::move(data);
    EraseData(GetRuns());  // the part of a run at the end of a file that was cut off
    MakeDataConsistent(true);
    m_opened = true;
    return Ret::NoError;
}

bool ProjectBalancer::IsEqual(const ProjectBalancer& other) const {
    return m_head == other.m_head && m_data == other.m_data;
}

Ret ProjectBalancer::New(const std::string& folder, const std::string& name, const BalancerHead& head) {
    ProjectBalancer project;
    project.SetHead(&head);
    return project.SaveAs(folder, name);
}

Ret ProjectBalancer::Copy(const std::string& folder, const std::string& newName, const std::string& name) {
    ProjectBalancer project;
    const Ret ret = project.Open(folder, name);
    if (ret != Ret::NoError) return ret;
    project.EraseData();
    return project.SaveAs(folder, newName);
}

Ret ProjectBalancer::Clear(const std::string& folder, const std::string& name) {
    ProjectBalancer project;
    const Ret ret = project.Open(folder, name);
    if (ret != Ret::NoError) return ret;
    project.EraseData();
    return project.Save();
}

Ret ProjectBalancer::Delete(const std::string& folder, const std::string& name) {
    const std::string path = AppendPath(folder, name);
    return KeepDeletion(path, DelFile(path));
}

bool ProjectBalancer::HasData(const std::string& folder, const std::string& name) {
    ProjectBalancer project;
    return project.Open(folder, name) == Ret::NoError && project.HasRunData(0);
}

bool ProjectBalancer::SetHead(const BalancerHead* head) {
    if (!head) return false;
    if (IsDataEraseNeeded(head)) EraseData();
    if (head->blades1 != m_head.blades1 || head->blades2 != m_head.blades2)
        std::ranges::for_each(m_data, &BalancerData::ResetSplit);
    const int trialRun = GetRecalcTrialRun(head);
    m_head = *head;
    AllocPlanes(GetPlanesCnt());
    if (trialRun > 0) RecalculateTrialRun(trialRun);
    return true;
}

void ProjectBalancer::SetTemporarilyKeepTrial(bool keep) {
    if (std::exchange(m_head.keepTrialTemporarily, keep) != keep) RecalculateTrialRun(GetPlanesCnt());
}

void ProjectBalancer::RecalculateTrialRun(int run) {
    if (HasRunResult(run)) CalculateResult(run, false);
    if (HasRunData(run + 1)) EraseData(run + 1);
}

bool ProjectBalancer::IsDataEraseNeeded(const BalancerHead* head) const {
    return GetRuns() > 0 &&
           (head->GetPlanesCnt() != GetPlanesCnt() || head->balancingSpeed != m_head.balancingSpeed);
}

int ProjectBalancer::GetRecalcTrialRun(const BalancerHead* head) const {
    for (int plane = 0; plane < GetPlanesCnt(); ++plane) {
        const bool kept = KeepTrialFinally(plane);
        if (kept != KeepTrialFinally(*head, plane)) return plane + 1;
        if (plane == 0 && !kept && head->keepTrialTemporarily != m_head.keepTrialTemporarily) return 1;
    }
    return -1;
}

void ProjectBalancer::SetAnglesAgainstRotation(bool against) {
    if (!HasData()) m_head.againstRotation = against;
}

void ProjectBalancer::AllocPlanes(unsigned count) {
    if (m_planes.size() == count) return;
    m_planes.clear();
    for (unsigned i = 0; i < count; ++i)
        m_planes.push_back({.index = static_cast<int32_t>(i), .channel = static_cast<uint8_t>(i)});
}

bool ProjectBalancer::SetPlanesParams(const BalancerPlane* planes) {
    if (!planes || m_planes.empty()) return false;
    std::copy_n(planes, m_planes.size(), m_planes.begin());
    return true;
}

const BalancerPlane* ProjectBalancer::GetPlanesParams(int plane) const {
    return static_cast<size_t>(plane) < m_planes.size() ? &m_planes[plane] : nullptr;
}

uint8_t ProjectBalancer::GetPlaneChannel(int plane) const {
    const BalancerPlane* params = GetPlanesParams(plane);
    return params ? params->channel : 0;
}

int ProjectBalancer::GetActivePlanesCnt() const {
    std::set<uint8_t> channels;
    for (const BalancerPlane& plane : m_planes)
        channels.insert(plane.channel);
    return m_planes.empty() ? GetPlanesCnt() : static_cast<int>(channels.size());
}

bool ProjectBalancer::IsBladesUsed() const {
    return IsBladesUsed(0) || (GetPlanesCnt() > 1 && IsBladesUsed(1));
}

BalancerRotation ProjectBalancer::GetResultRotation(int plane) const {
    using enum BalancerRotation;
    if (m_head.rotation == Undefined || plane % 2 == 0) return m_head.rotation;
    return m_head.rotation == Cw ? Ccw : Cw;
}

LimitsBalancer::Extremes ProjectBalancer::GetAmplitudeExtremes() const {
    return LimitsBalancer::def.GetAmplitudeExtremes();
}

LimitsBalancer::Extremes ProjectBalancer::GetPhaseExtremes() const {
    return LimitsBalancer::def.GetPhaseExtremes();
}

LimitsBalancer::Extremes ProjectBalancer::GetSpeedExtremes() const {
    return LimitsBalancer::def.GetSpeedExtremes(m_head.speedUnit);
}

LimitsBalancer::Extremes ProjectBalancer::GetTrialMassExtremes() const {
    return LimitsBalancer::def.GetTrialExtremes(m_head.massUnit);
}

std::vector<std::shared_ptr<Extreme<int>>> ProjectBalancer::GetBladesExtremes(int plane) const {
    return {std::make_shared<WeakMin<int>>(1), std::make_shared<WeakMax<int>>(m_head.GetBlades(plane))};
}

std::span<const BalancerData> ProjectBalancer::GetRun(int run) const {
    if (run < 0 || run >= GetRuns()) return {};
    return std::span(m_data).subspan(run * GetPlanesCnt(), GetPlanesCnt());
}

std::span<BalancerData> ProjectBalancer::GetRun(int run) {
    if (run < 0 || run >= GetRuns()) return {};
    return std::span(m_data).subspan(run * GetPlanesCnt(), GetPlanesCnt());
}

const BalancerData* ProjectBalancer::GetData(int run, int plane) const {
    const std::span<const BalancerData> records = GetRun(run);
    return static_cast<size_t>(plane) < records.size() ? &records[plane] : nullptr;
}

BalancerData* ProjectBalancer::GetEditableData(int run, int plane) {
    return const_cast<BalancerData*>(std::as_const(*this).GetData(run, plane));
}

const BalancerTrend* ProjectBalancer::GetTrend(int run, int plane) const {
    const BalancerData* data = GetData(run, plane);
    return data ? &data->trend : nullptr;
}

BalancerTrend* ProjectBalancer::GetTrend(int run, int plane) {
    return const_cast<BalancerTrend*>(std::as_const(*this).GetTrend(run, plane));
}

void ProjectBalancer::GetRunNumAndType(int run, unsigned& number, BalancerDataType& type) const {
    const int lastTrial = GetPlanesCnt();
    const bool trim = run > lastTrial + 1;
    type = trim ? BalancerDataType::Trim : BalancerDataType::Balancing;
    number = trim ? run - lastTrial - 1 : run == 0 ? 1 : run <= lastTrial ? 2 : 3;
}

void ProjectBalancer::MakeDataConsistent(bool recalculate) {
    for (int run = 0; run < GetRuns(); ++run) {
        for (uint8_t plane = 0; BalancerData & data : GetRun(run)) {
            data.plane = plane++;
            GetRunNumAndType(run, data.runNumber, data.runType);
        }
        if (recalculate && !HasRunErrors(run) && !IsRunCompleted(run)) CalculateResult(run, false);
        if (!IsRunCompleted(run)) EraseData(run + 1);
    }
}

bool ProjectBalancer::AddRun() {
    MakeDataConsistent(false);
    const int run = GetRuns();
    if (run > 0 && !IsRunCompleted(run - 1)) return false;

    BalancerData data;
    GetActualFiletime(data.time);
    data.speedUnit = Unit::herz;
    GetRunNumAndType(run, data.runNumber, data.runType);
    for (int plane = 0; plane < GetPlanesCnt(); ++plane) {
        data.plane = static_cast<uint8_t>(plane);
        data.channel = GetPlaneChannel(plane);
        m_data.push_back(data);
    }
    return true;
}

bool ProjectBalancer::SetAps(int run, int plane, const _FILETIME& time, bool entered, double amplitude,
                             double phase, double speed) {
    BalancerData* data = GetEditableData(run, plane);
    if (!data) return false;
    if (run == 0 && IsDefinedValue(speed)) {
        RecalculateValue(speed, m_head.balancingSpeed, &m_head.speedUnit, &Unit::herz);
        if (IsUndefinedValue(m_head.balancingSpeed)) m_head.balancingSpeed = 0;
    }

    data->Clear(entered);
    data->entered = entered;
    data->time = time;
    data->amplitudeUnit = m_head.amplitudeUnit;
    data->speedUnit = m_head.speedUnit;
    data->valueType = m_head.GetValueType();
    data->channel = GetPlaneChannel(plane);
    data->amplitude = amplitude;
    data->phase = phase;
    data->speed = speed;
    // Whether the run needs a phase is decided only here. Later, with other units or another speed, the
    // answer could differ.
    if (!data->IsInitial() && data->IsDefinedAnyVal() && NeedsPhase(run, plane, amplitude)) CheckPhase(data);
    FinishRun(run);
    return true;
}

bool ProjectBalancer::SetDynamicFactor_mm_per_sec_per_kg(int trialPlane, int plane, const _FILETIME& time,
                                                         double amplitude, double phase) {
    const int run = trialPlane + 1;
    BalancerData* data = IsTrialRun(run) ? GetEditableData(run, plane) : nullptr;
    if (!data) return false;
    data->Clear(true);
    data->entered = true;
    data->time = time;
    data->channel = GetPlaneChannel(plane);
    data->SetDF(amplitude, phase);
    SetUndefinedValue(GetEditableData(0, trialPlane)->mass);
    FinishRun(run);
    return true;
}

void ProjectBalancer::FinishRun(int run) {
    EraseData(run + 1);
    CalculateResult(run, false);
    if (IsRunCompleted(run)) AddRun();
}

void ProjectBalancer::SetTrial(int plane, double mass, double angle) {
    BalancerData* initial = GetEditableData(0, plane);
    if (!initial) return;
    RecalculateValue(mass, initial->mass, &m_head.massUnit, &initial->massUnit);
    initial->angle = angle;
    ClearRun(GetTrialRunByPlane(plane));
}

void ProjectBalancer::SetResultAnglesDegrees(int run, int plane, double first, double second) {
    if (BalancerData* data = GetEditableData(run, plane)) {
        data->splitAngles[0] = first;
        data->splitAngles[1] = second;
    }
}

void ProjectBalancer::SetResultBlades(int run, int plane, unsigned char first, unsigned char second) {
    if (BalancerData* data = GetEditableData(run, plane)) {
        data->splitBlades[0] = first;
        data->splitBlades[1] = second;
    }
}

void ProjectBalancer::ClearPlane(int run, int plane) {
    if (BalancerData* data = GetEditableData(run, plane)) {
        data->Clear(true);
        EraseData(run + 1);
    }
}

void ProjectBalancer::ClearRun(int run) {
    for (int plane = 0; plane < GetPlanesCnt(); ++plane)
        ClearPlane(run, plane);
}

void ProjectBalancer::EraseData(int run) {
    const size_t kept = static_cast<size_t>(std::max(run, 0)) * GetPlanesCnt();
    if (kept < m_data.size()) m_data.resize(kept);
}

}  // namespace kovra
