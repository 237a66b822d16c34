#pragma once

#include <algorithm>
#include <vector>

namespace engine {

/// The newest samples of a stream, up to a fixed number. One that holds none always counts as full.
template <class T>
class Ring {
public:
    void SetLen(int length) {
        m_data.assign(std::max(0, length), T{});
        Clear();
    }
    void Clear() {
        m_position = 0;
        m_full = m_data.empty();
    }

    int Len() const { return static_cast<int>(m_data.size()); }
    bool IsFull() const { return m_full; }
    int Position() const { return m_position; }  // of the next write
    T* Data() { return m_data.data(); }

    void Write(T value) {
        if (m_data.empty()) return;
        m_data[m_position] = value;
        if (++m_position < Len()) return;
        m_position = 0;
        m_full = true;
    }

    /// All samples of a full ring, the oldest first.
    void CopyTo(T* out) const {
        out = std::copy(m_data.begin() + m_position, m_data.end(), out);
        std::copy(m_data.begin(), m_data.begin() + m_position, out);
    }

    /// Keeps only the newest samples of a full ring, as if they had just been written.
    void Keep(int count) {
        std::rotate(m_data.begin(), m_data.begin() + m_position, m_data.end());
        std::copy(m_data.end() - count, m_data.end(), m_data.begin());
        m_position = count;
        m_full = m_data.empty();
    }

private:
    std::vector<T> m_data;
    int m_position = 0;
    bool m_full = true;
};

}  // namespace engine
