#include "base/conv.h"

namespace base {

Conv::Conv() : m_conv(iconv_open("WCHAR_T", "UTF-8")) {}

Conv::~Conv() {
    if (IsOpen()) iconv_close(m_conv);
}

bool Conv::IsOpen() const {
    return m_conv != reinterpret_cast<iconv_t>(-1);
}

bool Conv::convert(const std::string& text, std::wstring& wide) {
    wide.clear();
    if (text.empty()) return true;
    if (!IsOpen()) return false;

    wide.resize(text.size());                   // no character takes less than a byte
    char* in = const_cast<char*>(text.data());  // only read, in spite of its type
    size_t inLeft = text.size();
    char* out = reinterpret_cast<char*>(wide.data());
    size_t outLeft = wide.size() * sizeof(wchar_t);
    const bool ok = iconv(m_conv, &in, &inLeft, &out, &outLeft) != static_cast<size_t>(-1);
    wide.resize(wide.size() - outLeft / sizeof(wchar_t));
    return ok;
}

}  // namespace base
