#pragma once

#include <string>
#include <vector>

#include "kovra/core/time.h"

// The notes that the user attaches to an item of a project or to a recording. They are kept as JSON; those
// that the PC software prepared may also be plain text in UTF-16, with a line of date and time above each
// note.
namespace kovra {

inline constexpr const char* tagNotes = "notes";
inline constexpr const char* tagTime = "time";
inline constexpr const char* tagText = "text";

struct Note {
    TimeInfo time;
    std::string text;

    bool operator==(const Note&) const = default;
};

class NotesReader {
public:
    /// Adds the notes of a file to the list, or none when it cannot be read.
    bool read(const std::string& path, std::vector<Note>& notes);
    const std::string& getErrorDetail() const { return m_error; }

private:
    bool Fail(const std::string& detail);

    std::string m_error = "no error";
};

class NotesWriter {
public:
    /// Replaces the file, which stays as it was when that fails. errno says why.
    bool write(const std::string& path, const std::vector<Note>& notes);
};

// Times as in 2019-05-06-07-08-09. What a text lacks is taken from 2000-01-01 00:00:00.
std::string tinfo2str(const TimeInfo& time);
TimeInfo str2tinfo(const std::string& text);

/// Whether a line begins with a date and time in one of the forms that the instrument shows.
bool parseDateTime(const std::string& text, TimeInfo& time);

}  // namespace kovra
