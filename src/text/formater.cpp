#include "text/formater.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>

namespace text {

formater::formater(char* buffer, int capacity, bool clearOnOverflow) : m_clear(clearOnOverflow) {
    Set(buffer, capacity);
}

void formater::Set(char* buffer, int capacity) {
    m_buffer = buffer;
    m_capacity = capacity;
    m_length = 0;
    m_buffer[0] = '\0';
}

bool formater::Add(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int count = std::vsnprintf(Position(), Remaining(), format, arguments);
    va_end(arguments);
    return count < 0 ? AddStr("") : Seek(count);  // negative when a wide character cannot be converted
}

bool formater::AddStr(const char* text) {
    const int count = static_cast<int>(std::strlen(text));
    if (Fits()) {
        const int copied = std::min(count, Remaining() - 1);
        std::memcpy(Position(), text, copied);
        Position()[copied] = '\0';
    }
    return Seek(count);
}

bool formater::AddC(char character) {
    const char text[] = {character, '\0'};
    return AddStr(text);
}

bool formater::Seek(int count) {
    m_length += count;
    if (Fits()) return true;
    if (m_clear && m_buffer) {
        m_buffer[0] = m_overflow;
        m_buffer[1] = '\0';
    }
    return false;
}

const char* formater::Finish() {
    m_length = 0;
    return m_buffer;
}

void formater::TrimUnsafe(char character) {
    if (!Fits()) return;
    while (m_length > 0 && m_buffer[m_length - 1] == character)
        m_buffer[--m_length] = '\0';
}

bool formater::IsZero() const {
    if (m_length == 0 || !m_buffer) return true;
    const char* digit = m_buffer;
    if (*digit == '-' || *digit == '+') ++digit;
    digit += std::strspn(digit, "0.");
    return *digit < '1' || *digit > '9';
}

int formater::GetNumPrecision(double value, int max, char* buffer, int capacity) {
    formater number(buffer, capacity);
    if (!number.Add("%.*f", max + 1, value)) return max;
    const int length = number.Length();
    number.TrimUnsafe('0');
    const int zeros = length - number.Length();
    return std::min(max + 1 - zeros, max);
}

void formaterex::aloc(unsigned int capacity) {
    auto buffer = std::make_unique_for_overwrite<char[]>(capacity);
    Set(buffer.get(), static_cast<int>(capacity));
    m_owned = std::move(buffer);
}

}  // namespace text
