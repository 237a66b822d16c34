#include "gui/edittext.h"

#include <algorithm>

#include "kovra/core/string.h"

namespace gui {

int EditText::PlaceOf(int character) const {
    int place = 0;
    for (; character > 0 && place < int(m_text.size()); character--)
        place = kovra::NextCharIndex(m_text.c_str(), m_text.size(), place);
    return place;
}

int EditText::Next() const {
    return kovra::NextCharIndex(m_text.c_str(), m_text.size(), m_cursor);
}
int EditText::Previous() const {
    return std::max(kovra::PreviousCharIndex(m_text.c_str(), m_text.size(), m_cursor), 0);
}

void EditText::SetCursor(int place) {
    m_cursor = place;
    m_begin = m_end = 0;
}

void EditText::Select(int begin, int end) {
    m_begin = begin;
    m_end = end;
}

void EditText::Erase(int begin, int end) {
    m_text.erase(begin, end - begin);
    SetCursor(begin);
}

void EditText::Insert(const std::string& text) {
    if (HasSelection()) Erase(m_begin, m_end);
    m_text.insert(m_cursor, text);
    m_cursor += text.size();
}

void EditText::EraseNext() {
    HasSelection() ? Erase(m_begin, m_end) : Erase(m_cursor, Next());
}
void EditText::ErasePrevious() {
    HasSelection() ? Erase(m_begin, m_end) : Erase(Previous(), m_cursor);
}

void EditText::MoveTo(int place) {
    SetCursor(HasSelection() ? m_cursor : place);
}

void EditText::ChangeSign() {
    int step = 1;
    if (m_text.starts_with('-')) {
        m_text.erase(0, 1);
        step = -1;
    } else {
        m_text.insert(0, 1, '-');
    }
    for (int* place : {&m_cursor, &m_begin, &m_end})
        *place = std::max(*place + step, 0);
}

}  // namespace gui
