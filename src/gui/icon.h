#pragma once

#include <string>

#include "graphic/painter.h"
#include "graphic/picture.h"

namespace gui {

/// A picture with a caption, to be chosen out of several.
class Icon {
public:
    /// False when a picture is missing. The icon can be drawn all the same.
    bool Create(const std::string& selectedPicture, const std::string& unselectedPicture,
                const graphic::Region& region, const std::string& caption, bool enabled);

    void Draw(graphic::Painter& painter, bool selected) const;

    std::string m_caption;
    bool m_enabled = true;

private:
    graphic::Picture m_selected;
    graphic::Picture m_unselected;
    graphic::Region m_region;
};

}  // namespace gui
