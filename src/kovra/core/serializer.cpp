#include "kovra/core/serializer.h"

#include <algorithm>
#include <cstring>
#include <cwchar>
#include <exception>

namespace kovra {

bool Serializer::Begin(Stream& stream, uint32_t size) {
    m_stream = &stream;
    const int64_t start = stream.Tell();
    if (start < 0) return stream.Fail(Ret::Write);
    m_end = start + size;
    return WriteItem(size);
}

bool Serializer::End() {
    const int64_t position = m_stream->Tell();
    return position == m_end || m_stream->Fail(position < 0 ? Ret::Write : Ret::StructSizeError);
}

bool Serializer::WriteBuf(const void* data, uint32_t count) {
    return m_stream->WriteBuf(data, count);
}

bool Serializer::WriteString(const std::string& text) {
    const auto length = static_cast<uint32_t>(text.size());
    return WriteItem(length) && WriteBuf(text.data(), length);
}

bool Serializer::WriteString(const std::wstring& text) {
    const std::u16string units(text.begin(), text.end());
    const auto length = static_cast<uint32_t>(units.size() * sizeof(char16_t));
    return WriteItem(length) && WriteBuf(units.data(), length);
}

bool Serializer::WriteStringArray(const std::wstring* texts, int count) {
    return std::all_of(texts, texts + count, [this](const std::wstring& text) { return WriteString(text); });
}

bool Serializer::WriteEnum(int32_t value, int32_t max) {
    return WriteItem(value > max ? 0 : value);
}

bool Serializer::WriteDeletedStruct(uint32_t& size) {
    size = sizeof size;
    return WriteItem(size);
}

bool Deserializer::Begin(Stream& stream) {
    m_stream = &stream;
    const int64_t start = stream.Tell();
    if (start < 0) return stream.Fail(Ret::Read);
    m_size = 0;
    const bool ok = stream.ReadBuf(&m_size, sizeof m_size);
    m_end = start + m_size;
    if (ok) return true;
    // The data ended cleanly only where not a single byte follows.
    return stream.Tell() != start && EndInside(false);
}

bool Deserializer::End() {
    const int64_t position = m_stream->Tell();
    if (position < 0) return m_stream->Fail(Ret::Read);
    const bool ok = EndInside(m_stream->SeekFromSet(m_end));
    return position <= m_end ? ok : m_stream->Fail(Ret::StructSizeError);
}

bool Deserializer::EndInside(bool ok) {
    if (!ok && m_stream->Error() == Ret::Eof) m_stream->Fail(Ret::StructSizeError);
    return ok;
}

bool Deserializer::IsInside(bool& inside) {
    const int64_t position = m_stream->Tell();
    inside = position < m_end;
    return position >= 0 || m_stream->Fail(Ret::Read);
}

bool Deserializer::ReadBuf(void* data, uint32_t count) {
    return EndInside(m_stream->ReadBuf(data, count));
}

bool Deserializer::ReadField(void* data, uint32_t size) {
    bool inside = false;
    return IsInside(inside) && (!inside || ReadBuf(data, size));
}

bool Deserializer::CheckLeft(uint64_t bytes) {
    if (bytes == 0) return true;
    const int64_t left = m_stream->Len() - m_stream->Tell();
    return (left > 0 && static_cast<uint64_t>(left) >= bytes) || m_stream->Fail(Ret::StructSizeError);
}

/// The units of a text; none when it is empty or the record has ended.
template <class Char>
bool Deserializer::ReadUnits(std::basic_string<Char>& units) {
    uint32_t size = 0;
    if (!ReadItem(size) || !CheckLeft(size)) return false;
    const uint32_t count = size / sizeof(Char);
    try {
        units.resize(count);
    } catch (const std::exception&) {
        return m_stream->Fail(Ret::Read);
    }
    return count == 0 || ReadBuf(units.data(), count * sizeof(Char));
}

bool Deserializer::ReadString(std::string& text) {
    std::string units;
    if (!ReadUnits(units)) return false;
    if (!units.empty()) text = std::move(units);
    return true;
}

bool Deserializer::ReadString(std::wstring& text) {
    std::u16string units;
    if (!ReadUnits(units)) return false;
    if (!units.empty()) text.assign(units.begin(), units.end());
    return true;
}

bool Deserializer::ReadStringArray(std::wstring* texts, int count) {
    return std::all_of(texts, texts + count, [this](std::wstring& text) { return ReadString(text); });
}

bool Deserializer::ReadDeletedStruct(uint32_t& size) {
    size = 0;
    bool inside = false;
    if (!IsInside(inside)) return false;
    const bool read = !inside || ReadBuf(&size, sizeof size);
    if (read && size == 0) return true;
    if (read && size >= sizeof size) return EndInside(m_stream->SeekFromCur(size - int64_t{sizeof size}));
    return m_stream->Fail(Ret::Read);
}

uint32_t SizeOfString(const std::string& text) {
    return static_cast<uint32_t>(4 + text.size());
}

uint32_t SizeOfString(const std::wstring& text) {
    return static_cast<uint32_t>(4 + 2 * text.size());
}

uint32_t SizeOfStringArray(const std::wstring* texts, int count) {
    uint32_t size = 0;
    for (int i = 0; i < count; ++i)
        size += SizeOfString(texts[i]);
    return size;
}

uint32_t LengthOfAText(const char* text, uint32_t max) {
    return static_cast<uint32_t>(strnlen(text, max));
}

uint32_t SizeOfAText(const char* text, uint32_t max) {
    return 4 + LengthOfAText(text, max);
}

uint32_t LengthOfWText(const wchar_t* text, uint32_t max) {
    return static_cast<uint32_t>(wcsnlen(text, max));
}

uint32_t SizeOfWText(const wchar_t* text, uint32_t max) {
    return 4 + 4 * LengthOfWText(text, max);
}

}  // namespace kovra
