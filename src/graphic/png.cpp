#include "graphic/png.h"

#include <string_view>

namespace graphic {

namespace {

using Bytes = std::vector<uint8_t>;

void AddNumber(uint32_t number, Bytes& out) {
    for (const int shift : {24, 16, 8, 0})
        out.push_back(number >> shift);
}

uint32_t GetCrc(const uint8_t* begin, const uint8_t* end) {
    uint32_t crc = ~0u;
    for (; begin != end; begin++) {
        crc ^= *begin;
        for (int bit = 0; bit < 8; bit++)
            crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
    }
    return ~crc;
}

void AddChunk(std::string_view type, const Bytes& data, Bytes& out) {
    AddNumber(data.size(), out);
    const size_t begin = out.size();
    out.insert(out.end(), type.begin(), type.end());
    out.insert(out.end(), data.begin(), data.end());
    AddNumber(GetCrc(&out[begin], out.data() + out.size()), out);
}

/// The rows from the top down, each a block of its own that is stored as it is.
Bytes Deflate(const Bmp& bmp) {
    const size_t rowSize = bmp.bits.size() / bmp.height;
    const uint16_t length = 1 + 3 * bmp.width;
    Bytes out = {0x78, 0x01};
    out.reserve(bmp.height * (length + 5) + 6);
    uint32_t a = 1, b = 0;  // the checksum
    const auto add = [&](uint8_t byte) {
        out.push_back(byte);
        a = (a + byte) % 65521;
        b = (b + a) % 65521;
    };
    for (int y = bmp.height - 1; y >= 0; y--) {
        for (const int byte :
             {y == 0 ? 1 : 0, length & 0xFF, length >> 8, ~length & 0xFF, ~length >> 8 & 0xFF})
            out.push_back(byte);
        add(0);  // no filter
        const uint8_t* pixel = &bmp.bits[y * rowSize];
        for (int x = 0; x < bmp.width; x++, pixel += 3)
            for (const int color : {2, 1, 0})
                add(pixel[color]);
    }
    AddNumber(b << 16 | a, out);
    return out;
}

}  // namespace

std::vector<uint8_t> ToPng(const Bmp& bmp) {
    Bytes head;
    AddNumber(bmp.width, head);
    AddNumber(bmp.height, head);
    head.insert(head.end(), {8, 2, 0, 0, 0});  // 8 bits for each of red, green and blue

    Bytes out = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    AddChunk("IHDR", head, out);
    AddChunk("IDAT", Deflate(bmp), out);
    AddChunk("IEND", {}, out);
    return out;
}

}  // namespace graphic
