#include "screen/itemnotes.h"

#include <cerrno>
#include <cstring>

#include "gui/messagebox.h"
#include "kovra/core/Kovra_Filesystem.h"
#include "text/strings.h"

namespace screen {

namespace {

bool Read(const NotesPlace& place, std::vector<kovra::Note>& notes) {
    // A project without notes has no file.
    if (!kovra::exists_path(place.file) && kovra::exists_path(place.project)) return true;
    kovra::NotesReader reader;
    return reader.read(place.file, notes) ||
           gui::ShowError(text::InterfaceError.ErrorWhileReadingNotes, {reader.getErrorDetail(), place.file},
                          gui::Messagebox::CancelOk) == 1;
}

bool Write(const NotesPlace& place, const std::vector<kovra::Note>& notes) {
    if (!kovra::create_dir_inoexist(nullptr, place.folder)) {
        gui::ShowError(text::InterfaceError.ErrorWhileCreatingNotesDirectory,
                       {std::strerror(errno), place.folder});
        return false;
    }
    kovra::NotesWriter writer;
    if (writer.write(place.file, notes)) return true;
    gui::ShowError(text::InterfaceError.ErrorWhileWritingNotes, {writer.getErrorDetail(), place.file});
    return false;
}

bool Delete(const NotesPlace& place) {
    if (kovra::delete_file(nullptr, place.file)) return true;
    gui::ShowError(text::InterfaceError.ErrorWhileWritingNotes, {std::strerror(errno), place.file});
    return false;
}

}  // namespace

bool EditNotes(const NotesPlace& place, const NotesEditor& edit) {
    std::vector<kovra::Note> before;
    if (!Read(place, before)) return false;
    std::vector<kovra::Note> notes = before;
    do {
        if (!edit(notes) || notes == before) return false;
        if (notes.empty() ? Delete(place) : Write(place, notes)) return true;
    } while (!gui::Window::POWEROFF && !gui::Ask(text::Messages.LeaveUnsavedQuestion));
    return false;
}

}  // namespace screen
