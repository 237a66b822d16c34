#pragma once

#include <cerrno>

namespace kovra {

/// Gives errno back as it was, at the end of its block: whoever tidies up after a failure, or logs it, may
/// not change what the caller reads there.
class KeepErrno {
public:
    KeepErrno() = default;
    ~KeepErrno() { errno = m_number; }
    KeepErrno(const KeepErrno&) = delete;
    KeepErrno& operator=(const KeepErrno&) = delete;

private:
    const int m_number = errno;
};

}  // namespace kovra
