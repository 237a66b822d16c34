#include "wrapper/run/enginestatus.h"

#include "graphic/fonts.h"
#include "gui/symbols.h"
#include "text/strings.h"
#include "wrapper/texts/values.h"

namespace wrapper {

namespace color = graphic::color;

void EngineStatus::setStatus(const engine::Engine::Status& status) {
    m_status = status;
    if (++m_counter >= m_period) {
        m_counter = 0;
        m_blink = !m_blink;
    }
}

bool EngineStatus::drawRightTop(graphic::Painter& painter, int x, int y, const char* prefix) const {
    if (!m_running && !m_done) return false;

    const auto& texts = text::SetStatus;
    text::formaterex words(128);
    const graphic::Color* square = &color::err;
    const auto wait = [&](const std::string& forWhat, bool forUser) {
        square = &color::wrn;
        words.AddStr(forWhat);
        if (forUser) words.Add(" (%s)", texts.PressOk.c_str());
    };
    if (!m_running) {
        words.AddStr(texts.Done);
        square = &color::ok;
    } else {
        if (prefix) words.AddStr(prefix);
        if (m_status.speedDetection) {
            words.AddStr(text::SpeedDetection.SpeedDetection);
        } else if (m_status.settling && m_status.settleSeconds > 3) {
            words.AddStr(texts.Init);
            words.AddStr(" (");
            int2str(static_cast<int>(m_status.settleRemaining), words);
            words.Add("%s)", text::Common.SecondShortcut.c_str());
        } else if (m_status.settling) {  // too short to be worth a word
            words.AddStr(texts.Measuring);
        } else if (m_status.waitRetrig) {
            wait(texts.WaitRetrig, m_status.manualRunup);
        } else if (m_status.waitTrig) {
            wait(texts.WaitTrig, m_status.manualTrigSource);
        } else {
            words.AddStr(texts.Measuring);
        }
    }

    painter.SetFont(graphic::fonts::get(0));
    if (m_blink || !m_running) {
        painter.SetColor(*square);
        painter.TextRT(x, y, gui::symbols::getrect());
    }
    painter.SetColor(color::graphFrg);
    painter.TextRT(x - gui::symbols::getrectwidth(), y, words.Finish());
    return true;
}

}  // namespace wrapper
