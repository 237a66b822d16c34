#pragma once

#include <cstdint>
#include <string>

namespace kovra {

/// Why a file operation failed. The operations fill it only when they fail, and accept a null pointer.
struct Error {
    int number = 0;        // errno of the failed call
    std::string function;  // the operation that reports the failure
    uint32_t line = 0;
    const char* file = "";
    std::string path;  // two paths are joined by " -> "
};

}  // namespace kovra
