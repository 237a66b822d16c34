#pragma once

#include <memory>
#include <string>
#include <vector>

#include "gui/listbox.h"
#include "kovra/core/time.h"
#include "screen/itemnotes.h"
#include "screen/screen.h"

namespace screen {

/// Shows the notes of one item, and lets the user add, change and delete some. There is no way to cancel:
/// leaving keeps what he did.
class Notes : public Screen {
public:
    /// New notes get `time`, or the present time when it is zero.
    Notes(std::vector<kovra::Note> notes, std::string caption, kovra::_FILETIME time = {});

    const std::vector<kovra::Note>& GetNotes() const { return m_notes; }

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnFocus() override;
    void OnRefresh() override;
    bool UseMenuTrigger() const override { return false; }
    bool UseMenuSensors() const override { return false; }
    void SetMenu(MenuTable& items) override;

private:
    void ShowList(int top, int selection);

    void Add();
    void Edit();
    void Delete();

    std::vector<kovra::Note> m_notes;
    const std::string m_caption;
    const kovra::_FILETIME m_time;
    std::unique_ptr<gui::Listbox> m_list;
};

namespace menu {

inline constexpr int AddNote = 78;
inline constexpr int DeleteNote = 79;
inline constexpr int EditNote = 80;

}  // namespace menu

/// Lets the user edit the notes of an item on this screen. True when the file of notes has changed.
bool EditNotes(const NotesPlace& place, const std::string& caption, const kovra::_FILETIME& time = {});

}  // namespace screen
