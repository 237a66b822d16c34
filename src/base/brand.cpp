#include "base/brand.h"

#include <algorithm>
#include <fstream>
#include <iterator>

#include "base/lg.h"
#include "base/path.h"
#include "base/paths.h"

namespace base::brand {
namespace {

struct Brand {
    const char* name;      // as it stands in the brand's file
    const char* pictures;  // the end of its picture folder's name; null for no folder
    const char* snPrefix;
    const char* langSuffix;  // empty for the maker's own words
    bool partner;
    bool hidesHad;
    uint8_t colour[3];
};

constexpr Brand brands[] = {
    {"ZU", "_zu", "ZU", "zu", true, false, {25, 55, 118}},
    {"WMT", "_wmt", "WMT", "wmt", true, true, {112, 119, 122}},
    {"LumboEx", "_lumboex", "", "", false, false, {25, 55, 118}},
};
constexpr Brand makersOwn = {"", nullptr, "", "", false, false, {25, 55, 118}};

std::string brandName;
const Brand* brand = &makersOwn;

}  // namespace

bool init() {
    lg::text(lg::trace, "base::brand::init");
    std::string name = brandName;
    std::ifstream(paths::getBrand()) >> name;
    init(name);
    return true;
}

void init(const std::string& name) {
    brandName = name;
    const auto* found = std::ranges::find(brands, name, &Brand::name);
    brand = found == std::end(brands) ? &makersOwn : found;

    lg::text(lg::trace, "base::brand::init: %s", hasBrandLang() ? brand->langSuffix : "lumbo");
    paths::picturedirBrand = brand->pictures ? paths::picturedir + brand->pictures : "";
    onColor(brand->colour[0], brand->colour[1], brand->colour[2]);
}

const std::string& getBrandName() {
    return brandName;
}

const char* getSnPrefix() {
    return brand->snPrefix;
}

bool hasBrandLang() {
    return *brand->langSuffix;
}

std::string getBrandLangPath(const std::string& language) {
    if (!hasBrandLang() || language.find('/') != std::string::npos) return "";
    const std::string suffix = brand->langSuffix;
    return path::joinPath(paths::langbranddir, suffix, language + "_" + suffix + ".txt");
}

bool isRouteCreationEnabled() {
    return !brand->partner;
}

bool isWhiteMainScreenEnabled() {
    return brand->partner;
}

bool HideHad() {
    return brand->hidesHad;
}

}  // namespace base::brand
