#pragma once

#include <cstdint>
#include <vector>

#include "base/exception.h"

namespace containers {

/// An array whose elements are reached with a checked index.
template <class T>
class List {
public:
    T& at(uint32_t index) {
        Check(index);
        return m_items[index];
    }
    const T& at(uint32_t index) const {
        Check(index);
        return m_items[index];
    }

    /// Replaces all elements by `count` new ones with their default values.
    void resize(uint32_t count) { m_items = std::vector<T>(count); }

    uint32_t Len() const { return static_cast<uint32_t>(m_items.size()); }

    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    void Check(uint32_t index) const {
        if (index >= m_items.size()) throw base::ExceptionIndex(index, Len());
    }

    std::vector<T> m_items;
};

}  // namespace containers
