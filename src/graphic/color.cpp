#include "graphic/color.h"

#include "base/brand.h"

namespace graphic::color {

static constexpr Color black = {0, 0, 0};
static constexpr Color light = {255, 255, 255};
static constexpr Color maker = {25, 55, 118};

struct Theme {
    Color background, foreground, signal, cursor;
};
static constexpr Theme dark = {black, light, {0, 220, 120}, {255, 110, 255}};
static constexpr Theme bright = {light, black, {0, 90, 200}, {200, 0, 200}};

Color messageboxBckg = maker;
Color editboxBckg = maker;
Color editboxSelLetterText = maker;
Color listBckgSel = maker;
Color screenBorder = maker;

Color err = {255, 0, 0};
Color wrn = {255, 153, 0};
Color ok = {0, 153, 0};
Color red = {255, 0, 0};
Color white = light;

Color borderSel = {0, 150, 255};
Color borderNoSel = {128, 128, 128};
Color listBckg = light;
Color listBckgShadow = {190, 190, 190};
Color listText = black;
Color listTextSel = light;
Color listTextDisabled = {150, 150, 150};
Color listTextDisabledShadow = {100, 100, 100};
Color messageboxText = light;

Color graphBckg = dark.background;
Color graphFrg = dark.foreground;
Color graphSignal = dark.signal;
Color graphCursor = dark.cursor;
Color bckgMain = black;

const Color barsTemperature[barsTemperatureLen] = {
    {0, 80, 255},  {0, 98, 244},  {0, 117, 233}, {0, 135, 222}, {0, 153, 212}, {0, 172, 201}, {0, 190, 190},
    {0, 185, 142}, {0, 180, 95},  {0, 175, 48},  {0, 170, 0},   {64, 182, 0},  {128, 195, 0}, {191, 208, 0},
    {255, 220, 0}, {250, 176, 0}, {245, 132, 0}, {240, 88, 0},  {235, 44, 0},  {230, 0, 0},
};

static void SetTheme(const Theme& theme) {
    graphBckg = theme.background;
    graphFrg = theme.foreground;
    graphSignal = theme.signal;
    graphCursor = theme.cursor;
    bckgMain = base::brand::isWhiteMainScreenEnabled() ? light : black;
}

void setBlack() {
    SetTheme(dark);
}
void setWhite() {
    SetTheme(bright);
}

Color ForLetters(const Color& judgement) {
    if (graphBckg == black) return judgement;
    const auto darken = [](uint8_t part) { return static_cast<uint8_t>(part * 2 / 3); };
    return {darken(judgement.r), darken(judgement.g), darken(judgement.b)};
}

void SetBrand(uint8_t r, uint8_t g, uint8_t b) {
    for (Color* color : {&messageboxBckg, &editboxBckg, &editboxSelLetterText, &listBckgSel, &screenBorder}) {
        *color = {r, g, b};
    }
}

}  // namespace graphic::color
