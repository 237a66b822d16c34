#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "base/exception.h"

namespace containers {

/// Samples of a channel. Memory is taken only when the signal grows beyond its longest length so far, so
/// buffers that are filled again and again allocate nothing.
template <class T>
class Signal {
public:
    void push_back(T value) {
        if (m_samples.size() == m_samples.capacity())
            m_samples.reserve(std::max<size_t>(8, 2 * m_samples.capacity()));
        m_samples.push_back(std::move(value));
    }

    /// The samples are lost when new memory has to be taken.
    void SetLen(uint32_t length) {
        if (length > m_samples.capacity())
            m_samples = std::vector<T>(length);
        else
            m_samples.resize(length);
    }

    uint32_t Len() const { return static_cast<uint32_t>(m_samples.size()); }
    uint32_t BufLen() const { return Len() * sizeof(T); }  // in bytes
    T* Data() { return m_samples.data(); }
    const T* Data() const { return m_samples.data(); }

    T& Element(uint32_t index) {
        Check(index);
        return m_samples[index];
    }
    const T& Element(uint32_t index) const {
        Check(index);
        return m_samples[index];
    }

    auto begin() { return m_samples.begin(); }
    auto end() { return m_samples.end(); }
    auto begin() const { return m_samples.begin(); }
    auto end() const { return m_samples.end(); }

private:
    void Check(uint32_t index) const {
        if (index >= m_samples.size()) throw base::ExceptionIndex(index, Len());
    }

    std::vector<T> m_samples;
};

}  // namespace containers
