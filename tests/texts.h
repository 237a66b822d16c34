#pragma once

#include <cstring>
#include <directfb.h>
#include <functional>
#include <string>
#include <vector>

#include "graphic/surface.h"

/// The texts that `draw` puts on a surface, in its order. Pictures can't tell a wrong value from a right one.
inline std::vector<std::string> GetTexts(graphic::Surface* surface, const std::function<void()>& draw) {
    static std::vector<std::string> texts;
    texts.clear();
    const auto before = surface->DrawString;
    surface->DrawString = [](IDirectFBSurface*, const char* text, int length, int, int, DFBSurfaceTextFlags) {
        texts.emplace_back(text, length < 0 ? std::strlen(text) : length);
        return DFB_OK;
    };
    draw();
    surface->DrawString = before;
    return texts;
}
