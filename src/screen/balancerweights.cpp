#include "screen/balancerweights.h"

#include <algorithm>

#include "text/strings.h"
#include "wrapper/texts/words.h"

namespace screen {

using kovra::ProjectBalancer;

std::string GetRunTitle(int run, int planes) {
    const auto& texts = text::Balancer;
    if (run == 0) return texts.InitialRun;
    if (run > planes) return texts.CorrectionRun + " " + std::to_string(run - planes);
    return planes == 1 ? texts.TrialRun : texts.TrialRun + " " + std::to_string(run);
}

// --- What has happened ---

void BalancerWeights::NoteValues(int run, bool measured) {
    m_run = run;
    m_isMeasured = measured;
    m_isPassed = false;
    m_isTrialTold = false;
}

void BalancerWeights::NoteChange() {
    m_run = -1;
    m_isTrialTold = false;
}

// --- Pages ---

std::string BalancerWeights::GetAdvice(int run, int point) const {
    const auto& texts = text::Balancer;
    const std::string& start = text::Func.Start;
    text::formaterex advice(1024);
    text::formaterex sensor(64);
    if (point >= 0) wrapper::balPoint2str(point, sensor);
    if (m_project.IsRunCompleted(run)) {
        if (point < 0 || m_project.IsTrialError(run)) return "";  // F3 would ask for a trial weight first
        advice.Add("%s ", texts.AdviceAgain.c_str());
        advice.Add(texts.AdviceSensor.c_str(), sensor.Finish());
        return advice.Finish();
    }

    const bool half = point >= 0 && m_project.IsDefinedDataPlane(run, 1 - point);
    const int trial = m_project.GetTrialPlaneByRun(run);
    if (m_project.IsDefinedTrialByRun(run)) {
        for (const std::string& line : GetTrialLines(run, half ? trial + 1 : trial))
            advice.Add("%s ", line.c_str());
    }
    const bool isBalanced = run > 0 && trial < 0 && !HasCorrection(run - 1);
    if (isBalanced && point < 0) return "";  // there is nothing to be mounted
    if (half || isBalanced) {
        advice.Add(texts.AdvicePoint.c_str(), sensor.Finish(), start.c_str());
        return advice.Finish();
    }
    if (point >= 0) advice.Add((texts.AdviceSensor + " ").c_str(), sensor.Finish());
    const std::string& words = run == 0                      ? texts.AdviceInitialRun
                               : trial < 0                   ? texts.AdviceCorrectionRun
                               : m_project.IsTrialError(run) ? texts.AdviceTrialWeight
                                                             : texts.AdviceTrialRun;
    advice.Add(words.c_str(), start.c_str());
    return advice.Finish();
}

bool BalancerWeights::HasCorrection(int run) const {
    for (int plane = 0; plane < m_project.GetHead().GetPlanesCnt(); ++plane) {
        if (m_project.GetData(run, plane)->mass != 0) return true;
    }
    return false;
}

// --- Questions ---

/// The initial run takes the rotor with the corrections that it has: holes cannot be undone.
BalancerWeights::Lines BalancerWeights::GetForMeasuring(int run) const {
    if (run == 0) return GetTrialLines(run, m_project.GetHead().GetPlanesCnt());
    if (!m_project.IsRunCompleted(run) || (run == m_run && m_isMeasured && !m_isPassed)) return {};
    Lines lines = GetMountedAfter(run);
    if (m_project.IsDefinedTrialByRun(run))
        std::ranges::copy(GetTrialLines(run, run), std::back_inserter(lines));
    return lines;
}

BalancerWeights::Lines BalancerWeights::GetForValues(int run) const {
    const Lines later = GetMountedAfter(run);
    return run == 0 || later.empty() ? later : GetForMeasuring(run);
}

BalancerWeights::Lines BalancerWeights::GetForOtherTrial(int run) const {
    std::vector<TrialInfo> info(m_project.GetHead().GetPlanesCnt());
    if (m_project.IsDefinedTrialByRun(run))
        info[m_project.GetTrialPlaneByRun(run)] = ProjectBalancer::RemoveTrial;
    Lines lines = GetMountedAfter(run);
    std::ranges::copy(GetTrialLines(info), std::back_inserter(lines));
    return lines;
}

/// Those that the user may have mounted after a run, which is to be the last one.
BalancerWeights::Lines BalancerWeights::GetMountedAfter(int run) const {
    const auto& texts = text::Balancer;
    const int planes = m_project.GetHead().GetPlanesCnt();
    bool mounted = m_project.HasRunResult(std::max(run, planes));
    for (int trial = run + 1; trial <= planes; ++trial)
        mounted |= m_project.IsDefinedTrialByRun(trial);
    if (!mounted || (run == m_run && !m_isPassed) || !m_project.IsRunCompleted(run)) return {};
    text::formaterex line(256);
    line.Add((m_project.GetHead().removal ? texts.UndoWeights : texts.RemoveWeights).c_str(),
             GetRunTitle(run, planes).c_str());
    return {line.Finish()};
}

// --- On the way on ---

int BalancerWeights::GetLastCorrectionRun() const {
    int run = m_project.GetLastRun();
    while (run >= 0 && !m_project.HasRunData(run))
        --run;
    return run > m_project.GetHead().GetPlanesCnt() ? run : -1;
}

BalancerWeights::Lines BalancerWeights::TellForGoingOn() {
    m_run = -1;
    const int planes = m_project.GetHead().GetPlanesCnt();
    const int last = GetLastCorrectionRun();
    if (last < 0) return GetTrialLines(m_project.GetLastCompletedRun() + 1, planes);
    text::formaterex line(256);
    line.Add(text::Balancer.WeightsAsInRun.c_str(), GetRunTitle(last, planes).c_str());
    return {line.Finish()};
}

bool BalancerWeights::NeedsTrialForGoingOn() const {
    const int last = GetLastCorrectionRun();
    return last >= 0 && std::ranges::count(m_project.GetMountedTrials(last), ProjectBalancer::NeedTrial) > 0;
}

// --- After a trial run ---

bool BalancerWeights::IsTrialDue(int run) const {
    return !m_isTrialTold && m_project.GetTrialPlaneByRun(run) >= 0 && m_project.IsRunCompleted(run) &&
           !m_project.HasRunData(run + 1);
}

std::string BalancerWeights::GetKeepQuestion(int run) const {
    const std::vector<TrialInfo> info = m_project.GetTrialInfo(run);
    const auto asked = std::ranges::find(info, ProjectBalancer::AskToKeepTrial);
    if (asked == info.end()) return "";
    const int plane = asked - info.begin();
    text::formaterex question(256);
    question.Add(text::Balancer.KeepTrialQuestion.c_str(), plane + 1, plane + 2);
    return question.Finish();
}

BalancerWeights::Lines BalancerWeights::TellTrial(int run) {
    std::vector<TrialInfo> info = m_project.GetTrialInfo(run);
    const bool isOn = run == m_run && m_isMeasured;
    for (int plane = 0; TrialInfo & what : info) {
        if (what == ProjectBalancer::KeepTrial && !isOn) what = ProjectBalancer::NeedTrial;
        if (what == ProjectBalancer::AskToKeepTrial)  // he has answered
            what = m_project.KeepTrialTemporarilly(plane) ? ProjectBalancer::NoTrialInfo
                                                          : ProjectBalancer::RemoveTrial;
        ++plane;
    }
    m_isTrialTold = true;
    m_run = -1;
    return GetTrialLines(info);
}

// --- Trial weights ---

BalancerWeights::Lines BalancerWeights::GetTrialLines(int run, int planes) const {
    std::vector<TrialInfo> info = m_project.GetMountedTrials(run);
    std::fill(info.begin() + planes, info.end(), ProjectBalancer::NoTrialInfo);
    return GetTrialLines(info);
}

BalancerWeights::Lines BalancerWeights::GetTrialLines(const std::vector<TrialInfo>& info) const {
    const auto& texts = text::Balancer;
    const bool one = info.size() == 1;
    Lines lines;
    text::formaterex line(256);
    for (int plane = 0; const TrialInfo what : info) {
        ++plane;
        const auto add = [&](const std::string& words, const std::string& format) {
            if (one)
                line.AddStr(words);
            else
                line.Add(format.c_str(), plane);
            lines.push_back(line.Finish());
        };
        if (what == ProjectBalancer::NeedTrial) add(texts.NeedTrialInfo1, texts.NeedTrialInfo2);
        if (what == ProjectBalancer::KeepTrial) add(texts.KeepTrialInfo1, texts.KeepTrialInfo2);
        if (what == ProjectBalancer::RemoveTrial) add(texts.RemoveTrialInfo1, texts.RemoveTrialInfo2);
    }
    return lines;
}

}  // namespace screen
