#pragma once

#include <cstdint>
#include <cstring>
#include <gtest/gtest.h>
#include <vector>

#include "kovra/core/stream.h"

// Records as the bytes that lie in a file.
namespace kovra {

using FileBytes = std::vector<uint8_t>;

/// Values one behind the other: Bytes(1, 2.5f, b(3), other) are 4 + 4 + 1 bytes and those of `other`.
template <class... T>
FileBytes Bytes(const T&... values) {
    FileBytes bytes;
    [[maybe_unused]] const auto add = [&](const auto& value) {
        if constexpr (std::is_same_v<std::decay_t<decltype(value)>, FileBytes>) {
            bytes.insert(bytes.end(), value.begin(), value.end());
        } else {
            const auto* first = reinterpret_cast<const uint8_t*>(&value);
            bytes.insert(bytes.end(), first, first + sizeof value);
        }
    };
    (add(values), ...);
    return bytes;
}

inline uint8_t b(int value) {
    return static_cast<uint8_t>(value);
}

/// A record with these values: its size, then the bytes of each.
template <class... T>
FileBytes RecordBytes(const T&... values) {
    const FileBytes bytes = Bytes(values...);
    return Bytes(static_cast<uint32_t>(bytes.size() + 4), bytes);
}

/// The record of a unit that the user did not name.
inline FileBytes UnitBytes(int id, int prefix) {
    return RecordBytes(id, prefix, FileBytes(20), 0);
}

template <class R>
FileBytes Written(R&& record) {
    FileBytes bytes(record.SizeOf());
    StreamMem stream;
    EXPECT_TRUE(stream.Open(bytes.data(), bytes.size()) && record.Serialize(stream));
    return bytes;
}

/// NoError, or why the record could not be read. What is read must end where the record says.
template <class R>
Ret Read(R& record, FileBytes bytes) {
    StreamMem stream;
    stream.Open(bytes.data(), bytes.size());
    if (!record.Deserialize(stream)) return stream.Error();
    uint32_t size = 0;
    std::memcpy(&size, bytes.data(), sizeof size);
    EXPECT_EQ(stream.Tell(), size);
    return Ret::NoError;
}

/// Reads the record cut off at every place, which must fail, and with every single bit turned over. With a
/// wrong bit it may be taken or refused, but the reader must get to an end; `use` gets what was taken.
template <class R, class Use>
void ReadDamaged(const R& record, Use use) {
    const FileBytes whole = Written(R(record));
    for (size_t size = 1; size < whole.size(); ++size) {
        R read = R::def;
        EXPECT_NE(Read(read, FileBytes(whole.begin(), whole.begin() + size)), Ret::NoError) << size;
    }
    for (size_t bit = 0; bit < whole.size() * 8; ++bit) {
        FileBytes damaged = whole;
        damaged[bit / 8] ^= 1 << bit % 8;
        StreamMem stream;
        stream.Open(damaged.data(), damaged.size());
        R read = R::def;
        if (read.Deserialize(stream)) use(read);
    }
}

}  // namespace kovra
