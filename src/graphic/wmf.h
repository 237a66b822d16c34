#pragma once

#include <cstdint>
#include <vector>

#include "graphic/bmp.h"

namespace graphic {

/// A Windows metafile, built in memory from records.
class Wmf {
public:
    Wmf();

    void setMapMode(int mode);
    void setWindowOrg(int x, int y);
    void setWindowExt(int w, int h);
    /// Copies a part of the bitmap (s...) to a part of the window (d...).
    void drawBmp(uint32_t rop, int sw, int sh, int sx, int sy, int dw, int dh, int dx, int dy,
                 const Bmp& bmp);
    /// Completes the file.
    void end();

    const std::vector<uint8_t>& data() const { return m_data; }

private:
    void Append(const void* data, size_t size);
    void AddRecord(uint16_t function, const std::vector<uint16_t>& parameters, const Bmp* bmp = nullptr);

    std::vector<uint8_t> m_data;
    uint32_t m_largest = 0;  // the size of the largest record, in words
};

}  // namespace graphic
