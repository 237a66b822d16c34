#include "screen/stroboscope.h"

#include <algorithm>

#include "device/device.h"
#include "dialog/strobo.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/editbox.h"
#include "gui/keys.h"
#include "instrument/global.h"
#include "text/strings.h"
#include "wrapper/texts/values.h"

namespace screen {

using instrument::StroboSources;
namespace key = gui::key;

namespace {

constexpr double slowest = 60;  // 1/min
constexpr double fastest = 6660;

}  // namespace

Stroboscope::Stroboscope() {
    // Empties the second status line, also over a screen that has written into it.
    gui::desktop::UseStatus2(true);
    instrument::LoadStrobo(m_settings);
}

Stroboscope::~Stroboscope() {
    device::ModeOff();
    gui::desktop::UseStatus2(false);
    instrument::SetStrobo(m_settings);
}

// --- The window ---

void Stroboscope::OnBegin() {
    const graphic::Region client = gui::desktop::Client();
    const int top = gui::desktop::statustop();
    CreateCanvas(client.x1, top, client.Width(), client.y2 + 1 - top, true);
    m_settings.rpm = std::clamp(m_settings.rpm, slowest, fastest);
    Stop();
}

void Stroboscope::OnFocus() {
    if (!m_running)
        gui::desktop::setfunc(text::Func.Back, text::Func.Menu, text::Func.Start);
    else if (IsUserRate())
        gui::desktop::setfunc("/2", "×2", text::Func.Stop);
    else
        gui::desktop::setfunc("", "", text::Func.Stop);
}

void Stroboscope::OnRefresh() {
    FillBackground();
    graphic::Painter painter(GetCanvas());
    painter.SetColor(graphic::color::graphFrg);
    painter.SetFont(graphic::fonts::get(3));
    const graphic::Region canvas = GetCanvasRegion();
    const int centre = canvas.Width() / 2;
    const int middle = canvas.Height() / 2;
    if (device::IsError()) {
        painter.TextCB(centre, middle, text::Common.Error.c_str());
        return;
    }
    const double frequency = IsUserRate() ? m_settings.rpm / 60 : device::GetSpeed();
    const bool cycles = instrument::IsSpeedUnitCP();
    text::formaterex value(32);
    value.Add("%.1f %s", frequency * 60, cycles ? "CPM" : "RPM");
    painter.TextCB(centre, middle, value.Finish());
    value.Add("%.2f %s", frequency, cycles ? "CPS" : "Hz");
    painter.TextCT(centre, middle, value.Finish());
}

// --- The menu ---

void Stroboscope::SetMenu(MenuTable& items) {
    items.Add({{menu::StroboSettings, text::Strobo.StroboSettings, [this] { Setup(); }}});
    Screen::SetMenu(items);
}

void Stroboscope::Setup() {
    dialog::Strobo dialog(m_settings);
    if (dialog.DoModal() != 1) return;
    const bool changed = dialog.Get().source != m_settings.source;
    m_settings = dialog.Get();
    if (changed) Stop();
}

// --- Keys ---

bool Stroboscope::ProcessEvent(const events::Event& event) {
    switch (event.source) {
        case events::SOURCE_TIMER_MAIN:
            OnRefresh();  // the tacho may see another speed
            return false;
        case events::SOURCE_KEYBOARD:
            ProcessKey(event);
            return true;
        case events::SOURCE_CALL_STROBO:
            return true;  // the stroboscope is open already
        default:
            return false;
    }
}

void Stroboscope::ProcessKey(const events::Event& event) {
    if (IsUserRate() && gui::IsPressOrRepeat(event)) {
        const double rpm = GetNextRpm(event.code);
        if (rpm != m_settings.rpm) return SetRpm(rpm);
    }
    if (!gui::IsPress(event)) return;
    switch (event.code) {
        case key::F1:
            if (!m_running) Quit(0);
            break;
        case key::F2:
            if (!m_running) Menu();
            break;
        case key::F3:
            m_running ? Stop() : Start();
            break;
        case key::Enter:
            if (IsUserRate()) EnterRpm();
            break;
        case key::Lamp:
            Stop();  // the lamp is the same light
            [[fallthrough]];
        default:
            Screen::ProcessEvent(event);
    }
}

double Stroboscope::GetNextRpm(uint16_t code) const {
    const double rpm = m_settings.rpm;
    switch (code) {
        case key::Up:
            return rpm + 1;
        case key::Down:
            return rpm - 1;
        case key::Right:
            return rpm + 60;
        case key::Left:
            return rpm - 60;
        // Whoever halves or doubles the rate looks for the true speed of a shaft that seems to stand still.
        // Cut to a limit, the rate would tell him nothing.
        case key::F1:
            return m_running && rpm / 2 >= slowest ? rpm / 2 : rpm;
        case key::F2:
            return m_running && rpm * 2 <= fastest ? rpm * 2 : rpm;
        default:
            return rpm;
    }
}

void Stroboscope::SetRpm(double rpm) {
    m_settings.rpm = std::clamp(rpm, slowest, fastest);
    if (m_running) Flash();
    OnRefresh();
}

void Stroboscope::EnterRpm() {
    text::formaterex caption(128);
    caption.Add("%s [%s]", text::Strobo.EnterSpeed.c_str(), instrument::GetSpeedUnitText());
    gui::Editbox box;
    box.Set(caption.Finish(), gui::Editbox::UnsignedDecimal);
    if (box.DoModal() == 1) SetRpm(wrapper::str2rev(box.GetText().c_str()) * 60);
}

// --- The light ---

void Stroboscope::Start() {
    Flash();  // first: it clears the tacho's speed, which Show would draw
    Show(true);
}

void Stroboscope::Stop() {
    device::ModeOff();
    Show(false);
}

void Stroboscope::Flash() const {
    IsUserRate() ? device::ModeStrobo(static_cast<float>(m_settings.rpm / 60)) : device::ModeExternalStrobo();
}

void Stroboscope::Show(bool running) {
    m_running = running;
    if (focused == this) OnFocus();
    OnRefresh();
}

}  // namespace screen
