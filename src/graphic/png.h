#pragma once

#include <cstdint>
#include <vector>

#include "graphic/bmp.h"

namespace graphic {

/// The bitmap as a PNG file. It is not compressed; a row may have up to 21,844 pixels.
std::vector<uint8_t> ToPng(const Bmp& bmp);

}  // namespace graphic
