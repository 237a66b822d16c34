#include "kovra/project/notes.h"

#include <cerrno>
#include <cstring>
#include <iconv.h>
#include <json/value.h>
#include <limits>
#include <sstream>

#include "kovra/core/json.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/stream.h"
#include "kovra/core/string.h"
#include "kovra/measure/extras.h"

namespace kovra {

namespace {

constexpr TimeInfo NO_TIME = {.year = 2000, .month = 1, .day = 1};
constexpr std::string_view UTF16_MARK = "\xFF\xFE";

/// Skips everything up to a separator, and the separator.
struct Past {
    char separator;

    friend std::istream& operator>>(std::istream& in, const Past& past) {
        return in.ignore(std::numeric_limits<std::streamsize>::max(), past.separator);
    }
};

std::istream& ReadClock(std::istream& in, TimeInfo& time) {
    return in >> time.hour >> Past{':'} >> time.minute >> Past{':'} >> time.second;
}

bool ReadWhole(const std::string& path, std::string& content) {
    StreamFile file;
    if (!file.OpenForReading(path.c_str())) return false;
    content.resize(file.Len());
    return file.ReadBuf(content.data(), static_cast<uint32_t>(content.size())) && file.Close();
}

/// Converts a text up to the first character that is invalid or 0.
bool Utf16ToUtf8(std::string utf16, std::string& text) {
    const iconv_t conversion = iconv_open("UTF-8", "UTF-16LE");
    if (conversion == reinterpret_cast<iconv_t>(-1)) return false;
    std::string converted(2 * utf16.size() + 1, 0);
    char* in = utf16.data();
    size_t inLeft = utf16.size();
    char* out = converted.data();
    size_t outLeft = converted.size() - 1;
    iconv(conversion, &in, &inLeft, &out, &outLeft);
    iconv_close(conversion);
    text = converted.c_str();
    return true;
}

void ReadPlainText(const std::string& text, std::vector<Note>& notes) {
    Note note{.time = NO_TIME};
    const auto finish = [&] {
        if (!note.text.empty()) notes.push_back(note);
    };
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r')) line.pop_back();
        TimeInfo time;
        if (parseDateTime(line, time)) {
            finish();
            note = {.time = time};
        } else {
            note.text += (note.text.empty() ? "" : "\n") + line;
        }
    }
    finish();
}

void ReadJson(const Json::Value& root, std::vector<Note>& notes) {
    for (const Json::Value& element : Ex::TakeValue(root, tagNotes)) {
        const Json::Value& time = Ex::TakeValue(element, tagTime);
        const Json::Value& text = Ex::TakeValue(element, tagText);
        if (!element.isObject() || !time.isConvertibleTo(Json::stringValue)) continue;
        notes.push_back({.time = str2tinfo(time.asString()),
                         .text = text.isConvertibleTo(Json::stringValue) ? text.asString() : "???"});
    }
}

}  // namespace

bool NotesReader::read(const std::string& path, std::vector<Note>& notes) {
    *this = {};  // no error
    std::string content;
    if (!ReadWhole(path, content)) return Fail(std::strerror(errno));

    if (content.starts_with(UTF16_MARK)) {
        std::string text;
        if (!Utf16ToUtf8(content.substr(UTF16_MARK.size()), text)) return Fail(std::strerror(errno));
        ReadPlainText(text, notes);
        return true;
    }

    JsonReaderEx reader;
    Json::Value root;
    if (!reader.Parse(content.data(), content.data() + content.size(), root))
        return Fail(reader.GetMessage());
    if (!root.isObject() && !root.isNull()) return Fail("not a JSON object");
    ReadJson(root, notes);
    return true;
}

bool NotesReader::Fail(const std::string& detail) {
    m_error = detail;
    return false;
}

bool NotesWriter::write(const std::string& path, const std::vector<Note>& notes) {
    Json::Value root;
    Json::Value& list = root[tagNotes];
    for (const Note& note : notes) {
        Json::Value& element = list.append(Json::objectValue);
        element[tagTime] = tinfo2str(note.time);
        element[tagText] = note.text;
    }
    return ReplaceFile(path, root.toStyledString()) == Ret::NoError;
}

std::string tinfo2str(const TimeInfo& time) {
    char text[80];
    sprintf_safeA(text, sizeof text, "%04d-%02d-%02d-%02d-%02d-%02d", time.year, time.month, time.day,
                  time.hour, time.minute, time.second);
    return text;
}

TimeInfo str2tinfo(const std::string& text) {
    TimeInfo time = NO_TIME;
    std::istringstream(text) >> time.year >> Past{'-'} >> time.month >> Past{'-'} >> time.day >> Past{'-'} >>
        time.hour >> Past{'-'} >> time.minute >> Past{'-'} >> time.second;
    return time;
}

bool parseDateTime(const std::string& text, TimeInfo& time) {
    time = {};
    std::istringstream dotted(text);
    if (ReadClock(dotted >> time.day >> Past{'.'} >> time.month >> Past{'.'} >> time.year, time)) return true;

    // "05/06/2019" can be read as the year 5, too: only a real year tells the two forms apart.
    std::istringstream yearFirst(text);
    if (ReadClock(yearFirst >> time.year >> Past{'/'} >> time.month >> Past{'/'} >> time.day, time) &&
        time.year > 1600)
        return true;

    std::istringstream monthFirst(text);
    std::string amPm;
    ReadClock(monthFirst >> time.month >> Past{'/'} >> time.day >> Past{'/'} >> time.year, time) >> amPm;
    if (!monthFirst || time.year <= 1600) return false;
    if (amPm == "p.m.") {
        if (time.hour > 0 && time.hour < 12) time.hour += 12;
    } else if (time.hour == 12) {
        time.hour = 0;
    }
    return true;
}

}  // namespace kovra
