#include "kovra/core/fields.h"

namespace kovra {

static_assert(sizeof(wchar_t) == 4, "files hold wide texts of 32-bit characters");

bool WideText::Write(Serializer& out) const {
    const uint32_t size = Size() - 4;
    return out.WriteItem(size) && out.WriteBuf(text, size);
}

bool WideText::Read(Deserializer& in) const {
    uint32_t size = 0;
    if (!in.ReadItem(size) || !in.CheckLeft(size)) return false;
    const uint32_t count = std::min<uint32_t>(size / sizeof(wchar_t), std::size(text) - 1);
    const uint32_t kept = count * sizeof(wchar_t);
    text[count] = 0;
    return in.ReadBuf(text, kept) && (kept == size || in.GetStream().SeekFromCur(size - kept));
}

}  // namespace kovra
