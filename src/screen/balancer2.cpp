#include "screen/balancer2.h"

#include <algorithm>

#include "base/paths.h"
#include "engine/engine.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/lines.h"
#include "instrument/global.h"
#include "kovra/core/fileutils.h"
#include "screen/balancermass.h"
#include "screen/balresult.h"
#include "screen/balvector.h"
#include "text/strings.h"
#include "wrapper/report/balreport.h"
#include "wrapper/run/runstart.h"
#include "wrapper/run/runstate.h"
#include "wrapper/texts/captions.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace screen {

namespace color = graphic::color;
namespace fonts = graphic::fonts;
namespace key = gui::key;
using engine::Engine;
using graphic::Painter;
using kovra::IsDefinedValue;
using Result = kovra::ProjectBalancer::Result;

Balancer2::~Balancer2() {
    wrapper::DestroyEngine();
}

void Balancer2::OnBegin() {
    CreateClientCanvas();
    createRegions(0, 0);
    if (m_project.GetRuns() == 0) m_project.AddRun();
    SelectPoint(0);
    SelectMissing();
    // The user may have left before he read what becomes of the trial weights.
    m_isTrialInfoDue = m_project.HasRunResult(GetPlanes());
    Refresh();
    m_project.HasRunData(0) ? processErrors() : processSettings();
}

// --- Keys ---

bool Balancer2::ProcessEvent(const events::Event& event) {
    if (event.source != events::SOURCE_TIMER || event.fd != m_timer.fd())
        return MeasScreen::ProcessEvent(event);
    if (m_animation) {
        m_animation->next();
        m_animation->refresh(GetCanvas());
    }
    return true;
}

void Balancer2::ProcessKey(const events::Event& event) {
    const Engine* const engine = Engine::getInstance();
    switch (event.code) {
        case key::Up:
            if (!engine && m_page.view == View::Run) SelectPoint(m_point - 1);
            return;
        case key::Down:
            if (!engine && m_page.view == View::Run) SelectPoint(m_point + 1);
            return;
        case key::Left:
            if (!engine) Left();
            return;
        case key::Right:
            if (!engine) Right();
            return;
        case key::Tab:
            return;
        default:
            MeasScreen::ProcessKey(event);
    }
}

// --- The pages ---

std::string Balancer2::GetTitle(const Page& page) const {
    const auto& texts = text::Balancer;
    const int planes = GetPlanes();
    if (page.view == View::Correction)
        return texts.CorrectionWeight + " " + std::to_string(page.run - planes + 1);
    if (page.run == 0) return texts.InitialRun;
    if (page.run > planes) return texts.CorrectionRun + " " + std::to_string(page.run - planes);
    return planes == 1 ? texts.TrialRun : texts.TrialRun + " " + std::to_string(page.run);
}

/// The page that follows; none before the run is complete.
std::optional<Balancer2::Page> Balancer2::GetNext() const {
    const auto& [run, view, plane] = m_page;
    if (!m_project.IsRunCompleted(run)) return {};
    const Page nextRun = {.run = run + 1};
    if (!m_project.HasRunResult(run)) return nextRun;
    if (view == View::Run && HasRadius()) return Page{run, View::Unbalance};
    if (view != View::Correction) return Page{run, View::Correction};
    return plane + 1 < GetPlanes() ? Page{run, view, plane + 1} : nextRun;
}

std::optional<Balancer2::Page> Balancer2::GetPrevious() const {
    const auto& [run, view, plane] = m_page;
    if (view == View::Correction && plane > 0) return Page{run, view, plane - 1};
    if (view == View::Correction && HasRadius()) return Page{run, View::Unbalance};
    if (view != View::Run) return Page{run};
    if (run == 0) return {};
    if (m_project.HasRunResult(run - 1)) return Page{run - 1, View::Correction, GetPlanes() - 1};
    return Page{run - 1};
}

bool Balancer2::HasRadius() const {
    const kovra::BalancerHead& head = GetHead();
    return kovra::IsDefinedNotZero(head.GetRadius(0)) ||
           kovra::IsDefinedNotZero(head.GetRadius(GetPlanes() - 1));
}

void Balancer2::Right() {
    const std::optional<Page> next = GetNext();
    if (!next) return;
    const bool changes = next->run != m_page.run;
    if (next->run == m_project.GetRuns()) m_project.AddRun();
    m_page = *next;
    SelectMissing();
    Refresh();
    if (changes) processErrors();
}

void Balancer2::Left() {
    const std::optional<Page> previous = GetPrevious();
    if (!previous) return;
    m_page = *previous;
    Refresh();
}

/// Two points on one channel are measured one after the other.
void Balancer2::SelectPoint(int point) {
    const bool together = m_project.GetActivePlanesCnt() == GetPlanes();
    m_point = together ? -1 : std::clamp(point, 0, GetPlanes() - 1);
    OnRefresh();
}

/// With one sensor, the point that is still missing comes next.
void Balancer2::SelectMissing() {
    const int other = 1 - m_point;
    if (m_point >= 0 && m_project.IsDefinedDataPlane(m_page.run, m_point) &&
        !m_project.IsDefinedDataPlane(m_page.run, other))
        m_point = other;
}

// --- The tables ---

void Balancer2::Refresh() {
    gui::desktop::setstatus2(kovra::ROUTE_SEP + m_project.GetName());
    createTables();
    OnRefresh();
    displayTrialInfo();
}

void Balancer2::createTables() {
    m_tables.clear();
    switch (m_page.view) {
        case View::Run:
            if (IsTrialRun()) createTrialTable();
            for (int point = 0; point < GetPlanes(); ++point)
                createMeasTable(point);
            break;
        case View::Unbalance:
            createUnbalTable();
            break;
        case View::Correction: {
            Result result;
            m_project.GetResult(m_page.run, m_page.plane, result);
            createResultTable(AddTable(), result, m_page.plane, m_project);
        }
    }
    gui::TextTable::AlignWidths(m_tables);
}

Balancer2::Table& Balancer2::AddTable(int point) {
    Table& table = m_tables.emplace_back();
    table.point = point;
    table.SetCaption(GetTitle(m_page));
    table.AddShrink(gui::TextTable::DecreaseFont, {0, 1});
    return table;
}

void Balancer2::createTrialTable() {
    const int plane = m_project.GetTrialPlaneByRun(m_page.run);
    double mass, angle;
    m_project.GetTrial(plane, mass, angle);

    Table& table = AddTable();
    TableRows rows(table);
    if (GetPlanes() == 1) {
        table.SetCaption(text::Balancer.TrialWeight);
    } else {
        rows.label.Add(text::Balancer.TrialWeightInPlane.c_str(), plane + 1);
        table.SetCaption(rows.label.Finish());
    }
    wrapper::caption2str(text::Common.Mass, 0, GetHead().massUnit, rows.label);
    wrapper::double2str(mass, rows.value);
    rows.Push();
    TrialPlaceToText(m_project, plane, angle, rows.label, rows.value);
    rows.Push();
    wrapper::balangles2str(GetHead().againstRotation, rows.label);
    table.Set(rows.label.Finish());
}

void Balancer2::createMeasTable(int point) {
    const auto& texts = text::Balancer;
    const kovra::BalancerHead& head = GetHead();
    const int run = m_page.run;
    TableRows rows(AddTable(point));
    if (GetPlanes() > 1) wrapper::balPoint2str(point, rows.label);
    if (GetPlanes() > 1 || !IsTrialRun())  // a picture leaves no room for an empty row below the trial weight
        rows.table.Set(rows.label.Finish());

    const bool isLive = IsLive(point);
    bool amplitudeError = false, phaseError = false, speedError = false, factorError = false;
    if (!isLive) m_project.GetErrors(run, point, amplitudeError, phaseError, speedError, factorError);
    const auto push = [&](bool error) { rows.Push(error ? &color::err : nullptr); };
    const auto number = [&](double value) { wrapper::double2str(value, 3, false, true, true, rows.value); };

    if (!isLive && m_project.IsPlaneDefinedByDf(run, point)) {
        wrapper::AP factor;
        m_project.GetDynamicFactor_mm_per_sec_per_kg(run - 1, point, factor.amplitude, factor.phase);
        wrapper::dfcaption2str(texts.DFA, run - 1, point, GetPlanes(), rows.label);
        number(factor.amplitude);
        push(factorError);
        wrapper::dfcaption2str(texts.DFP, run - 1, point, GetPlanes(), "°", rows.label);
        wrapper::phase2str(factor.phase, rows.value);
        push(factorError);
    } else {
        wrapper::APS value;
        if (!isLive) {
            m_project.GetAps(run, point, value.amplitude, value.phase, value.speed);
        } else if (const auto live = m_values.find(point); live != m_values.end()) {
            value = live->second;
        }
        wrapper::caption2str(text::Common.Amplitude, 0, head.amplitudeUnit, head.GetValueType(), rows.label);
        number(value.amplitude);
        push(amplitudeError);
        wrapper::caption2str(text::Common.Phase, 0, "°", rows.label);
        wrapper::phase2str(value.phase, rows.value);
        push(phaseError);
        wrapper::caption2str(text::Common.Speed, 0, head.speedUnit, rows.label);
        number(value.speed);
        push(speedError);
    }

    double initial, effect;
    if (Engine::getInstance() || !m_project.GetEffect(run, point, initial, effect)) return;
    wrapper::caption2str(texts.InitialRun, 0, head.amplitudeUnit, head.GetValueType(), rows.label);
    number(initial);
    rows.Push();
    wrapper::caption2str(texts.Effect, 0, "%", rows.label);
    wrapper::double2str(effect, rows.value);
    rows.Push();
}

void Balancer2::createUnbalTable() {
    const auto& texts = text::Balancer;
    const kovra::Unit& unit = GetHead().unbalanceUnit;
    const double allowed = m_project.GetPermissibleUnbalance(-1, 0);
    const double grade = m_project.GetMaxQuality();
    double quality, unbalance;
    m_project.GetTotalQuality(m_page.run, quality, unbalance);

    const auto getLimitColor = [](double value, double limit) -> const graphic::Color* {
        if (!IsDefinedValue(value) || !IsDefinedValue(limit)) return nullptr;
        return value > limit ? &color::err : &color::ok;
    };
    TableRows rows(AddTable());
    const auto addUnbalance = [&](const std::string& name, double value, const graphic::Color* valueColor) {
        wrapper::caption2str(name, 0, unit, rows.label);
        wrapper::double2str(value, 3, false, true, true, rows.value);
        rows.Push(valueColor);
    };
    const auto addQuality = [&](const std::string& name, double value, const graphic::Color* valueColor) {
        rows.label.AddStr(name);
        wrapper::double2str(value, 3, true, true, true, rows.value);
        rows.Push(valueColor);
    };
    const bool initial = IsTrialRun();
    addUnbalance(initial ? texts.InitUnbalance : texts.ResUnbalance, unbalance,
                 getLimitColor(unbalance, allowed));
    addUnbalance(texts.PermUnbalance, allowed, nullptr);
    addQuality(initial ? texts.InitQuality : texts.ResQuality, quality, getLimitColor(quality, grade));
    addQuality(texts.QualityGrade, grade, nullptr);
}

// --- Drawing ---

void Balancer2::OnRefresh() {
    FillBackground();
    Painter painter(GetCanvas());
    graphic::Region rest = m_client;
    for (Table& table : m_tables) {
        const bool active = table.point < 0 || IsActive(table.point);
        table.DrawEx(painter, rest);
        if (active) table.DrawCaption(painter);
        if (table.point >= 0) DrawStatus(painter, table.point, rest.y1 + 1);
        table.DrawFrame(painter, active && table.point >= 0 ? color::borderSel : color::borderNoSel);
        rest.y1 = table.GetBottom();
    }
    if (m_page.view == View::Correction) {
        Result result;
        m_project.GetResult(m_page.run, m_page.plane, result);
        DrawResult(painter, GetResultRegion(m_client), result, m_page.plane, m_project);
    }
    setAnim();
    if (m_animation) rest.y2 = m_animation->m_region.y1 - 1;
    if (m_page.view == View::Run) DrawAdvice(painter, rest);
    DrawNext(painter);
    if (focused == this) OnFocus();
}

void Balancer2::DrawStatus(Painter& painter, int point, int y) {
    const bool running = wrapper::HasRunBegun() && IsActive(point);
    m_status.setRunning(running);
    m_status.setDone(!IsLive(point) && m_project.IsDefinedDataPlane(m_page.run, point));
    text::formaterex averages(32);
    if (running && GetHead().averages > 1) averages.Add("%u / %u ", m_averages[point], GetHead().averages);
    m_status.drawRightTop(painter, m_client.x2 + 1 - gui::BORDER, y, averages.Finish());
}

/// Names the next page, so that who has never balanced sees how it goes on.
void Balancer2::DrawNext(Painter& painter) const {
    const std::optional<Page> next = GetNext();
    if (!next || Engine::getInstance()) return;
    std::string title = next->view == View::Unbalance ? text::Balancer.Unbalance : GetTitle(*next);
    if (next->view == View::Correction && GetPlanes() > 1)
        title += ", " + text::Written(wrapper::balPlane2str, next->plane);
    DrawNextPage(painter, m_client, title.c_str());
}

static bool HasCorrection(const kovra::ProjectBalancer& project, int run) {
    for (int plane = 0; plane < project.GetHead().GetPlanesCnt(); ++plane) {
        if (project.GetData(run, plane)->mass != 0) return true;
    }
    return false;
}

std::string GetTrialAdvice(const kovra::ProjectBalancer& project, int plane, bool stays) {
    const auto& texts = text::Balancer;
    if (project.GetHead().GetPlanesCnt() == 1) return stays ? texts.KeepTrialInfo1 : texts.RemoveTrialInfo1;
    text::formaterex advice(256);
    advice.Add((stays ? texts.KeepTrialInfo2 : texts.RemoveTrialInfo2).c_str(), plane + 1);
    return advice.Finish();
}

std::string GetAdvice(const kovra::ProjectBalancer& project, int run, int point) {
    const auto& texts = text::Balancer;
    const std::string& start = text::Func.Start;
    text::formaterex advice(1024);
    text::formaterex sensor(64);
    if (point >= 0) wrapper::balPoint2str(point, sensor);
    if (project.IsRunCompleted(run)) {
        if (point < 0 || project.IsTrialError(run)) return "";  // F3 would ask for a trial weight first
        advice.Add("%s ", texts.AdviceAgain.c_str());
        advice.Add(texts.AdviceSensor.c_str(), sensor.Finish());
        return advice.Finish();
    }

    const int trial = project.GetTrialPlaneByRun(run);
    const bool isBalanced = run > 0 && trial < 0 && !HasCorrection(project, run - 1);
    if (isBalanced && point < 0) return "";  // there is nothing to be mounted
    if (isBalanced || (point >= 0 && project.IsDefinedDataPlane(run, 1 - point))) {
        advice.Add(texts.AdvicePoint.c_str(), sensor.Finish(), start.c_str());
        return advice.Finish();
    }
    if (trial == 1 && project.IsDefinedTrialByPlane(0) && project.IsDefinedTrialByPlane(1))
        advice.AddStr(GetTrialAdvice(project, 0, project.IsTrialMounted(run, 0)) + " ");
    if (point >= 0) advice.Add((texts.AdviceSensor + " ").c_str(), sensor.Finish());
    const std::string& words = run == 0                    ? texts.AdviceInitialRun
                               : trial < 0                 ? texts.AdviceCorrectionRun
                               : project.IsTrialError(run) ? texts.AdviceTrialWeight
                                                           : texts.AdviceTrialRun;
    advice.Add(words.c_str(), start.c_str());
    return advice.Finish();
}

/// Says in words what is to be done. Where a picture shows it, only if there is room.
void Balancer2::DrawAdvice(Painter& painter, const graphic::Region& region) const {
    const std::string words = GetAdvice(m_project, m_page.run, m_point);
    if (Engine::getInstance() || words.empty()) return;
    const int margin = 2 * gui::BORDER;
    const graphic::Rectangle place = {region.x1 + margin, region.y1 + margin, region.Width() - 2 * margin,
                                      region.Height() - margin};
    const auto fits = [&](graphic::Font* font) {
        return gui::GetLinesHeight(gui::SplitLines(words, place.w, font).size(), font) <= place.h;
    };
    graphic::Font* const font = fonts::get(fits(fonts::get(1)) ? 1 : 0);
    if (m_animation && !fits(font)) return;
    gui::DrawLines(painter, gui::SplitLines(words, place.w, font), font, color::graphFrg, place);
}

void Balancer2::setAnim() {
    using enum kovra::BalancerMachine;
    const kovra::BalancerHead& head = GetHead();
    const bool drawn = head.machine == IntermediateRotor1 || head.machine == OverhungRotor1;
    if (m_page.view != View::Run || !drawn) {
        m_animation.reset();
        m_timer.set(0, 0, 0, 0);
        return;
    }

    const bool left = head.look == kovra::BalancerLook::Left;
    const bool turns = head.rotation != kovra::BalancerRotation::Undefined;
    std::string folder = base::paths::picturedir;
    for (const char* name :
         {"balancer", head.machine == IntermediateRotor1 ? "01" : "02", left ? "left" : "right", "plane1",
          m_page.run == 0 ? "init"
          : IsTrialRun()  ? "trial/plane1"
                          : "correction",
          turns ? "movie" : "anim", "200x200"})
        folder = kovra::AppendPath(folder, name);
    graphic::Region region = m_client;
    region.y1 += 8 * fonts::getheight(1) + 1;  // below the tables: those of a trial run have up to 8 rows
    region.y2 -= fonts::getheight(0);

    if (!m_animation || m_animation->m_folder != folder || m_animation->m_region != region) {
        // The pictures turn clockwise when seen from the right, and the other way when seen from the left.
        using enum kovra::BalancerRotation;
        m_animation.emplace(region, folder, head.rotation == (left ? Cw : Ccw));
        const int interval = (turns ? 100 : 700) * 1'000'000;
        m_timer.set(0, interval, 0, interval);
    }
    m_animation->refresh(GetCanvas());
}

// --- The menu ---

void Balancer2::SetMenu(MenuTable& items) {
    const auto& texts = text::Balancer;
    const auto& [run, view, plane] = m_page;
    const bool isRun = view == View::Run;
    const bool isTrial = isRun && IsTrialRun();
    const bool hasFactors = m_project.IsAnyDfInRunDefined(run) && !m_project.AllPlanesDefinedByDf(run);
    const bool isCorrection = view == View::Correction;
    const bool hasBlades = isCorrection && m_project.IsBladesUsed(plane);
    const bool hasOwnBlades = m_project.IsResultBladesDefined(run, plane);
    const bool isSplit = m_project.IsResultAnglesDefined(run, plane);

    const auto resetBlades = [this] {
        m_project.SetResultBlades(m_page.run, m_page.plane, 0, 0);
        Save();
    };
    const auto resetAngles = [this] {
        constexpr double none = kovra::GetUndefinedValue();
        m_project.SetResultAnglesDegrees(m_page.run, m_page.plane, none, none);
        Save();
    };
    items.Add({
        // id, words, what it does, enabled, offered
        {menu::BalancerSettings, texts.BalancerSettings, [this] { processSettings(); }},
        {menu::BalancerUnits, texts.UnitsSettings, [this] { processUnits(); }},
        {menu::BalancerRotor, texts.RotorSettings, [this] { processRotor(); }},
        {menu::EnterTrial, texts.EnterTrial, [this] { processTrial(); }, true, isTrial},
        {menu::EnterValues, texts.EnterValues, [this] { processValues(); }, true, isRun},
        {menu::EnterFactors, texts.EnterDF, [this] { processDF(false); }, true, isTrial},
        {menu::ShowFactors, texts.DisplayDF, [this] { processDF(true); }, true, isTrial && hasFactors},
        {menu::ChangeComponents, texts.ChangeComponents, [this] { changeComponents(); }, true,
         hasBlades && !hasOwnBlades},
        {menu::DefaultComponents, texts.SetDefaultComponents, resetBlades, true, hasBlades && hasOwnBlades},
        {menu::SplitWeight, texts.SplitCorrectionWeight, [this] { splitMass(); }, true,
         isCorrection && !hasBlades && !isSplit},
        {menu::DefaultAngle, texts.SetDefaultAngle, resetAngles, true, isCorrection && !hasBlades && isSplit},
        {menu::BalancerReport, texts.Report, [this] { wrapper::balreport(m_project, GetStorage()); }},
        {menu::BalancerVector, texts.Vector, [this] { BalVector(m_project).DoModal(); }},
        {menu::TotalMass, texts.TotalMass, [this] { BalancerMass(m_project).DoModal(); }},
    });
    Screen::SetMenu(items);
}

}  // namespace screen
