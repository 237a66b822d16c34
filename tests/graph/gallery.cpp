#include "graph/gallery.h"

#include <gtest/gtest.h>

#include "base/paths.h"
#include "instrument/global.h"
#include "longertexts.h"
#include "pictures.h"
#include "shipped.h"
#include "text/stringmanager.h"

namespace {

// The room that a measurement set has for its cells, in pixels.
constexpr int WIDTH = 234;
constexpr int HEIGHT = 279;

struct Entry {
    std::string name;
    GraphExhibit::Draw draw;
};

std::vector<Entry>& Exhibits() {
    static std::vector<Entry> all;
    return all;
}

void TakePicture(const Entry& entry, int cells, bool light, bool longer) {
    graphic::Picture picture;
    ASSERT_TRUE(picture.Create(WIDTH, HEIGHT));
    {
        graphic::Painter painter(picture.GetSurface());
        graphic::Splitter splitter({0, 0, WIDTH - 1, HEIGHT - 1});
        splitter.Split(cells, 1, 0, 0);
        graphic::Region region;
        for (int i = 0; splitter.GetRegion(i, 0, region); ++i)
            entry.draw(painter, region);
    }
    SavePicture(picture.GetSurface(), entry.name + "_" + std::to_string(cells) +
                                          (light ? "_light" : "_dark") + (longer ? "_long" : ""));
    if (cells == 1 && !light && !longer) ComparePicture(picture.GetSurface(), entry.name);
}

TEST(Gallery, Draws) {
    const TempFolder folder;
    base::paths::picturedir = Shipped("pictures");
    text::_strmanager.RegisterSections();
    instrument::SetSpeedUnit();  // as when the program starts
    for (const bool longer : {false, true}) {
        if (longer) LengthenTexts(folder);
        for (const bool light : {false, true}) {
            light ? graphic::color::setWhite() : graphic::color::setBlack();
            for (const Entry& entry : Exhibits()) {
                for (const int cells : {1, 3})
                    TakePicture(entry, cells, light, longer);
            }
        }
    }
    text::_strmanager.SetDefaults();
    graphic::color::setBlack();
}

}  // namespace

GraphExhibit::GraphExhibit(std::string name, Draw draw) {
    Exhibits().push_back({std::move(name), std::move(draw)});
}

bool MakeRoom(graphic::Region& cell, int height) {
    if (cell.Height() >= height) return true;
    cell.y1 = cell.y1 / cell.Height() * height;
    cell.y2 = cell.y1 + height - 1;
    return cell.y2 < HEIGHT;
}
