#include "screen/itemnotes.h"

#include <cerrno>

#include "gui/messagebox.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "text/strings.h"
#include "wrapper/texts/words.h"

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
    if (!kovra::create_dir_inoexist(nullptr, place.folder))
        return FailNotes(text::InterfaceError.ErrorWhileCreatingNotesDirectory, place.folder);
    return kovra::NotesWriter().write(place.file, notes) ||
           FailNotes(text::InterfaceError.ErrorWhileWritingNotes, place.file);
}

bool Delete(const NotesPlace& place) {
    kovra::Ret ret = kovra::DelFile(place.file);
    // An earlier try has deleted the file already, and the disk failed to keep that.
    if (ret != kovra::Ret::NoError && errno == ENOENT) ret = kovra::Ret::NoError;
    return kovra::KeepDeletion(place.file, ret) == kovra::Ret::NoError ||
           FailNotes(text::InterfaceError.ErrorWhileWritingNotes, place.file);
}

}  // namespace

bool FailNotes(const std::string& what, const std::string& path) {
    gui::ShowError(what, {wrapper::GetSystemReason(), path});
    return false;
}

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
