#pragma once

#include <memory>

#include "graphic/geometry.h"

// What the display library calls IDirectFBSurface and IDirectFBFont. Its own header is needed only where they
// are used directly.
struct _IDirectFBSurface;
struct _IDirectFBFont;

namespace graphic {

using Surface = ::_IDirectFBSurface;
using Font = ::_IDirectFBFont;

struct Release {
    void operator()(Surface* surface) const;
    void operator()(Font* font) const;
};

/// Owns a surface or a font.
template <class Object>
using Handle = std::unique_ptr<Object, Release>;

/// The whole of a surface.
Rectangle Area(Surface* surface);

}  // namespace graphic
