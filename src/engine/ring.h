#pragma once

#include <algorithm>
#include <vector>

namespace engine {

/// The newest samples of a stream, as many as there is room for.
template <class T>
class Ring {
public:
    void SetLen(int length) {
        m_data.assign(length, T{});
        m_position = 0;
    }
    int Len() const { return static_cast<int>(m_data.size()); }

    void Write(const T* samples, int count) {
        Write(count, [samples](T* out, int from, int n) { std::copy_n(samples + from, n, out); });
    }
    void Write(const T* samples, int count, T factor) {
        Write(count, [samples, factor](T* out, int from, int n) {
            for (int i = 0; i < n; ++i)
                out[i] = samples[from + i] * factor;
        });
    }

    /// All samples, the oldest first.
    void CopyTo(T* out) const {
        out = std::copy(m_data.begin() + m_position, m_data.end(), out);
        std::copy(m_data.begin(), m_data.begin() + m_position, out);
    }

    // The samples as they lie in memory: in the same order as in other rings that were written alike.
    const T* Data() const { return m_data.data(); }
    auto begin() const { return m_data.begin(); }
    auto end() const { return m_data.end(); }

private:
    template <class Put>
    void Write(int count, Put put) {
        for (int from = std::max(0, count - Len()); from < count;) {
            const int n = std::min(count - from, Len() - m_position);
            put(m_data.data() + m_position, from, n);
            from += n;
            m_position = (m_position + n) % Len();
        }
    }

    std::vector<T> m_data;
    int m_position = 0;  // where the oldest sample lies
};

}  // namespace engine
