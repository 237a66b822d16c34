#include "gui/temperaturebox.h"

#include "device/device.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "instrument/global.h"
#include "instrument/readings.h"
#include "text/formater.h"
#include "text/strings.h"

namespace gui {

namespace fonts = graphic::fonts;

namespace {

constexpr int FONT = 3;
constexpr int AIR = 12;  // above and below the temperature

}  // namespace

void Temperaturebox::OnBegin() {
    isShown = true;
    m_temperature = FLT_MAX;
    device::TurnOnTemp();
    CreateBox(fonts::getheight(FONT) + 2 * AIR);
    OnRefresh();
}

void Temperaturebox::OnEnd() {
    device::TurnOffTemp();
    isShown = false;
}

void Temperaturebox::OnFocus() {
    desktop::setfunc(text::Func.Cancel, "", text::Func.Ok);
}

Window::Use Temperaturebox::GetUse(uint16_t code) const {
    return code == key::Thermometer ? Use::Closes : Box::GetUse(code);
}

bool Temperaturebox::ProcessEvent(const events::Event& event) {
    if (event.source == events::SOURCE_TIMER_MAIN) {
        m_temperature = instrument::GetThermometer().value_or(FLT_MAX);
        OnRefresh();
    }
    if (IsPress(event)) {
        switch (event.code) {
            case key::F1:
                m_temperature = FLT_MAX;
                Quit(0);
                break;
            case key::F3:
            case key::Enter:
            case key::Thermometer:
                Quit(1);
                break;
            default:
                keydown(event.code);
        }
    }
    return event.source == events::SOURCE_KEYBOARD;
}

void Temperaturebox::OnRefresh() {
    text::formaterex text(32);
    if (m_temperature == FLT_MAX) {
        text.AddC('-');
    } else if (instrument::GetGlobal().units == kovra::ImperialMetric::Imperial) {
        text.Add("%.1f °F", m_temperature * 9 / 5 + 32);
    } else {
        text.Add("%.1f °C", m_temperature);
    }
    graphic::Painter painter(GetCanvas());
    DrawBox(painter, GetCanvasRegion(), graphic::color::borderSel, graphic::color::messageboxBckg);
    painter.SetColor(graphic::color::messageboxText);
    painter.SetFont(fonts::get(FONT));
    painter.TextCC(GetRegion().Width() / 2, GetRegion().Height() / 2, text.Finish());
}

}  // namespace gui
