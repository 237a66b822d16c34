#include "graphic/bmp.h"

#include <algorithm>

#include "graphic/picture.h"

namespace graphic {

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
    const uint32_t places[] = {uint32_t(start + bmp.bits.size()), 0, start};  // file size, unused, the bits

    stream.write("BM", 2);
    stream.write(reinterpret_cast<const char*>(places), sizeof(places));
    stream.write(reinterpret_cast<const char*>(&head), sizeof(head));
    stream.write(reinterpret_cast<const char*>(bmp.bits.data()), bmp.bits.size());
    return stream.good();
}

}  // namespace graphic
