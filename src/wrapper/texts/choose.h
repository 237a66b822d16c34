#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <utility>

#include "text/formater.h"
#include "wrapper/texts/values.h"

// For the sources of this folder: words by the number of a value.
namespace wrapper {

/// A word of the language, or one that is the same in all of them. It lasts as long as the text it is made
/// of.
struct Word {
    Word(const std::string& word) : text(word.c_str()) {}
    Word(const char* literal) : text(literal) {}

    const char* text;
};

/// Appends the word that stands at the number of the value.
template <class T>
bool Choose(T value, std::initializer_list<Word> words, text::formater& out, Word otherwise = UNKNOWN) {
    const auto index = static_cast<uint32_t>(value);
    return out.AddStr((index < words.size() ? words.begin()[index] : otherwise).text);
}

inline bool Append(const Word& word, text::formater& out) {
    return out.AddStr(word.text);
}

/// Appends what stands beside the value in the table.
template <class Shown, class T>
bool Find(T value, std::initializer_list<std::pair<T, Shown>> table, text::formater& out) {
    const auto found = std::ranges::find(table, value, &std::pair<T, Shown>::first);
    return found == table.end() ? out.AddStr(UNKNOWN) : Append(found->second, out);
}

}  // namespace wrapper
