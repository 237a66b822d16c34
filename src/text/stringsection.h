#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <string>
#include <vector>

// A language file is UTF-8 text. It has a block for each section, which ends with an empty line:
//
//     [Func]
//     Menu=Menü #!should be short, max 1/3 of screen width
//     Ok=*Ok
//
// The star marks a text that nobody has translated yet, what follows # is a note for translators, and \n is a
// line break.
namespace text {

inline constexpr char cSecBegin = '[';
inline constexpr char cSecEnd = ']';
inline constexpr char cTagSeparator = '=';
inline constexpr char cDefault = '*';
inline constexpr char cComment = '#';

/// The words of one screen or topic, as the catalogue in strings.h declares them.
class StringSection {
public:
    explicit StringSection(const char* name) : m_name(name) { ++cntSection; }
    StringSection(const StringSection&) = delete;  // the lines point into the object
    StringSection& operator=(const StringSection&) = delete;

    const char* Name() const { return m_name; }

    /// A text by its number, for sections in the order of an enumeration.
    const std::string& operator[](size_t line) const { return *m_lines.at(line).target; }
    size_t size() const { return m_lines.size(); }

    /// Reads the lines below the section's name, in whatever order they stand. For a primary file the log
    /// tells where the order is wrong. False when a line has no "=" or reading fails.
    bool LoadSection(std::FILE* file, bool primary);
    void SaveSection(std::string& file) const;
    bool Changed() const { return m_changed; }  // whether the last block had other lines, or another order

    void SetDefaults();
    bool IsTranslationNeeded() const;

    /// In every language a format must have the printf conversions of its default, and no others. One that
    /// does not gets its default back. All other texts are shown as they stand: "10%-Grenze".
    void CheckFormats();

    /// How often `part` stands in the text. Of two that begin at neighbouring characters, one counts.
    static int GetSubstringCnt(const char* text, const char* part);

    /// The next line of a language file without the white space around it; false at the end.
    static bool ReadLine(std::FILE* file, std::string& line);

    inline static int32_t cntSection = 0;  // how many sections were made

protected:
    /// Adds a line for the member `target`, and answers the words that the member begins with.
    std::string AddStr(std::string& target, const char* key, const char* text, const char* comment = nullptr);

private:
    struct StringLine {
        std::string* target;
        const char* key;
        const char* text;
        const char* comment;  // null for none
        bool untranslated;

        void SetDefault();
    };

    static void SetLine(StringLine& line, std::string& value);

    const char* m_name;
    std::vector<StringLine> m_lines;
    bool m_changed = false;
};

/// Declares a text of a section: its key, the English words, and perhaps a note for translators.
#define TEXT(key, ...) std::string key = AddStr(key, #key, __VA_ARGS__)

}  // namespace text
