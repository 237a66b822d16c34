#pragma once

#include <string>

namespace gui {

/// A text with a cursor and perhaps a selection, as typing changes it. Places are byte indices between whole
/// characters.
class EditText {
public:
    EditText() = default;
    /// With the cursor at the end.
    explicit EditText(std::string text) : m_text(std::move(text)), m_cursor(m_text.size()) {}

    const std::string& Text() const { return m_text; }
    int Cursor() const { return m_cursor; }
    int SelectionBegin() const { return m_begin; }
    int SelectionEnd() const { return m_end; }
    bool HasSelection() const { return m_begin < m_end; }

    /// The place behind so many characters, or behind the last one.
    int PlaceOf(int character) const;

    void SetCursor(int place);  // drops the selection
    void Select(int begin, int end);

    void Insert(const std::string& text);  // in place of the selection

    // These erase the selection or, without one, the character beside the cursor.
    void EraseNext();
    void ErasePrevious();

    // These drop the selection, and move the cursor only when there is none.
    void MoveTo(int place);
    void MoveNext() { MoveTo(Next()); }
    void MovePrevious() { MoveTo(Previous()); }

    /// Adds or removes a minus at the start; what was selected stays so.
    void ChangeSign();

    // The places beside the cursor.
    int Next() const;
    int Previous() const;

private:
    void Erase(int begin, int end);

    std::string m_text;
    int m_cursor = 0;

    // The selection; empty when it ends where it begins.
    int m_begin = 0;
    int m_end = 0;
};

}  // namespace gui
