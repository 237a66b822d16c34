#include "kovra/core/codepage.h"

#include <cerrno>
#include <iconv.h>

#include "kovra/core/string.h"

namespace kovra {

std::string StringToUtf8(const std::string& text, uint32_t codepage) {
    if (codepage == 0 || codepage == CODEPAGE_UTF8) return text;
    std::string converted(4 * text.size(), '\0');
    const iconv_t converter = iconv_open("UTF-8", ("CP" + std::to_string(codepage)).c_str());
    if (converter == reinterpret_cast<iconv_t>(-1)) return text;

    char* in = const_cast<char*>(text.data());  // iconv only reads it
    char* out = converted.data();
    size_t inLeft = text.size();
    size_t outLeft = converted.size();
    const bool stopped = iconv(converter, &in, &inLeft, &out, &outLeft) == static_cast<size_t>(-1);
    const bool ok = !stopped || errno == EINVAL;  // a last character that a fixed buffer cut is left out
    iconv(converter, nullptr, nullptr, &out, &outLeft);  // writes a letter held back for an accent
    iconv_close(converter);
    converted.resize(out - converted.data());
    return ok ? converted : text;
}

}  // namespace kovra
