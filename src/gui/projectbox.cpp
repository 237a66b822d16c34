#include "gui/projectbox.h"

#include <algorithm>

#include "graphic/fonts.h"
#include "gui/lines.h"
#include "gui/symbols.h"
#include "kovra/core/string.h"
#include "text/strings.h"

namespace gui {

namespace fonts = graphic::fonts;

namespace {

constexpr int FONT = 1;
constexpr int GAP = 3;  // behind the mark

const char* MarkOf(uint8_t flag) {
    if (flag == EntryItem::UNKNOWN) return "";
    if (flag & EntryItem::WRONG) return symbols::getcross();
    if (flag & EntryItem::MEASURED) return symbols::getcheck();
    if (flag & EntryItem::PARTLY) return symbols::getbullet();
    return "";
}

int MarkWidth() {
    return std::max({symbols::getcheckwidth(), symbols::getcrosswidth(), symbols::getbulletwidth()});
}

}  // namespace

EntryItem::EntryItem(std::string name, uint8_t flag, bool hasNotes)
    : m_name(std::move(name)), m_flag(flag), m_hasNotes(hasNotes) {}

void EntryItem::Measure(int& width, int& height) {
    std::string text = m_name;
    if (m_hasNotes) {
        const std::string& notes = text::Menu.Notes;
        text += " (" + notes.substr(0, kovra::NextCharIndex(notes.c_str(), notes.size(), 0)) + ")";
    }
    const int indent = MarkWidth() + GAP;
    m_lines = SplitLines(text, width - indent - 2 * MARGIN_X, fonts::get(FONT));
    MeasureLines(m_lines, fonts::get(FONT), width, height);
    width += indent + 2 * MARGIN_X;
    height += MARGIN_TOP + MARGIN_BOTTOM;
}

void EntryItem::Draw(graphic::Painter& painter, bool selected, bool shadowed, const graphic::Rectangle& r) {
    const graphic::Color color = DrawGround(painter, selected, shadowed, r);
    const int left = r.x + MARGIN_X;
    const int top = r.y + MARGIN_TOP;
    DrawLines(painter, m_lines, fonts::get(FONT), color, {left + MarkWidth() + GAP, top, 0, 0});
    painter.TextCT(left + MarkWidth() / 2, top, MarkOf(m_flag));
}

const EntryItem* Entrybox::GetSelEntry() const {
    return static_cast<const EntryItem*>(GetSelItem());
}

std::string Entrybox::GetSelName() const {
    const EntryItem* entry = GetSelEntry();
    return entry ? entry->m_name : "";
}

uint8_t Entrybox::GetSelFlag() const {
    const EntryItem* entry = GetSelEntry();
    return entry ? entry->m_flag : 0;
}

void Entrybox::SetSelName(const std::string& name) {
    for (int i = 0; i < GetCount(); i++) {
        if (static_cast<const EntryItem*>(GetItem(i))->m_name != name) continue;
        SetSel(i);
        return;
    }
}

void Projectbox::Add(const std::string& name, uint8_t flag, bool hasNotes) {
    AddEntry(std::make_unique<EntryItem>(name, flag, hasNotes));
}

void Projectbox::SortByName() {
    Sort([](const ListItem& a, const ListItem& b) {
        return static_cast<const EntryItem&>(a).m_name < static_cast<const EntryItem&>(b).m_name;
    });
}

}  // namespace gui
