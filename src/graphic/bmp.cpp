#include "graphic/bmp.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <sstream>

#include "graphic/library.h"
#include "graphic/picture.h"

namespace graphic {

namespace {

/// Where red, green, blue and alpha stand in a pixel. Without alpha a picture is opaque.
using Masks = std::array<uint32_t, 4>;

constexpr Masks bytes = {0xFF0000, 0xFF00, 0xFF, 0};

/// The formats that are read, with their masks unless the file has its own. Pixels of up to 8 bits are
/// numbers in a palette: then the masks are those of its colours.
constexpr struct Format {
    int bits;
    Masks masks;
} formats[] = {{1, bytes}, {4, bytes}, {8, bytes}, {16, {0x7C00, 0x3E0, 0x1F, 0}}, {24, bytes}, {32, bytes}};

/// One part of a colour, spread to 0..255.
class Channel {
public:
    explicit Channel(uint32_t mask) {
        const int bits = std::min(std::popcount(mask), 8);  // of a wider mask only the highest 8 count
        m_shift = std::bit_width(mask) - bits;
        m_max = (1 << bits) - 1;
        m_factor = (255 << 16) / std::max(m_max, 1u);
    }

    uint32_t Get(uint32_t pixel) const { return ((pixel >> m_shift & m_max) * m_factor + (1 << 15)) >> 16; }

private:
    int m_shift;
    uint32_t m_max;
    uint32_t m_factor;  // in 1/65536, which spares a division for each pixel
};

template <class Value>
void Read(std::istream& stream, Value* values, size_t count = 1) {
    stream.read(reinterpret_cast<char*>(values), count * sizeof(Value));
}

/// Each colour needs bits of its own, side by side.
bool CheckMasks(const Masks& masks) {
    uint32_t used = 0;
    for (const uint32_t mask : masks) {
        const uint32_t lowest = mask & -mask;
        if (mask & (used | (mask + lowest))) return false;
        used |= mask;
    }
    return masks[0] && masks[1] && masks[2];
}

/// Reads what stands behind the first 40 bytes of the head: masks, which larger heads include, or a palette.
bool ReadColors(std::istream& stream, const BmpHead& head, Masks& masks, std::vector<uint32_t>& palette) {
    const int bits = head.bitsPerPixel;
    const auto format = std::ranges::find(formats, bits, &Format::bits);
    if (format == std::end(formats)) return false;
    masks = format->masks;

    const bool hasMasks = head.compression == 3 || head.compression == 6;
    if (hasMasks) {
        const bool hasAlpha = head.compression == 6 || head.size >= 56;
        Read(stream, masks.data(), hasAlpha ? 4 : 3);
        return (bits == 16 || bits == 32) && CheckMasks(masks);
    }
    if (bits <= 8) {
        palette.resize(1 << bits);
        if (head.colors[0] > palette.size()) return false;
        stream.seekg(head.size - sizeof(head), std::ios::cur);
        Read(stream, palette.data(), head.colors[0] ? head.colors[0] : palette.size());
    }
    const bool mayHaveRuns = bits == 8 && head.height > 0;  // no run lengths with the top row first
    return head.compression == 0 || (head.compression == 1 && mayHaveRuns);
}

/// Unpacks run lengths of 8-bit pixels into plain rows. Pixels that the file skips are 0. Empty when the data
/// is damaged.
std::string Unpack(std::istream& stream, int rowSize, int height) {
    std::string pixels(rowSize * height, '\0');
    int x = 0;
    int y = 0;
    for (uint8_t step[2]; Read(stream, step, 2), stream;) {
        const auto [count, value] = step;
        if (count == 0 && value == 1) return pixels;            // the picture ends
        const int length = count || value < 3 ? count : value;  // the pixels that this step writes
        if (y >= height || x + length > rowSize) return "";

        char* const to = &pixels[y * rowSize + x];
        x += length;
        if (count) {  // the same pixel again and again
            std::fill_n(to, count, value);
        } else if (value == 0) {  // the row ends
            x = 0;
            y++;
        } else if (value == 2) {  // some pixels are left out
            uint8_t skipped[2] = {};
            Read(stream, skipped, 2);
            x += skipped[0];
            y += skipped[1];
            if (!skipped[0] && !skipped[1]) return "";  // a long file of such steps could take forever
        } else {                                        // single pixels, padded to 2 bytes
            stream.read(to, value).ignore(value % 2);
        }
    }
    return y == height ? pixels : "";  // the mark of the end may be missing
}

/// A pixel's bits. The first pixel of a byte has the highest, the first byte of a pixel the lowest.
uint32_t GetPixel(const uint8_t* row, int bits, int x) {
    const int first = x * bits;
    row += first / 8;
    if (bits < 8) return *row >> (8 - bits - first % 8) & ((1 << bits) - 1);
    uint32_t pixel = 0;
    for (int shift = 0; shift < bits; shift += 8)
        pixel |= uint32_t(*row++) << shift;
    return pixel;
}

}  // namespace

bool dump(Surface* surface, Bmp& bmp) {
    const Filter pixels(surface);
    bmp.width = pixels.GetWidth();
    bmp.height = pixels.GetHeight();
    const int rowSize = (3 * bmp.width + 3) / 4 * 4;
    bmp.bits.assign(rowSize * bmp.height, 0);

    for (int y = 0; y < bmp.height; y++) {
        const uint8_t* from = pixels.GetRow(y);
        uint8_t* to = &bmp.bits[rowSize * (bmp.height - 1 - y)];
        for (int x = 0; x < bmp.width; x++, from += 4, to += 3)
            std::copy_n(from, 3, to);
    }
    return bmp.height > 0;
}

bool save(std::ostream& stream, const Bmp& bmp) {
    const BmpHead head(bmp);
    const uint32_t start = 14 + sizeof(head);
    // The size of the file, an unused field, and where the bits begin.
    const uint32_t places[] = {uint32_t(start + bmp.bits.size()), 0, start};

    stream.write("BM", 2);
    stream.write(reinterpret_cast<const char*>(places), sizeof(places));
    stream.write(reinterpret_cast<const char*>(&head), sizeof(head));
    stream.write(reinterpret_cast<const char*>(bmp.bits.data()), bmp.bits.size());
    return stream.good();
}

Handle<Surface> load(std::istream& stream) {
    uint32_t start = 0;
    BmpHead head{Bmp()};
    Read(stream.seekg(10), &start);
    Read(stream, &head);
    Masks masks;
    std::vector<uint32_t> palette;
    const bool isFromAbove = head.height < 0;
    const int64_t height = std::abs(int64_t(head.height));
    if (!stream || head.size < sizeof(head) || head.width <= 0 || height == 0 ||
        !CheckSize(head.width, height) || !ReadColors(stream, head, masks, palette) ||
        stream.tellg() > start) {
        return nullptr;
    }
    auto surface = CreateSurface(head.width, height, masks[3] ? DSPF_ARGB : DSPF_RGB32);
    if (!surface) return nullptr;

    const Channel red(masks[0]), green(masks[1]), blue(masks[2]), alpha(masks[3]);
    const int bits = head.bitsPerPixel;
    std::vector<uint8_t> row((head.width * bits + 31) / 32 * 4);
    std::vector<uint32_t> colors(head.width);
    stream.seekg(start);
    std::istringstream unpacked;
    if (head.compression == 1) unpacked.str(Unpack(stream, row.size(), height));
    std::istream& pixels = head.compression == 1 ? unpacked : stream;
    for (int i = 0; i < height; i++) {
        Read(pixels, row.data(), row.size());
        for (int x = 0; x < head.width; x++) {
            uint32_t pixel = GetPixel(row.data(), bits, x);
            if (!palette.empty()) pixel = palette[pixel];
            colors[x] =
                alpha.Get(pixel) << 24 | red.Get(pixel) << 16 | green.Get(pixel) << 8 | blue.Get(pixel);
        }
        const DFBRectangle place(0, isFromAbove ? i : height - 1 - i, head.width, 1);
        if (!pixels || !check(surface->Write(surface.get(), &place, colors.data(), 4 * head.width)))
            return nullptr;
    }
    return surface;
}

}  // namespace graphic
