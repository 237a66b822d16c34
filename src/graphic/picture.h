#pragma once

#include <cstdint>
#include <istream>
#include <string>

#include "graphic/geometry.h"
#include "graphic/surface.h"

namespace graphic {

/// Whether a picture may be that large: up to 16 million pixels, and 20,480 in a row or column.
bool CheckSize(int64_t width, int64_t height);

/// A picture in memory: loaded from a file, or drawn by a painter.
class Picture {
public:
    /// Reads a PNG, BMP or JPEG file. A failure leaves the picture empty.
    bool Load(const std::string& path);
    /// Makes a black picture to draw on.
    bool Create(int width, int height);
    /// Shrinks a picture that is larger than this until it fits, in its proportions.
    void Shrink(int width, int height);
    void Free() { m_surface.reset(); }

    // Width and height are 0 while the picture is empty.
    int GetWidth() const;
    int GetHeight() const;
    Surface* GetSurface() const { return m_surface.get(); }

private:
    Handle<Surface> m_surface;
};

/// Finds the next mark of a JPEG file, which begins a block or ends the picture. Skips whatever lies before
/// it, as JPEG decoders do. Less than 0 when the file has no more marks.
int FindJpegMark(std::istream& file);

/// Reads the pixels of a surface, which stays locked while this lives.
class Filter {
public:
    explicit Filter(Surface* surface);
    ~Filter() { Release(); }
    Filter(const Filter&) = delete;
    Filter& operator=(const Filter&) = delete;

    int GetWidth() const { return m_width; }
    int GetHeight() const { return m_height; }
    /// The pixels of a row inside the surface: blue, green, red and one more byte each.
    const uint8_t* GetRow(int y) const { return m_pixels + y * m_pitch; }

    /// 0xRRGGBB; 0 outside the surface.
    uint32_t GetColor(int x, int y) const;
    /// False when the rectangle leaves the surface.
    bool IsSingleColor(const Rectangle& rectangle) const;

    void Release();

private:
    Surface* m_surface;
    const uint8_t* m_pixels = nullptr;
    int m_pitch = 0;
    int m_width = 0;  // 0 when the surface cannot be read
    int m_height = 0;
};

}  // namespace graphic
