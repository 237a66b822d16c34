#include "screen/notes.h"

#include <fstream>

#include "base/paths.h"
#include "graphic/fonts.h"
#include "gui/box.h"
#include "gui/desktop.h"
#include "gui/editbox.h"
#include "gui/keys.h"
#include "gui/lines.h"
#include "gui/messagebox.h"
#include "gui/seldlg.h"
#include "instrument/global.h"
#include "kovra/core/filesystem.h"
#include "storage/storage.h"
#include "text/strings.h"
#include "wrapper/texts/times.h"
#include "wrapper/texts/words.h"

namespace screen {

namespace color = graphic::color;
namespace fonts = graphic::fonts;
namespace key = gui::key;

namespace {

constexpr int INSET = 5;  // how far the screen lies inside the client area
constexpr int HEADING_FONT = 2;
constexpr int CAPTION_FONT = 1;

std::string Describe(const kovra::Note& note) {
    text::formaterex time(32);
    wrapper::datetime2str(note.time, time);
    return std::string(time.Finish()) + "\n" + note.text;
}

/// Lets the user type a note. False when he leaves, or the text is empty.
bool Type(std::string& text) {
    gui::Editbox box;
    box.Set(text::MenuNotes.EditNote, gui::Editbox::Text);
    box.m_multiline = true;
    box.SetText(text);
    if (box.DoModal() != 1) return false;
    text = box.GetText();
    return true;
}

// --- Notes to choose from, in a file that the user may change ---

std::vector<std::string> ReadPredefs(const std::string& path) {
    std::vector<std::string> lines;
    if (!kovra::exists_path(path)) return lines;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        if (lines.empty() && line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3);  // the byte order mark
        if (line.ends_with('\r')) line.pop_back();
        lines.push_back(line);
    }
    if (!file.is_open() || file.bad())
        gui::ShowError(text::InterfaceError.ErrorWhileReadingNotes, {wrapper::GetSystemReason(), path});
    return lines;
}

std::vector<std::string> GetPredefs() try {
    namespace paths = base::paths;
    const std::string folder = paths::getNotesPredefDir(Screen::GetStorage());
    return ReadPredefs(paths::getNotesPredefFile(folder, instrument::GetGlobal().language));
} catch (const storage::ExceptionStorage&) {
    return {};  // the user has seen why, and can still type
}

/// Lets the user choose what a new note begins with. False when he leaves.
bool Choose(std::string& text) {
    const std::vector<std::string> predefs = GetPredefs();
    if (predefs.empty()) return true;
    gui::SelDlg choices(text::MenuNotes.AddNote);
    choices.AddItem(gui::createListItemText(text::MenuNotes.UserText + "..."));
    for (const std::string& predef : predefs)
        choices.AddItem(gui::createListItemText(predef));
    if (choices.DoModal() != 1) return false;
    if (choices.GetSel() > 0) text = predefs.at(choices.GetSel() - 1);
    return true;
}

}  // namespace

bool EditNotes(const NotesPlace& place, const std::string& caption, const kovra::_FILETIME& time) {
    return EditNotes(place, [&](std::vector<kovra::Note>& notes) {
        Notes screen(notes, caption, time);
        screen.DoModal();
        notes = screen.GetNotes();  // also when the power goes off: nobody has thrown them away
        return true;
    });
}

// --- The screen ---

Notes::Notes(std::vector<kovra::Note> notes, std::string caption, kovra::_FILETIME time)
    : m_notes(std::move(notes)), m_caption(std::move(caption)), m_time(time) {
    // Empty lists show this text from now on, everywhere. It reads like the usual one.
    gui::Listbox::EMPTY = &text::MenuNotes.EmptyList;
}

void Notes::OnBegin() {
    const graphic::Region client = gui::desktop::Client();
    CreateCanvas(client.x1 + INSET, client.y1 + INSET, client.Width() - 2 * INSET,
                 client.Height() - 2 * INSET, true);
    OnRefresh();
}

void Notes::OnFocus() {
    gui::desktop::setfunc("", text::Func.Menu, text::Func.Ok);
}

void Notes::OnRefresh() {
    const graphic::Region canvas = GetCanvasRegion();
    const int left = gui::FRAME + gui::BORDER;
    const int width = canvas.Width() - 2 * left;
    graphic::Painter painter(GetCanvas());
    gui::DrawBox(painter, canvas, color::wrn, color::messageboxBckg);

    int top = left;
    const auto write = [&](const std::string& text, int slot) {
        const auto lines = gui::SplitLines(text, width, fonts::get(slot));
        gui::DrawLines(painter, lines, fonts::get(slot), color::messageboxText, {left, top, width, 0});
        top += gui::GetLinesHeight(lines.size(), fonts::get(slot)) + gui::FRAME;
    };
    write(text::Menu.Notes, HEADING_FONT);
    write(m_caption, CAPTION_FONT);
    ShowList(top, m_list ? m_list->GetSel() : 0);
}

/// Lists the notes from the pixel row `top` of the canvas on.
void Notes::ShowList(int top, int selection) {
    m_list = std::make_unique<gui::Listbox>();
    for (const kovra::Note& note : m_notes)
        m_list->AddItem(gui::createListItemText(Describe(note)));
    m_list->SetSelOrLast(selection);
    const int left = gui::FRAME + gui::BORDER;
    m_list->precalculatePosition(GetRegion().Width() - 2 * left, GetRegion().Height() - top - left);
    m_list->SetPosition(GetRegion().x1 + left, GetRegion().y1 + top);
    m_list->BeginModeless();
}

bool Notes::ProcessEvent(const events::Event& event) {
    const bool moves = event.code == key::Up || event.code == key::Down;
    if (gui::IsPressOrRepeat(event) && moves) {
        m_list->Event(event);
    } else if (gui::IsPress(event)) {
        switch (event.code) {
            case key::F3:
            case key::Enter:
                Quit(1);
                break;
            case key::F2:
                Menu();
                break;
            case key::F1:
            case key::Left:
                break;
            default:
                gui::keydown(event.code);
        }
    }
    return event.source == events::SOURCE_KEYBOARD;
}

// --- The menu ---

void Notes::SetMenu(MenuTable& items) {
    const bool any = m_list->GetSelItem();
    items.Add({
        {menu::AddNote, text::MenuNotes.AddNote, [this] { Add(); }},
        {menu::EditNote, text::MenuNotes.EditNote, [this] { Edit(); }, any},
        {menu::DeleteNote, text::MenuNotes.DeleteNote, [this] { Delete(); }, any},
    });
    Screen::SetMenu(items);
}

void Notes::Add() {
    std::string text;
    if (!Choose(text) || !Type(text)) return;
    kovra::_FILETIME time = m_time;
    if (kovra::IsZeroTime(time)) kovra::GetActualFiletime(time);
    kovra::Note& note = m_notes.emplace_back();
    kovra::ft2tinfo(time, note.time);
    note.text = text;
    OnRefresh();
    m_list->SetSelOrLast(m_notes.size() - 1);
}

void Notes::Edit() {
    if (Type(m_notes.at(m_list->GetSel()).text)) OnRefresh();
}

void Notes::Delete() {
    m_notes.erase(m_notes.begin() + m_list->GetSel());
    OnRefresh();
}

}  // namespace screen
