#pragma once

#include <string>

#include "graphic/geometry.h"
#include "graphic/painter.h"
#include "graphic/picture.h"

// What frames the windows: the status line with disk, clock and battery above, the labels of the function
// keys below. A screen can have a second status line.
namespace gui::desktop {

bool init();
void close();

// Each of these draws only when something differs from what is shown.
void refresh();         // the clock
void refreshFlash();    // the sign for the flash disk
void refreshBattery();  // the charge
void setfunc(const std::string& f1, const std::string& f2, const std::string& f3,
             const graphic::Picture* symbol = nullptr);
void setstatus2(const std::string& text);

void redrawAll();  // after a change of the colours
bool isbatteryempty();

/// Gives a screen an empty second status line, or takes it away again: then the line of the screen below it
/// shows as it was.
void UseStatus2(bool use);
int statustop();  // the first row of the second status line

// Where the windows are.
graphic::Region Client();
int clientleft();
int clienttop();
int clientwidth();
int clientheight();
int clientbottom();  // the first row below the windows

/// Draws the last picture of a run, and logs the battery's voltage.
void poweroffscreen();

/// Draws all but the windows.
void draw(graphic::Painter& painter);

}  // namespace gui::desktop
