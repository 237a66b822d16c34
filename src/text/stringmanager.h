#pragma once

#include <string>
#include <vector>

#include "text/stringsection.h"

namespace text {

/// The sections that a language file holds, in its order.
class StringManager {
public:
    /// Adds a section, unless it has no name or there is one of that name already.
    void RegisterSection(StringSection& section);

    /// Adds all sections but that of the game, and gives the editor of alarm limits its words.
    void RegisterSections();

    /// Reads a language file. A primary one first resets all texts to their defaults; another one changes
    /// only what it holds.
    bool Load(const char* path, bool primary);
    bool Changed() const { return m_changed; }  // whether the last file had another layout than the sections

    /// Writes the present texts as a language file for translators.
    bool Save(const char* path) const;

    void SetDefaults();
    bool IsTranslationNeeded() const;
    void CheckFormats();

private:
    size_t Find(const std::string& name) const;

    std::vector<StringSection*> m_sections;
    bool m_changed = false;
};

/// The texts of the whole program.
inline StringManager _strmanager;

}  // namespace text
