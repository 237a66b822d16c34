#pragma once

#include <cstdint>
#include <string>

namespace kovra {

/// A stored text as UTF-8. Other programs write names and units in the code page of their computer. A text
/// that can't be converted stays as it is.
std::string StringToUtf8(const std::string& text, uint32_t codepage);

}  // namespace kovra
