#include "screen/set.h"

#include <utility>

#include "base/brand.h"
#include "engine/engine.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/threadbox.h"
#include "instrument/global.h"
#include "screen/project.h"
#include "text/strings.h"
#include "wrapper/run/runstate.h"
#include "wrapper/set/speeddetection.h"

namespace screen {

namespace key = gui::key;
using engine::Engine;
using instrument::IsRoute;

namespace {

bool IsSaveQuestionOn() {
    return !(instrument::GetGlobal().advanced & instrument::advancedNoSaveQuestion);
}

}  // namespace

Set::Set(const PlaceView& view, std::string route) : m_view(view), m_route(std::move(route)) {}

Set::Set(Set& parent, const std::string& recording)
    : m_view(), m_route(parent.m_route + '_' + recording), m_parent(&parent) {}

Set::~Set() = default;

bool Set::Load(kovra::ProjectAnalyser& project, unsigned place) {
    return m_set.Load(&project, place);
}

void Set::OnBegin() {
    CreateClientCanvas();
    m_set.SetRegion(GetCanvasRegion());
    RefreshGraphs();
    if (m_parent) return LoadData();

    const bool hasOtherSensors = m_set.loadSensors();
    if (m_view.repeat) {
        LoadData();
    } else if (m_view.start && !hasOtherSensors) {
        StartMeas();
    }
}

/// Saves at power-off what the user would be asked about when he leaves: the instrument may switch itself
/// off, with nobody there.
void Set::OnEnd() {
    if (!POWEROFF || m_parent || !IsSaveQuestionOn()) return;
    m_loader.reset();
    m_set.SetActual();
    m_set.EndMeas();
    if (m_set.IsSaveDataAble()) SaveData();
}

// --- Drawing ---

void Set::OnFocus() {
    const auto& func = text::Func;
    if (Engine::getInstance()) return gui::desktop::setfunc("", func.Menu, func.Stop);
    const bool canStart = m_set.IsActual() && m_set.IsSel();
    gui::desktop::setfunc(func.Back, func.Menu, canStart ? func.Start : "");
}

void Set::OnRefresh() {
    graphic::Painter painter(GetCanvas());
    if (m_set.IsSel()) return m_set.Draw(painter);

    FillBackground();
    painter.SetColor(graphic::color::graphFrg);
    painter.SetFont(graphic::fonts::get(1));
    const int x = GetRegion().Width() / 2;
    const int y = GetRegion().Height() / 2;
    const std::string& words = m_set.IsActual() ? text::Common.NothingToMeas : text::Common.NoData;
    painter.TextCB(x, y - 2, words.c_str());
    if (CanDefine()) painter.TextCT(x, y + 2, GetMenuHint(text::MenuMeas.NewMeasBasic).c_str());
}

/// Whether the user may make measurements, not only run them.
bool Set::CanDefine() const {
    return m_set.IsActual() && (!IsRoute() || base::brand::isRouteCreationEnabled());
}

void Set::RefreshGraphs() {
    OnRefresh();
    if (focused == this) OnFocus();
}

// --- Keys ---

bool Set::ProcessEvent(const events::Event& event) {
    if (event.source == events::SOURCE_TIMER_MAIN) OnTimer();
    if (gui::IsPressOrRepeat(event)) ProcessKey(event);
    return event.source == events::SOURCE_KEYBOARD;
}

void Set::ProcessKey(const events::Event& event) {
    const bool isPress = gui::IsPress(event);
    switch (event.code) {
        case key::F1:
            if (isPress) Leave();
            return;
        case key::F2:
            if (m_loader && !m_loader->m_exec) EndLoading();  // the menu offers more then
            Menu();
            return;
        case key::F3:
            if (!isPress) return;
            if (!MayStop()) return StartMeas();
            wrapper::speeddetection::cancel();
            m_set.StopMeas();
            return;
        case key::Enter:
            if (!isPress) return;
            if (!Engine::getInstance()) return StartMeas();
            m_set.StartMeas(this);  // triggers the measurement
            return;
        case key::F4:
            return;
        case key::Tab:
            m_set.Tab();
            return RefreshGraphs();
        case key::Up:
            if (m_view.hasPrevious && m_set.IsTrendMode()) return StepTo(Step::Previous);
            m_set.Up(event.repeat);
            return RefreshGraphs();
        case key::Down:
            if (m_view.hasNext && m_set.IsTrendMode()) return StepTo(Step::Next);
            m_set.Down(event.repeat);
            return RefreshGraphs();
        case key::Left:
            m_set.Left(event.repeat);
            return RefreshGraphs();
        case key::Right:
            m_set.Right(event.repeat);
            return RefreshGraphs();
        default:
            Screen::ProcessEvent(event);
    }
}

void Set::StepTo(Step step) {
    m_step = step;
    Leave();
}

/// Goes back from the stored results to the live ones, and from those to where the user came from.
void Set::Leave() {
    if (Engine::getInstance()) return;
    if (!m_parent && !m_set.IsActual()) {
        ViewActual();
        if (m_step == Step::None) return;
    }
    m_loader.reset();
    if (OfferToSave()) return Quit(0);
    m_step = Step::None;
}

// --- Measuring ---

void Set::OnTimer() {
    if (m_loader) {
        if (!m_loader->m_exec) return EndLoading();
        RefreshGraphs();
    } else if (wrapper::HasRunBegun()) {
        m_set.RefreshMeas(this);
        RefreshGraphs();
        if (Engine::getInstance()) return;
        PostMeas();
        ShowEnd();
    }
}

void Set::StartMeas() {
    if (!m_set.IsActual() || !m_set.IsSel() || !MayStart()) return;
    if (!OfferToSave()) return;
    m_set.StartMeas(this);
    RefreshGraphs();
    if (!Engine::getInstance()) PostMeas();
}

void Set::PostMeas() {
    if (!IsRoute() || !m_set.HasMeasured()) return;
    if (instrument::GetGlobal().routeAutosave && m_set.IsSaveDataAble()) SaveData();
    AutoForward();
}

void Set::SaveData() {
    wrapper::DataSaver saver(m_set);
    gui::RunJob(saver);
}

/// Asks the user whether to save what he would lose now. False when the saving failed, or the power goes off
/// before he answers.
bool Set::OfferToSave() {
    if (!IsSaveQuestionOn() || !m_set.IsSaveDataAble()) return true;
    if (!Ask(text::Common.SaveDataQuestion)) return !POWEROFF;
    SaveData();
    return !m_set.IsSaveDataAble();
}

/// Leaves a place of a route as soon as it is measured and saved, if the user has set that.
void Set::AutoForward() {
    if (!m_view.fromTree || !instrument::GetGlobal().routeAutoforward || !m_set.IsAllDone() ||
        m_set.IsSaveDataAble())
        return;
    ShowEnd();  // a key too many must start nothing, also after values that were typed, not measured
    Leave();
}

}  // namespace screen
