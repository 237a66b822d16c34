#include "screen/itemnotes.h"

#include <cerrno>
#include <cstring>

#include "base/lg.h"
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

/// Tells the user why a step of the writing failed, while errno still does. Answers false.
bool Fail(const std::string& what, const std::string& path) {
    base::lg::text(base::lg::error, "notes: error write %s: %s", path.c_str(), std::strerror(errno));
    gui::ShowError(what, {wrapper::GetSystemReason(), path});
    return false;
}

bool Write(const NotesPlace& place, const std::vector<kovra::Note>& notes) {
    if (!kovra::create_dir_inoexist(nullptr, place.folder))
        return Fail(text::InterfaceError.ErrorWhileCreatingNotesDirectory, place.folder);
    return kovra::NotesWriter().write(place.file, notes) ||
           Fail(text::InterfaceError.ErrorWhileWritingNotes, place.file);
}

bool Delete(const NotesPlace& place) {
    kovra::Ret ret = kovra::DelFile(place.file);
    // The try before has deleted it, and the disk failed to keep that.
    if (ret != kovra::Ret::NoError && errno == ENOENT) ret = kovra::Ret::NoError;
    return kovra::KeepDeletion(place.file, ret) == kovra::Ret::NoError ||
           Fail(text::InterfaceError.ErrorWhileWritingNotes, place.file);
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
