#include "graphic/picture.h"

#include "graphic/library.h"

namespace graphic {

bool Picture::Load(const std::string& path) {
    Free();
    IDirectFBImageProvider* opened;
    if (!check(library->CreateImageProvider(library, path.c_str(), &opened))) return false;
    const auto release = [](IDirectFBImageProvider* provider) { provider->Release(provider); };
    const std::unique_ptr<IDirectFBImageProvider, decltype(release)> provider(opened);

    DFBSurfaceDescription size;
    DFBImageDescription image;
    if (!check(provider->GetSurfaceDescription(provider.get(), &size)) ||
        !check(provider->GetImageDescription(provider.get(), &image))) {
        return false;
    }
    // Only a picture that can be seen through needs blending; all others are copied.
    const bool transparent = image.caps & (DICAPS_ALPHACHANNEL | DICAPS_COLORKEY);
    auto surface = CreateSurface(size.width, size.height, transparent ? DSPF_ARGB : DSPF_RGB32);
    if (!surface || !check(provider->RenderTo(provider.get(), surface.get(), nullptr))) return false;
    m_surface = std::move(surface);
    return true;
}

bool Picture::Create(int width, int height) {
    m_surface = CreateSurface(width, height, DSPF_RGB32);
    return m_surface && check(m_surface->Clear(m_surface.get(), 0, 0, 0, 255));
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
