#pragma once

#include <directfb.h>

#include "base/lg.h"
#include "graphic/surface.h"

// The display library, for the inside of `graphic`.
namespace graphic {

/// The library's main interface; null while the graphics are stopped.
extern IDirectFB* library;

/// Logs a failed call. True when the call succeeded.
bool check(DFBResult result, base::lg::Place place = {});

/// Makes a surface in memory; null when that fails.
Handle<Surface> CreateSurface(int width, int height, DFBSurfacePixelFormat format);

}  // namespace graphic
