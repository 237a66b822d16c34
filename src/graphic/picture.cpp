#include "graphic/picture.h"

#include <algorithm>
#include <cmath>
#include <fstream>

#include "graphic/bmp.h"
#include "graphic/library.h"
#include "graphic/painter.h"

namespace graphic {

bool CheckSize(int64_t width, int64_t height) {
    constexpr int64_t maxPixels = 16'000'000;
    constexpr int64_t maxSide = 20'480;  // the library can't draw on a longer one
    return (width * height <= maxPixels && std::max(width, height) <= maxSide) ||
           base::lg::FailedCall("width * height <= maxPixels && std::max(width, height) <= maxSide");
}

namespace {

int ReadNumber(std::istream& file) {
    const int high = file.get();
    return high * 256 + file.get();
}

/// Checks the size of a JPEG file, of which the first mark has been read.
bool CheckJpegSize(std::istream& file) {
    for (int mark; (mark = FindJpegMark(file)) >= 0;) {
        const int length = ReadNumber(file);  // with its own two bytes
        const bool isFrame = mark >= 0xC0 && mark <= 0xCF && mark != 0xC4 && mark != 0xC8 && mark != 0xCC;
        if (isFrame) {  // the block of a frame holds the size
            file.ignore(1);
            const int height = ReadNumber(file);
            return CheckSize(ReadNumber(file), height);
        }
        file.ignore(length - 2);
    }
    return true;
}

/// Whether the library may open the file. It unpacks a JPEG that comes in several passes before it tells its
/// size, so the size is checked here. It crashes over damaged GIFs, so none is opened. BMPs never get here:
/// see bmp.h.
bool CheckFile(std::istream& file, const std::string& begin) {
    return begin.starts_with("\xFF\xD8") ? CheckJpegSize(file.seekg(2)) : begin == "\x89PN";
}

Handle<Surface> LoadByLibrary(const std::string& path) {
    IDirectFBImageProvider* opened;
    if (!check(library->CreateImageProvider(library, path.c_str(), &opened))) return nullptr;
    const auto release = [](IDirectFBImageProvider* provider) { provider->Release(provider); };
    const std::unique_ptr<IDirectFBImageProvider, decltype(release)> provider(opened);

    DFBSurfaceDescription size;
    DFBImageDescription image;
    if (!check(provider->GetSurfaceDescription(provider.get(), &size)) ||
        !check(provider->GetImageDescription(provider.get(), &image)) ||
        !CheckSize(size.width, size.height)) {
        return nullptr;
    }
    // Only a picture that can be seen through needs blending; all others are copied.
    const bool transparent = image.caps & (DICAPS_ALPHACHANNEL | DICAPS_COLORKEY);
    auto surface = CreateSurface(size.width, size.height, transparent ? DSPF_ARGB : DSPF_RGB32);
    if (!surface || !check(provider->RenderTo(provider.get(), surface.get(), nullptr))) return nullptr;
    return surface;
}

}  // namespace

// 0xFF also stands between pixels: there 0 or the number of a restart follows.
int FindJpegMark(std::istream& file) {
    for (int before = 0, byte; (byte = file.get()) >= 0; before = byte) {
        const bool isBetweenPixels = byte <= 1 || byte == 0xFF || (byte >= 0xD0 && byte <= 0xD7);
        if (before == 0xFF && !isBetweenPixels) return byte;
    }
    return -1;
}

bool Picture::Load(const std::string& path) {
    Free();
    std::ifstream file(path, std::ios::binary);
    std::string begin(3, '\0');
    file.read(begin.data(), 3);
    if (begin.starts_with("BM"))
        m_surface = load(file);
    else if (CheckFile(file, begin))
        m_surface = LoadByLibrary(path);
    return m_surface || base::lg::FailedCall(path.c_str());
}

bool Picture::Create(int width, int height) {
    m_surface = CreateSurface(width, height, DSPF_RGB32);
    return m_surface && check(m_surface->Clear(m_surface.get(), 0, 0, 0, 255));
}

void Picture::Shrink(int width, int height) {
    const double scale = std::min(double(width) / GetWidth(), double(height) / GetHeight());
    if (scale >= 1) return;
    const int w = std::max(1l, std::lround(scale * GetWidth()));
    const int h = std::max(1l, std::lround(scale * GetHeight()));

    // The library only leaves pixels out, which tears thin lines. So each pixel is the average of 4 x 4.
    constexpr int side = 4;
    constexpr int count = side * side;
    Picture samples;
    auto surface = CreateSurface(w, h, DSPF_RGB32);
    if (!surface || !samples.Create(side * w, side * h)) return;
    Painter(samples.GetSurface()).DrawPicture({0, 0, side * w, side * h}, *this);
    const Filter pixels(samples.GetSurface());
    std::vector<uint32_t> colors(w);
    for (int y = 0; y < h; y++) {
        for (int x = 0; x < w; x++) {
            uint32_t redBlue = 0;
            uint32_t green = 0;
            for (int i = 0; i < count; i++) {
                const uint32_t color = pixels.GetColor(side * x + i % side, side * y + i / side);
                redBlue += color & 0xFF00FF;
                green += color & 0xFF00;
            }
            colors[x] = (redBlue / count & 0xFF00FF) | (green / count & 0xFF00);
        }
        const DFBRectangle place(0, y, w, 1);
        if (!check(surface->Write(surface.get(), &place, colors.data(), 4 * w))) return;
    }
    m_surface = std::move(surface);
}

int Picture::GetWidth() const {
    return m_surface ? Area(m_surface.get()).w : 0;
}
int Picture::GetHeight() const {
    return m_surface ? Area(m_surface.get()).h : 0;
}

Filter::Filter(Surface* surface) : m_surface(surface) {
    void* pixels;
    if (!check(surface->Lock(surface, DSLF_READ, &pixels, &m_pitch))) return;
    m_pixels = static_cast<const uint8_t*>(pixels);
    m_width = Area(surface).w;
    m_height = Area(surface).h;
}

uint32_t Filter::GetColor(int x, int y) const {
    if (x < 0 || y < 0 || x >= m_width || y >= m_height) return 0;
    const uint8_t* pixel = GetRow(y) + 4 * x;
    return pixel[0] | pixel[1] << 8 | pixel[2] << 16;
}

bool Filter::IsSingleColor(const Rectangle& r) const {
    if (r.x < 0 || r.y < 0 || r.x + r.w > m_width || r.y + r.h > m_height) return false;
    const uint32_t color = GetColor(r.x, r.y);
    for (int y = r.y; y < r.y + r.h; y++) {
        for (int x = r.x; x < r.x + r.w; x++) {
            if (GetColor(x, y) != color) return false;
        }
    }
    return true;
}

void Filter::Release() {
    if (!m_pixels) return;
    m_surface->Unlock(m_surface);
    m_pixels = nullptr;
    m_width = m_height = 0;
}

}  // namespace graphic
