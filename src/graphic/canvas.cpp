#include "graphic/canvas.h"

#include "graphic/library.h"

namespace graphic {

IDirectFB* library = nullptr;

bool check(DFBResult result, base::lg::Place place) {
    if (result == DFB_OK) return true;
    base::lg::text(base::lg::error, "graphic error: %s <%d>: %s", base::lg::SourceName(place.file).c_str(),
                   place.line, DirectFBErrorString(result));
    return false;
}

Handle<Surface> CreateSurface(int width, int height, DFBSurfacePixelFormat format) {
    DFBSurfaceDescription description{};
    description.flags = DFBSurfaceDescriptionFlags(DSDESC_WIDTH | DSDESC_HEIGHT | DSDESC_PIXELFORMAT);
    description.width = width;
    description.height = height;
    description.pixelformat = format;

    Surface* surface = nullptr;
    check(library->CreateSurface(library, &description, &surface));
    return Handle<Surface>(surface);
}

Rectangle Area(Surface* surface) {
    Rectangle all;
    surface->GetSize(surface, &all.w, &all.h);
    return all;
}

void Release::operator()(Surface* surface) const {
    surface->Release(surface);
}
void Release::operator()(Font* font) const {
    font->Release(font);
}

bool start(int argc, char** argv) {
    // The library would catch the signal of a crash, and then wait for its own threads for ever.
    return check(DirectFBInit(&argc, &argv)) && check(DirectFBSetOption("no-sighandler", nullptr)) &&
           check(DirectFBCreate(&library)) && check(library->SetCooperativeLevel(library, DFSCL_FULLSCREEN));
}

bool stop() {
    if (!library) return true;
    const auto result = library->Release(library);
    library = nullptr;
    return check(DFBResult(result));
}

namespace canvas {

std::function<void(Surface*)> onFlip;

static Handle<Surface> primary;

bool createprimary() {
    DFBSurfaceDescription description{};
    description.flags = DFBSurfaceDescriptionFlags(DSDESC_CAPS | DSDESC_PIXELFORMAT);
    description.caps = DFBSurfaceCapabilities(DSCAPS_PRIMARY | DSCAPS_DOUBLE);
    description.pixelformat = DSPF_RGB32;

    Surface* surface = nullptr;
    const bool created = check(library->CreateSurface(library, &description, &surface));
    primary.reset(surface);
    return created;
}

void releaseprimary() {
    primary.reset();
}

Surface* getprimary() {
    return primary.get();
}

void flipprimary() {
    // Copied, not swapped: what is drawn next stands on the picture that is shown.
    check(primary->Flip(primary.get(), nullptr, DSFLIP_BLIT));
    if (onFlip) onFlip(primary.get());
}

}  // namespace canvas
}  // namespace graphic
