#pragma once

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <string>
#include <vector>

#include "graphic/picture.h"
#include "graphic/png.h"

// The pictures that tests draw. With `--gallery <folder>` a test program writes all of them there, for people
// to look at. One of each exhibit is kept in the folder `pictures` beside the tests, to compare with.

inline std::string galleryFolder;  // empty for none

/// Called by the main of a test program that has a gallery.
inline void TakeGalleryFolder(int argc, char** argv) {
    if (argc != 3 || std::strcmp(argv[1], "--gallery") != 0) return;
    galleryFolder = argv[2];
    GTEST_FLAG_SET(filter, "Gallery.*");
}

inline void SavePicture(graphic::Surface* surface, const std::string& name) {
    graphic::Bmp bmp;
    EXPECT_TRUE(graphic::dump(surface, bmp));
    if (galleryFolder.empty()) return;
    std::ofstream file(galleryFolder + "/" + name + ".bmp", std::ios::binary);
    EXPECT_TRUE(graphic::save(file, bmp));
}

/// Whether the pixel is in the other picture, too. Rounding differs between processors: a shade may be a
/// little darker there, and a line lie one pixel beside.
inline bool IsNear(const graphic::Filter& other, int x, int y, const uint8_t* pixel) {
    const auto isLike = [](int a, int b) { return std::abs(a - b) <= 16; };
    for (int nearY = std::max(y - 1, 0); nearY <= std::min(y + 1, other.GetHeight() - 1); ++nearY) {
        for (int nearX = std::max(x - 1, 0); nearX <= std::min(x + 1, other.GetWidth() - 1); ++nearX)
            if (std::equal(pixel, pixel + 3, other.GetRow(nearY) + 4 * nearX, isLike)) return true;
    }
    return false;
}

/// Says where the pictures differ; nothing when they are the same but for a few pixels.
inline std::string FindDifference(graphic::Surface* keptSurface, graphic::Surface* drawnSurface) {
    if (!keptSurface) return "no picture of it is kept";
    const graphic::Filter kept(keptSurface);
    const graphic::Filter drawn(drawnSurface);
    if (kept.GetWidth() != drawn.GetWidth() || kept.GetHeight() != drawn.GetHeight())
        return "it has another size";

    int count = 0;
    graphic::Region region = {kept.GetWidth(), kept.GetHeight(), 0, 0};
    for (int y = 0; y < kept.GetHeight(); ++y) {
        for (int x = 0; x < kept.GetWidth(); ++x) {
            if (IsNear(drawn, x, y, kept.GetRow(y) + 4 * x) && IsNear(kept, x, y, drawn.GetRow(y) + 4 * x))
                continue;
            ++count;
            region = {std::min(region.x1, x), std::min(region.y1, y), std::max(region.x2, x), y};
        }
    }
    constexpr int few = 4;
    if (count <= few) return "";
    std::ostringstream text;
    text << count << " pixels differ, from (" << region.x1 << ", " << region.y1 << ") to (" << region.x2
         << ", " << region.y2 << ")";
    return text.str();
}

inline void SavePng(graphic::Surface* surface, const std::filesystem::path& path) {
    graphic::Bmp bmp;
    EXPECT_TRUE(graphic::dump(surface, bmp));
    const std::vector<uint8_t> png = graphic::ToPng(bmp);
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    EXPECT_TRUE(file.write(reinterpret_cast<const char*>(png.data()), png.size()));
}

/// Compares a picture with the one that is kept. With `--gallery` only writes it, for tests/redraw.
inline void ComparePicture(graphic::Surface* surface, const std::string& name) {
    namespace fs = std::filesystem;
    if (!galleryFolder.empty()) return SavePng(surface, fs::path(galleryFolder) / "kept" / (name + ".png"));

    const fs::path program = fs::read_symlink("/proc/self/exe");
    const std::string folder = program.filename().string().substr(std::strlen("test_"));
    const fs::path path = program.parent_path() / "source" / folder / "pictures" / (name + ".png");
    graphic::Picture kept;
    if (fs::exists(path)) kept.Load(path);
    const std::string difference = FindDifference(kept.GetSurface(), surface);
    if (difference.empty()) return;

    const fs::path drawn = program.parent_path() / "drawn" / folder / (name + ".png");
    SavePng(surface, drawn);
    ADD_FAILURE() << name << ": " << difference << "\nkept:  " << fs::weakly_canonical(path).string()
                  << "\ndrawn: " << drawn.string()
                  << "\nIf the drawn one is right, tests/redraw keeps it, and all others that changed.";
}
