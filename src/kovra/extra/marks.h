#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

// Small holders of values: marks, which stand in pairs, and buffers of two columns.
namespace kovra {

enum class MarkId : uint32_t;

/// A named value that can be set back to the one it began with.
class Mark {
public:
    Mark(double value, double second, MarkId id, std::string text, bool flag)
        : m_value(value),
          m_initial(value),
          m_second(second),
          m_id(id),
          m_text(std::move(text)),
          m_flag(flag) {}

    /// 0 sets the value back.
    void SetValue(double value) { m_value = value == 0 ? m_initial : value; }

    double m_value;
    double m_initial;
    double m_second;
    MarkId m_id;
    std::string m_text;
    bool m_flag;
};

/// Pairs of marks.
class MarksFamily {
public:
    using Pairs = std::vector<std::pair<uint32_t, uint32_t>>;  // indices of marks

    void Enable(bool enabled) { m_enabled = enabled; }
    bool IsEnabled() const { return m_enabled; }
    void PushPair(const Mark& first, const Mark& second);
    const Pairs& GetPairs() const { return m_pairs; }
    Mark& GetMark(MarkId id);  // throws std::out_of_range when there is none
    void clear();

private:
    std::vector<Mark> m_marks;
    bool m_enabled = true;
    Pairs m_pairs;
};

/// Two arrays, of which the first `length` elements count. They keep their memory when the length gets less.
template <class T>
struct SimpleBuffer {
    uint32_t length = 0;
    std::vector<double> first;
    std::vector<T> second;

    /// What the arrays held is lost when they have to grow.
    void Alloc(uint32_t n) {
        length = n;
        if (n > first.size()) {
            first = std::vector<double>(n);
            second = std::vector<T>(n);
        }
    }
    void Close() { *this = {}; }
};

using SimpleSpec = SimpleBuffer<double>;
using SimpleTime = SimpleBuffer<uint8_t>;

}  // namespace kovra
