#include "gui/listbox.h"

#include <algorithm>

#include "graphic/fonts.h"
#include "gui/box.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/lines.h"
#include "text/strings.h"

namespace gui {

namespace color = graphic::color;
namespace fonts = graphic::fonts;

namespace {

constexpr int FONT = 1;
constexpr int TITLE_FONT = 2;
constexpr int ROW = 16;  // the height of one line
constexpr int MIN_WIDTH = 100;
constexpr int MARK = 4;   // columns for the scroll mark
constexpr int INSET = 1;  // around the rows, so that the selected one does not melt into a frame

}  // namespace

const std::string* Listbox::EMPTY = &text::Common.EmptyList;

// --- Rows ---

void Listbox::AddItem(std::unique_ptr<ListItem> item) {
    m_items.push_back(std::move(item));
    m_tops.clear();
    RefreshLater();
}

void Listbox::Clear() {
    m_items.clear();
    m_tops.clear();
    RefreshLater();
}

ListItem* Listbox::GetItem(int index) const {
    return index >= 0 && index < GetCount() ? m_items[index].get() : nullptr;
}

void Listbox::SetSel(int index) {
    m_selected = index;
    RefreshLater();
}

void Listbox::SetSelOrLast(int index) {
    SetSel(GetItem(index) ? index : GetCount() - 1);
}

int Listbox::FindEnabled(int index, int step) const {
    for (; const ListItem* item = GetItem(index); index += step) {
        if (item->m_enabled) return index;
    }
    return -1;
}

// --- Keys ---

/// The farthest enabled row that fits on a page with the selected one, so that no row is passed unseen. When
/// there is none, the next enabled row.
int Listbox::FindPage(int step) {
    if (m_items.empty()) return -1;
    MeasureRows();
    const int selected = std::clamp(m_selected, 0, GetCount() - 1);
    const int farthest = FindEnabled(step > 0 ? GetLastFor(selected) : GetFirstFor(selected), -step);
    const bool isFarther = farthest >= 0 && (farthest - selected) * step > 0;
    return isFarther ? farthest : FindEnabled(selected + step, step);
}

bool Listbox::ProcessMove(const events::Event& event) {
    if (!IsPressOrRepeat(event)) return false;
    int next = m_selected;
    switch (event.code) {
        case key::Up:
            next = GetPrevEnabled();
            if (next < 0) next = FindEnabled(GetCount() - 1, -1);
            break;
        case key::Down:
            next = GetNextEnabled();
            if (next < 0) next = FindEnabled(0, 1);
            break;
        case key::Tab:
            next = FindPage(1);
            break;
        case key::F4:
            next = FindPage(-1);
            break;
        case key::Lamp:
        case key::Thermometer:
            if (IsPress(event)) keydown(event.code);
            return true;
        default:
            return false;
    }
    if (next >= 0 && next != m_selected) SetSel(next);
    return true;
}

bool Listbox::ProcessEvent(const events::Event& event) {
    if (ProcessMove(event)) return true;
    if (!IsModal()) return false;
    if (const std::optional<int> answer = GetAnswer(event)) Quit(*answer);
    return event.source == events::SOURCE_KEYBOARD;
}

std::optional<int> Listbox::GetAnswer(const events::Event& event) const {
    if (!IsPress(event)) return {};
    switch (event.code) {
        case key::Enter:
        case key::Right:
        case key::F3:
            if (const ListItem* item = GetSelItem(); item && item->m_enabled) return 1;
            return {};
        case key::F1:
        case key::Left:
            return 0;
        default:
            return {};
    }
}

void Listbox::OnFocus() {
    desktop::setfunc(text::Func.Back, "", text::Func.Ok);
}

// --- Place ---

void Listbox::precalculatePosition(int width, int height) {
    m_place = Place::Fixed;
    m_rows = {INSET, INSET, width - 1 - INSET, height - 1 - INSET};
    m_tops.clear();
    MeasureRows();
    m_box.w = width;
    m_box.h = std::min(std::max(m_tops.back(), ROW) + 2 * INSET, height);
}

void Listbox::SetPosition(int x, int y) {
    m_place = Place::Fixed;
    m_box.x = x;
    m_box.y = y;
}

void Listbox::FillClient() {
    m_place = Place::Client;
}

void Listbox::PutBeside(const graphic::Region& row) {
    m_place = Place::Beside;
    m_beside = row;
}

graphic::Region Listbox::GetRowRegion(int index) {
    MeasureRows();
    ScrollToSelection();
    const int top = GetRegion().y1 + m_rows.y1 - m_tops[m_first];
    return {GetRegion().x1 + m_rows.x1, top + m_tops.at(index), GetRegion().x1 + m_rows.x2,
            top + m_tops.at(index + 1) - 1};
}

void Listbox::OnBegin() {
    const ListItem* selected = GetSelItem();
    const int enabled = FindEnabled(0, 1);
    if (selected && !selected->m_enabled && enabled >= 0) SetSel(enabled);
    RefreshLater();
    if (m_place == Place::Bottom || m_place == Place::Beside) return OpenPopUp();

    const graphic::Region client = desktop::Client();
    if (m_place == Place::Client) m_box = {client.x1, client.y1, client.Width(), client.Height()};
    m_rows = {INSET, INSET, m_box.w - 1 - INSET, m_box.h - 1 - INSET};
    CreateCanvas(m_box.x, m_box.y, m_box.w, m_box.h, true);
}

/// Opens as small as title and rows allow.
void Listbox::OpenPopUp() {
    constexpr int EDGE = FRAME + INSET;
    const graphic::Region client = desktop::Client();
    const int roomX = client.Width() - 2 * EDGE;

    int titleWidth = 0;
    int titleHeight = 0;
    m_titleLines.clear();
    if (!m_title.empty()) {
        m_titleLines = SplitLines(m_title, roomX - 2 * BORDER, fonts::get(TITLE_FONT));
        MeasureLines(m_titleLines, fonts::get(TITLE_FONT), titleWidth, titleHeight);
        titleHeight += 2 * BORDER;
    }
    const int roomY = client.Height() - 2 * EDGE - titleHeight;

    m_rows = {0, 0, roomX - 1, roomY - 1};
    m_tops.clear();
    MeasureRows();
    int width = std::max({m_widest, titleWidth + 2 * BORDER, MIN_WIDTH - 2 * EDGE});
    int height = std::max(m_tops.back(), ROW);
    if (m_items.empty()) width = std::max(width, fonts::getwidth(FONT, EMPTY->c_str()) + 2 * BORDER);
    if (height > roomY) {
        width += MARK;
        height = m_tops[FindRowAt(roomY)];  // whole rows, unless one needs more than that
        for (int row = 0; row < GetCount(); row++)
            height = std::max(height, std::min(m_tops[row + 1] - m_tops[row], roomY));
    }
    width = std::min(width, roomX);

    const int top = EDGE + titleHeight;
    m_rows = {EDGE, top, EDGE + width - 1, top + height - 1};
    const int w = width + 2 * EDGE;
    const int h = top + height + EDGE;
    const bool beside = m_place == Place::Beside;
    const int x = beside ? client.x2 + 1 - w : client.x1 + (client.Width() - w) / 2;
    const int y = client.y2 + 1 - h;
    CreateCanvas(x, beside ? std::min(m_beside.y1, y) : y, w, h, true);
}

// --- Drawing ---

void Listbox::MeasureRows() {
    graphic::Font* font = fonts::get(FONT);  // some languages have a font of their own
    if (!m_tops.empty() && font == m_font) return;
    m_font = font;
    m_tops = {0};
    m_tops.reserve(m_items.size() + 1);
    m_widest = 0;
    for (const auto& item : m_items) {
        int width = m_rows.Width() - MARK;
        int height = 0;
        item->Measure(width, height);
        m_widest = std::max(m_widest, width);
        m_tops.push_back(m_tops.back() + height);
    }
}

/// The row that lies `y` pixels below the top of the first row, or the nearest one.
int Listbox::FindRowAt(int y) const {
    const auto below = std::upper_bound(m_tops.begin(), m_tops.end(), y);
    return std::clamp<int>(below - m_tops.begin() - 1, 0, GetCount() - 1);
}

/// The topmost row of the page that ends with the row `last`.
int Listbox::GetFirstFor(int last) const {
    const auto top = std::lower_bound(m_tops.begin(), m_tops.end(), m_tops[last + 1] - m_rows.Height());
    return std::min<int>(top - m_tops.begin(), last);
}

/// The lowest row of the page that begins with the row `first`.
int Listbox::GetLastFor(int first) const {
    const auto below = std::upper_bound(m_tops.begin(), m_tops.end(), m_tops[first] + m_rows.Height());
    return std::max<int>(below - m_tops.begin() - 2, first);
}

/// Moves the rows as little as possible, so that the selected one is whole and no place is left at the end.
void Listbox::ScrollToSelection() {
    if (m_items.empty()) return;
    if (GetSelItem()) m_first = std::clamp(m_first, GetFirstFor(m_selected), m_selected);
    m_first = std::min(m_first, GetFirstFor(GetCount() - 1));
}

void Listbox::OnRefresh() {
    MeasureRows();
    ScrollToSelection();

    const graphic::Region canvas = GetCanvasRegion();
    graphic::Painter painter(GetCanvas());
    painter.SetColor(IsCovered() ? color::listBckgShadow : color::listBckg);
    painter.FillRegion(canvas);

    const bool scrolls = m_tops.back() > m_rows.Height();
    const int width = m_rows.Width() - (scrolls ? MARK : 0);
    painter.Clip(m_rows);  // a row can be higher than the whole list
    int row = m_first;
    for (; row < GetCount(); row++) {
        const int top = m_tops[row] - m_tops[m_first];
        const int height = m_tops[row + 1] - m_tops[row];
        if (row > m_first && top + height > m_rows.Height()) break;  // only whole rows are shown
        m_items[row]->Draw(painter, row == m_selected, IsCovered(),
                           {m_rows.x1, m_rows.y1 + top, width, height});
    }
    painter.Unclip();
    if (scrolls) {
        painter.SetColor(color::borderNoSel);
        DrawScrollMark(painter, {m_rows.x2 - MARK + 2, m_rows.y1, m_rows.x2, m_rows.y2}, m_tops.back(),
                       m_tops[m_first], m_tops[row] - m_tops[m_first]);
    }
    if (m_items.empty()) {
        painter.SetColor(color::listText);
        painter.SetFont(fonts::get(FONT));
        const int x = (m_rows.x1 + m_rows.x2) / 2;
        const int y = (m_rows.y1 + m_rows.y2) / 2;
        painter.TextCC(x, y, EMPTY->c_str());
        painter.TextCT(x, y + ROW / 2 + 2, m_hint.c_str());
    }
    if (m_place == Place::Client || m_place == Place::Fixed) return;

    painter.SetColor(color::messageboxBckg);
    painter.FillRegion(0, 0, canvas.x2, m_rows.y1 - INSET - 1);
    DrawLines(painter, m_titleLines, fonts::get(TITLE_FONT), color::messageboxText,
              {FRAME + BORDER, FRAME + BORDER, 0, 0});
    painter.SetColor(color::borderSel);
    painter.FrameRegion(canvas, FRAME);
}

}  // namespace gui
