#include "text/text.h"

#include <algorithm>

#include "base/brand.h"
#include "base/lg.h"
#include "base/path.h"
#include "base/paths.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "text/stringmanager.h"
#include "utils/string.h"

namespace text {

namespace {

constexpr const char* DEFAULT_FONT = "DejaVuSans.ttf";

std::vector<std::string> languages;  // sorted
std::vector<std::string> menu;
std::string fontName;  // the font file set last; empty when it could not be used

std::string LanguagePath(const std::string& language) {
    return base::path::joinPath(base::paths::langdir, language + ".txt");
}

// The name may come from somebody else's settings, so only one that the folder lists becomes a path.
bool HasLanguage(const std::string& name) {
    return std::binary_search(languages.begin(), languages.end(), name) &&
           kovra::ExistsPath(LanguagePath(name));
}

void SetFont(const std::string& name) {
    if (name == fontName) return;
    base::lg::text(base::lg::trace, "creating fonts %s", name.c_str());
    const bool created = createFonts(base::path::joinPath(base::paths::fontsdir, name));
    fontName = created ? name : "";
    if (!created && name != DEFAULT_FONT) SetFont(DEFAULT_FONT);
}

}  // namespace

bool init() {
    _strmanager.RegisterSections();

    languages.clear();
    menu.clear();
    kovra::DirectoryIterator dir(base::paths::langdir);
    while (dir.Next()) {
        if (!kovra::IsTemporaryName(dir.ItemName()))
            languages.push_back(utils::string::pairSuffix(dir.ItemName(), '.').first);
    }
    if (dir.IsError()) return base::lg::FailedCall("!dir.IsError()");

    std::sort(languages.begin(), languages.end());
    std::copy_if(languages.begin(), languages.end(), std::back_inserter(menu),
                 [](const std::string& name) { return name.find('_') == name.npos; });
    return true;
}

bool loadlang(const std::string& name) {
    std::string language = name;
    if (!HasLanguage(language)) language = "eng";
    if (!HasLanguage(language) && !languages.empty()) language = languages.front();
    if (!HasLanguage(language)) return false;

    const std::string path = LanguagePath(language);
    base::lg::text(base::lg::trace, "Language %s loading...", path.c_str());
    if (!_strmanager.Load(path.c_str(), true)) return base::lg::FailedCall("_strmanager.Load(path, true)");
    base::lg::text(base::lg::trace, "Language loaded");

    if (base::brand::hasBrandLang()) {
        const std::string brandPath = base::brand::getBrandLangPath(name);
        const bool exists = kovra::ExistsPath(brandPath);
        base::lg::text(base::lg::trace, exists ? "Language %s loading..." : "Language %s not exist",
                       brandPath.c_str());
        if (exists) _strmanager.Load(brandPath.c_str(), false);  // without the brand's words it works as well
    }

    SetFont(GetFontName(name));
    return true;
}

const std::vector<std::string>& getAllFiles() {
    return languages;
}

const std::vector<std::string>& getMenu() {
    return menu;
}

std::string GetFontName(const std::string& language) {
    return language == "chn" ? "chn.ttf" : DEFAULT_FONT;
}

}  // namespace text
