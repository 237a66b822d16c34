#include "gui/animation.h"

#include <algorithm>

#include "graphic/painter.h"
#include "kovra/core/filesystem.h"

namespace gui {

using graphic::Picture;

std::vector<Picture> LoadPictures(const std::string& folder) {
    std::vector<std::string> paths;
    for (kovra::DirectoryIterator file(folder); file.Next();)
        paths.push_back(file.ItemPath());
    std::sort(paths.begin(), paths.end());

    std::vector<Picture> pictures;
    for (const std::string& path : paths) {
        Picture picture;
        if (picture.Load(path)) pictures.push_back(std::move(picture));
    }
    return pictures;
}

Animation::Animation(const graphic::Region& region, const std::string& folder, bool reversed)
    : m_region(region), m_folder(folder), m_frames(LoadPictures(folder)) {
    if (reversed) std::reverse(m_frames.begin(), m_frames.end());
}

void Animation::next() {
    if (++m_frame >= m_frames.size()) m_frame = 0;
}

void Animation::refresh(graphic::Surface* surface) const {
    if (m_frames.empty()) return;
    graphic::Painter painter(surface);
    painter.SetColor(graphic::color::white);
    painter.FillRegion(m_region);

    const Picture& frame = m_frames[m_frame];
    const double scale = std::min(
        {1.0, double(m_region.Width()) / frame.GetWidth(), double(m_region.Height()) / frame.GetHeight()});
    const int w = frame.GetWidth() * scale;
    const int h = frame.GetHeight() * scale;
    painter.DrawPicture(
        {m_region.x1 + (m_region.Width() - w) / 2, m_region.y1 + (m_region.Height() - h) / 2, w, h}, frame);
}

}  // namespace gui
