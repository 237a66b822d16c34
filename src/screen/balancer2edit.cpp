#include <algorithm>
#include <cmath>
#include <cstdio>

#include "dialog/balancerdf.h"
#include "dialog/balancerrotor.h"
#include "dialog/balancersettings.h"
#include "dialog/balancertrial.h"
#include "dialog/balancerunits.h"
#include "dialog/balancervalues.h"
#include "gui/editbox.h"
#include "gui/messagebox.h"
#include "instrument/modules.h"
#include "kovra/core/time.h"
#include "screen/balancer2.h"
#include "screen/balresult.h"
#include "screen/project.h"
#include "screen/threads.h"
#include "screen/unstored.h"
#include "text/strings.h"
#include "utils/number.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

// The balancing screen's settings, and what the user types in place of measuring.
namespace screen {

using kovra::GetUndefinedValue;
using kovra::IsUndefinedValue;

namespace {

// --- Entries that cannot be used are taken out, and the user is asked again ---

bool IsUsable(const wrapper::AP& entry) {
    return wrapper::checkAp(entry);
}
bool IsUsable(const wrapper::APS& entry) {
    return wrapper::checkAps(entry);
}
template <class Entry>
bool IsUsable(const std::map<int, Entry>& entries) {
    return std::ranges::all_of(entries, [](const auto& entry) { return IsUsable(entry.second); });
}

void Repair(wrapper::AP& entry) {
    wrapper::repairAp(entry);
}
void Repair(wrapper::APS& entry) {
    wrapper::repairAps(entry);
}
template <class Entry>
void Repair(std::map<int, Entry>& entries) {
    for (auto& [point, entry] : entries)
        Repair(entry);
}

// --- Whoever types the rounded number that he sees has changed nothing ---

/// Whether the user has typed a new number. If not, `number` gets back the digits that weren't shown.
bool Change(double& number, double before) {
    text::formaterex shown(32);
    wrapper::double2str(before, shown);
    if (number != before && utils::ToNumber<double>(shown.Finish()) != number) return true;
    number = before;
    return false;
}
bool Change(wrapper::AP& entry, const wrapper::AP& before) {
    const bool amplitude = Change(entry.amplitude, before.amplitude);
    return Change(entry.phase, before.phase) || amplitude;
}
bool Change(wrapper::APS& entry, const wrapper::APS& before) {
    const bool amplitude = Change(entry.amplitude, before.amplitude);
    const bool phase = Change(entry.phase, before.phase);
    return Change(entry.speed, before.speed) || amplitude || phase;
}
template <class Entry>
bool Change(std::map<int, Entry>& entries, const std::map<int, Entry>& before) {
    bool isChanged = false;
    for (auto& [point, entry] : entries)
        isChanged |= Change(entry, before.at(point));  // for all of them: each may get digits back
    return isChanged;
}

/// Runs the dialog that `make` makes for the entries, until they are usable. True when the user has changed
/// something or, with `confirms`, has accepted what was there.
template <class Entries, class Make, class Usable>
bool Enter(Entries& entries, Make make, Usable isUsable, bool confirms = false) {
    const Entries before = entries;
    for (;;) {
        auto dialog = make(entries);
        if (dialog.DoModal() != 1) return false;
        entries = dialog.Get();
        if (isUsable(entries)) return Change(entries, before) || confirms;
        Repair(entries);
    }
}
template <class Entries, class Make>
bool Enter(Entries& entries, Make make) {
    return Enter(entries, make, [](const Entries& now) { return IsUsable(now); });
}

/// False when the user leaves. A text that is no number gives an angle that is not defined.
bool EnterAngle(const std::string& caption, double& angle) {
    gui::Editbox box;
    box.Set(caption, gui::Editbox::SignedDecimal);
    if (box.DoModal() != 1) return false;
    if (std::sscanf(box.GetText().c_str(), "%lf", &angle) != 1) angle = GetUndefinedValue();
    return true;
}

/// Asks for a component, again and again until it is one from 1 to `count`. False when the user leaves.
bool EnterBlade(const std::string& caption, int count, int& blade) {
    gui::Editbox box;
    box.Set(caption + " (1 - " + std::to_string(count) + ")", gui::Editbox::UnsignedInteger);
    do {
        box.SetTextAndSel(box.GetText());
        if (box.DoModal() != 1) return false;
    } while (std::sscanf(box.GetText().c_str(), "%d", &blade) != 1 || blade < 1 || blade > count);
    return true;
}

}  // namespace

// --- Changes ---

/// Whether the runs from `run` on may be deleted: asks if there is data in them. The caller deletes them.
bool Balancer2::deleteRuns(int run, const std::string& question) const {
    return !m_project.HasRunData(run) || gui::Ask(question);
}

kovra::Ret Balancer2::SaveProject() {
    return RunJob(text::Common.Saving, [this] { return m_project.Save(); });
}

void Balancer2::Save() {
    m_saved = SaveProject();
    // Before Refresh, which may change errno.
    const std::string failure = m_saved == kovra::Ret::NoError ? "" : wrapper::GetReason(m_saved);
    Refresh();
    if (!failure.empty()) gui::ShowError(failure);
}

// --- Settings ---

void Balancer2::processSettings() {
    dialog::BalancerSettings dialog{dialog::BalancerSetup(m_project)};
    if (dialog.DoModal() == 1) setSettings(dialog.Get().head, dialog.Get().planes);
}

void Balancer2::processUnits() {
    dialog::BalancerUnits dialog(GetHead());
    if (dialog.DoModal() == 1) setSettings(dialog.Get(), nullptr);
}

void Balancer2::processRotor() {
    dialog::BalancerRotor dialog(m_project);
    if (dialog.DoModal() == 1) setSettings(dialog.Get(), nullptr);
}

/// Takes over settings. `planes` has the channels, and is null when those weren't edited.
void Balancer2::setSettings(const kovra::BalancerHead& head, const kovra::BalancerPlane* planes) {
    const auto& texts = text::Balancer;
    if (m_project.IsDataEraseNeeded(&head)) {
        if (!deleteRuns(0, texts.DeleteAllRunsQuestion)) return;
    } else if (const int run = m_project.GetRecalcTrialRun(&head); m_project.HasRunData(run)) {
        if (!deleteRuns(run + 1, texts.DeleteRunsAfterTrialRunQuestion)) return;
        m_isTrialInfoDue = true;
        if (run < m_page.run)
            m_page = {.run = run, .view = m_project.HasRunResult(run) ? View::Correction : View::Run};
    }
    instrument::SetBalancerHead(head);
    m_project.SetHead(&head);
    if (planes) m_project.SetPlanesParams(planes);

    if (m_project.GetRuns() == 0) m_project.AddRun();
    if (m_page.run > m_project.GetLastRun()) m_page = {.run = m_project.GetLastRun()};
    m_animation.reset();  // the rotor may turn the other way
    SelectPoint(m_point);
    Save();
    TellIfUnstored();
}

// --- Values ---

void Balancer2::processValues() {
    if (!preMeas()) return;
    Values values;
    for (int point = 0; point < GetPlanes(); ++point) {
        wrapper::APS& value = values[point];
        m_project.GetAps(m_page.run, point, value.amplitude, value.phase, value.speed);
    }
    const auto make = [this](const Values& now) { return dialog::BalancerValues(now, GetHead()); };
    const int run = m_page.run;
    const auto isUsable = [&](Values now) {
        for (auto& [point, value] : now) {
            if (!m_project.NeedsPhase(run, point, value.amplitude)) value.phase = 0;
        }
        return IsUsable(now);
    };
    // In a run with errors the old values may be confirmed: their warnings come again, and the user can
    // answer them differently.
    if (Enter(values, make, isUsable, m_project.HasRunErrors(run)) &&
        deleteRuns(run + 1, text::Balancer.DeleteNextRunsQuestion))
        setVals(values, true);
}

void Balancer2::processTrial() {
    const int plane = m_project.GetTrialPlaneByRun(m_page.run);
    wrapper::AP trial;
    m_project.GetTrial(plane, trial.amplitude, trial.phase);
    double recommended;
    m_project.GetRecomendedTrial(recommended, plane);

    const dialog::BalancerTrial::Position position = {
        .caption = [=, this](text::formater& out) { TrialAngleCaption(m_project, plane, out); },
        .value = [=, this](double angle,
                           text::formater& out) { TrialAngleToText(m_project, plane, angle, out); },
        .parse = [=, this](const char* text) { return TextToTrialAngle(m_project, plane, text); },
    };
    const auto make = [&](const wrapper::AP& now) {
        return dialog::BalancerTrial(now, recommended, GetHead(), position);
    };
    if (!Enter(trial, make) || !deleteRuns(m_page.run, text::Balancer.DeleteThisAndNextRunsQuestion)) return;
    m_project.SetTrial(plane, trial.amplitude, trial.phase);
    Save();
}

/// Lets the user type the influences of the trial weight, or only shows them.
void Balancer2::processDF(bool readonly) {
    const int plane = m_project.GetTrialPlaneByRun(m_page.run);
    Factors factors;
    for (int point = 0; point < GetPlanes(); ++point) {
        wrapper::AP& factor = factors[point];
        m_project.GetDynamicFactor_mm_per_sec_per_kg(plane, point, factor.amplitude, factor.phase);
    }
    if (readonly) {
        dialog::BalancerDf dialog(factors, plane, GetHead());
        dialog.m_readonly = true;
        dialog.DoModal();
        return;
    }
    const auto make = [&](const Factors& now) { return dialog::BalancerDf(now, plane, GetHead()); };
    if (!Enter(factors, make) || !deleteRuns(m_page.run + 1, text::Balancer.DeleteNextRunsQuestion)) return;
    // Typed factors are those of the rotor without its trial weight. A weight that is mounted has to come
    // off, since the project forgets it below.
    if (m_project.WasTrialMounted(plane))
        gui::Messagebox::Show2(graphic::color::wrn, gui::Messagebox::Ok, "",
                               GetTrialAdvice(m_project, plane, false));
    kovra::_FILETIME now;
    kovra::GetActualFiletime(now);
    for (const auto& [point, factor] : factors)
        m_project.SetDynamicFactor_mm_per_sec_per_kg(plane, point, now, factor.amplitude, factor.phase);
    FinishVals();
}

// --- Weights that go where there is a place for them ---

void Balancer2::splitMass() {
    double first, second;
    if (!EnterAngle(text::Balancer.EnterFirstAngle, first) ||
        !EnterAngle(text::Balancer.EnterSecondAngle, second))
        return;
    if (IsUndefinedValue(first) || IsUndefinedValue(second) || std::remainder(first - second, 360) == 0)
        return Refuse(text::Messages.InvalidValue);
    m_project.SetResultAnglesDegrees(m_page.run, m_page.plane, first, second);
    Save();
}

void Balancer2::changeComponents() {
    const int count = GetHead().GetBlades(m_page.plane);
    int first, second;
    if (!EnterBlade(text::Balancer.EnterFirstComponent, count, first) ||
        !EnterBlade(text::Balancer.EnterSecondComponent, count, second))
        return;
    if (first == second) return Refuse(text::Messages.InvalidValue);
    m_project.SetResultBlades(m_page.run, m_page.plane, first - 1, second - 1);
    Save();
}

}  // namespace screen
