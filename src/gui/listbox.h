#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "gui/listitem.h"
#include "gui/window.h"

namespace gui {

/// A list of rows, of which one is selected.
///
/// Run modally, it gives 1 when the user chose the selected row, and 0 when he went back. Shown modelessly,
/// it belongs to another window, which hands on the keys.
class Listbox : public Window {
public:
    Listbox() {
        m_showsCovered = true;
        m_kind = Kind::Entry;
    }

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;

    // While the list is closed these only store; a worker thread may fill it then.
    void AddItem(std::unique_ptr<ListItem> item);
    void Clear();  // leaves the selection as it is

    void SetSel(int index);        // -1: none
    void SetSelOrLast(int index);  // the last row when there is none of this index
    int GetSel() const { return m_selected; }
    int GetCount() const { return m_items.size(); }
    ListItem* GetItem(int index) const;  // null when there is none
    ListItem* GetSelItem() const { return GetItem(m_selected); }

    // The index of the enabled row after or before the selection, or -1.
    int GetNextEnabled() const { return FindEnabled(m_selected + 1, 1); }
    int GetPrevEnabled() const { return FindEnabled(m_selected - 1, -1); }

    // These say where the list opens. Without any of them a pop-up opens at the bottom of the client area.

    /// Makes the list as wide as given, and as high as the rows need, up to the given height.
    void precalculatePosition(int width, int height);
    void SetPosition(int x, int y);
    void FillClient();
    /// Puts the list at the right, level with a row of another list.
    void PutBeside(const graphic::Region& row);

    /// Where a row is on the screen.
    graphic::Region GetRowRegion(int index);

    bool IsClosed() const { return !IsOpen(); }

    /// The text of lists without rows; it follows the language. The notes screen replaces it for good.
    static const std::string* EMPTY;

    /// 1 for a key that chooses the selected row, 0 for one that goes back.
    std::optional<int> GetAnswer(const events::Event& event) const;

    std::string m_hint;  // what the user can do about an empty list

protected:
    /// Handles the keys that all lists share: those that move the selection, lamp and thermometer.
    bool ProcessMove(const events::Event& event);

    template <class Before>
    void Sort(Before before) {
        std::sort(m_items.begin(), m_items.end(),
                  [&before](const auto& a, const auto& b) { return before(*a, *b); });
        m_tops.clear();
        RefreshLater();
    }

    std::string m_title;  // over the rows of a pop-up

private:
    enum class Place { Bottom, Beside, Fixed, Client };

    int FindEnabled(int index, int step) const;
    int FindPage(int step);
    void OpenPopUp();

    void MeasureRows();  // unless they are measured already
    int FindRowAt(int y) const;
    int GetFirstFor(int last) const;
    int GetLastFor(int first) const;
    void ScrollToSelection();

    std::vector<std::unique_ptr<ListItem>> m_items;
    int m_selected = 0;

    Place m_place = Place::Bottom;
    graphic::Rectangle m_box;  // the list's place on the screen, unless it is a pop-up
    graphic::Region m_beside;  // the row to open beside
    std::vector<std::string> m_titleLines;

    graphic::Region m_rows;           // where the rows are on the canvas
    std::vector<int> m_tops;          // where each row begins and the last one ends; empty until measured
    graphic::Font* m_font = nullptr;  // the font that m_tops was measured with
    int m_widest = 0;
    int m_first = 0;  // the topmost row shown
};

}  // namespace gui
