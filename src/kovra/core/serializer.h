#pragma once

#include <cstdint>
#include <string>
#include <type_traits>
#include <vector>

#include "kovra/core/filetime.h"
#include "kovra/core/stream.h"

// Records on a stream: a 32-bit size that counts itself, then the fields one behind the other, little-endian,
// without gaps. Nested records carry a size of their own. A reader leaves a field that lies behind the
// record's end at its default and skips what it does not know, so programs of any age read each other's
// files.
//
// Records list their fields and get all operations from fields.h; the two classes here are what that
// stands on, and serve the few records that need a hand-written reader or writer.
namespace kovra {

/// What may stand in a record as its own bytes.
template <class T>
concept PlainField = std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, _FILETIME>;

/// Writes one record. End tells whether its length is the announced one.
class Serializer {
public:
    bool Begin(Stream& stream, uint32_t size);
    bool End();

    Stream& GetStream() { return *m_stream; }

    bool WriteBuf(const void* data, uint32_t count);
    bool WriteString(const std::string& text);
    bool WriteString(const std::wstring& text);  // UTF-16, one unit a character
    bool WriteStringArray(const std::wstring* texts, int count);
    bool WriteEnum(int32_t value, int32_t max);  // a value above max is written as 0
    bool WriteDeletedStruct(uint32_t& size);     // an empty record in the place of a retired one

    template <PlainField T>
    bool WriteItem(const T& field) {
        return WriteBuf(&field, sizeof field);
    }

    template <PlainField T>
    bool WriteVector(const std::vector<T>& values) {
        return WriteItem(static_cast<uint32_t>(values.size())) &&
               WriteBuf(values.data(), static_cast<uint32_t>(values.size() * sizeof(T)));
    }

    template <class R>
    bool WriteStructArray(R* records, int count) {
        for (int i = 0; i < count; ++i) {
            if (!records[i].Serialize(*m_stream)) return false;
        }
        return true;
    }

private:
    Stream* m_stream = nullptr;
    int64_t m_end = 0;
};

/// Reads one record. Where the record has ended, numbers, texts and records keep what they hold; vectors are
/// emptied, and optional records are taken for missing. A text that is stored empty leaves its target as it
/// is, too. When the file ends too early for a field, the error is StructSizeError, or Read for a retired
/// record. Eof comes only between two records.
class Deserializer {
public:
    bool Begin(Stream& stream);
    bool End();

    Stream& GetStream() { return *m_stream; }
    uint32_t Size() const { return m_size; }  // the record's size, as it says itself

    /// Whether the next field would begin inside the record; fails when the stream cannot tell.
    bool IsInside(bool& inside);

    bool ReadBuf(void* data, uint32_t count);  // reads without regard to the record's end
    bool ReadField(void* data, uint32_t size);
    bool ReadString(std::string& text);
    bool ReadString(std::wstring& text);
    bool ReadStringArray(std::wstring* texts, int count);
    bool ReadDeletedStruct(uint32_t& size);

    /// Fails when the stream has fewer bytes left: a damaged count must not ask for memory.
    bool CheckLeft(uint64_t bytes);

    template <PlainField T>
    bool ReadItem(T& field) {
        if constexpr (std::is_same_v<T, bool>) {
            uint8_t byte = field;
            const bool ok = ReadField(&byte, 1);
            field = byte != 0;
            return ok;
        } else {
            return ReadField(&field, sizeof field);
        }
    }

    template <class R>
    bool ReadStructure(R& record) {
        bool inside = false;
        if (!IsInside(inside)) return false;
        return !inside || EndInside(record.Deserialize(*m_stream));
    }

    /// A flag byte, and the record behind it when the flag is set.
    template <class R>
    bool ReadConditionedStruct(bool& present, R& record) {
        present = false;
        return ReadItem(present) && (!present || ReadStructure(record));
    }

    /// Elements behind the record's end are like the last one inside.
    template <PlainField T>
    bool ReadVector(std::vector<T>& values) {
        values.clear();
        uint32_t count = 0;
        if (!ReadItem(count) || !CheckLeft(uint64_t{count} * sizeof(T))) return false;
        T value{};
        for (uint32_t i = 0; i < count; ++i) {
            if (!ReadItem(value)) return false;
            values.push_back(value);
        }
        return true;
    }

private:
    bool EndInside(bool ok);  // makes StructSizeError of Eof, since the file ended inside the record

    template <class Char>
    bool ReadUnits(std::basic_string<Char>& units);

    Stream* m_stream = nullptr;
    uint32_t m_size = 0;
    int64_t m_end = 0;
};

uint32_t SizeOfString(const std::string& text);
uint32_t SizeOfString(const std::wstring& text);
uint32_t SizeOfStringArray(const std::wstring* texts, int count);
uint32_t LengthOfAText(const char* text, uint32_t max);
uint32_t SizeOfAText(const char* text, uint32_t max);
uint32_t LengthOfWText(const wchar_t* text, uint32_t max);
uint32_t SizeOfWText(const wchar_t* text, uint32_t max);

}  // namespace kovra
