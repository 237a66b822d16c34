#pragma once

#include <string>
#include <vector>

#include "graphic/geometry.h"
#include "graphic/picture.h"

namespace gui {

/// The pictures of a folder, in the order of their names. What is no picture is left out.
std::vector<graphic::Picture> LoadPictures(const std::string& folder);

/// Shows the pictures of a folder one after the other, again and again.
class Animation {
public:
    Animation(const graphic::Region& region, const std::string& folder, bool reversed);

    void next();
    void refresh(graphic::Surface* surface) const;  // draws the present picture

    const graphic::Region m_region;
    const std::string m_folder;

private:
    std::vector<graphic::Picture> m_frames;
    size_t m_frame = 0;
};

}  // namespace gui
