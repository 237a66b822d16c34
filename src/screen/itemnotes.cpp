#include "screen/itemnotes.h"

#include <cerrno>
#include <cstring>

#include "base/lg.h"
#include "gui/messagebox.h"
#include "kovra/core/Kovra_Filesystem.h"
#include "text/strings.h"

namespace screen {

using gui::Messagebox;

namespace {

/// Tells the user and the log; answers what the user does.
int Report(const char* action, const std::string& path, const std::string& reason, const std::string& heading,
           Messagebox::Styles style = Messagebox::Ok) {
    base::lg::text(base::lg::error, "Error while %s %s: %s", action, path.c_str(), reason.c_str());
    return Messagebox::Show2(graphic::color::err, style, heading, reason);
}

bool Read(const NotesPlace& place, std::vector<kovra::Note>& notes) {
    // A project without notes has no file.
    if (!kovra::exists_path(place.file) && kovra::exists_path(place.project)) return true;
    kovra::NotesReader reader;
    return reader.read(place.file, notes) ||
           Report("reading notes", place.file, reader.getErrorDetail(),
                  text::InterfaceError.ErrorWhileReadingNotes, Messagebox::CancelOk) == 1;
}

bool Write(const NotesPlace& place, const std::vector<kovra::Note>& notes) {
    if (!kovra::create_dir_inoexist(nullptr, place.folder)) {
        Report("creating notes directory", place.folder, std::strerror(errno),
               text::InterfaceError.ErrorWhileCreatingNotesDirectory);
        return false;
    }
    kovra::NotesWriter writer;
    if (writer.write(place.file, notes)) return true;
    Report("writing notes", place.file, writer.getErrorDetail(), text::InterfaceError.ErrorWhileWritingNotes);
    return false;
}

bool Delete(const NotesPlace& place) {
    if (kovra::delete_file(nullptr, place.file)) return true;
    Report("deleting notes file", place.file, std::strerror(errno),
           text::InterfaceError.ErrorWhileWritingNotes);
    return false;
}

}  // namespace

bool EditNotes(const NotesPlace& place, const NotesEditor& edit) {
    std::vector<kovra::Note> before;
    if (!Read(place, before)) return false;
    std::vector<kovra::Note> notes = before;
    if (!edit(notes) || notes == before) return false;
    return notes.empty() ? Delete(place) : Write(place, notes);
}

}  // namespace screen
