#pragma once

#include <iconv.h>
#include <string>

namespace base {

/// Turns UTF-8 into wide characters, one for each code point.
class Conv {
public:
    Conv();  // IsOpen tells whether the system knows the conversion; errno says why not
    ~Conv();
    Conv(const Conv&) = delete;
    Conv& operator=(const Conv&) = delete;

    bool IsOpen() const;

    /// False for what is not UTF-8; `wide` then holds the characters before it.
    bool convert(const std::string& text, std::wstring& wide);

private:
    iconv_t m_conv;
};

}  // namespace base
