#include "screen/startpicture.h"

#include <fstream>

#include "graphic/picture.h"

namespace screen {

namespace {

/// Reads a JPEG from behind its first mark. Blocks are passed over: a small picture for previews may lie in
/// one, with an end mark of its own.
bool IsWholeJpeg(std::istream& file) {
    constexpr int start = 0xD8, end = 0xD9, pixels = 0xDA;
    for (bool hasPixels = false;;) {
        const int mark = graphic::FindJpegMark(file);
        if (mark == end) return hasPixels;
        if (mark < 0 || mark == start) return false;
        hasPixels = hasPixels || mark == pixels;
        const int high = file.get();
        file.ignore(high * 256 + file.get() - 2);  // the length counts itself
    }
}

}  // namespace

bool IsPicture(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::string begin(2, '\0');
    file.read(begin.data(), 2);
    return (begin != "\xFF\xD8" || IsWholeJpeg(file)) && graphic::Picture().Load(path);
}

}  // namespace screen
