#pragma once

#include <cstdint>
#include <istream>
#include <ostream>
#include <vector>

#include "graphic/surface.h"

namespace graphic {

/// A bitmap as files hold it: blue, green and red byte of each pixel, the lowest row first, rows padded to
/// 4 bytes.
struct Bmp {
    int width = 0;
    int height = 0;
    std::vector<uint8_t> bits;
};

/// What stands before the bits, in BMP files as in metafiles.
struct BmpHead {
    explicit BmpHead(const Bmp& bmp) : width(bmp.width), height(bmp.height), bytes(bmp.bits.size()) {}

    uint32_t size = sizeof(BmpHead);
    int32_t width;
    int32_t height;
    uint16_t planes = 1;
    uint16_t bitsPerPixel = 24;
    uint32_t compression = 0;  // 1: run lengths; 3 and 6: masks for the colours, 6 also for alpha
    uint32_t bytes;
    int32_t pixelsPerMetre[2] = {0, 0};
    uint32_t colors[2] = {0, 0};  // how many a palette has, and how many of them matter
};
static_assert(sizeof(BmpHead) == 40);

/// Copies a surface into a bitmap.
bool dump(Surface* surface, Bmp& bmp);

/// Writes a BMP file.
bool save(std::ostream& stream, const Bmp& bmp);

/// Reads a BMP file into a surface: 1, 4, 8, 16, 24 or 32 bits a pixel, with 8 bits also as run lengths. Null
/// for any other file, a damaged one, or one that is larger than a picture may be.
///
/// The display library could read them too, but it mixes up the colours of 4, 8 and 32 bits, and crashes over
/// a palette that is too large.
Handle<Surface> load(std::istream& stream);

}  // namespace graphic
