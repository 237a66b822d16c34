#include "gui/messagebox.h"

#include <algorithm>

#include "base/lg.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/lines.h"
#include "text/strings.h"

namespace gui {

namespace fonts = graphic::fonts;

namespace {

struct Answers {
    const std::string* f1;
    const std::string* f3;
    int f1Result;
    int f3Result;
};

constexpr std::string none;
const Answers answers[] = {
    // by style, which begins with 1
    {},
    {&none, &text::Func.Ok, 2, 1},
    {&text::Func.No, &text::Func.Yes, 2, 1},
    {&text::Func.Cancel, &text::Func.Ok, 2, 1},
    {&text::Func.Yes, &text::Func.No, 1, 2},
    {&text::Func.Cancel, &text::Func.Continue, 2, 1},
};

constexpr int HEADING_FONT = 2;
constexpr size_t MAX_HEADING = 6;  // lines
constexpr int AIR = 5;             // above and below the texts

}  // namespace

void Messagebox::Set(const graphic::Color& color, Styles style, const std::string& text,
                     const std::vector<std::string>* lines) {
    m_color = color;
    m_style = style;
    m_kind = style == Ok ? Kind::Message : Kind::Question;
    m_text = text;
    m_details = lines ? *lines : std::vector<std::string>();
}

int Messagebox::Show(const graphic::Color& color, Styles style, const std::string& text,
                     const std::vector<std::string>* lines) {
    Messagebox box;
    box.Set(color, style, text, lines);
    return box.DoModal();
}

int Messagebox::Show2(const graphic::Color& color, Styles style, const std::string& text,
                      const std::string& line) {
    const std::vector<std::string> lines = {line};
    return Show(color, style, text, &lines);
}

/// An error that the user was shown must be found later, too.
void Messagebox::Log() const {
    std::string text = m_text;
    for (const std::string& detail : m_details)
        text += (text.empty() ? "" : "; ") + detail;
    base::lg::text(base::lg::error, "shown: %s", text.c_str());
}

void Messagebox::Notify() {
    BeginModeless();
    ToScreen();
}

int Messagebox::getMaxWidth() {
    return INNER_WIDTH;
}
int Messagebox::getLinesFont(bool withTitle) {
    return withTitle ? 1 : HEADING_FONT;
}

int Messagebox::GetResult(uint16_t code) const {
    if (m_style == Custom) {
        if (code == key::F1 && !m_f1.empty()) return 1;
        if (code == key::F2 && !m_f2.empty()) return 2;
        if (code == key::F3 && !m_f3.empty()) return 3;
        return 0;
    }
    if (code == key::Enter) return 1;
    if (code == key::F1) return answers[m_style].f1Result;
    if (code == key::F3) return answers[m_style].f3Result;
    return 0;
}

Window::Use Messagebox::GetUse(uint16_t code) const {
    return GetResult(code) ? Use::Closes : Use::Some;
}

bool Messagebox::ProcessEvent(const events::Event& event) {
    if (event.source == events::SOURCE_TIMER && m_timer && event.fd == m_timer->fd()) {
        if (m_seconds-- == 0) {
            Quit(m_timeoutResult);
        } else {
            OnRefresh();
        }
        return true;
    }
    if (event.source != events::SOURCE_KEYBOARD) return false;
    if (IsPressOrRepeat(event) && event.code == key::Up) Scroll(-1);
    if (IsPressOrRepeat(event) && event.code == key::Down) Scroll(1);
    if (!IsPress(event)) return true;
    if (const int result = GetResult(event.code)) {
        Quit(result);
    } else {
        keydown(event.code);
    }
    return true;
}

void Messagebox::Scroll(int lines) {
    const int first = std::clamp<int>(m_first + lines, 0, m_lines.size() - m_shown);
    if (first == m_first) return;
    m_first = first;
    OnRefresh();
}

void Messagebox::OnBegin() {
    if (m_color == graphic::color::err) Log();
    std::vector<std::string> details = m_details;
    m_heading.clear();
    if (!m_text.empty()) m_heading = SplitLines(m_text, INNER_WIDTH, fonts::get(HEADING_FONT));
    if (m_heading.size() > MAX_HEADING) {  // an error's text can be that long, and only the lines scroll
        m_heading.clear();
        details.insert(details.begin(), m_text);
    }

    m_lines.clear();
    m_slot = getLinesFont(!m_heading.empty());
    for (const std::string& detail : details) {
        const auto lines = SplitLines(detail, INNER_WIDTH, fonts::get(m_slot));
        m_lines.insert(m_lines.end(), lines.begin(), lines.end());
    }

    m_linesTop = MARGIN + AIR + GetLinesHeight(m_heading.size(), fonts::get(HEADING_FONT));
    if (!m_heading.empty() && !m_lines.empty()) m_linesTop += 2 * AIR;
    int height = m_linesTop - MARGIN + AIR;
    if (m_countdown >= 0) {
        height += AIR + fonts::getheight(HEADING_FONT);
        m_seconds = m_countdown;
        m_timer.emplace().set(1, 0, 1, 0);
    }
    m_first = 0;
    const int line = fonts::getheight(m_slot) + LEADING;
    m_shown = std::min<int>(m_lines.size(), (GetMaxInnerHeight() - height + LEADING) / line);
    CreateBox(height + GetLinesHeight(m_shown, fonts::get(m_slot)));
    OnRefresh();
}

void Messagebox::OnEnd() {
    m_timer.reset();
    events::throwKeyboardMessages();  // keys typed here were not meant for the next question
}

void Messagebox::OnFocus() {
    if (m_style == Custom) {
        desktop::setfunc(m_f1, m_f2, m_f3);
    } else {
        desktop::setfunc(*answers[m_style].f1, "", *answers[m_style].f3);
    }
}

void Messagebox::OnRefresh() {
    const graphic::Color& color = graphic::color::messageboxText;
    graphic::Painter painter(GetCanvas());
    DrawBox(painter, GetCanvasRegion(), m_color, graphic::color::messageboxBckg);

    // A heading with lines under it begins at the left; either of them alone stands in the middle.
    const bool both = !m_heading.empty() && !m_lines.empty();
    const Align align = both ? Align::Left : Align::Centre;
    graphic::Rectangle place = {MARGIN, MARGIN + AIR, INNER_WIDTH, 0};
    DrawLines(painter, m_heading, fonts::get(HEADING_FONT), color, place, align);
    if (both) painter.FillRectangle(MARGIN, m_linesTop - AIR, INNER_WIDTH, 1);

    place.y = m_linesTop;
    const auto first = m_lines.begin() + m_first;
    DrawLines(painter, {first, first + m_shown}, fonts::get(m_slot), color, place, align);
    const int bottom = m_linesTop + GetLinesHeight(m_shown, fonts::get(m_slot));
    DrawScrollMark(painter, {WIDTH - FRAME - 3, m_linesTop, WIDTH - FRAME - 2, bottom - 1}, m_lines.size(),
                   m_first, m_shown);

    if (m_countdown < 0) return;
    place.y = bottom + AIR;
    DrawLines(painter, {std::to_string(m_seconds) + " " + text::Common.SecondShortcut},
              fonts::get(HEADING_FONT), color, place, Align::Centre);
}

int ShowError(const std::string& title, const std::vector<std::string>& details, Messagebox::Styles style) {
    return Messagebox::Show(graphic::color::err, style, title, &details);
}

void Warn(const std::string& text) {
    Messagebox::Show2(graphic::color::wrn, Messagebox::Ok, text::Common.Warning, text);
}

void Refuse(const std::string& why) {
    Messagebox::Show(graphic::color::wrn, Messagebox::Ok, why);
}

bool Ask(const std::string& question, const std::string& line) {
    std::vector<std::string> lines;
    if (!line.empty()) lines.push_back(line);
    return Messagebox::Show(graphic::color::wrn, Messagebox::NoYes, question, &lines) == 1;
}

}  // namespace gui
