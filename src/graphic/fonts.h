#pragma once

#include "graphic/surface.h"

// The letters of the program, in four sizes.
namespace graphic::fonts {

bool init();
void close();

/// Replaces the font of a slot. When the new one cannot be made the old one stays.
bool createfont(int slot, const char* path, int pixels, int faceIndex);

/// The largest slot.
int maxfont();

/// The font of a slot, or null.
Font* get(int slot);

/// Rows for a line of text. The accents of capitals stand out above.
int getheight(int slot);
int getfontheight(const Font* font);

/// Columns that a text takes.
int getwidth(int slot, const char* text);
int getfontwidth(Font* font, const char* text, int len = -1);

}  // namespace graphic::fonts
