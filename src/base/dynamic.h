#pragma once

#include <memory>

namespace base {

/// The owner of one object on the heap.
template <class T>
using Dynamic = std::unique_ptr<T>;

}  // namespace base
