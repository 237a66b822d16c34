#pragma once

#include <memory>
#include <string>

namespace text {

/// Builds a text in a buffer of the caller, piece by piece. A text that does not fit is cut at the end of the
/// buffer, but Length still counts all of it. Every append answers whether the whole text still fits.
class formater {
public:
    formater() = default;
    formater(char* buffer, int capacity, bool clearOnOverflow = false);

    /// Starts an empty text in another buffer, of at least one byte, or two after SetClear(true).
    void Set(char* buffer, int capacity);

    /// A text that does not fit is cut or, after SetClear(true), replaced by the character of SetChr, if any.
    void SetClear(bool clearOnOverflow) { m_clear = clearOnOverflow; }
    void SetChr(char overflow) { m_overflow = overflow; }

    bool Add(const char* format, ...) __attribute__((format(printf, 2, 3)));
    bool AddStr(const char* text);
    bool AddStr(const std::string& text) { return AddStr(text.c_str()); }
    bool AddC(char character);

    /// Appends what the caller has written at Position() himself: `count` characters and a final zero, which
    /// may take Remaining() bytes together.
    bool Seek(int count);
    char* Position() const { return Fits() ? m_buffer + m_length : nullptr; }
    int Remaining() const { return Fits() ? m_capacity - m_length : 0; }

    /// The length that the whole text would need.
    int Length() const { return m_length; }

    void Clear() { Set(m_buffer, m_capacity); }

    /// The text, which stays readable until the next append begins a new one.
    const char* Finish();

    /// Removes `character` from the end, as often as it stands there. For numbers with decimals only: without
    /// its zeros, 100 would be 1.
    void TrimUnsafe(char character);

    /// False only when the text begins with a number other than zero.
    bool IsZero() const;

    /// How many decimals the value needs, at most `max`. The buffer is scratch space.
    static int GetNumPrecision(double value, int max, char* buffer, int capacity);

private:
    bool Fits() const { return m_length < m_capacity; }

    char* m_buffer = nullptr;
    int m_capacity = 0;
    int m_length = 0;
    bool m_clear = false;
    char m_overflow = '\0';
};

/// A formater with a buffer of its own.
class formaterex : public formater {
public:
    formaterex() = default;
    explicit formaterex(unsigned int capacity) { aloc(capacity); }
    formaterex(const formaterex&) = delete;
    formaterex& operator=(const formaterex&) = delete;

    void aloc(unsigned int capacity);

private:
    std::unique_ptr<char[]> m_owned;
};

/// What a function such as wrapper::unit2str writes, as a string of up to 127 bytes.
std::string Written(auto function, const auto&... values) {
    formaterex out(128);
    function(values..., out);
    return out.Finish();
}

}  // namespace text
