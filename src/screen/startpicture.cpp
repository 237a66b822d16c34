#include "screen/startpicture.h"

#include <fstream>

#include "graphic/picture.h"

namespace screen {

namespace {

// Both follow the file from block to block. Behind its end get() answers less than 0.

void SkipGifColors(std::istream& file, int flags) {
    if (flags & 0x80) file.ignore(3 * (2 << (flags & 7)));
}

void SkipGifData(std::istream& file) {
    for (int size; (size = file.get()) > 0;)
        file.ignore(size);
}

/// Begins behind "GIF89a".
bool IsWholeGif(std::istream& file) {
    file.ignore(4);  // its size
    const int flags = file.get();
    file.ignore(2);
    SkipGifColors(file, flags);
    for (bool hasImage = false;;) {
        switch (file.get()) {
            case ',':
                file.ignore(8);  // where it lies
                SkipGifColors(file, file.get());
                file.ignore(1);
                SkipGifData(file);
                hasImage = true;
                break;
            case '!':
                file.ignore(1);  // its kind
                SkipGifData(file);
                break;
            case ';':
                return hasImage;
            default:
                return false;
        }
    }
}

/// The next mark that begins a block, or the end. Between pixels 0xFF is followed by 0 or by a restart's
/// number.
int FindJpegMark(std::istream& file) {
    for (int before = 0, byte; (byte = file.get()) >= 0; before = byte) {
        const bool isBetweenPixels = byte <= 1 || byte == 0xFF || (byte >= 0xD0 && byte <= 0xD7);
        if (before == 0xFF && !isBetweenPixels) return byte;
    }
    return -1;
}

/// Begins behind the first mark. A small picture for previews lies inside a block, with an end mark of its
/// own.
bool IsWholeJpeg(std::istream& file) {
    constexpr int start = 0xD8, end = 0xD9, pixels = 0xDA;
    for (bool hasPixels = false;;) {
        const int mark = FindJpegMark(file);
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
    std::string begin(6, '\0');
    file.read(begin.data(), 6);
    if (begin.starts_with("GIF") && !IsWholeGif(file)) return false;
    if (begin.starts_with("\xFF\xD8") && !IsWholeJpeg(file.seekg(2))) return false;
    return graphic::Picture().Load(path);
}

}  // namespace screen
