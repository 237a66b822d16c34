#pragma once

#include <functional>
#include <string>
#include <vector>

// The language of the program.
namespace text {

/// Registers all texts and looks up which languages there are; false without a language folder. Until a
/// language is loaded, the texts are English.
bool init();
inline void close() {}

/// Changes to a language, or to English when there is no such, with the words of the brand and the font that
/// it needs. False when no language file could be read.
bool loadlang(const std::string& name);

const std::vector<std::string>& getAllFiles();
const std::vector<std::string>& getMenu();  // the languages that the user may choose

std::string GetFontName(const std::string& language);  // the name of a file in the font folder

/// Makes the program's fonts from the font file at this path; true when all could be made. To be set
/// before the first language is loaded.
inline std::function<bool(const std::string& fontFile)> createFonts = [](const std::string&) { return true; };

}  // namespace text
