#pragma once

#include <functional>
#include <string>

/// A picture of the widgets. Each is drawn in both themes, in English and with words half as long again.
struct Exhibit {
    using Show = std::function<void()>;

    /// `show` runs a window over a screen. The picture is taken when it has got the keys of
    /// Press().
    Exhibit(std::string name, Show show);
};
