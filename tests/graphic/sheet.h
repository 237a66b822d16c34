#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

#include "graphic/painter.h"

namespace graphic {

/// A black sheet that a test draws on and looks at.
class Sheet {
public:
    Sheet(int width, int height) : m_picture(Blank(width, height)), painter(m_picture.GetSurface()) {
        painter.SetColor({255, 255, 255});
    }

    Surface* GetSurface() const { return m_picture.GetSurface(); }

    uint32_t At(int x, int y) const { return Filter(m_picture.GetSurface()).GetColor(x, y); }

    std::vector<uint32_t> Pixels() const {
        const Filter pixels(m_picture.GetSurface());
        std::vector<uint32_t> all;
        for (int y = 0; y < pixels.GetHeight(); y++) {
            for (int x = 0; x < pixels.GetWidth(); x++)
                all.push_back(pixels.GetColor(x, y));
        }
        return all;
    }

    /// The box around all that is drawn from the column `left` on.
    Region Drawn(int left = 0) const {
        const Filter pixels(m_picture.GetSurface());
        Region box = {std::numeric_limits<int>::max(), std::numeric_limits<int>::max(), -1, -1};
        for (int y = 0; y < pixels.GetHeight(); y++) {
            for (int x = left; x < pixels.GetWidth(); x++) {
                if (!pixels.GetColor(x, y)) continue;
                box = {std::min(box.x1, x), std::min(box.y1, y), std::max(box.x2, x), std::max(box.y2, y)};
            }
        }
        return box;
    }

private:
    static Picture Blank(int width, int height) {
        Picture picture;
        picture.Create(width, height);
        return picture;
    }

    Picture m_picture;

public:
    Painter painter;
};

}  // namespace graphic
