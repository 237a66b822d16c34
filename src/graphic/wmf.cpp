#include "graphic/wmf.h"

#include <algorithm>
#include <cstring>

namespace graphic {

// Places in the file's head.
static constexpr size_t fileSizeAt = 6;
static constexpr size_t largestRecordAt = 12;

Wmf::Wmf() : m_data(18) {
    const uint16_t begin[] = {1, 9, 0x0300};  // in memory, 9 words of head, version 3
    std::memcpy(m_data.data(), begin, sizeof(begin));
}

void Wmf::setMapMode(int mode) {
    AddRecord(0x0103, {uint16_t(mode)});
}

void Wmf::setWindowOrg(int x, int y) {
    AddRecord(0x020B, {uint16_t(y), uint16_t(x)});
}

void Wmf::setWindowExt(int w, int h) {
    AddRecord(0x020C, {uint16_t(h), uint16_t(w)});
}

void Wmf::drawBmp(uint32_t rop, int sw, int sh, int sx, int sy, int dw, int dh, int dx, int dy,
                  const Bmp& bmp) {
    std::vector<uint16_t> parameters = {uint16_t(rop), uint16_t(rop >> 16)};
    for (const int value : {sh, sw, sy, sx, dh, dw, dy, dx})
        parameters.push_back(value);
    AddRecord(0x0B41, parameters, &bmp);
}

void Wmf::end() {
    AddRecord(0, {});
    const uint32_t words = m_data.size() / 2;
    std::memcpy(&m_data[fileSizeAt], &words, sizeof(words));
    std::memcpy(&m_data[largestRecordAt], &m_largest, sizeof(m_largest));
}

void Wmf::Append(const void* data, size_t size) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    m_data.insert(m_data.end(), bytes, bytes + size);
}

void Wmf::AddRecord(uint16_t function, const std::vector<uint16_t>& parameters, const Bmp* bmp) {
    const size_t bytes = bmp ? sizeof(BmpHead) + bmp->bits.size() : 0;
    const uint32_t words = 3 + parameters.size() + bytes / 2;
    m_largest = std::max(m_largest, words);

    Append(&words, sizeof(words));
    Append(&function, sizeof(function));
    Append(parameters.data(), 2 * parameters.size());
    if (!bmp) return;
    const BmpHead head(*bmp);
    Append(&head, sizeof(head));
    Append(bmp->bits.data(), bmp->bits.size());
}

}  // namespace graphic
