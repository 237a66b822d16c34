#include "screen/measscreen.h"

#include "engine/engine.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "text/strings.h"
#include "wrapper/run/runstart.h"
#include "wrapper/run/runstate.h"
#include "wrapper/set/speeddetection.h"

namespace screen {

namespace key = gui::key;
using wrapper::RunState;

void MeasScreen::OnFocus() {
    const auto& texts = text::Func;
    const RunState state = wrapper::GetRunState();
    if (state == RunState::None)
        gui::desktop::setfunc(texts.Back, texts.Menu, CanStart() ? texts.Start : "");
    else
        gui::desktop::setfunc("", "", state == RunState::Starting ? "" : texts.Stop);
}

bool MeasScreen::ProcessEvent(const events::Event& event) {
    if (IsRefreshTime(event)) ProcessTick();
    if (!gui::IsPress(event)) return event.source == events::SOURCE_KEYBOARD;

    const bool isIdle = wrapper::GetRunState() == RunState::None;
    switch (event.code) {
        case key::F1:
            if (isIdle && CanLeave()) Quit(0);
            break;
        case key::F2:
            if (isIdle && Menu()) OnMenuUsed();
            break;
        case key::F3:
        case key::Enter:
            if (MayStop()) {
                wrapper::speeddetection::cancel();
                engine::Engine::getInstance()->Stop();
            } else if (MayStart() && CanStart()) {
                startMeas();
            }
            break;
        default:
            ProcessKey(event);
    }
    return true;
}

bool MeasScreen::CanLeave() {
    if (m_saved != kovra::Ret::NoError) m_saved = SaveProject();
    return m_saved == kovra::Ret::NoError || gui::Ask(text::Messages.LeaveUnsavedQuestion);
}

void MeasScreen::ProcessKey(const events::Event& event) {
    Screen::ProcessEvent(event);
}

bool MeasScreen::IsRefreshTime(const events::Event& event) const {
    return event.source == events::SOURCE_TIMER_MAIN;
}

void MeasScreen::ProcessTick() {
    const RunState state = wrapper::GetRunState();
    if (state < RunState::Measuring) return;
    refreshMeas();
    if (state == RunState::Measuring) return;
    const bool isBroken = state == RunState::Broken;
    wrapper::DestroyEngine(isBroken);
    if (focused == this) OnFocus();
    EndMeas(isBroken);
    ShowEnd();
}

}  // namespace screen
