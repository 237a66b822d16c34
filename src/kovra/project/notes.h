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
    /// Replaces the file. When that fails, errno says why, and the file has either its old content or the new
    /// one.
    bool write(const std::string& path, const std::vector<Note>& notes);
};

// Times as in 2019-05-06-07-08-09. A text that ends early is filled up from 2000-01-01 00:00:00.
std::string tinfo2str(const TimeInfo& time);
TimeInfo str2tinfo(const std::string& text);

/// Whether a line begins with a date and time: 6.5.2019 14:07:09, 2019/5/6 14:07:09 or 5/6/2019 2:07:09 p.m.
bool parseDateTime(const std::string& text, TimeInfo& time);

}  // namespace kovra
