#include "gui/editbox.h"

#include <algorithm>
#include <array>
#include <linux/input-event-codes.h>

#include "events/keys.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "kovra/core/string.h"
#include "text/strings.h"

namespace gui {

namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

/// The keys of the digits 0 to 9, which lie on the keypad as on a telephone.
constexpr std::array digitKeys = {key::F2,    key::Tab,   key::Up,   key::F4,   key::Left,
                                  key::Enter, key::Right, key::Lamp, key::Down, key::Thermometer};

constexpr int CHOICE = 1;  // s, in which a key can still change its character

constexpr int CAPTION_FONT = 1;
constexpr int INFO_FONT = 0;
constexpr int KEY_FONT = 0;
constexpr int LINES = 10;   // how many are shown of a multiline text
constexpr int PADDING = 3;  // around the text in its field
constexpr int ACCENT = 2;   // rows that a mark covers above its line, for accents
constexpr int KEY_HEIGHT = 24;
constexpr int KEY_GAP = 2;
constexpr int BLANK_WIDTH = 7;
constexpr int TEXT_WIDTH = Box::INNER_WIDTH - 2 * PADDING;
constexpr int KEYS_HEIGHT = 4 * KEY_HEIGHT + 3 * KEY_GAP;

int DigitOf(uint16_t code) {
    const auto found = std::find(digitKeys.begin(), digitKeys.end(), code);
    return found == digitKeys.end() ? -1 : found - digitKeys.begin();
}

/// The sign for a blank, which not every font has.
void DrawBlank(graphic::Painter& painter, int x, int middle) {
    painter.FillRectangle(x, middle, 1, 4);
    painter.FillRectangle(x, middle + 3, BLANK_WIDTH, 1);
    painter.FillRectangle(x + BLANK_WIDTH - 1, middle, 1, 4);
}

/// Moves a view of `room` as little as possible so that it shows `place`, and nothing behind `total`.
int ScrollTo(int scroll, int place, int room, int total) {
    scroll = std::clamp(scroll, place - room + 1, place);
    return std::clamp(scroll, 0, std::max(total - room, 0));
}

}  // namespace

void Editbox::Set(const std::string& caption, Types type) {
    m_caption = caption;
    m_type = type;
}

void Editbox::SetText(const std::string& text) {
    m_edit = EditText(text);
}
void Editbox::SetCursor(int character) {
    m_edit.SetCursor(m_edit.PlaceOf(character));
}
void Editbox::SetSel(int from, int to) {
    m_edit.Select(m_edit.PlaceOf(from), m_edit.PlaceOf(to));
}
void Editbox::SetTextAndSel(const std::string& text) {
    m_edit = EditText(text);
    m_edit.Select(0, text.size());
}

// --- Keys ---

/// Pressed too early, F3 and Enter belong to what is being typed in the dialog below: this box has nothing to
/// confirm yet.
Window::Use Editbox::GetUse(uint16_t code) const {
    return code == key::F1 ? Use::Closes : Use::Some;
}

bool Editbox::ProcessEvent(const events::Event& event) {
    if (event.source == events::SOURCE_TIMER && m_timer && event.fd == m_timer->fd()) {
        if (HasKeysWaiting()) {  // some may have been typed before the time was up
            m_timer->set(CHOICE, 0, 0, 0);
            return true;
        }
        EndChoice();
        RefreshLater();
        return true;
    }
    if (event.source != events::SOURCE_KEYBOARD) return false;
    if (IsPress(event) && event.code == key::F1) {
        Quit(0);
    } else if (IsPress(event) && event.code == key::F3) {
        Quit(!GetText().empty());
    } else if (IsPressOrRepeat(event)) {
        const int digit = DigitOf(event.code);
        if (digit < 0) {
            EndChoice();
            TypeCode(event.code);
        } else if (IsPress(event)) {
            // The timer doesn't know when a key was typed that has waited behind another box.
            if (event.time - m_typedAt >= 1000 * CHOICE) EndChoice();
            m_typedAt = event.time;
            Type(digit);
        } else if (digit == m_pressed) {
            Repeat(digit);
        }
        RefreshLater();
    }
    return true;
}

void Editbox::Type(int digit) {
    m_pressed = digit;
    m_held = false;
    m_before = m_edit;
    if (m_type != Text) return Insert(std::to_string(digit));

    const std::string group = GetGroup(digit);
    if (digit == m_choosing) {
        m_edit.ErasePrevious();
        m_choice = kovra::NextCharIndex(group.c_str(), group.size(), m_choice);
    }
    if (digit != m_choosing || m_choice == int(group.size())) m_choice = 0;
    const int end = kovra::NextCharIndex(group.c_str(), group.size(), m_choice);
    m_edit.Insert(group.substr(m_choice, end - m_choice));
    m_choosing = digit;
    m_timer->set(CHOICE, 0, 0, 0);
}

void Editbox::EndChoice() {
    m_choosing = -1;
    m_timer->set(0, 0, 0, 0);
}

/// The characters that a key offers one after the other.
std::string Editbox::GetGroup(int digit) const {
    const std::string& group = text::Alphabet[digit + (m_capitals ? digitKeys.size() : 0)];
    return digit == 5 && m_multiline ? "\n" + group : group;
}

void Editbox::Insert(const std::string& characters) {
    const EditText before = m_edit;
    m_edit.Insert(characters);
    if (!IsAllowed()) m_edit = before;
}

/// Texts may hold anything, numbers only what belongs to one.
bool Editbox::IsAllowed() const {
    if (m_type == Text) return true;
    const std::string& text = GetText();
    const size_t sign = IsSigned() && text.starts_with('-') ? 1 : 0;
    const bool isNumber =
        text.find_first_not_of(IsDecimal() ? "0123456789." : "0123456789", sign) == text.npos;
    return isNumber && std::count(text.begin(), text.end(), '.') <= 1;
}

/// Types with a key of a real keyboard.
void Editbox::TypeCode(uint16_t code) {
    if (code == KEY_BACKSPACE) {
        m_edit.ErasePrevious();
    } else if (code == KEY_DELETE) {
        m_edit.EraseNext();
    } else if (const char* character = m_capitals ? events::keyUpper(code) : events::keyLower(code)) {
        Insert(character);
    }
}

Editbox::Hold Editbox::GetHold(int digit) {
    switch (digit) {
        case 0:
            if (IsSigned()) return {"±", false, [this] { m_edit.ChangeSign(); }};
            break;
        case 1:
            if (IsDecimal()) return {"0.0", false, [this] { Insert("."); }};
            if (m_type == Text) return {m_capitals ? "abc" : "ABC", false, [this] { m_capitals ^= true; }};
            break;
        case 2:
            if (m_multiline) return {"↑", true, [this] { MoveLine(-1); }};
            break;
        case 4:
            return {"←", true, [this] { m_edit.MovePrevious(); }};
        case 6:
            return {"→", true, [this] { m_edit.MoveNext(); }};
        case 7:
            return {text::Common.Bck, true, [this] { m_edit.ErasePrevious(); }};
        case 8:
            if (m_multiline) return {"↓", true, [this] { MoveLine(1); }};
            break;
        case 9:
            return {text::Common.Del, true, [this] { m_edit.EraseNext(); }};
    }
    return {};
}

/// Handles an autorepeat. The first one takes back what the press has typed.
void Editbox::Repeat(int digit) {
    const Hold hold = GetHold(digit);
    if (!hold.edit || (m_held && !hold.repeats)) return;
    if (!m_held) m_edit = m_before;
    m_held = true;
    EndChoice();
    hold.edit();
}

// --- Lines ---

std::vector<LineRange> Editbox::GetLines() {
    if (!m_multiline) return {{0, int(GetText().size())}};
    return m_lines.Find(GetText(), TEXT_WIDTH, fonts::get(GetFont()));
}

/// How wide the text is from one place to another on the same line.
int Editbox::GetWidth(int begin, int end) const {
    return begin < end ? fonts::getfontwidth(fonts::get(GetFont()), GetText().c_str() + begin, end - begin)
                       : 0;
}

/// The line with the cursor.
int Editbox::FindLine(const std::vector<LineRange>& lines) const {
    int line = lines.size() - 1;
    while (lines[line].begin > m_edit.Cursor())
        line--;
    return line;
}

void Editbox::MoveLine(int step) {
    const std::vector<LineRange> lines = GetLines();
    const int line = FindLine(lines);
    const LineRange& target = lines[std::clamp<int>(line + step, 0, lines.size() - 1)];
    const int column = GetWidth(lines[line].begin, m_edit.Cursor());
    int place = target.begin;
    while (place < target.end) {
        const int next = kovra::NextCharIndex(GetText().c_str(), target.end, place);
        if ((GetWidth(target.begin, place) + GetWidth(target.begin, next)) / 2 > column) break;
        place = next;
    }
    m_edit.MoveTo(place);
}

// --- Drawing ---

void Editbox::OnBegin() {
    m_capitals = false;
    m_pressed = m_choosing = -1;
    m_timer.emplace();
    m_captionLines = SplitLines(m_caption, INNER_WIDTH, fonts::get(CAPTION_FONT));
    m_infoLines.clear();
    for (const std::string& info : m_info) {
        const auto lines = SplitLines(info, INNER_WIDTH, fonts::get(INFO_FONT));
        m_infoLines.insert(m_infoLines.end(), lines.begin(), lines.end());
    }
    m_infoTop = MARGIN + GetLinesHeight(m_captionLines.size(), fonts::get(CAPTION_FONT)) + LEADING;
    m_fieldTop = m_infoTop + GetLinesHeight(m_infoLines.size(), fonts::get(INFO_FONT)) + BORDER;
    m_fieldHeight = GetLinesHeight(m_multiline ? LINES : 1, fonts::get(GetFont())) + 2 * PADDING + 1;
    CreateBox(m_fieldTop - MARGIN + m_fieldHeight + BORDER + KEYS_HEIGHT);
    OnRefresh();
}

void Editbox::OnEnd() {
    m_timer.reset();
}

void Editbox::OnFocus() {
    desktop::setfunc(m_cancel.empty() ? text::Func.Cancel : m_cancel, "", text::Func.Ok);
}

void Editbox::OnRefresh() {
    graphic::Painter painter(GetCanvas());
    DrawBox(painter, GetCanvasRegion(), color::borderSel, color::editboxBckg);
    graphic::Rectangle place = {MARGIN, MARGIN, INNER_WIDTH, 0};
    DrawLines(painter, m_captionLines, fonts::get(CAPTION_FONT), color::messageboxText, place);
    place.y = m_infoTop;
    DrawLines(painter, m_infoLines, fonts::get(INFO_FONT), color::messageboxText, place);

    const int bottom = m_fieldTop + m_fieldHeight;
    DrawKeys(painter, {MARGIN, bottom + BORDER, MARGIN + INNER_WIDTH - 1, bottom + BORDER + KEYS_HEIGHT - 1});
    DrawText(painter, {MARGIN, m_fieldTop, MARGIN + INNER_WIDTH - 1, bottom - 1});
}

void Editbox::DrawText(graphic::Painter& painter, const graphic::Region& field) {
    painter.SetColor(color::listBckg);
    painter.FillRegion(field);

    const std::vector<LineRange> lines = GetLines();
    const int line = FindLine(lines);
    int column = GetWidth(lines[line].begin, m_edit.Cursor());
    if (m_multiline) column = std::min(column, TEXT_WIDTH - 1);  // blanks at a break may lie behind the width
    m_firstLine = ScrollTo(m_firstLine, line, m_multiline ? LINES : 1, lines.size());
    m_firstColumn =
        m_multiline ? 0 : ScrollTo(m_firstColumn, column, TEXT_WIDTH, GetWidth(0, lines[0].end) + 1);

    const int height = fonts::getheight(GetFont()) + LEADING;
    const int left = field.x1 + PADDING - m_firstColumn;
    const int top = field.y1 + PADDING + 1;  // letters without a descender look centred so
    painter.Clip({field.x1 + PADDING, field.y1, field.x2 - PADDING, field.y2});
    painter.SetFont(fonts::get(GetFont()));
    const int last = std::min<int>(m_firstLine + LINES, lines.size());
    for (int i = last; i-- > m_firstLine;)  // from below, so that no selection hides the end of a letter
        DrawLine(painter, left, top + (i - m_firstLine) * height, lines[i]);

    painter.SetColor(color::listText);
    painter.FillRectangle(left + column, top + (line - m_firstLine) * height - 1, 1, height);
    painter.Unclip();
}

/// Draws a line with what stands out on it: the selection, or the character that can still change.
void Editbox::DrawLine(graphic::Painter& painter, int x, int y, const LineRange& line) const {
    LineRange marked = {m_edit.SelectionBegin(), m_edit.SelectionEnd()};
    if (m_choosing >= 0) marked = {m_edit.Previous(), m_edit.Cursor()};
    marked = {std::clamp(marked.begin, line.begin, line.end), std::clamp(marked.end, line.begin, line.end)};

    const char* text = GetText().c_str();
    painter.SetColor(color::listText);
    painter.TextLT(x, y, text + line.begin, line.end - line.begin);
    if (marked.begin >= marked.end) return;

    const int markedX = x + GetWidth(line.begin, marked.begin);
    const int markedWidth = GetWidth(marked.begin, marked.end);
    const int height = fonts::getheight(GetFont());
    painter.SetColor(m_choosing < 0 ? color::listBckgSel : color::white);
    painter.FillRectangle(markedX, y - ACCENT, markedWidth, height + LEADING);
    painter.SetColor(m_choosing < 0 ? color::listTextSel : color::editboxSelLetterText);
    painter.TextLT(markedX, y, text + marked.begin, marked.end - marked.begin);
    if (m_choosing >= 0) painter.FillRectangle(markedX, y + height, markedWidth, 1);
}

/// Shows what each key types, and what it does when it is held.
void Editbox::DrawKeys(graphic::Painter& painter, const graphic::Region& region) {
    const graphic::Color grey = Blend(color::editboxBckg, color::messageboxText, 65);
    graphic::Font* const font = fonts::get(KEY_FONT);
    graphic::Splitter grid(region);
    grid.Split(4, 3, KEY_GAP, KEY_GAP);
    graphic::Region cell;
    grid.GetRegion(3, 0, cell);  // no digit lies left of the 0
    painter.SetFont(font);
    painter.SetColor(grey);
    painter.TextLC(cell.x1, (cell.y1 + cell.y2 + 1) / 2,
                   CutText(text::Common.HoldKey, cell.Width(), font).c_str());
    for (int digit = 0; digit < int(digitKeys.size()); digit++) {
        grid.GetRegion(digit ? (digit - 1) / 3 : 3, digit ? (digit - 1) % 3 : 1, cell);
        painter.SetColor(Blend(color::editboxBckg, color::messageboxText, 15));
        painter.FillRegion(cell);

        const int middle = (cell.y1 + cell.y2 + 1) / 2;
        const int left = cell.x1 + 19;
        painter.SetColor(color::messageboxText);
        painter.SetFont(fonts::get(2));
        painter.TextCC(cell.x1 + 10, middle, std::to_string(digit).c_str());

        std::string group = m_type == Text ? GetGroup(digit) : "";
        if (group.ends_with(char('0' + digit))) group.pop_back();
        if (group.starts_with('\n')) group.replace(0, 1, "↵ ");
        // A word stands under the letters, a sign beside them.
        const std::string held = GetHold(digit).label;
        const bool isSign = kovra::NextCharIndex(held.c_str(), held.size(), 0) == int(held.size());
        const int offset = isSign || group.empty() ? 0 : 5;
        painter.SetFont(font);
        int lettersLeft = left;
        if (group.starts_with(' ')) {
            DrawBlank(painter, left, middle - offset);
            group.erase(0, 1);
            lettersLeft += BLANK_WIDTH + 3;
        }
        painter.TextLC(lettersLeft, middle - offset, group.c_str());
        painter.SetColor(grey);
        if (isSign) {
            painter.SetFont(fonts::get(2));
            painter.TextRC(cell.x2 - 3, middle, held.c_str());
        } else {
            painter.TextLC(left, middle + offset, CutText(held, cell.x2 - 1 - left, font).c_str());
        }
    }
}

}  // namespace gui
