#pragma once

// Signs of the font that mark entries and states.
namespace gui::symbols {

/// Measures the signs in a font slot; to be called whenever the fonts have changed.
void init(int slot);

const char* getrect();  // a filled square, in font slot 0
const char* getcheck();
const char* getcross();
const char* getbullet();

int getrectwidth();
int getcheckwidth();
int getcrosswidth();
int getbulletwidth();

}  // namespace gui::symbols
