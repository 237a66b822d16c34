#pragma once

#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <string>
#include <string_view>

namespace utils {

/// The number that a whole text is, such as "-2.5" or "1e+06". Nothing for any other text, and for a number
/// that is too large or not whole for its type.
template <class T>
std::optional<T> ToNumber(std::string_view text) {
    T number;
    const char* const end = text.data() + text.size();
    const auto [rest, error] = std::from_chars(text.data(), end, number);
    if (error != std::errc() || rest != end || !std::isfinite(number)) return std::nullopt;
    return number;
}

/// Whether one of the `numbers` numbers a text begins with has a decimal comma: "0,98" would be read as 0.
inline bool HasDecimalComma(const std::string& text, int numbers = 1) {
    const char* p = text.c_str();
    for (char* end; numbers > 0; --numbers, p = end) {
        std::strtod(p, &end);
        if (end == p) return false;
        if (end[0] == ',' && std::isdigit(static_cast<unsigned char>(end[1]))) return true;
    }
    return false;
}

}  // namespace utils
