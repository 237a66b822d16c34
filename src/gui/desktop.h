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

// What changes is drawn when it differs from what is shown.
void refresh();         // the clock
void refreshFlash();    // the sign for the flash disk
void refreshBattery();  // the charge
void setfunc(const std::string& f1, const std::string& f2, const std::string& f3,
             const graphic::Picture* symbol = nullptr);
void setstatus2(const std::string& text);

void redrawAll();  // with new colours
bool isbatteryempty();

/// Shows the second status line, empty, or takes it away again. A screen that opened over another one with
/// the line gives it back as it was.
void UseStatus2(bool use);
int statustop();  // its first row

// Where the windows are.
graphic::Region Client();
int clientleft();
int clienttop();
int clientwidth();
int clientheight();
int clientbottom();  // the first row below

/// The last picture of a run.
void poweroffscreen();

/// Draws all but the windows.
void draw(graphic::Painter& painter);

}  // namespace gui::desktop
