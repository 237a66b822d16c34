#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "events/timer.h"
#include "gui/box.h"
#include "gui/edittext.h"
#include "gui/lines.h"

namespace gui {

/// Types texts and numbers on ten keys, as phones do: further presses of a key replace the letter by the next
/// one of the key, and a held key edits. DoModal gives 1 when a text was confirmed, 0 when the user cancelled
/// or the text is empty. Whether a number reads well is the caller's matter.
class Editbox : public Box {
public:
    enum Types { Text = 0, SignedDecimal = 1, SignedInteger = 2, UnsignedDecimal = 3, UnsignedInteger = 4 };

    Editbox() {
        m_ownsKeys = true;
        m_kind = Kind::Entry;
    }

    void Set(const std::string& caption, Types type);

    // Places are counted in characters.
    void SetText(const std::string& text);  // with the cursor at its end
    void SetCursor(int character);
    void SetSel(int from, int to);
    void SetTextAndSel(const std::string& text);  // the first character typed replaces the text
    const std::string& GetText() const { return m_edit.Text(); }

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnEnd() override;
    void OnFocus() override;
    void OnRefresh() override;

    std::vector<std::string> m_info;  // lines under the caption
    std::string m_cancel;             // the label of F1; empty for "Cancel"
    bool m_multiline = false;

protected:
    Use GetUse(uint16_t code) const override;

private:
    /// What a held key does in place of typing.
    struct Hold {
        std::string label;
        bool repeats = false;
        std::function<void()> edit;  // null for nothing
    };
    Hold GetHold(int digit);

    bool IsSigned() const { return m_type == SignedDecimal || m_type == SignedInteger; }
    bool IsDecimal() const { return m_type == SignedDecimal || m_type == UnsignedDecimal; }
    bool IsAllowed() const;
    std::string GetGroup(int digit) const;

    void Type(int digit);
    void TypeCode(uint16_t code);
    void Insert(const std::string& characters);
    void Repeat(int digit);
    void EndChoice();

    int GetFont() const { return m_multiline ? 1 : 2; }
    int GetWidth(int begin, int end) const;
    std::vector<LineRange> GetLines();
    int FindLine(const std::vector<LineRange>& lines) const;
    void MoveLine(int step);

    void DrawText(graphic::Painter& painter, const graphic::Region& field);
    void DrawLine(graphic::Painter& painter, int x, int y, const LineRange& line) const;
    void DrawKeys(graphic::Painter& painter, const graphic::Region& region);

    std::string m_caption;
    Types m_type = Text;
    bool m_capitals = false;

    EditText m_edit;
    EditedLines m_lines;  // the lines of a multiline text
    EditText m_before;    // the text before the last press
    int m_pressed = -1;   // the digit of the last press
    bool m_held = false;  // the last press has become a hold

    int m_choosing = -1;                   // the digit whose character can still change
    int m_choice = 0;                      // where this character begins in its group
    int64_t m_typedAt = 0;                 // the time of the last digit's event
    std::optional<events::Timer> m_timer;  // ends the choice

    std::vector<std::string> m_captionLines;
    std::vector<std::string> m_infoLines;
    int m_infoTop = 0;
    int m_fieldTop = 0;
    int m_fieldHeight = 0;
    int m_firstLine = 0;    // the topmost line in the field
    int m_firstColumn = 0;  // the leftmost column in the field, for a single line
};

}  // namespace gui
