#include "graphic/fonts.h"

#include <array>
#include <cstdlib>
#include <string>

#include "base/lg.h"
#include "base/paths.h"
#include "graphic/library.h"

namespace graphic::fonts {

struct Slot {
    int height;
    Handle<Font> font;
};
static std::array<Slot, 4> slots = {{{10, {}}, {12, {}}, {15, {}}, {20, {}}}};

bool init() {
    // Stems of whole pixels: newer FreeType versions would follow only the vertical half of the font's hints.
    setenv("FREETYPE_PROPERTIES", "truetype:interpreter-version=35", 0);

    const std::string path = base::paths::fontsdir + "/DejaVuSans.ttf";
    for (int slot = 0; slot <= maxfont(); slot++) {
        if (!createfont(slot, path.c_str(), slots[slot].height, -1)) return false;
    }
    return true;
}

void close() {
    for (Slot& slot : slots)
        slot.font.reset();
}

bool createfont(int slot, const char* path, int pixels, int faceIndex) {
    if (slot < 0 || slot > maxfont()) return base::lg::FailedCall("slot <= maxfont()");

    DFBFontDescription description{};
    description.flags = DFDESC_HEIGHT;
    description.height = pixels;
    if (faceIndex >= 0) {
        description.flags = DFBFontDescriptionFlags(DFDESC_HEIGHT | DFDESC_INDEX);
        description.index = faceIndex;
    }
    Font* font = nullptr;
    if (!check(library->CreateFont(library, path, &description, &font))) return false;

    slots[slot] = {pixels, Handle<Font>(font)};
    return true;
}

int maxfont() {
    return slots.size() - 1;
}

Font* get(int slot) {
    return slots.at(slot).font.get();
}

int getheight(int slot) {
    return slots.at(slot).height;
}

int getfontheight(const Font* font) {
    for (const Slot& slot : slots) {
        if (slot.font.get() == font) return slot.height;
    }
    return 0;
}

int getwidth(int slot, const char* text) {
    return getfontwidth(get(slot), text);
}

int getfontwidth(Font* font, const char* text, int len) {
    int width = 0;
    check(font->GetStringWidth(font, text, len, &width));
    return width;
}

}  // namespace graphic::fonts
