#pragma once

#include <functional>

#include "graphic/surface.h"

// The display. The library behind it aborts in its own exit handlers, so a process that started it must end
// with _exit.
namespace graphic {

/// Starts the display library, which finds its options (--dfb:...) among the arguments.
bool start(int argc, char** argv);
bool stop();

namespace canvas {

bool createprimary();
void releaseprimary();
Surface* getprimary();

/// Shows what was drawn on the primary surface, which keeps it.
void flipprimary();

/// Gets the primary surface after each flip; reading it gives the picture that is shown.
extern std::function<void(Surface*)> onFlip;

}  // namespace canvas
}  // namespace graphic
