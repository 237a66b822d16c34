#include <algorithm>

#include "engine/engine.h"
#include "gui/messagebox.h"
#include "instrument/global.h"
#include "kovra/core/recalculate.h"
#include "kovra/core/time.h"
#include "kovra/measure/speclines.h"
#include "screen/balancer2.h"
#include "text/strings.h"
#include "wrapper/run/runstart.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

// The balancing screen measures, and tells what the values are worth.
namespace screen {

namespace color = graphic::color;
using engine::Engine;
using gui::Messagebox;

// --- The run ---

/// False when no values can be taken in. Where only the trial weight is missing, its dialog opens.
bool Balancer2::preMeas() {
    const bool against = instrument::GetGlobal().anglesAgainstRotation;
    m_project.SetAnglesAgainstRotation(against);
    if (GetHead().againstRotation != against) {
        text::formaterex message(1024);
        message.Add(text::GlobalDlg.AnglesCountingError.c_str(), text::Menu.Global.c_str(),
                    text::GlobalDlg.AnglesCounting.c_str());
        gui::ShowError(text::Common.Error, {message.Finish()});
        return false;
    }
    if (m_project.IsTrialError(m_page.run)) {
        processTrial();
        return false;
    }
    return true;
}

void Balancer2::startMeas() {
    const int run = m_page.run;
    if (!preMeas() || !deleteRuns(run + 1, text::Balancer.DeleteNextRunsQuestion)) return;
    const kovra::BalancerHead& head = GetHead();
    engine::Setup setup = wrapper::GetRunSetup();
    setup.stream.fsc = 65536;
    setup.trig.mode = head.stopMode == kovra::BalancerStopMode::OnlineMeter ? kovra::TrigModeEnum::Retrig
                                                                            : kovra::TrigModeEnum::Single;
    setup.trig.source = kovra::TrigEnum::Tacho;
    setup.trig.pretrig = 0;

    kovra::DataCellTypeParam param;
    param.type = kovra::DataType::Aps;
    param.ResetRecord();
    param.aps.aps_unit = head.amplitudeUnit;
    param.aps.aps_avg = head.averages;
    param.aps.aps_revolutions = kovra::GetApsSpeedLineByIndex(head.resolutionIndex);
    std::vector<engine::Meas*> stores;
    m_meases.clear();
    for (int point = 0; point < GetPlanes(); ++point) {
        if (!IsActive(point)) continue;
        param.aps.aps_channel = m_project.GetPlaneChannel(point);
        stores.push_back(&m_meases.try_emplace(point, param).first->second);
    }

    wrapper::RunStart start(setup);
    if (!start.SetUp(stores)) return;
    if (m_project.HasRunData(run + 1)) {
        // The weights of the later runs are off the rotor, so their data go. That is saved before the launch:
        // a run that ended during the saving would save, too.
        m_project.EraseData(run + 1);
        m_saved = SaveProject();
    }
    if (!start.Launch()) return;

    m_values.clear();
    m_averages.clear();
    m_problems = {};
    Refresh();
}

void Balancer2::refreshMeas() {
    Engine& engine = *Engine::getInstance();
    {
        const auto lock = wrapper::LockResults();
        for (auto& [point, meas] : m_meases) {
            // The machine may slow down, or the tacho miss pulses.
            kovra::DataHead& head = meas.GetHead();
            if (meas.m_status == engine::Meas::Done && meas.m_slowest < 0.95 * head.speed)
                head.status |= kovra::DataHead::UNSTABLE_SPEED;
            m_problems.check(meas);
            m_values[point] = getMeasAps(meas, point);
        }
        m_status.setStatus(engine.m_status);
    }
    if (!m_problems.isOk()) engine.Stop();
    Refresh();
}

void Balancer2::EndMeas(bool isBroken) {
    if (!isBroken && m_problems.isOk() && IsMeasured()) return setVals(m_values, false);
    createTables();  // shows the old values again
    OnRefresh();
    if (!m_problems.isOk()) gui::ShowError(text::Common.Error, {m_problems.getDetail(true)});
    m_isTrialInfoDue |= IsTrialRun();  // the user has mounted the weight again
    displayTrialInfo();
}

/// Whether a point's old values go when the active point is measured. They do for the active point itself,
/// for a point with errors and, in a complete run, for all points: the rotor may have changed since.
bool Balancer2::IsReplaced(int point) const {
    return IsActive(point) || m_project.IsError(m_page.run, point) || m_project.IsRunCompleted(m_page.run);
}

bool Balancer2::IsLive(int point) const {
    return Engine::getInstance() && IsReplaced(point);
}

/// Whether the new values can take the place of the old ones. With the online meter the user says when they
/// are good enough, otherwise they need all their averages.
bool Balancer2::IsMeasured() const {
    const bool isOnline = GetHead().stopMode == kovra::BalancerStopMode::OnlineMeter;
    return std::ranges::all_of(m_values, [&](const auto& item) {
        const auto& [point, value] = item;
        return kovra::IsDefinedValue(value.amplitude) &&
               (isOnline || m_averages.at(point) >= GetHead().averages);
    });
}

wrapper::APS Balancer2::getMeasAps(engine::Meas& meas, int point) {
    if (meas.m_status != engine::Meas::Done) return {};
    meas.m_newData = false;
    if (meas.GetHead().status != 0) return {};
    m_averages[point] = meas.GetHead().avg;

    wrapper::APS value{.amplitude = meas.GetValue(0), .phase = meas.GetValue(1)};
    kovra::RecalculateValType_I(value.amplitude, kovra::ValueTypes::Rms, GetHead().GetValueType());
    kovra::RecalculateValue(meas.GetHead().speed, value.speed, &kovra::Unit::herz, &GetHead().speedUnit);
    return value;
}

void Balancer2::setVals(const Values& values, bool entered) {
    kovra::_FILETIME now;
    kovra::GetActualFiletime(now);
    for (int point = 0; point < GetPlanes(); ++point) {
        if (!values.contains(point) && IsReplaced(point)) m_project.ClearPlane(m_page.run, point);
    }
    for (const auto& [point, value] : values)
        m_project.SetAps(m_page.run, point, now, entered, value.amplitude, value.phase, value.speed);
    FinishVals();
}

/// Saves and judges new values, which have taken the place of the old ones and of the later runs.
void Balancer2::FinishVals() {
    m_isTrialInfoDue |= IsTrialRun();
    m_saved = SaveProject();  // the battery may go while the user reads what is wrong with the values
    processErrors();
    processWarnings();
    SelectMissing();
    Save();
}

// --- What is wrong with a run ---

std::vector<std::string> Balancer2::errText(int point, uint8_t bits) const {
    using namespace kovra;
    using Prefix = bool (*)(int, text::formater&);
    constexpr Prefix atPoint = wrapper::balPoint2str;
    constexpr Prefix inPlane = wrapper::balPlane2str;
    const auto& texts = text::Balancer;
    const struct {
        uint8_t bit;
        Prefix prefix;
        const std::string& words;
    } errors[] = {
        {BalancerErrorValues, atPoint, texts.UndefVals},
        {BalancerErrorSpeedChange, atPoint, texts.SpeedChange},
        {BalancerErrorSpeed, atPoint, texts.SpeedError},
        {BalancerErrorTrial, inPlane, texts.TrialNotDefined},
        {BalancerErrorDynamicFactor, atPoint, texts.DynamicFactorError},
        {BalancerErrorPhase, atPoint, texts.UnstablePhase},
        {BalancerErrorAmplitude, atPoint, texts.AmplitudeError},
        {BalancerErrorTrialEffect, atPoint, texts.TrialLowEffect},
    };

    std::vector<std::string> lines;
    text::formaterex line(256);
    const auto addSpeed = [&](int run, double speed) {
        line.Add("%s = ", GetTitle({.run = run}).c_str());
        wrapper::double2str(speed, 3, false, true, true, line);
        line.AddC(' ');
        wrapper::unit2str(GetHead().speedUnit, line);
        lines.push_back(line.Finish());
    };
    for (const auto& [bit, prefix, words] : errors) {
        if (!(bits & bit)) continue;
        if (GetPlanes() > 1) {
            prefix(point, line);
            line.AddStr(": ");
        }
        line.AddStr(words);
        lines.push_back(line.Finish());
        if (bit == BalancerErrorSpeedChange) {
            wrapper::APS now;
            m_project.GetAps(m_page.run, point, now.amplitude, now.phase, now.speed);
            addSpeed(0, RecalculateVal(GetHead().balancingSpeed, Unit::herz, GetHead().speedUnit));
            addSpeed(m_page.run, now.speed);
        }
    }
    if (bits & BalancerErrorTrialEffect) {
        double effect;
        m_project.GetTrialWeightEffect(m_page.run, point, effect);
        line.Add("%s = ", texts.AmplChangeVector.c_str());
        wrapper::double2str(effect, 3, true, false, false, line);
        line.AddC('%');
        lines.push_back(line.Finish());
    }
    return lines;
}

void Balancer2::processErrors() {
    const int run = m_page.run;
    if (!m_project.HasRunErrors(run)) return;
    m_project.WarningsToErrors(run);
    std::vector<std::string> lines;
    for (int point = 0; point < GetPlanes(); ++point) {
        uint8_t bits;
        if (m_project.GetErrors(run, point, bits))
            std::ranges::copy(errText(point, bits), std::back_inserter(lines));
    }
    gui::ShowError(text::Common.Error, lines);
}

void Balancer2::processWarnings() {
    std::vector<std::string> lines;
    for (int point = 0; point < GetPlanes(); ++point) {
        uint8_t bits;
        if (m_project.GetWarnings(m_page.run, point, bits))
            std::ranges::copy(errText(point, bits), std::back_inserter(lines));
    }
    if (!lines.empty() &&
        Messagebox::Show(color::wrn, Messagebox::CancelContinue, text::Common.Warning, &lines) != 1)
        m_project.WarningsToErrors(m_page.run);
}

/// Tells once what becomes of the trial weights, where the user needs to know.
void Balancer2::displayTrialInfo() {
    const auto& texts = text::Balancer;
    const int run = m_page.run;
    const int planes = GetPlanes();
    if (!m_project.IsRunCompleted(run)) m_isTrialInfoDue = false;
    const bool isThere = IsTrialRun() && !m_project.HasRunData(run + 1) &&
                         m_page.view == (run == planes ? View::Correction : View::Run);
    if (!m_isTrialInfoDue || !isThere || Engine::getInstance()) return;

    std::vector<std::string> lines;
    for (int number = 0; const auto info : m_project.GetTrialInfo(run)) {
        ++number;  // the user reads planes from 1 on
        if (info == kovra::ProjectBalancer::NoTrialInfo) continue;
        if (info == kovra::ProjectBalancer::AskToKeepTrial) {
            text::formaterex question(512);
            question.Add(texts.KeepTrialQuestion.c_str(), number, number + 1);
            const int answer = Messagebox::Show2(color::wrn, Messagebox::YesNo, "", question.Finish());
            if (answer == 0) return;  // the instrument goes off
            m_isTrialInfoDue = false;
            m_project.SetTemporarilyKeepTrial(answer == 1);
            return Save();
        }
        lines.push_back(GetTrialAdvice(m_project, number - 1, info == kovra::ProjectBalancer::KeepTrial));
    }
    m_isTrialInfoDue = false;
    if (!lines.empty()) Messagebox::Show(color::wrn, Messagebox::Ok, "", &lines);
}

}  // namespace screen
