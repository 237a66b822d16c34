#include "gui/symbols.h"

#include "graphic/fonts.h"

namespace gui::symbols {

namespace {

struct Symbol {
    const char* text;
    int width = 0;

    void Measure(int slot) { width = graphic::fonts::getwidth(slot, text); }
};

Symbol rect = {"■"};
Symbol check = {"✓"};
Symbol cross = {"✘"};
Symbol bullet = {"•"};

}  // namespace

void init(int slot) {
    rect.Measure(0);
    for (Symbol* symbol : {&check, &cross, &bullet})
        symbol->Measure(slot);
}

const char* getrect() {
    return rect.text;
}
const char* getcheck() {
    return check.text;
}
const char* getcross() {
    return cross.text;
}
const char* getbullet() {
    return bullet.text;
}

int getrectwidth() {
    return rect.width;
}
int getcheckwidth() {
    return check.width;
}
int getcrosswidth() {
    return cross.width;
}
int getbulletwidth() {
    return bullet.width;
}

}  // namespace gui::symbols
