#pragma once

#include <cstdint>

namespace graphic {

struct Color {
    uint8_t r = 0;
    uint8_t g = 0;
    uint8_t b = 0;

    bool operator==(const Color&) const = default;
};

/// The palette. Widgets read it whenever they draw and keep no copies: theme and brand change while they
/// live.
namespace color {

// The brand's colour.
extern Color messageboxBckg;
extern Color editboxBckg;
extern Color editboxSelLetterText;
extern Color listBckgSel;
extern Color screenBorder;

// These follow the theme.
extern Color graphBckg;
extern Color graphFrg;
extern Color graphSignal;
extern Color graphCursor;  // a colour that no judgement has

extern Color bckgMain;  // the ground of the main menu: white for partners' brands, else black, in both themes

// Marks and judgements.
extern Color err;
extern Color wrn;
extern Color ok;
extern Color red;
extern Color white;

/// The shade of a judgement in which small letters can be read on the theme's background.
Color ForLetters(const Color& judgement);

// Frames, lists and boxes look the same in both themes.
extern Color borderSel;
extern Color borderNoSel;
extern Color listBckg;
extern Color listBckgShadow;  // the ground of a list under another window
extern Color listText;
extern Color listTextSel;
extern Color listTextDisabled;
extern Color listTextDisabledShadow;  // a disabled row in a list under another window
extern Color messageboxText;

// From cold to hot.
inline constexpr int barsTemperatureLen = 20;
extern const Color barsTemperature[barsTemperatureLen];

void setWhite();
void setBlack();
void SetBrand(uint8_t r, uint8_t g, uint8_t b);

}  // namespace color
}  // namespace graphic
