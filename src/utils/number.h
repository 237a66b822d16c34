#pragma once

#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <string>
#include <string_view>

namespace utils {

/// Reads a text that is nothing but a number, such as "-2.5" or "1e+06". No value for any other text, nor for
/// a number that the type can't hold.
template <class T>
std::optional<T> ToNumber(std::string_view text) {
    T number;
    const char* const end = text.data() + text.size();
    const auto [rest, error] = std::from_chars(text.data(), end, number);
    if (error != std::errc() || rest != end || !std::isfinite(number)) return std::nullopt;
    return number;
}

/// Whether one of the first `numbers` numbers in a text has a decimal comma: "0,98" would be read as 0.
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
