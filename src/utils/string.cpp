#include "utils/string.h"

namespace utils::string {

namespace {
constexpr const char* whiteSpace = " \t\n\v\f\r";
}

Pair pairSuffix(const std::string& text, char c) {
    const size_t at = text.rfind(c);
    if (at == std::string::npos) return {text, ""};
    return {text.substr(0, at), text.substr(at)};
}

Pair splitPair(const std::string& text, char c) {
    const size_t at = text.find(c);
    if (at == std::string::npos) return {text, ""};
    return {text.substr(0, at), text.substr(at + 1)};
}

std::string first(const std::string& text, char c) {
    return text.substr(0, text.find(c));
}

void replaceAll(std::string& text, std::string_view from, std::string_view to) {
    if (from.empty()) return;
    for (size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size())) {
        text.replace(at, from.size(), to);
    }
}

void ltrim(std::string& text) {
    text.erase(0, text.find_first_not_of(whiteSpace));
}

void rtrim(std::string& text) {
    text.erase(text.find_last_not_of(whiteSpace) + 1);
}

void trim(std::string& text) {
    rtrim(text);
    ltrim(text);
}

std::string ltrim_copy(std::string text) {
    ltrim(text);
    return text;
}

std::string rtrim_copy(std::string text) {
    rtrim(text);
    return text;
}

std::string trim_copy(std::string text) {
    trim(text);
    return text;
}

std::string concat(const std::vector<std::string>& texts, char c) {
    std::string joined;
    for (const std::string& text : texts) {
        if (!joined.empty()) joined += c;
        joined += text;
    }
    return joined;
}

}  // namespace utils::string
