#pragma once

#include <functional>
#include <string>

#include "graphic/canvas.h"
#include "gui/desktop.h"
#include "pictures.h"

/// A picture of the widgets. Each is drawn in both themes, in English and with words half as long again.
struct Exhibit {
    using Show = std::function<void()>;

    /// `show` runs a window over a screen. The picture is taken when the window has got the keys of Press().
    Exhibit(std::string name, Show show);
};

/// Compares the screen with the picture that is kept, but for the status line, whose clock runs.
inline void CompareScreen(const std::string& name) {
    graphic::Surface* screen = graphic::canvas::getprimary();
    {
        graphic::Painter painter(screen);
        painter.SetColor(graphic::color::screenBorder);
        painter.FillRectangle(0, 0, graphic::Area(screen).w, gui::desktop::statustop());
    }
    graphic::canvas::flipprimary();
    ComparePicture(screen, name);
}
