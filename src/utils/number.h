#pragma once

#include <charconv>
#include <cmath>
#include <optional>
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

}  // namespace utils
