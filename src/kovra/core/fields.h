#pragma once

#include <algorithm>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

#include "kovra/core/serializer.h"

// A record lists its fields once, in the order of the file; size, writing, reading and comparing follow:
//
//     struct Corner : Record<Corner> {
//         static const Corner def;  // what a record that lacks fields is filled up from
//
//         float speed = 0;  // Hz
//         float limit = 0;  // mm/s RMS
//         uint8_t zone = 0;
//
//         auto Fields() { return std::tie(speed, limit, zone); }
//     };
//     inline constexpr Corner Corner::def{};
//
// A field is a number, an enumeration, a _FILETIME, a vector of these, a text, a record, an optional record,
// or an array of any of them. A record may also have
//
//     void BeforeWrite();  // brings fields up to date that are kept for older programs
//     void AfterRead();    // repairs what older programs wrote
//
// and fields that need more than their value are listed through Clamped, Retired, EndedText or another
// wrapper with Size, Write, Read and ==:
//
//     auto Fields() { return ListFields(speed, Clamped{weighting, 4}, Retired{oldTable}); }
namespace kovra {

/// Like std::tie, for lists that hold wrapped fields too.
template <class... T>
constexpr std::tuple<T...> ListFields(T&&... fields) {
    return std::tuple<T...>(std::forward<T>(fields)...);
}

/// An enumeration that is written as 0 when its value is above `max`.
template <class E>
struct Clamped {
    static_assert(sizeof(E) == 4);
    E& value;
    int32_t max;

    uint32_t Size() const { return 4; }
    bool Write(Serializer& out) const { return out.WriteEnum(static_cast<int32_t>(value), max); }
    bool Read(Deserializer& in) const { return in.ReadItem(value); }
    friend bool operator==(const Clamped& a, const Clamped& b) { return a.value == b.value; }
};

/// The place of a nested record that is no longer kept.
struct Retired {
    uint32_t& size;

    uint32_t Size() const { return 4; }
    bool Write(Serializer& out) const {
        uint32_t written;  // not `size`, since the record may be a constant
        return out.WriteDeletedStruct(written);
    }
    bool Read(Deserializer& in) const { return in.ReadDeletedStruct(size); }
    friend bool operator==(const Retired&, const Retired&) { return true; }
};

static_assert(sizeof(wchar_t) == 4, "in files, the wide characters of EndedText have 32 bits");

/// A text in a fixed array, which a file holds as its size in bytes and its characters, without the 0 at the
/// end. A record that lacks the text leaves it empty, whatever the default is.
template <class Char, size_t capacity>
struct EndedText {
    Char (&text)[capacity];

    uint32_t Size() const { return 4 + ByteCount(); }
    bool Write(Serializer& out) const {
        return out.WriteItem(ByteCount()) && out.WriteBuf(text, ByteCount());
    }
    bool Read(Deserializer& in) const {
        uint32_t size = 0;
        if (!in.ReadItem(size) || !in.CheckLeft(size)) return false;
        const uint32_t count = std::min<uint32_t>(size / sizeof(Char), capacity - 1);
        const uint32_t kept = count * sizeof(Char);
        text[count] = 0;
        return in.ReadBuf(text, kept) && (kept == size || in.GetStream().SeekFromCur(size - kept));
    }
    friend bool operator==(const EndedText& a, const EndedText& b) { return a.View() == b.View(); }

private:
    std::basic_string_view<Char> View() const { return {text, std::find(text, text + capacity - 1, Char{})}; }
    uint32_t ByteCount() const { return static_cast<uint32_t>(View().size() * sizeof(Char)); }
};

namespace fields {

template <class T>
concept Custom = requires(const T& field, Serializer& out, Deserializer& in) {
    field.Size();
    field.Write(out);
    field.Read(in);
};

template <class T>
inline constexpr bool isOptional = false;
template <class T>
inline constexpr bool isOptional<std::optional<T>> = true;

template <class T>
inline constexpr bool isText = std::is_same_v<T, std::string> || std::is_same_v<T, std::wstring>;

/// Texts of a fixed size are one field; other arrays are as many fields as they have elements.
template <class T>
inline constexpr bool isFixedText = std::is_array_v<T>&& std::is_same_v<std::remove_extent_t<T>, char>;

template <class T>
uint32_t Size(const T& field) {
    if constexpr (Custom<T>) {
        return field.Size();
    } else if constexpr (PlainField<T> || isFixedText<T>) {
        return sizeof field;
    } else if constexpr (isText<T>) {
        return SizeOfString(field);
    } else if constexpr (isVector<T>) {
        return static_cast<uint32_t>(4 + field.size() * sizeof(typename T::value_type));
    } else if constexpr (isOptional<T>) {
        return 1 + (field ? field->SizeOf() : 0);
    } else if constexpr (std::is_array_v<T>) {
        uint32_t size = 0;
        for (const auto& element : field)
            size += Size(element);
        return size;
    } else {
        return field.SizeOf();
    }
}

template <class T>
bool Write(Serializer& out, T& field) {
    using Field = std::remove_const_t<T>;
    if constexpr (Custom<Field>) {
        return field.Write(out);
    } else if constexpr (PlainField<Field>) {
        return out.WriteItem(field);
    } else if constexpr (isFixedText<Field>) {
        return out.WriteBuf(field, sizeof field);
    } else if constexpr (isText<Field>) {
        return out.WriteString(field);
    } else if constexpr (isVector<Field>) {
        return out.WriteVector(field);
    } else if constexpr (isOptional<Field>) {
        return out.WriteItem(field.has_value()) && (!field || field->Serialize(out.GetStream()));
    } else if constexpr (std::is_array_v<Field>) {
        return std::all_of(std::begin(field), std::end(field),
                           [&](auto& element) { return Write(out, element); });
    } else {
        return field.Serialize(out.GetStream());
    }
}

template <class T>
bool Read(Deserializer& in, T& field) {
    if constexpr (Custom<T>) {
        return field.Read(in);
    } else if constexpr (PlainField<T>) {
        return in.ReadItem(field);
    } else if constexpr (isFixedText<T>) {
        return in.ReadField(field, sizeof field);
    } else if constexpr (isText<T>) {
        return in.ReadString(field);
    } else if constexpr (isVector<T>) {
        return in.ReadVector(field);
    } else if constexpr (isOptional<T>) {
        bool present = false;
        typename T::value_type record = T::value_type::def;
        const bool ok = in.ReadConditionedStruct(present, record);
        field = present ? T(std::move(record)) : std::nullopt;
        return ok;
    } else if constexpr (std::is_array_v<T>) {
        return std::all_of(std::begin(field), std::end(field),
                           [&](auto& element) { return Read(in, element); });
    } else {
        return in.ReadStructure(field);
    }
}

template <class T>
bool Equal(const T& a, const T& b) {
    if constexpr (isFixedText<T>) {
        return std::strncmp(a, b, sizeof a) == 0;
    } else if constexpr (std::is_array_v<T>) {
        return std::equal(std::begin(a), std::end(a), std::begin(b),
                          [](const auto& x, const auto& y) { return Equal(x, y); });
    } else {
        return a == b;
    }
}

}  // namespace fields

/// The operations of a record type R that lists its fields.
template <class R>
struct Record {
    /// The bytes that the record takes in a file, its size word included.
    uint32_t SizeOf() const {
        return std::apply([](const auto&... field) { return (4 + ... + fields::Size(field)); }, List(Self()));
    }

    bool Serialize(Stream& stream) {
        R& self = static_cast<R&>(*this);
        if constexpr (requires { self.BeforeWrite(); }) self.BeforeWrite();
        return std::apply([&](auto&&... field) { return WriteFields(stream, field...); }, self.Fields());
    }

    /// A constant can't be brought up to date by BeforeWrite, so a copy of it is written.
    bool Serialize(Stream& stream) const {
        if constexpr (requires(R & record) { record.BeforeWrite(); }) {
            R current = Self();
            return current.Serialize(stream);
        } else {
            return std::apply([&](const auto&... field) { return WriteFields(stream, field...); },
                              List(Self()));
        }
    }

    bool Deserialize(Stream& stream) {
        R& self = static_cast<R&>(*this);
        self = R::def;
        Deserializer in;
        if (!in.Begin(stream)) return false;
        if (!std::apply([&](auto&&... field) { return (... && fields::Read(in, field)); }, self.Fields()))
            return false;
        if constexpr (requires { self.AfterRead(); }) self.AfterRead();
        return in.End();
    }

    /// Whether all fields are alike, texts up to their end. == means this, unless the record has its own.
    bool EqualFields(const R& other) const {
        return EqualLists(List(Self()), List(other),
                          std::make_index_sequence<std::tuple_size_v<decltype(List(other))>>());
    }

private:
    const R& Self() const { return static_cast<const R&>(*this); }

    // Fields() is no const function, since reading a file changes the fields. Nobody changes them through
    // this list.
    static auto List(const R& record) { return const_cast<R&>(record).Fields(); }

    template <class... Field>
    bool WriteFields(Stream& stream, Field&... field) const {
        Serializer out;
        return out.Begin(stream, SizeOf()) && (... && fields::Write(out, field)) && out.End();
    }

    template <class List, size_t... i>
    static bool EqualLists(const List& a, const List& b, std::index_sequence<i...>) {
        return (... && fields::Equal(std::get<i>(a), std::get<i>(b)));
    }
};

template <class R>
concept IsRecord = std::is_class_v<R> && std::is_base_of_v<Record<R>, R>;

template <IsRecord R>
bool operator==(const R& a, const R& b) {
    return a.EqualFields(b);
}

}  // namespace kovra
