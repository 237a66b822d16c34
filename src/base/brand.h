#pragma once

#include <cstdint>
#include <functional>
#include <string>

// The instrument is sold under the names of its maker and of partners. Each brand can have its own pictures,
// words and colours.
namespace base::brand {

/// Reads the brand from its file in the data folder. Without that file the brand stays the same.
bool init();
void init(const std::string& name);

const std::string& getBrandName();
const char* getSnPrefix();  // stands before the serial number in the flash disk's info file
bool hasBrandLang();
std::string getBrandLangPath(const std::string& language);  // empty when the brand has no words of its own
bool isRouteCreationEnabled();
bool isWhiteMainScreenEnabled();
bool HideHad();  // whether the key for the hidden game has no label

/// Called with the brand's colour at the end of each init, for the palette.
inline std::function<void(uint8_t r, uint8_t g, uint8_t b)> onColor = [](uint8_t, uint8_t, uint8_t) {};

}  // namespace base::brand
