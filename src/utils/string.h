#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Splitting, trimming and joining of texts.
namespace utils::string {

using Pair = std::pair<std::string, std::string>;

/// Splits at the last `c`, which begins the second part: "a.tar.gz" at '.' gives "a.tar" and ".gz".
Pair pairSuffix(const std::string& text, char c);

/// Splits at the first `c`, which belongs to neither part. Without one, the second part is empty.
Pair splitPair(const std::string& text, char c);

/// The part before the first `c`, or the whole text.
std::string first(const std::string& text, char c);

/// An inserted text is not searched again.
void replaceAll(std::string& text, std::string_view from, std::string_view to);

void ltrim(std::string& text);
void rtrim(std::string& text);
void trim(std::string& text);
std::string ltrim_copy(std::string text);
std::string rtrim_copy(std::string text);
std::string trim_copy(std::string text);

/// Joins with `c` between; empty texts at the front leave no separator.
std::string concat(const std::vector<std::string>& texts, char c);

}  // namespace utils::string
